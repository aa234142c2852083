// With YSRA_PICTURES=FOLDER these also draw, and leave a picture each.

#include <cstdlib>

#include "engine/animation/Animator.h"
#include "engine/app/Window.h"
#include "engine/base/Background.h"
#include "engine/input/Input.h"
#include "engine/input/TestDevices.h"
#include "engine/platform/Platform.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/Screen.h"
#include "engine/scene/Content.h"
#include "engine/ui/RectTransform.h"
#include "game/debug/DebugUtility.h"
#include "game/debug/menu/DebugManager.h"
#include "game/scripting/graph/DialogNode.h"
#include "game/scripting/graph/EventNode.h"
#include "game/scripting/progression/ProgressionEvent.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

namespace {

// Stands in a scene as an owner of nodes and draws them each frame in the order in which they were
// added.
class Graph : public Component {
 public:
  // Held by pointer, so the references that Add returns stay valid when the vector grows.
  std::vector<std::unique_ptr<EventSystemNode>> nodes;

  template <class Node, class... Arguments>
  Node& Add(Arguments&&... arguments) {
    nodes.push_back(std::make_unique<Node>(std::forward<Arguments>(arguments)...));
    return static_cast<Node&>(*nodes.back());
  }
  void OnFrame() override {
    for (const auto& node : nodes) node->Draw();
  }
};
COMPONENT(Graph, Component) {}

class DeveloperToolsTest : public World {
 protected:
  // Null unless the variable is set; then no picture is taken and the window is only a size.
  const char* const pictures = std::getenv("YSRA_PICTURES");
  TestDevices input;

  void SetUp() override {
    World::SetUp();
    // The size is the same with and without pictures, so the click positions in the tests hold for
    // both.
    Window::Open("test", 960, 540, pictures ? Window::Mode::Hidden : Window::Mode::Nothing);
    Background::SetExact(true);
    Folders::SetData(temporary.path);
    Content::LayOver("tests/content");
    Scenes::LoadNow("DeveloperTools");
    input.Use(TestDevices::Kind::Keyboard);
    Frames(5);
  }
  void TearDown() override {
    // The world goes first, while the window is still open.
    World::TearDown();
    Window::Close();
  }
  static Ref<SceneObject> Object(const char* path) { return SceneObject::FindByPath(path); }
  void Shoot(const std::string& name) {
    if (pictures) Screen::Capture(pictures + ("/" + name + ".png"));
    // Runs with or without a picture, so that both ways of testing pass through the same number of
    // frames.
    Frames();
  }
  /// In pixels from the upper left corner, as windows are laid out.
  static void Click(float x, float y) {
    // Input counts y from the bottom: in a window 540 high, 37 from the top becomes 503.
    Input::PutFinger(0, {x, float(Screen::Height()) - y});
    Frames(2);
    Input::LiftFinger(0);
    Frames(2);
  }
};

TEST_F(DeveloperToolsTest, TheRecorderGoesBackInTimeAndPlaysOn) {
  const Ref<Animator> animator = Object("Dancer")->GetComponent<Animator>();
  Object("Dancer")->SetActive(true);
  animator->Play("Walk");
  animator->SetFloat("WalkRate", 1);
  Frames(30);
  Click(20, 37);  // Pause
  const float paused = animator->StateTime();
  Frames(10);
  EXPECT_EQ(animator->StateTime(), paused);
  // The first click has turned the button at this spot from Pause into Prev.
  for (int i = 0; i < 3; ++i) Click(20, 37);  // Prev
  // State time is a share of the state's length, so the product is in seconds: three steps back of
  // about 0.03 each.
  EXPECT_NEAR((paused - animator->StateTime()) * animator->GetState().length, 0.09f, 0.02f);
  Shoot("recorder");
  Click(65, 37);  // Play
  Frames(20);
  // It has to run past the point of the pause, not just up to it.
  EXPECT_GT(animator->StateTime(), paused);
}

TEST_F(DeveloperToolsTest, TheSwitcherTurnsOnWhatItTurnedOffLast) {
  Object("Switcher")->SetActive(true);
  // A push down turns off the first crate that is still on, and a push up brings back the one
  // turned off last: after 000 that is Crate3, giving 001. Neither does anything at its end of the
  // row, nor does Interact without a push.
  for (const auto& [push, expected] : {std::pair{-1, "011"},
                                       {1, "111"},
                                       {1, "111"},
                                       {0, "111"},
                                       {-1, "011"},
                                       {-1, "001"},
                                       {-1, "000"},
                                       {-1, "000"},
                                       {1, "001"}}) {
    input.Push("Vertical", float(push));
    Frames(2);
    input.Press("Interact");
    Frames(2);
    // Lets go of the stick, so that each round's push starts from rest.
    input.LetGoOfAll();
    std::string shown;
    for (const char* name : {"Crate1", "Crate2", "Crate3"}) shown += Object(name)->IsActiveSelf() ? '1' : '0';
    EXPECT_EQ(shown, expected);
  }
  Shoot("switcher");
}

TEST_F(DeveloperToolsTest, FilesAreListedAndMemoryIsRead) {
  const std::filesystem::path folder = temporary.path / "CustomSaveFiles/Chapter1/Mine";
  std::filesystem::create_directories(folder);
  WriteFileSafely(folder / "one.json", "{}");
  std::vector<std::string> lines;
  Object("Files")->SetActive(true);
  Frames(3);
  Shoot("files");
  Log::SetListener([&](LogLevel, const std::string& line) { lines.push_back(line); });
  Click(100, 165);
  // Other parts of the game may log during the click too. What remains must be exactly one line,
  // the path of the one file.
  std::erase_if(lines, [](const std::string& line) { return !line.starts_with("savefile: "); });
  EXPECT_EQ(lines, std::vector{"savefile: " + (folder / "one.json").string()});
  Object("Files")->SetActive(false);
  Object("Memory")->SetActive(true);
  Frames(3);
  Shoot("memory");
}

TEST_F(DeveloperToolsTest, WhatIsOnlyForDebuggingShowsOnlyThere) {
  DebugManager& debug = *DebugManager::Instance;
  EXPECT_TRUE(Object("Hint")->IsActiveSelf());  // the sequence could still switch debug mode on
  debug.canBeActivatedWithCheatcode = false;
  // The original hint has already decided to show itself. Only a new copy decides under the
  // changed setting, in its first frame.
  SceneObject& hint = Copy(*Object("Hint"));
  Frames();
  EXPECT_FALSE(hint.IsActiveSelf());

  // The scene may have lines of its own, so the checks count from here. isActive adds 0 or 1: only
  // debug mode draws the rectangle.
  const size_t lines = SceneObject::FindAll<LineRenderer>().size();
  for (const bool isActive : {false, true}) {
    debug.isActive = isActive;
    DebugUtility::DrawUIRect(*Object("Hint"), Color::White(), 0.1f);
    EXPECT_EQ(SceneObject::FindAll<LineRenderer>().size(), lines + isActive);
  }
  // Enough frames for the rectangle's 0.1 seconds to run out, after which its line must be gone.
  Frames(10);
  EXPECT_EQ(SceneObject::FindAll<LineRenderer>().size(), lines);
}

TEST_F(DeveloperToolsTest, NodesOfTheGraphDrawAndAnswerTheirButtons) {
  using Call = EventNode::CallState;
  // Turns a place counted from the upper left into a rectangle with y upwards, 160 high: at(0,
  // 170) reaches from y 210 to 370.
  const auto at = [](float x, float y, float width = 300) {
    return Rect{{x, 540 - y - 160}, {x + width, 540 - y}};
  };
  Graph& graph = Make<Graph>();
  auto& talk = graph.Add<EventNode_Interactable>(Object("Talk"), Call::Main, nullptr);
  auto& target = graph.Add<EventNode_ZuviTarget>(Object("Cylinder"), Call::Main, nullptr);
  auto& bell = graph.Add<EventNode_EventAction>(Object("Bell"), Call::OnCompleted, &talk);
  auto& step = graph.Add<ProgressionEventNode>(at(0, 170), &bell,
                                               *Object("Story/Ring")->GetComponent<ProgressionEvent>());
  auto& lines = graph.Add<DialogNode>(Object("Talk"), nullptr, DialogNode::DialogState::Main);
  talk.SetWindowRect(at(0, 0));
  target.SetWindowRect(at(310, 0));
  bell.SetWindowRect(at(620, 0));
  bell.attachedNodes[&target] = Call::TriggerWhenTriggered;
  bell.selected = true;
  lines.SetWindowRect(at(310, 170, 600));
  EXPECT_EQ(bell.scriptsAttached, 2);
  // The window grows from its 160 by 22 for each line of the dialog.
  EXPECT_EQ(lines.windowRect.Height(), 160 + 22 * lines.lineAmount);
  EXPECT_GT(lines.lineAmount, 1);

  // One button adds 1 and the other 10, so 11 shows that each of the two answered once.
  int presses = 0;
  talk.ButtonPress.Add(&graph, [&](EventNode&) { ++presses; });
  step.ShowProgressionEvents.Add(&graph, [&](ProgressionEventNode&) { presses += 10; });
  // The nodes have to be drawn before their buttons can be clicked.
  Frames(2);
  Click(50, 86);   // Show Dialog
  Click(50, 223);  // Show Progression Events
  Click(650, 36);  // Switch
  Click(13, 317);  // ?
  Shoot("graph");
  EXPECT_EQ(presses, 11);
  EXPECT_EQ(bell.activatorCounter, 1);
  EXPECT_TRUE(step.showComment);
  // The click on the question mark opened the comment, which makes the window higher than the 160
  // it was given.
  EXPECT_EQ(step.windowRect.Height(), 250);
}

}  // namespace
