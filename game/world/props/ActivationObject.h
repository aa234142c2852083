#pragma once

#include "game/common/Engine.h"

namespace engine {
class Sprite;
}

namespace VesperinYsra {

class EventAction;

/// Machinery that wired calls and clips switch on and off.
class ActivationObject : public Component {
 public:
  using WorldObjectEvent = Event<ActivationObject&>;
  WorldObjectEvent ActivatedObject, DeactivatedObject;  ///< when the change is over; not every kind tells

  virtual void Activate() {}
  virtual void Deactivate() {}

 protected:
  void ActivatedObjectEvent() { ActivatedObject(*this); }
  void DeactivatedObjectEvent() { DeactivatedObject(*this); }
};

/// Hands both calls on to scripted actions.
class ActivationObject_EventActions : public ActivationObject {
 public:
  Ref<EventAction> activationActions, deactivationActions;

  void Activate() override;
  void Deactivate() override;
};

/// Shows one of two pictures.
class MachinePart : public ActivationObject {
 public:
  bool isOn = false;
  Ref<Sprite> onGraphic, offGraphic;
  bool reverseStateOnAction = false;  ///< either call toggles

  void Activate() override { Show(!reverseStateOnAction || !isOn); }
  void Deactivate() override { Show(reverseStateOnAction && !isOn); }

  void OnFirstFrame() override { Show(isOn); }

 private:
  void Show(bool on);
};

}  // namespace VesperinYsra
