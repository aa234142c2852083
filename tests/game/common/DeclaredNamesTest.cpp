/*
 * Checks that names written down twice agree. The first test lays altered copies of content files
 * over the real ones, runs the content checker and searches its joined answers for three
 * complaints. The second walks the type registry and compares what C++ says an object is with the
 * bases its registered row leads to.
 */
#include <fstream>
#include <memory>
#include <regex>
#include <sstream>

#include "engine/scene/ContentCheck.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

using DeclaredNames = LevelWorld;

TEST_F(DeclaredNames, RenamingInTheContentWhatTheCodeUsesFailsTheLevelChecker) {
  const auto write = [&](const char* file, const std::string& text) {
    std::filesystem::create_directories((folder / "renamed" / file).parent_path());
    std::ofstream(folder / "renamed" / file) << text;
  };
  // Reads through Content::Find, so it sees the unaltered file only while the renamed folder is
  // not yet laid over the content. The name is a regular expression, and every match in the text
  // is replaced.
  const auto renamed = [](const char* file, const char* name, const char* newName) {
    std::stringstream text;
    text << std::ifstream(Content::Find(file)).rdbuf();
    return std::regex_replace(text.str(), std::regex(name), newName);
  };
  // Under other file names: machines that were read stay for the tests that follow.
  write("animators/OtherLever.clips", renamed("animators/Lever.clips", "pull_right_middle", "renamed"));
  // Two replacements are needed: the state gets its new name, and the machine must point at the
  // copied clips instead of the real ones.
  write("animators/OtherLever.animator",
        std::regex_replace(renamed("animators/Lever.animator", "pull_right_middle", "renamed"),
                           std::regex("clips Lever"), "clips OtherLever"));
  write("animators/OtherYsra.animator", renamed("animators/Ysra.animator", "LeverHold", "Renamed"));
  write("props/other-lever.object", renamed("props/lever.object", "machine=Lever", "machine=OtherLever"));
  write("people/Other.object", renamed("people/Ysra.object", "machine=Ysra", "machine=OtherYsra"));
  write("input/controls", renamed("input/controls", "ToggleDiaryTab", "Renamed"));
  Content::Refresh();
  Content::LayOver(folder / "renamed");

  std::string mistakes;
  for (const std::string& mistake : ContentCheck::Run()) mistakes += mistake + "\n";
  for (const char* mistake : {"has no state \"Lever_pull_right_middle\"", "has no parameter \"LeverHold\"",
                              "needs the action \"ToggleDiaryTab\""}) {
    EXPECT_NE(mistakes.find(mistake), std::string::npos) << mistake << " is not among:\n" << mistakes;
  }
}

// A row that skips a base with a row loses that base's fields and operations, and lookups miss the class.
TEST_F(DeclaredNames, EachComponentNamesItsNearestBase) {
  for (const TypeInfo* type : Types::All()) {
    if (!type->createComponent) continue;
    if (type->name.find("Test") != std::string::npos) continue;  // stand-ins of tests may do so on purpose
    const std::unique_ptr<Component> component(type->createComponent());
    for (const TypeInfo* base : Types::All()) {
      // The object itself is asked, so a base counts even if the row of the type leaves it out.
      if (!base->isInstance || !base->isInstance(*component)) continue;
      EXPECT_TRUE(type->Is(*base)) << "the row of " << type->name << " skips its base " << base->name;
    }
  }
}
