#pragma once

#include <fstream>

#include "tests/support/PlayerWorld.h"

/// Ysra in a level that a test writes as a designer would.
class LevelWorld : public PlayerWorld {
 public:
  void TearDown() override {
    PlayerWorld::TearDown();
    engine::Content::Refresh();
  }

  void Level(const std::string& text) {
    std::filesystem::create_directories(folder / "level/scenes");
    std::ofstream(folder / "level/scenes/Test.scene") << text;
    engine::Content::Refresh();
    engine::Content::LayOver(folder / "level");
    engine::Scenes::LoadNow("Test");
  }

  /// The component of this type at a path in the level.
  template <class T>
  static T& The(std::string_view path) {
    return *engine::SceneObject::FindByPath(path)->GetComponent<T>();
  }
  static bool IsOn(std::string_view path) {
    return engine::SceneObject::FindByPath(path)->IsActiveInHierarchy();
  }
};
