#pragma once

#include <gtest/gtest.h>

#include <map>
#include <string>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "engine/time/FrameLoop.h"

/// A clean engine for each test. An error in the log fails the test, unless ExpectError announces it.
class World : public testing::Test {
 public:
  const engine::TemporaryFolder temporary;
  std::vector<std::string> log;  ///< warnings and errors

  void SetUp() override {
    engine::FrameLoop::Reset();
    engine::Log::SetOutput(false);
    engine::Log::SetListener([this](engine::LogLevel level, const std::string& line) {
      if (level != engine::LogLevel::Info) log.push_back(line);
      if (level == engine::LogLevel::Error) ++errors[line];
    });
  }
  void TearDown() override {
    engine::FrameLoop::Reset();
    engine::Log::SetListener({});
    engine::Log::SetOutput(true);
    CheckErrors();
  }

  /// Errors that hold this text are part of the test, before or after this call. At least one must come.
  void ExpectError(std::string text) { announced.push_back({std::move(text), true}); }
  /// The same for errors that may or may not come, as in random runs.
  void AllowError(std::string text) { announced.push_back({std::move(text), false}); }

  static void Frames(int count = 1) {
    while (count-- > 0) engine::FrameLoop::Run(1.0 / 60);
  }
  template <class T>
  static T& Make(std::string_view name = "Thing", engine::Transform* parent = nullptr) {
    return engine::SceneObject::Create(name, parent).AddComponent<T>();
  }

 private:
  struct Announcement {
    std::string text;
    bool isMissing;
  };
  std::vector<Announcement> announced;
  std::map<std::string, int> errors;  ///< with how often each came

  void CheckErrors() {
    for (const auto& [line, count] : errors) {
      bool isAnnounced = false;
      for (Announcement& announcement : announced) {
        if (line.find(announcement.text) == line.npos) continue;
        isAnnounced = true;
        announcement.isMissing = false;
      }
      if (!isAnnounced) ADD_FAILURE() << "Logged " << count << " times: " << line;
    }
    for (const Announcement& announcement : announced) {
      if (announcement.isMissing) ADD_FAILURE() << "No error was logged with: " << announcement.text;
    }
    errors.clear();
    announced.clear();
  }
};
