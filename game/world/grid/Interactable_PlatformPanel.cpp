#include "game/world/grid/Interactable_PlatformPanel.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/world/PanelHand.h"
#include "game/world/grid/GridPlatform.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(Interactable_PlatformPanel, Interactable) {
  FIELD(platform);
  FIELD(actionsOnZuviEmpty);
}

static const ContentRule<Interactable_PlatformPanel> movesAPlatform([](const Interactable_PlatformPanel&,
                                                                       ContentReport& report) {
  report.Need("platform");
});

void Interactable_PlatformPanel::StartActivation(Ref<PlayerBehaviour> caller) {
  Interactable::StartActivation(caller);
  const Ref<PlayerBehaviour> player = caller ? caller : PlayerBehaviour::Instance;
  if (player->zuvi->animaAmount != Zuvi::AnimaAmount::Empty) return platform->Activate(transform);
  StartRoutine(ZuviEmptySequence(player));
}

Routine Interactable_PlatformPanel::ZuviEmptySequence(Ref<PlayerBehaviour> player) {
  PlayerHold hold(*this, player);
  if (!co_await hold.WalkTo(transform->Position())) co_return;
  hold.BeginTransition();
  co_await player->PlayAnimation(PanelHand::start, 0.0f);
  if (const Ref<GameAction> actions = actionsOnZuviEmpty) {
    waitsForActions = false;  // one that is used up does not begin
    actions->ActionIsActivated.Add(this, &Interactable_PlatformPanel::ActionsOnZuviEmptyBegan);
    actions->ActionIsDone.Add(this, &Interactable_PlatformPanel::ActionsOnZuviEmptyCompleted);
    hold.OnEnd([this, actions] {
      if (!actions) return;
      actions->ActionIsActivated.RemoveAll(this);
      actions->ActionIsDone.RemoveAll(this);
    });
    ActivateAllGameActions(actions);
    // One that is switched off or gone never completes.
    while (waitsForActions && actions && actions->object->IsActiveInHierarchy()) co_await NextFrame();
  }
  co_await player->PlayAnimation(PanelHand::end, 0.0f);
  hold.Release();
}

void Interactable_PlatformPanel::ActionsOnZuviEmptyBegan(GameAction& gameAction) {
  const auto* scripted = dynamic_cast<const EventAction*>(&gameAction);
  waitsForActions = !scripted || scripted->inUse;
}

void Interactable_PlatformPanel::ActionsOnZuviEmptyCompleted(GameAction&) { waitsForActions = false; }

}  // namespace VesperinYsra
