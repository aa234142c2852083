/*
 * Plays menu pages with simulated keys and frame steps, and reads back the selected index, the
 * count of choices and which page is active. Each test builds its pages in a fresh world, shows
 * them, lets some frames pass and then presses. The index is often set by hand after showing, so a
 * case starts from a known entry. The last two tests link pages to one another and watch that
 * closing one leaves exactly the right one active.
 */
#include "game/frontend/framework/MainMenuView.h"

#include "engine/math/Random.h"
#include "tests/support/MenuWorld.h"

using namespace VesperinYsra;

class MainMenuViewTest : public MenuWorld {};

/// Counts how often it was chosen.
class TestMenuLine : public MainMenuItem {
 public:
  int chosen = 0;
  // The base is not called, so choosing such a line leaves nothing behind but the count.
  void Select() override { ++chosen; }
};
COMPONENT(TestMenuLine, MainMenuItem) {}

// Lines that cannot be seen are passed over, and never catch the selection for good.
TEST_F(MainMenuViewTest, TheSelectionMovesAmongVisibleLines) {
  // In "x.x" a step down from 0 skips the hidden 1 and lands on 2. In "xx.." a step down from 1
  // finds nothing visible below and stays at 1.
  struct {
    const char* lines;  // x: visible
    int from;
    const char* press;
    int to;
  } cases[] = {
      {"xxx", 0, "MenuDown", 1}, {"xxx", 2, "MenuDown", 2},   {"xxx", 0, "MenuUp", 0},
      {"x.x", 0, "MenuDown", 2}, {"x.x", 2, "MenuUp", 0},     {"xx..", 1, "MenuDown", 1},
      {"..x", 2, "MenuUp", 2},   {"x...x", 0, "MenuDown", 4},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.lines) + " from " + std::to_string(c.from) + " " + c.press);
    MainMenuView& page = MakePage("Page");
    for (const char* line = c.lines; *line; ++line) {
      AddLine<TestMenuLine>(page).object->SetActive(*line == 'x');
    }
    page.Show();
    Frames(6);
    page.selectedItemIndex = c.from;
    input.Press(c.press);
    Frames(8);
    EXPECT_EQ(page.selectedItemIndex, c.to);
    // The index alone could be right while another entry reacts, so the entry itself must report
    // exactly one choice.
    Press("Interact");
    Frames(6);
    EXPECT_EQ(page.options[size_t(c.to)].As<TestMenuLine>()->chosen, 1);
    Destroy(Ref<SceneObject>(page.object));
    Frames();
  }
}

// An unhurried press is one entry.
TEST_F(MainMenuViewTest, AHeldDirectionGoesOnAfterAWhile) {
  // At 60 frames a second, 25 frames are still one press and 30 bring the second entry. The 28
  // frames after that hold two more steps of 0.18 s, about 11 frames each.
  struct {
    int frames, entries;
  } cases[] = {{1, 1}, {14, 1}, {25, 1}, {30, 2}, {58, 4}};
  for (const auto& c : cases) {
    MainMenuView& page = MakePage("Page");
    page.inputDelay = 0.18f;
    // Nine lines keep the end of the list out of reach, as the longest hold gets no further than
    // entry 4.
    for (int line = 0; line < 9; ++line) AddLine(page);
    page.Show();
    Frames(6);
    for (const char* action : {"MenuDown", "Vertical"}) {
      page.selectedItemIndex = 0;
      action == std::string("Vertical") ? input.Push(action, -1) : input.Hold(action);
      Frames(c.frames);
      input.LetGoOfAll();
      // The count is read only after the release, so letting go must not add an entry.
      Frames(15);
      EXPECT_EQ(page.selectedItemIndex, c.entries) << action << " for " << c.frames;
    }
    Destroy(Ref<SceneObject>(page.object));
    Frames();
  }
}

TEST_F(MainMenuViewTest, AGridIsWalkedInAllDirections) {
  MainMenuView& page = MakePage("Page");
  page.useGridMovement = true;
  for (int i = 0; i < 5; ++i) {
    // Three columns, with rows going down in negative y: entries 0, 1, 2 above, and 3, 4 below.
    // Entry 4 is at (100, -100).
    AddLine(page).GetComponent<RectTransform>()->anchoredPosition = {float(i % 3) * 100, float(i / 3) * -100};
  }
  page.Show();
  Frames(6);
  // Each step starts where the last one ended: 0, 1, 4, then nothing to the right of 4, then 3, 0,
  // and nothing above 0.
  struct {
    const char* press;
    int at;
  } steps[] = {{"MenuRight", 1}, {"MenuDown", 4}, {"MenuRight", 4},
               {"MenuLeft", 3},  {"MenuUp", 0},   {"MenuUp", 0}};
  for (const auto& step : steps) {
    Press(step.press);
    EXPECT_EQ(page.selectedItemIndex, step.at) << step.press;
  }
}

TEST_F(MainMenuViewTest, EntriesCanGoWhileTheyAreSelected) {
  MainMenuView& page = MakePage("Page");
  for (int i = 0; i < 3; ++i) AddLine<TestMenuLine>(page);
  page.Show();
  Frames(6);
  page.selectedItemIndex = 2;
  // The selected index 2 now points past the two entries left, and the next press must reach the
  // new last one.
  page.RemoveOption(page.options[2]);
  Press("Interact");
  Frames(6);
  EXPECT_EQ(page.options[1].As<TestMenuLine>()->chosen, 1);
  page.options.clear();
  page.selectedItemIndex = -1;
  page.Show();
  Frames(6);
  Press("MenuDown");
  Press("Interact");
  // The message is evaluated only when the check fails, so front() is not called on an empty log.
  EXPECT_TRUE(log.empty()) << log.front();
}

// The press that closes a page is not read by the one behind it.
TEST_F(MainMenuViewTest, OnePressLeavesOnePage) {
  MainMenuView& first = MakePage("First");
  MainMenuView& second = MakePage("Second");
  MainMenuView& third = MakePage("Third");
  AddPage(first, second);
  AddPage(second, third);
  for (MainMenuView* page : {&first, &second}) {
    // As behind a list of choices: still to be seen, and active at once.
    page->canvasGroup->alpha = 1;
  }
  third.Show();
  Frames(6);
  input.Press("ExitMenu");
  Frames();
  // Second becomes active one frame after the press. If it read that press too, it would close and
  // First would be active.
  second.SetIsActive(true);
  Frames(10);
  EXPECT_TRUE(second.IsActive());
  EXPECT_FALSE(first.IsActive());
}

// Whatever is pressed, and whenever the menu goes out of sight: in the end one page waits for the player.
TEST_F(MainMenuViewTest, NoOrderOfPressesLeavesThePlayerWithoutAPage) {
  SceneObject& menu = SceneObject::Create("Menu");
  MainMenuView& root = MakePage("Root");
  std::vector<MainMenuView*> pages{&root};
  for (int i = 0; i < 3; ++i) {
    MainMenuView& page = MakePage("Page");
    // With i / 2 as the parent, the first two pages hang below Root and the third below the first
    // of these.
    AddPage(*pages[size_t(i) / 2], page);
    AddLine(page).returnOnSelection = true;
    page.triggerInstantlyWhenHiding = i % 2 == 0;
    pages.push_back(&page);
  }
  for (MainMenuView* page : pages) page->transform->SetParent(&menu.GetTransform());
  root.Show();
  Frames(10);
  // A fixed seed repeats the same presses in each run, so the number in a failure message can be
  // followed up.
  Random::Seed(7);
  const char* presses[] = {"Interact", "ExitMenu", "MenuDown", "MenuUp"};
  for (int i = 0; i < 3000; ++i) {
    input.Press(presses[Random::Range(0, 4)]);
    Frames(Random::Range(1, 6));
    if (Random::Range(0, 20) == 0) {
      menu.SetActive(false);
      Frames(Random::Range(1, 4));
      menu.SetActive(true);
    }
    if (i % 10 != 0) continue;
    // Pages may be changing over at the moment of the last press, so they get 20 frames to settle
    // before they are counted.
    Frames(20);
    int active = 0;
    for (const MainMenuView* page : pages) active += page->IsInteractable() && page->IsVisible();
    ASSERT_EQ(active, 1) << "after " << i << " presses";
  }
  EXPECT_TRUE(log.empty()) << log.front();
}
