#pragma once

#include <vector>

#include "game/npc/characters/GridNPC.h"

namespace VesperinYsra {

/// What a grid NPC does for a while. He has one active state, and only that one gets UpdateState.
class NPCStateBase : public Component {
 public:
  Vector2 editorCanvasPosition;
  Ref<GridNPC> npc;       ///< left out: the one above it
  Ref<GridNetwork> grid;  ///< a patrol needs one to start; all states walk on that of their NPC
  std::vector<GridNPC::MovetableEntity> overrideMovetable;  ///< for a patrol, in place of his own entries
  Ref<NPCStateBase> previousState;

  virtual void OnEnter() = 0;
  virtual void UpdateState() = 0;
  virtual void OnExit() = 0;
  /// Called on the active state. A change to none, or to itself, only exits it.
  virtual void ChangeState(Ref<NPCStateBase> newState);
  virtual void SetNextDestination() {}

  /// Plays a state of his animator, and lasts as long as that.
  Routine PlayAnimation(AnimatorName state);

  void OnCreated() override;

 protected:
  /// The second half of a change: the new state is entered, and is the active one afterwards.
  void HandOverTo(NPCStateBase& newState);
};

/// A state with a percentage or a weight.
struct NPCProbabilityState {
  Ref<NPCStateBase> state;
  int probability = 0;

  /// Each with the chance of its weight; none from an empty list.
  static Ref<NPCStateBase> Draw(const std::vector<NPCProbabilityState>& entries);
};

/// States that scenes can name, and that have no behaviour: using one is an error.
class NPCStateWithoutBehaviour : public NPCStateBase {
 public:
  void OnEnter() override { Fail(); }
  void UpdateState() override { Fail(); }
  void OnExit() override { Fail(); }

 private:
  [[noreturn]] void Fail() const;
};
class NPCStateChase : public NPCStateWithoutBehaviour {};
class NPCStateFollow : public NPCStateWithoutBehaviour {};
class NPCJumpState : public NPCStateWithoutBehaviour {};
class NPCFollowPlatform : public NPCStateWithoutBehaviour {};

}  // namespace VesperinYsra
