/*
 * Pins the results of small helpers for sorting, enums, paths, log lines and number ranges, each
 * by fixed inputs and expected values, with no game world behind them.
 */
#include <gtest/gtest.h>

#include "game/common/EnumUtil.h"
#include "game/common/Helper.h"
#include "game/common/Logger.h"
#include "game/common/NaturalComparer.h"
#include "game/common/PathExtensions.h"
#include "game/narrative/diary/Diary.h"

using namespace VesperinYsra;

TEST(NaturalComparer, SortsAsPeopleDo) {
  NaturalComparer comparer;
  // Digits compare as numbers, so 2 comes before 10; spaces and leading zeros do not count. The
  // eleven nines do not fit into 32 bits and must still sort as the larger number.
  const struct {
    const char *first, *second;
    int order;
  } cases[] = {
      {"a2", "a10", -1}, {"a b", "ab", 0}, {"a01", "a1", 0},          {"abc1", "abc", -1},
      {"b1", "a2", 1},   {"10b", "9b", 1}, {"x99999999999", "x1", 1}, {"", "", 0},
  };
  for (const auto& row : cases) {
    const int order = comparer.Compare(row.first, row.second);
    EXPECT_EQ((order > 0) - (order < 0), row.order) << row.first << " and " << row.second;
    // Swapping the two sides must give exactly the negated result, or a sort could contradict
    // itself.
    EXPECT_EQ(comparer.Compare(row.second, row.first), -order);
  }
}

TEST(EnumUtil, KnowsNamesAndNeighbours) {
  EXPECT_EQ(EnumUtil::ParseEnum<DiaryTabs>("collectables"), DiaryTabs::Collectables);
  EXPECT_EQ(EnumUtil::ParseEnum<DiaryTabs>("0"), DiaryTabs::Story);
  EXPECT_ANY_THROW(EnumUtil::ParseEnum<DiaryTabs>("Maps"));
  // Collectables is followed by Story, as the step wraps round.
  EXPECT_EQ(EnumUtil::Next(DiaryTabs::Collectables), DiaryTabs::Story);
  EXPECT_EQ(EnumUtil::GetRandomEnumValue<DiaryTabs>(), DiaryTabs::Story);
}

TEST(PathExtensions, ChangeOnlyTheName) {
  EXPECT_EQ(PathExtensions::CombineMany({"saves", "Chapter1", "a.json"}), "saves/Chapter1/a.json");
  EXPECT_EQ(PathExtensions::AddSuffixToFileNameInPath("saves/a.json", "(1)"), "saves/a(1).json");
  EXPECT_EQ(PathExtensions::RemoveSuffixFromFileNameInPath("saves/a(1).json", "(1)"), "saves/a.json");
}

TEST(Logger, HeadsItsLines) {
  EXPECT_EQ(Logger::GetMessage("No data has been loaded!", LogCategory::Save, {"AndroidAdapter"}),
            "Save::AndroidAdapter: No data has been loaded!");
  EXPECT_EQ(Logger::GetMessage({}, LogCategory::Audio), "Audio: Null");
  EXPECT_EQ(Logger::GetMessage({}, LogCategory::Audio, {"A", "B"}), "Audio::A->B: ");
}

TEST(Helper, MapsRangesBothWays) {
  // 20 is a quarter of the way from 0 to 80, and a quarter of the way from 1 down to 0 is 0.75.
  // The input 100 stops at the end of the range.
  EXPECT_EQ(Helper::ValueMapping(20, 0, 80, 1, 0), 0.75f);
  EXPECT_EQ(Helper::ValueMapping(100, 0, 80, 1, 0), 0);
  // The size is clamped and the sign kept; zero counts as positive.
  EXPECT_EQ(MathUtility::SignedClamp(-5, 1, 2), -2);
  EXPECT_EQ(MathUtility::SignedClamp(0, 1, 2), 1);
}
