#include "game/scripting/ActionChain.h"

#include <algorithm>
#include <array>

#include "engine/animation/Animator.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Scene.h"
#include "engine/time/FrameLoop.h"
#include "game/common/YsraAnimator.h"
#include "game/npc/characters/DezController.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/scripting/EventActionChainTrigger.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

namespace {

constexpr float uncoverTime = 0.5f;  ///< seconds

/// What a chain can take from the player, and gives back behind it.
struct Control {
  Ref<Component> (*taker)();  ///< the action that has it now
  bool (*givesBack)(const GameAction&);
  void (*giveBack)();
};

const Control controls[] = {
    // Ysra
    {[] {
       const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
       return player && player->movementLocked ? player->lockedBy : nullptr;
     },
     [](const GameAction& action) { return action.FreesPlayer(); },
     [] {
       PlayerBehaviour& player = *PlayerBehaviour::Instance;
       player.spriteRenderer && !player.spriteRenderer->IsEnabled() ? player.ShowPlayer()
                                                                    : player.UnlockMovement();
       player.characterAnimator->SetTrigger(YsraAnimator::toIdle);
     }},
    // Dez
    {[] {
       const DezController* dez = DezController::Instance.Get();
       return dez && dez->MovementLocked() ? dez->lockedBy : nullptr;
     },
     [](const GameAction& action) { return action.FreesDez(); },
     [] { DezController::Instance->SetMovementLocked(false); }},
    // the picture
    {[] {
       const GraphicsManager* overlay = GraphicsManager::Instance.Get();
       return overlay ? Ref<Component>(overlay->coveredBy) : nullptr;
     },
     [](const GameAction& action) { return action.UncoversScreen(); },
     [] { GraphicsManager::Instance->StartFadingIn(uncoverTime); }},
};

/// What a chain that was cut took. References would not tell a destroyed action from none.
struct Debt {
  std::array<uint64_t, std::size(controls)> takers{};  ///< the numbers of the actions
  std::vector<Ref<EventActionChainTrigger>> triggers;
};

std::vector<Debt> debts, dueDebts;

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

void GiveBack(const Debt& debt) {
  for (size_t i = 0; i < std::size(controls); ++i) {
    const Ref<Component> taker = controls[i].taker();
    if (debt.takers[i] && taker.Number() == debt.takers[i] &&
        !StillLeadsTo(taker.As<GameAction>(), controls[i].givesBack))
      controls[i].giveBack();
  }
  for (const Ref<EventActionChainTrigger>& trigger : debt.triggers) {
    if (!trigger || !trigger->objectIsActive) continue;
    const GameAction* last = trigger->lastEventActionInChain.Get();
    if (!StillLeadsTo(trigger->triggerThisObject, [&](const GameAction& action) { return &action == last; }))
      trigger->ObjectIsInactive(true);
  }
}

// Whoever waits for a talk that was cut off goes on in the next frame, and may lead there.
const AtStage giveBack(Stage::EndOfFrame, [] {
  for (const Debt& debt : std::exchange(dueDebts, std::exchange(debts, {}))) GiveBack(debt);
});
const AtStage reset(Stage::Reset, [] {
  debts.clear();
  dueDebts.clear();
});

}  // namespace

bool ActionChain::Leads(const GameAction& first, const GameAction& action) {
  const Actions chain = AllWith(first);
  return std::ranges::find(chain, &action) != chain.end();
}

void ActionChain::Cut(const GameAction& action) {
  std::array<Ref<GameAction>, std::size(controls)> takers;
  std::ranges::transform(controls, takers.begin(),
                         [](const Control& control) { return control.taker().As<GameAction>(); });
  std::vector<Ref<EventActionChainTrigger>> busyTriggers;
  // Those of a level that goes are used by nobody any more.
  if (!action.object->GetScene()->isUnloading) {
    busyTriggers = SceneObject::FindAll<EventActionChainTrigger>(true);
    std::erase_if(busyTriggers, [](const auto& trigger) {
      return !trigger->objectIsActive || !trigger->triggerThisObject;
    });
  }
  // Mostly nothing is taken, and to search what follows takes milliseconds in a large level.
  if (busyTriggers.empty() && std::ranges::none_of(takers, [](const auto& taker) { return bool(taker); }))
    return;

  Debt debt;
  const Actions rest = Ahead({&action}, false);
  for (size_t i = 0; i < std::size(controls); ++i) {
    if (takers[i] &&
        std::ranges::any_of(rest, [&](const GameAction* next) { return controls[i].givesBack(*next); }) &&
        Leads(*takers[i], action))
      debt.takers[i] = takers[i].Number();
  }
  for (const Ref<EventActionChainTrigger>& trigger : busyTriggers) {
    const GameAction* last = trigger->lastEventActionInChain.Get();
    if (std::ranges::find(rest, last) != rest.end() && Leads(*trigger->triggerThisObject, action))
      debt.triggers.push_back(trigger);
  }
  const bool hasTaken = std::ranges::any_of(debt.takers, [](uint64_t taker) { return taker != 0; });
  if (hasTaken || !debt.triggers.empty()) debts.push_back(std::move(debt));
}

void ActionChain::Abandon(const GameAction& first) {
  Debt debt;
  for (size_t i = 0; i < std::size(controls); ++i) {
    const Ref<GameAction> taker = controls[i].taker().As<GameAction>();
    if (taker && Leads(first, *taker)) debt.takers[i] = taker.Number();
  }
  GiveBack(debt);
}

}  // namespace VesperinYsra
