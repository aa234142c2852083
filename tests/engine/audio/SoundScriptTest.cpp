#include "engine/audio/SoundScript.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

using namespace engine;

TEST(SoundScriptTest, EverySoundOfTheGameHasItsFiles) {
  SoundScript script = SoundScript::Read("content/sound/sounds.json");
  EXPECT_TRUE(script.events.contains("Music_start_ALL"));
  for (const SoundInfo& sound : script.sounds) {
    for (const std::string& file : sound.files) {
      EXPECT_TRUE(std::filesystem::exists("content/sound/" + file)) << sound.name << ": " << file;
    }
  }
}

TEST(SoundScriptTest, MistakesNameTheirEntry) {
  struct {
    const char* text;
    const char* expected;
  } cases[] = {
      {R"({"sounds": {"bell": {"bus": "main"}}})", "sounds, \"bell\": there is no bus \"main\""},
      {R"({"events": {"Ring": "bell"}})", "events, \"Ring\": there is no sound \"bell\""},
      {R"({"events": {"Ring": {"stop": "Bell"}}})", "events, \"Ring\": there is no event \"Bell\""},
      {R"({"events": {"Ring": {"sing": 1}}})", "events, \"Ring\": a step plays"},
      {R"({"buses": {"main": {"volume": {"Loud": [[0, 1]]}}}})", "buses, \"main\": there is no parameter \"Loud\""},
      {R"({"events": )", "parse error at line 1"},
  };
  std::string file = testing::TempDir() + "sounds.json";
  for (const auto& row : cases) {
    std::ofstream(file) << row.text;
    try {
      SoundScript::Read(file);
      ADD_FAILURE() << row.text;
    } catch (const std::exception& error) {
      EXPECT_NE(std::string(error.what()).find(row.expected), std::string::npos) << error.what();
    }
  }
}
