#pragma once

#include "game/scripting/GameAction.h"

namespace VesperinYsra {

/// Whatever the player can use, or sets off by walking into it.
class Interactable : public GameAction {
 public:
  void OnCreated() override {}
  void OnTriggerEnter(Collider2D&, Collider2D&) override {}
};

}  // namespace VesperinYsra
