#pragma once

#include "engine/object/Layers.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// Sinks an object into the ground until the upper edges of their colliders are level.
class AllignWithGround : public Component {
 public:
  Ref<Collider2D> ground;

  void Allign();
};

/// How a level editor snaps the object to colliders. It does nothing in the game.
class SnapToCollider : public Component {
 public:
  static constexpr int unsnappedLayer = 2;

  bool snapToX = false, snapToY = false, snapToZ = false;
  float xOffset = 0, yOffset = 0, zOffset = 0;
  LayerMask colliderLayerMask{~(uint32_t(1) << unsnappedLayer)};
  Vector2 originOffset;
  Vector2 direction{0, -1};
  float distance = 2;
  float zRange = 2;
};

/// Begins the animator beside it somewhere in its clip, so that copies of one loop do not run in step.
class PlayAnimatorStateOnStart : public Component {
 public:
  float normalizedTime = 0;
  bool useCurrentState = true;

  void OnFirstFrame() override;
};

}  // namespace VesperinYsra
