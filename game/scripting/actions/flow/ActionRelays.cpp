#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "game/scripting/EventAction.h"

// Small components that let the engine's own moments start actions.

namespace VesperinYsra {

/// When its object is switched on, and when it is switched off.
class EDAction : public Component {
 public:
  Ref<GameAction> actionsOnEnable, actionsOnDisable;

  void OnEnabled() override { GameAction::ActivateAllGameActions(actionsOnEnable); }
  void OnDisabled() override {
    if (!object->GetScene()->isUnloading) GameAction::ActivateAllGameActions(actionsOnDisable);
  }
};

COMPONENT(EDAction, Component) {
  FIELD(actionsOnEnable);
  FIELD(actionsOnDisable);
}

/// At marked times of a clip: `on 0.5 ActivateEventActionAtIndex 2`.
class AnimationTriggeredActions : public Component {
 public:
  std::vector<Ref<EventAction>> actions;

  void ActivateEventActionAtIndex(int index) { actions.at(size_t(index))->Activate(); }
};

COMPONENT(AnimationTriggeredActions, Component) {
  FIELD(actions);
  OPERATION(ActivateEventActionAtIndex);
}

}  // namespace VesperinYsra
