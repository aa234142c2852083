/*
 * Walks an NPC along a route of grid points, one point at a time. Begin takes the closest point as
 * the start, UpdateState advances him, and on arrival SetNextDestination decides what follows: the
 * next point, a change of state, or a new random goal. An empty path means that no route is there
 * yet, and UpdateState asks again.
 */
#include "game/npc/states/NPCStateGoTo.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/math/Random.h"
#include "engine/object/TypeTable.h"
#include "game/world/props/Ubereact.h"

namespace VesperinYsra {

COMPONENT(NPCStateOnRoute, NPCStateBase) { STATE(target); }

COMPONENT(NPCStateGoTo, NPCStateOnRoute) {
  FIELD(destination);
  FIELD(changeToPreviousState);
  FIELD(ubereact);
  FIELD(nextState);
}

COMPONENT(NPCStateWander, NPCStateOnRoute) { FIELD(excludeList); }

void NPCStateOnRoute::Begin() {
  isStanding = false;
  npc->LeavePlatform();
  routes.Reset();
  target = npc->grid->ClosestGridPoint(npc->transform->Position());
  FindRoute(0);
}

void NPCStateOnRoute::FindRoute(int firstIndex) {
  path = routes.Find(*this, target, ChooseGoal(target), npc->grid);
  if (!path.empty()) HeadFor(firstIndex);
}

void NPCStateOnRoute::HeadFor(int index) {
  currentPathIdx = index;
  target = path[index];
  moveDirection = npc->GetMoveDirection(target->Position());
  npc->LookAt(*target);
}

void NPCStateOnRoute::UpdateState() {
  // The flag is cleared in any case, but one who has arrived for good does not set out again.
  if (std::exchange(wasCutOff, false) && !isStanding) Begin();
  if (path.empty()) return FindRoute(0);
  if (!isStanding && npc->HasArrived(*target, moveDirection)) SetNextDestination();
  if (!isStanding && !path.empty()) npc->Advance(moveDirection);
}

void NPCStateGoTo::SetNextDestination() {
  npc->lastReachedGP = target;
  if (!IsAtEndOfPath()) return HeadFor(currentPathIdx + 1);
  const Ref<NPCStateBase> next = changeToPreviousState ? previousState : nextState;
  // A change to itself would only exit this state, so it counts as having no state to go to.
  if (next && next != this) {
    ChangeState(next);
  } else {
    isStanding = true;
    Log::Error("He has arrived and has no state to change to (nextState); he stays", this);
  }
  if (ubereact) ubereact->Activate();
}

void NPCStateWander::OnEnter() {
  npc->grid->CompleteLists();
  availableList = npc->grid->points;
  std::erase_if(availableList,
                [&](const Ref<GridPoint>& point) { return std::ranges::count(excludeList, point); });
  Begin();
}

Ref<GridPoint> NPCStateWander::GetRandomTargetExcluding(const Ref<GridPoint>& start) const {
  GridPath others = availableList;
  std::erase(others, start);
  return others.empty() ? nullptr : others[Random::Range(0, int(others.size()))];
}

void NPCStateWander::SetNextDestination() {
  if (IsAtEndOfPath()) {
    // Index 0 is the point he stands on. The goal is a different point, so a route that was found
    // has an index 1.
    FindRoute(1);
  } else {
    HeadFor(currentPathIdx + 1);
  }
}

}  // namespace VesperinYsra
