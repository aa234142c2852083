#pragma once

#include <string>

#include "game/common/Engine.h"

namespace VesperinYsra {

/// The bootstrap. Every scene that can be started has one, with all game-wide managers in a group below it
/// that is stored switched off. The first bootstrap switches its group on and stays for the whole run; later
/// ones remove themselves.
class Manager : public Component {
 public:
  static inline Ref<Manager> Instance;

  /// Begins the game with a scene. A level gets the managers and the save that the start screen would have
  /// brought; it is restored from the save, or its story begins.
  static void StartGame(const std::string& sceneName);

  /// The group. Its order is the order of creation: GameManager comes first, because others subscribe to it.
  Ref<SceneObject> managers;

  void OnCreated() override;
};

}  // namespace VesperinYsra
