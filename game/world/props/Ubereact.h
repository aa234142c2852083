#pragma once

#include <string>
#include <vector>

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

/// A reaction: blocks of scripted actions, started by the player, by a person or by a script. Only the first
/// action of the first block is started; the others follow from it.
class Ubereact : public Interactable {
 public:
  struct UberAction {
    Ref<EventAction> action;
    std::string name;
    bool editorOpened = false;
  };
  struct UberBlock {
    Ref<SceneObject> container;
    std::vector<UberAction> actions;
    std::string name = "unnamedBlock";
    std::string description = "none";
    bool waitPrevious = false;
  };

  bool interactable = false;  ///< for the level editor
  std::vector<UberBlock> sequenceBlocks;

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void StartUbereactSequence();
};

}  // namespace VesperinYsra
