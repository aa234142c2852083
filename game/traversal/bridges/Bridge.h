#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

class Character;
class DepthReverb;
class EdgeSnapper;
class EventAction;
class Interactable;
class PlayerBehaviour;
class VerticalStairs;

/// A walkway that leads into the picture. It brings her to one of its ends and hands her to her own state,
/// which tells it how far she has come.
class Bridge : public Component {
 public:
  Ref<Interactable> frontTrigger, backTrigger;  ///< she cannot leave at one that is switched off
  float bridgeMovementSpeed = 50;               ///< units a second
  float cameraFollowSpeedX = 1, cameraFollowSpeedY = 1, cameraFollowSpeedZ = 1;
  Ref<EventAction> actionsOnReachedBack, actionsOnReachedFront;
  float triggerPercentage = 50;                         ///< of the way from the front
  Ref<EventAction> actionsOnStepUp, actionsOnStepDown;  ///< when she passes it towards the back, the front
  Ref<EdgeSnapper> frontTriggerEdgeSnapper, backTriggerEdgeSnapper;  ///< for level tools
  Ref<VerticalStairs> frontConnectedStairs, backConnectedStairs;     ///< she goes on there without a stop

  Vector3 frontPosition, backPosition;
  Ref<PlayerBehaviour> activatingPlayer;

  void SetActivatingPlayer(Ref<PlayerBehaviour> player) { activatingPlayer = player; }
  /// The walk of `activatingPlayer` begins.
  void ArrivedAtFront(Character&) { StartWalk(false); }
  void ArrivedAtBack(Character&) { StartWalk(true); }

  // --- Called by the player's state
  void TriggerActions(bool facingFront, float currentPercentage);
  void StoppedWalkingOnBridge();
  void ActivateFrontActions();
  void ActivateBackActions();
  void ResetVariables() { triggeredActionsOnUp = triggeredActionOnDown = false; }

  void OnFirstFrame() override;
  void OnDisabled() override { StoppedWalkingOnBridge(); }

 private:
  void EndUsed(Interactable& trigger);
  Routine WalkToEnd(Vector3 place, bool back);
  void StartWalk(bool facingFront);

  Ref<DepthReverb> depthReverb;
  float lastPositionPercentage = -1;  ///< that the reverb was told
  bool triggeredActionsOnUp = false, triggeredActionOnDown = false;
};

}  // namespace VesperinYsra
