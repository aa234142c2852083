/*
 * Checks the sound script in two ways: the game's own script must name only files that exist, and
 * faulty scripts must be refused with a message that tells the line and the reason. The faulty
 * ones are written to a folder laid over the content, so they are read the same way as the real
 * one.
 */
#include "engine/audio/internal/SoundScript.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/scene/Content.h"

using namespace engine;

TEST(SoundScriptTest, EverySoundOfTheGameHasItsFiles) {
  SoundScript script = SoundScript::Read("sound/sounds");
  EXPECT_TRUE(script.events.contains("Music_start_ALL"));
  for (const SoundInfo& sound : script.sounds) {
    for (const std::string& file : sound.files) {
      EXPECT_FALSE(Content::Find("sound/" + file).empty()) << sound.name << ": " << file;
    }
  }
}

TEST(SoundScriptTest, MistakesNameTheirLine) {
  struct {
    const char* text;
    // Only a part of the message, beginning with the line number.
    const char* expected;
  } cases[] = {
      {"sound bell\n  bus main", ":2: there is no bus \"main\""},
      {"event Ring play bell", ":1: there is no sound \"bell\""},
      {"event Ring stop Bell", ":1: there is no event \"Bell\""},
      {"event Ring sing", ":1: a step begins with play"},
      {"bus main\n  volume Loud (0, 1)", ":2: there is no parameter \"Loud\""},
      {"parameter Loud 1\nbus main\n  volume Loud (1, 1) (0, 1)",
       ":3: the points do not go from left to right"},
      {"sund bell", ":1: this begins with none"},
  };
  // The process id keeps test runs at the same time out of each other's folder.
  std::filesystem::path folder = testing::TempDir() + "sounds-" + std::to_string(getpid());
  std::filesystem::create_directories(folder);
  for (const auto& row : cases) {
    std::ofstream(folder / "sounds") << row.text;
    Content::LayOver(folder);
    try {
      SoundScript::Read("sounds");
      // Reached only if the faulty text was accepted; it marks the failure and lets the other rows
      // run.
      ADD_FAILURE() << row.text;
    } catch (const std::exception& error) {
      EXPECT_NE(std::string(error.what()).find(row.expected), std::string::npos) << error.what();
    }
    Content::Refresh();
  }
  std::filesystem::remove_all(folder);
}
