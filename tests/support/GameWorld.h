/*
 * Builds a running game around each test from key variables, level info and a tree of manager
 * objects. SetUp chooses a data folder inside the temporary one and calls StartGame; Restart
 * resets the engine and calls StartGame again on the same folder, so files saved there are still
 * present for the new managers. A derived world adds its own managers through AddManagers, which
 * runs in both cases.
 */
#pragma once

#include <filesystem>
#include <memory>

#include "engine/base/Background.h"
#include "engine/platform/Platform.h"
#include "game/core/GameManager.h"
#include "game/core/Manager.h"
#include "game/core/levels/LevelInfoResources.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/scripting/keys/KeyVariable.h"
#include "tests/support/World.h"

/// A clean game for each test: the managers that everything leans on, a save with one profile, and a folder
/// for it.
class GameWorld : public World {
 public:
  std::filesystem::path folder;
  std::unique_ptr<VesperinYsra::LevelInfoResources> levels;
  // Owned here, while SaveManager gets bare pointers to them. StartGame replaces them, so Restart
  // has to reset the engine before it calls that.
  std::unique_ptr<VesperinYsra::GameFlow::KeyVariable> judgementResult, branding, firstBrandingProfileIndex;

  void SetUp() override {
    World::SetUp();
    folder = temporary.path / "data";
    engine::Folders::SetData(folder);
    StartGame();
  }

  /// As if the program was ended at this moment and started anew.
  void Restart() {
    engine::FrameLoop::Reset();
    StartGame();
  }

  VesperinYsra::GameManager& Game() { return *VesperinYsra::GameManager::Instance; }
  VesperinYsra::SaveManager& Saves() { return *VesperinYsra::SaveManager::Instance; }
  VesperinYsra::SceneLoadingManager& Loader() { return *VesperinYsra::SceneLoadingManager::Instance; }

  // Finds the text anywhere within a line. The log holds warnings and errors but no infos, and
  // Restart does not empty it.
  bool Logged(std::string_view text) const {
    for (const std::string& line : log) {
      if (line.find(text) != std::string::npos) return true;
    }
    return false;
  }

 protected:
  /// More managers, in the order in which they are created.
  virtual void AddManagers(engine::SceneObject&) {}

 private:
  void StartGame() {
    using namespace VesperinYsra;
    Background::SetExact(true);
    const auto key = [](const char* name) {
      auto variable = std::make_unique<GameFlow::KeyVariable>();
      variable->variableName = name;
      return variable;
    };
    judgementResult = key("judgement");
    branding = key("branding");
    firstBrandingProfileIndex = key("firstBranded");
    levels = std::make_unique<LevelInfoResources>();

    SceneObject& root = SceneObject::Create("Manager");
    // Everything is wired while root is inactive: the keys and the level info are in place before
    // it is switched on at the end. The group keeps its own inactive flag even then, and Manager
    // holds the reference to it.
    root.SetActive(false);
    SceneObject& group = SceneObject::Create("Managers", &root.GetTransform());
    group.SetActive(false);
    root.AddComponent<Manager>().managers = group;
    group.AddComponent<GameManager>();
    SaveManager& saves = group.AddComponent<SaveManager>();
    saves.Keys = {judgementResult.get(), branding.get(), firstBrandingProfileIndex.get()};
    group.AddComponent<SceneLoadingManager>().levelInfoResources = levels.get();
    AddManagers(group);
    root.SetActive(true);
  }
};
