#pragma once

#include "game/npc/states/NPCStatePatrol.h"

namespace VesperinYsra {

class GridObject;
class Physics2DListener;
class PlayerStateAttachedToDez;

/// He hangs from the grid object that is his parent, and catches the player when her body touches his hand. He
/// pulls her up and throws her if she asks for it in time; at a release point he lets go, and she falls.
class NPCStateHangingGrab : public NPCStateBase {
 public:
  /// For a ride that he begins on its `point`.
  struct GrabCheckpoint : NPC::Checkpoint {
    bool canPullPlayer = false;
    bool canDropPlayer = false;  ///< not read
    GridPath releasePoints;      ///< of the platform's way
    Ref<NPCStateBase> detachedState;
    bool resetDefaultModuleUsage = false;
    bool allowSameStateChange = false;
    float preventPullUpDistanceThreshold = 0.5f;  ///< so near to a release point it is too late to pull
    bool preventPullPlayer = false;
    Event<> DetachedFromPlatformEvent;

    bool CanPullPlayer() const { return canPullPlayer && !preventPullPlayer; }
  };
  struct Reaction {
    int chanceToHappen = 0;
    Ref<Ubereact> ubereact;
  };
  struct ProbabilityTrigger {
    float triggerTime = 0;
    std::vector<Reaction> reactions;
  };

  std::vector<GrabCheckpoint> grabPoints;
  std::vector<ProbabilityTrigger> reactions;  ///< not read
  Ref<Physics2DListener> handTriggerListener;
  Ref<EventAction> onHandGrabEventAction;
  Vector2 throwVelocity{3, 15};                             ///< x in the direction that she faces
  Ref<NPCStateBase> onAcceptHelpState, onDeclineHelpState;  ///< after the throw, and after the drop
  Ref<Ubereact> onAcceptHelpUbereact, onDeclineHelpUbereact;
  AnimatorParameterName hangAnimationTrigger;
  AnimatorStateName grabAnimationTrigger, pullUpAnimationTrigger, dropDownAnimationTrigger;

  GrabCheckpoint* ActiveGrabPoint = nullptr;  ///< in grabPoints
  Ref<GridObject> ActiveGridObject;

  // The carried player tells what becomes of her.
  void OnPullUp() { StartReaction(pullUpAnimationTrigger, onAcceptHelpState, onAcceptHelpUbereact); }
  void OnDropDown() { StartReaction(dropDownAnimationTrigger, onDeclineHelpState, onDeclineHelpUbereact); }

  void OnEnter() override;
  void UpdateState() override;
  void OnExit() override;

  void OnFirstFrame() override;
  void OnFrame() override;
  void OnDeactivated() override { wasSwitchedOff = true; }

 private:
  void SetHandOpen(bool open);
  void OnHandTriggerEnter(Collider2D& other);
  void ReachedDropdownPoint(GridPoint& point);
  bool IsReleasePoint(const Ref<GridPoint>& point) const;
  void StartReaction(AnimatorName animation, Ref<NPCStateBase> nextState, Ref<Ubereact> ubereact);
  Routine React(AnimatorName animation);
  void EndReaction();

  bool isHandOpen = false;
  bool wasSwitchedOff = false;
  Ref<PlayerStateAttachedToDez> caught;
  bool isReacting = false;
  RoutineHandle reaction;
  Ref<NPCStateBase> stateAfterReaction;
  Ref<Ubereact> ubereactAfterReaction;
};

}  // namespace VesperinYsra
