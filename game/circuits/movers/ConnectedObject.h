#pragma once

#include "game/common/Engine.h"

namespace engine {
class Rigidbody2D;
}

namespace VesperinYsra {

/// A thing that a circuit moves along a line of points. Not built yet.
class ConnectedObject : public Component {
 public:
  Event<Vector2> OnMoved;  ///< with the position that its body was sent to
  Event<> OnReachedTranslationTarget;

  bool usePhysics = false;
  Ref<Rigidbody2D> connectedRigidbody2D;
};

}  // namespace VesperinYsra
