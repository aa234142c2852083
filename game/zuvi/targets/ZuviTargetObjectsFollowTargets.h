#pragma once

#include <vector>

#include "game/common/Engine.h"

namespace engine {
class ParticleSystem;
}

namespace VesperinYsra {

/// For a person who is shown by one of several bodies: the Zuvi's collider, the outline and the insight marker
/// go with the first body that is active.
class ZuviTargetObjectsFollowTargets : public Component {
 public:
  std::vector<Ref<Transform>> targets;
  std::vector<Ref<ParticleSystem>> zuviRings;  ///< the outline of each body, in the same order
  Ref<SceneObject> empatheticInsight;

  void OnLateFrame() override;
};

}  // namespace VesperinYsra
