#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// Keeps its object the right way round when the parent turns or is mirrored: signs, speech bubbles.
class IgnoreParentFlipping : public Component {
 public:
  enum class FlippingType { Rotation = 0, Scale = 1 };  ///< how the parent is flipped

  FlippingType flippingType = FlippingType::Rotation;
  bool useFixedRotation = true;  ///< otherwise it keeps the one that it was created with
  Vector3 fixedRotation;         ///< degrees, in the world

  void OnCreated() override { initialRotation = transform->Rotation(); }
  void OnLateFrame() override;

 private:
  Quaternion initialRotation;
};

}  // namespace VesperinYsra
