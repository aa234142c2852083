#pragma once

#include <array>

#include "engine/physics/Physics2D.h"
#include "game/player/states/IPlayerState.h"

namespace VesperinYsra {

/// What jumping and falling share: landing, and catching hold of whatever comes within reach.
class PlayerStateInAir : public IPlayerState {
 public:
  float cameraYFollowSpeed = 10;  ///< during a long fall
  float cameraFollowSpeedResetTime = 0.5f;
  float landingDistanceY = 0;  ///< height of the last fall
  bool flippedInAir = false;

  void JustLandedOnGround();
  /// True when she caught a ledge.
  bool CheckForGrabHit(bool fromAir, bool useObstacleCheck);

  void StartState() override { flippedInAir = false; }
  void FixedUpdateState() override;
  void ResetState() override;

 protected:
  bool HasLanded() const;
  bool CatchSomething();
  /// Nothing below the back of her feet, on a platform whose ends drop her.
  bool LandsBesidePlatform();
  /// Looks straight down, at what the legs touch.
  RaycastHit2D Below(float distance, LayerMask layers) const;
  /// Glides toward a speed in the facing direction; the height of the jump stays.
  void Steer(float speed, float rate);
  bool TurnToInput();

  std::array<RaycastHit2D, 50> groundHits;
};

}  // namespace VesperinYsra
