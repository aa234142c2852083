#pragma once

#include <string>

#include "game/rendering/shading/ShadeTypes.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

class ShadeState;

/// Plays shade events of its scene: the front of a house fades away.
class EventAction_MaterialVfx : public EventAction {
 public:
  enum class SequeceType { OneDirectional = 0, Switch = 1 };

  std::string localEvent1;
  std::string localEvent2;      ///< of a switch: it runs the other way
  bool isInitialState = false;  ///< applies at once, for one activation
  AnimationDirection direction = AnimationDirection::Forward;
  SequeceType sqType = SequeceType::OneDirectional;
  bool storeHistory = true;
  bool setDefault = false;
  bool useShadeState = false;  ///< the event that `shadeState` names becomes the default
  Ref<ShadeState> shadeState;

  /// As if it had been played before the player came.
  void TriggerAsInitialState();
  bool CallsSameEventAs(const EventAction_MaterialVfx& other) const;

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
