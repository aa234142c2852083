#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "engine/time/FrameLoop.h"

/// A clean engine for each test, with the lines of its log.
class World : public testing::Test {
 public:
  std::vector<std::string> log;

  void SetUp() override {
    engine::FrameLoop::Reset();
    engine::Log::SetOutput(false);
    engine::Log::SetListener([this](engine::LogLevel level, const std::string& line) {
      if (level != engine::LogLevel::Info) log.push_back(line);
    });
  }
  void TearDown() override {
    engine::FrameLoop::Reset();
    engine::Log::SetListener({});
    engine::Log::SetOutput(true);
  }

  static void Frames(int count = 1) {
    while (count-- > 0) engine::FrameLoop::Run(1.0 / 60);
  }
  template <class T>
  static T& Make(std::string_view name = "Thing", engine::Transform* parent = nullptr) {
    return engine::SceneObject::Create(name, parent).AddComponent<T>();
  }
};
