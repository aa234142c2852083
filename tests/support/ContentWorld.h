#pragma once

#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/base/Background.h"
#include "engine/scene/Content.h"
#include "tests/support/World.h"

/// A clean engine with content files of the test's own.
class ContentWorld : public World {
 public:
  void SetUp() override {
    World::SetUp();
    folder = temporary.path;
    std::filesystem::create_directories(folder);
  }
  void TearDown() override {
    World::TearDown();
    engine::Background::SetExact(false);
    engine::Content::Refresh();
  }

  void File(const std::string& path, const std::string& text) {
    std::filesystem::create_directories((folder / path).parent_path());
    std::ofstream(folder / path, std::ios::binary) << text;
    engine::Content::Refresh();
    engine::Content::LayOver(folder);
  }
  /// The only scene, from this text.
  engine::Scene& Load(const std::string& text) {
    File("scenes/Test.scene", text);
    return engine::Scenes::LoadNow("Test");
  }
  /// What is wrong with a scene of this text, as "line: mistake".
  std::string Mistake(const std::string& text) {
    try {
      Load(text);
      return "none";
    } catch (const std::exception& error) {
      std::string what = error.what();
      size_t place = what.rfind("Test.scene:");
      return place == what.npos ? what : what.substr(place + 11);
    }
  }

  std::filesystem::path folder;
};
