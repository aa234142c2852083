#pragma once

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

/// The sign over what can be used.
class IndicatorAction : public Component {
 public:
  bool showing = false;
  void Show(Interactable&, Interactable::InteractionType) {}
  void Hide(bool) {}
  void EnableGraphics() {}
};

}  // namespace VesperinYsra
