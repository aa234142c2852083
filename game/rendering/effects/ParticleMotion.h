#pragma once

#include "game/common/Engine.h"

namespace engine {
class ParticleSystem;
}

// Small components that steer the particle system beside them.

namespace VesperinYsra {

/// Sparks fly another way in each frame.
class SparkDirection : public Component {
 public:
  int angleMax = 60, angleMin = 5;  ///< of the cone, in degrees
  int rotateMax = 40;               ///< degrees about the upright axis, to either side

  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  Ref<ParticleSystem> parSys;
};

/// Draws the living particles to a target for as long as the system emits.
class DirectionalParticals : public Component {
 public:
  Ref<Transform> target;
  float speed = 1;  ///< part of the remaining way in a second

  void OnFrame() override;
};

/// Keeps rain above the gameplay camera.
class RainFollowing : public Component {
 public:
  void OnFrame() override;
};

}  // namespace VesperinYsra
