#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// The point that a fog is measured from. It goes with the player.
class GlobalShadeTracker : public Component {
 public:
  enum class TrackOptions { Fixed = 0, Smooth = 1 };  ///< whether it follows in depth

  /// A move to somebody else, as scripts ask for it.
  struct AnimateTracker {
    Ref<Transform> newTarget;
    bool instant = false;
    bool moveToPlayer = false;  ///< instead of newTarget
    float time = 2;

    Ref<Transform> Target() const;
  };

  TrackOptions trackOption = TrackOptions::Fixed;
  float yOffset = 0, xOffset = 0;
  bool autofollow = true;
  float damping = 1, maxSpeed = 3;  ///< in depth
  bool unscaledTime = true;
  Ref<Transform> target;

  void ChangeTarget(const AnimateTracker& animation);
  /// It then stays where it is.
  void StopTransformAnimation();
  void SnapToPosition(Vector3 position);
  /// Of the tracker of the normal world, where there is one.
  static void SnapNormalWorldTo(Vector3 position);

  void OnCreated() override;
  void OnFrame() override;
  void OnDeactivated() override;

 private:
  Routine MoveToTarget(AnimateTracker animation);
  void FollowNextTarget();

  Ref<Transform> nextTarget;  ///< of the move that runs
  Vector3 velocities;
  RoutineHandle transformAnimation;
};

}  // namespace VesperinYsra
