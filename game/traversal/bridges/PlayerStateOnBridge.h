#pragma once

#include "game/traversal/TraversalState.h"

namespace VesperinYsra {

class Bridge;

/// On a bridge that leads into the picture: up walks her along a straight line to the back, down to the front.
class PlayerStateOnBridge : public TraversalState {
 public:
  /// The numbers are what the animator gets as "BridgeState".
  enum class BridgeState { Front = -1, Idle = 0, Back = 1 };

  float walkInputThreshold = 0.5f, walkInputThresholdMobile = 0.1f;
  float shadowOpacityAfterwards = 0;  ///< what her shadow fades to when she leaves

  Vector3 frontPosition, backPosition;
  bool facingFront = true;
  Ref<Bridge> currentBridge;

  /// She begins at the end that lies behind her.
  void StartWalkingOnBridge(Vector3 front, Vector3 back, bool towardsFront, Ref<Bridge> bridge,
                            float movementSpeed);

  void StartState() override;
  void FixedUpdateState() override;
  void ResetState() override;
  void OnPhysicsStep() override;

 private:
  float InputThreshold() const;
  BridgeState WantedDirection() const;
  void ShowDirection(BridgeState direction);
  void OnBridgeMovement();
  bool IsAtOpenEnd() const;
  void ReachEnd();
  Routine StopWalkingOnBridge();

  float currentMovementSpeed = 0;
};

}  // namespace VesperinYsra
