/*
 * Moves an NPC from one state to the next and gives states their shared tools. The state being
 * left runs OnExit and then enters its successor, and activeState is written only after that
 * OnEnter returns. The NPC's enteringState is the mark by which nested changes settle which state
 * holds.
 */
#include "game/npc/states/NPCStateBase.h"

#include "engine/animation/Animator.h"
#include "engine/math/Random.h"

namespace VesperinYsra {

COMPONENT(NPCStateBase, Component) {
  FIELD(editorCanvasPosition);
  FIELD(npc);
  FIELD(grid);
  FIELD(overrideMovetable);
  STATE(previousState);
}

RECORD(NPCProbabilityState) {
  FIELD(state);
  FIELD(probability);
}

COMPONENT(NPCStateChase, NPCStateBase) {}
COMPONENT(NPCStateFollow, NPCStateBase) {}
COMPONENT(NPCJumpState, NPCStateBase) {}
COMPONENT(NPCFollowPlatform, NPCStateBase) {}

void NPCStateBase::OnCreated() {
  if (!npc) npc = GetComponentInParent<GridNPC>();
}

void NPCStateBase::ChangeState(Ref<NPCStateBase> newState) {
  OnExit();
  if (newState && newState != this) HandOverTo(*newState);
}

void NPCStateBase::HandOverTo(NPCStateBase& newState) {
  struct Transition {
    BaseNPC& owner;
    // Runs on an exception from OnEnter too, so the depth cannot stay raised.
    ~Transition() {
      --owner.transitionDepth;
      owner.enteringState = nullptr;
    }
  } transition{*npc};
  ++npc->transitionDepth;
  npc->enteringState = newState;
  newState.previousState = this;
  newState.OnEnter();
  // A change from inside OnEnter has cleared this, and its state holds.
  if (npc->enteringState) npc->activeState = newState;
}

Routine NPCStateBase::PlayAnimation(AnimatorName state) {
  if (!npc->IsAnimated() || state.hash == 0) co_return;
  npc->m_animator->Play(state);
  co_await EndOfFrame();
  co_await Seconds(npc->m_animator->GetState().length);
}

Ref<NPCStateBase> NPCProbabilityState::Draw(const std::vector<NPCProbabilityState>& entries) {
  if (entries.empty()) return nullptr;
  if (entries.size() == 1) return entries.front().state;
  int total = 0;
  for (const NPCProbabilityState& entry : entries) total += entry.probability;
  // With weights 30 and 70, a roll of 45 misses the first entry, drops to 15 and takes the second.
  // If all weights are 0, nothing matches and the first entry is the answer.
  int roll = Random::Range(0, total);
  for (const NPCProbabilityState& entry : entries) {
    if (roll >= 0 && roll < entry.probability) return entry.state;
    roll -= entry.probability;
  }
  return entries.front().state;
}

void NPCStateWithoutBehaviour::Fail() const { throw std::logic_error(type->name + " is not implemented"); }

}  // namespace VesperinYsra
