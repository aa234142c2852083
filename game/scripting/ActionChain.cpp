#include "game/scripting/ActionChain.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Scene.h"
#include "engine/time/FrameLoop.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/scripting/EventActionChainTrigger.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

namespace {

constexpr float uncoverTime = 0.5f;  ///< seconds

/// What a chain that was cut took. References would not tell a destroyed action from none.
struct Debt {
  uint64_t lock = 0;   ///< the number of the action that locked her
  uint64_t cover = 0;  ///< and of the one that darkened the screen
  std::vector<Ref<EventActionChainTrigger>> triggers;
};

std::vector<Debt> debts;

using Actions = std::vector<const GameAction*>;

/// Everything that follows from these actions, with them; perhaps only where it would be started now.
Actions Ahead(Actions chain, bool onlyActive) {
  for (size_t i = 0; i < chain.size(); ++i) {
    for (const Ref<GameAction>& next : chain[i]->StartsNext()) {
      if (!next || (onlyActive && !next->object->IsActiveInHierarchy())) continue;
      for (const Ref<GameAction>& action : next->GetComponents<GameAction>()) {
        if (std::ranges::find(chain, action.Get()) == chain.end()) chain.push_back(action.Get());
      }
    }
  }
  return chain;
}

Actions AllWith(const GameAction& first) {
  Actions all;
  for (const Ref<GameAction>& action : first.GetComponents<GameAction>()) all.push_back(action.Get());
  return Ahead(std::move(all), false);
}

/// Some action behind the first one is under way, and leads to what the test finds.
bool StillLeadsTo(const Ref<GameAction>& first, const ActionChain::Test& test) {
  return first && std::ranges::any_of(AllWith(*first), [&](const GameAction* action) {
           return action->IsUnderWay() &&
                  std::ranges::any_of(Ahead({action}, true),
                                      [&](const GameAction* next) { return test(*next); });
         });
}

bool FreesPlayer(const GameAction& action) { return action.FreesPlayer(); }
bool UncoversScreen(const GameAction& action) { return action.UncoversScreen(); }

Ref<GameAction> Lock() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  return player && player->movementLocked ? player->lockedBy.As<GameAction>() : nullptr;
}

Ref<GameAction> Cover() {
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  return overlay ? overlay->coveredBy.As<GameAction>() : nullptr;
}

void GiveBack(const Debt& debt) {
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (player && debt.lock && player->movementLocked && player->lockedBy.Number() == debt.lock &&
      !StillLeadsTo(player->lockedBy.As<GameAction>(), FreesPlayer)) {
    player->spriteRenderer && !player->spriteRenderer->IsEnabled() ? player->ShowPlayer()
                                                                   : player->UnlockMovement();
    player->characterAnimator->SetTrigger(YsraAnimator::toIdle);
  }
  GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (overlay && debt.cover && overlay->coveredBy.Number() == debt.cover &&
      !StillLeadsTo(overlay->coveredBy.As<GameAction>(), UncoversScreen)) {
    overlay->StartFadingIn(uncoverTime);
  }
  for (const Ref<EventActionChainTrigger>& trigger : debt.triggers) {
    if (!trigger || !trigger->objectIsActive) continue;
    const GameAction* last = trigger->lastEventActionInChain.Get();
    if (!StillLeadsTo(trigger->triggerThisObject, [&](const GameAction& action) { return &action == last; }))
      trigger->ObjectIsInactive(true);
  }
}

const AtStage giveBack(Stage::EndOfFrame, [] {
  for (const Debt& debt : std::exchange(debts, {})) GiveBack(debt);
});
const AtStage reset(Stage::Reset, [] { debts.clear(); });

}  // namespace

bool ActionChain::Leads(const GameAction& first, const GameAction& action) {
  const Actions chain = AllWith(first);
  return std::ranges::find(chain, &action) != chain.end();
}

void ActionChain::IsCut(const GameAction& action) {
  Debt debt;
  const Ref<GameAction> lock = Lock(), cover = Cover();
  const Actions rest = Ahead({&action}, false);
  if (lock || cover) {
    const auto isOwed = [&](const Ref<GameAction>& taker, bool (*givesBack)(const GameAction&)) {
      return taker && std::ranges::any_of(rest, [&](const GameAction* next) { return givesBack(*next); }) &&
             Leads(*taker, action);
    };
    if (isOwed(lock, FreesPlayer)) debt.lock = lock.Number();
    if (isOwed(cover, UncoversScreen)) debt.cover = cover.Number();
  }
  // Those of a level that goes are used by nobody any more.
  if (!action.object->GetScene()->isUnloading) {
    for (const Ref<EventActionChainTrigger>& trigger : SceneObject::FindAll<EventActionChainTrigger>(true)) {
      if (!trigger->objectIsActive || !trigger->triggerThisObject) continue;
      const GameAction* last = trigger->lastEventActionInChain.Get();
      if (std::ranges::find(rest, last) != rest.end() && Leads(*trigger->triggerThisObject, action))
        debt.triggers.push_back(trigger);
    }
  }
  if (debt.lock || debt.cover || !debt.triggers.empty()) debts.push_back(std::move(debt));
}

void ActionChain::IsAbandoned(const GameAction& first) {
  Debt debt;
  if (const Ref<GameAction> lock = Lock(); lock && Leads(first, *lock)) debt.lock = lock.Number();
  if (const Ref<GameAction> cover = Cover(); cover && Leads(first, *cover)) debt.cover = cover.Number();
  GiveBack(debt);
}

}  // namespace VesperinYsra
