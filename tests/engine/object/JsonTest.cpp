/*
 * Checks that records survive Json::Write and Json::Read, and which texts are refused. Save has a
 * map that is not a field: BeforeWrite copies it into pairs, and AfterRead builds it again from
 * them.
 */
#include "engine/object/Json.h"

#include "tests/support/World.h"

using namespace engine;

namespace {

enum class Quality { Low, High };
struct Pair {
  std::string key;
  int value = 0;
};
RECORD(Pair) {
  FIELD(key);
  FIELD(value);
}
struct Save {
  int version = 1;
  int64_t ticks = 0;
  float volume = 0.8f;
  bool isNew = true;
  Quality quality = Quality::High;
  std::vector<Pair> pairs;
  std::vector<std::string> names;
  std::map<std::string, int> table;

  void BeforeWrite() {
    // Emptied first, or a second write would add the entries again. The map yields its keys in
    // order, so the text is the same for the same content.
    pairs.clear();
    for (auto& [key, value] : table) pairs.push_back({key, value});
  }
  void AfterRead() {
    table.clear();
    for (Pair& pair : pairs) {
      // emplace reports false for a key that is already there. The last text of
      // ReadsOverWhatIsThere fails here.
      if (!table.emplace(pair.key, pair.value).second) throw JsonError("twice: " + pair.key);
    }
  }
};
RECORD(Save) {
  FIELD(version);
  FIELD(ticks);
  FIELD(volume);
  FIELD(isNew);
  FIELD(quality);
  FIELD(pairs);
  FIELD(names);
}

}  // namespace

TEST(Json, WritesFieldsInOrderWithTheStepsAround) {
  // The ticks are 2^53 + 1, which a double cannot hold, so the number must not pass through one.
  // The float 0.8f has to come out as 0.8, without the digits of its rounding.
  Save save{.ticks = 9007199254740993, .names = {"a \"b\"\n"}};
  save.table = {{"x", 1}, {"y", -2}};
  EXPECT_EQ(
      Json::Write(save, false),
      "{\"version\":1,\"ticks\":9007199254740993,\"volume\":0.8,\"isNew\":true,\"quality\":1,"
      "\"pairs\":[{\"key\":\"x\",\"value\":1},{\"key\":\"y\",\"value\":-2}],\"names\":[\"a \\\"b\\\"\\n\"]}");
  Save copy;
  Json::Read(Json::Write(save), copy);
  EXPECT_EQ(copy.table, save.table);
  EXPECT_EQ(copy.ticks, save.ticks);
  EXPECT_EQ(copy.names, save.names);
}

TEST(Json, WhatItWritesCanBeReadAlsoWithABrokenByte) {
  // The second name has a lone byte that is not UTF-8, the third a two-byte character cut in half.
  // Writing replaces either with U+FFFD and keeps the rest.
  Save save{.names = {"K\u00e4the", "K\xe4the", "\xc3"}};
  Save copy;
  Json::Read(Json::Write(save), copy);
  EXPECT_EQ(copy.names, (std::vector<std::string>{"K\u00e4the", "K\uFFFDthe", "\uFFFD"}));
}

TEST(Json, ReadsOverWhatIsThere) {
  Save save{.version = 5, .names = {"a", "b"}};
  // An empty text changes nothing.
  Json::Read("", save);
  // Fields not in the text keep their value, unknown ones are skipped, and a list is replaced, not
  // added to.
  Json::Read(R"({"volume": 1, "unknown": [1], "names": ["c"], "quality": 0})", save);
  EXPECT_EQ(save.version, 5);
  EXPECT_EQ(save.volume, 1);
  EXPECT_EQ(save.names, std::vector<std::string>{"c"});
  EXPECT_EQ(save.quality, Quality::Low);
  // Cut short, not an object, text for a number, a number beyond the 2147483647 of an int, and a
  // key given twice.
  for (const char* text : {"{", "[1]", R"({"version": "5"})", R"({"version": 99999999999})",
                           R"({"pairs": [{"key": "a"}, {"key": "a"}]})"}) {
    EXPECT_THROW(Json::Read(text, save), JsonError) << text;
  }
}
