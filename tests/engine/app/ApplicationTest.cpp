/*
 * Checks who hears of a change of focus and of the end, and that a visible window cannot start
 * without a display. Hearer notes what it is told in order, and its throwing shows that one
 * failing component does not stop the next.
 */
#include "engine/app/Application.h"
#include "tests/support/World.h"

using namespace engine;

namespace {

struct Hearer : Component {
  std::vector<std::string> heard;
  void OnFocusChanged(bool hasFocus) override {
    heard.push_back(hasFocus ? "back" : "away");
    // Thrown after the note is taken, so "away" is still in the list.
    if (!hasFocus) throw std::runtime_error("cannot be left");
  }
  void OnQuit() override { heard.push_back("quit"); }
};
COMPONENT(Hearer, Component) {}

class ApplicationTest : public World {};

TEST_F(ApplicationTest, TellsEachChangeOnceAndTheEndBeforeIt) {
  ExpectError("cannot be left");
  auto &first = Make<Hearer>("First"), &second = Make<Hearer>("Second"), &asleep = Make<Hearer>("Asleep");
  asleep.object->SetActive(false);
  // The first true and the second false change nothing, which leaves one "away" and one "back".
  for (const bool has : {true, false, false, true}) Application::ChangeFocus(has);
  Application::Quit();
  Application::Quit();
  const std::vector<std::string> all{"away", "back", "quit"};
  EXPECT_EQ(first.heard, all);
  EXPECT_EQ(second.heard, all) << "an error of another keeps nobody from hearing";
  EXPECT_TRUE(asleep.heard.empty());
  // One error from each of the two active hearers.
  EXPECT_EQ(log.size(), 2u);
}

TEST_F(ApplicationTest, NeedsADisplayForAVisibleWindow) {
  unsetenv("WAYLAND_DISPLAY");
  setenv("DISPLAY", ":999", true);
  EXPECT_THROW(Application::Start({.title = "", .isPlay = true}), std::runtime_error);
}

}  // namespace
