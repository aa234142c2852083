/*
 * Touches buttons, sliders and scroll views with a simulated finger and checks what they report. A
 * touch is put down or lifted, frames run so that the controls notice it, and the calls they make
 * end up as lines in Notebook or as values in a local list. Taken hands out the lines and empties
 * the list, so each check sees only what came since the last one. Screen and canvas have the same
 * size, which makes finger positions and units the same.
 */
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "tests/engine/ui/Parts.h"
#include "tests/support/World.h"

namespace engine {

/// Writes down what it is asked to do.
class Notebook : public Component {
 public:
  // Shared by all Notebooks and independent of their lives, so lines stay readable after an object
  // is destroyed. For the same reason SetUp has to clear them.
  static inline std::vector<std::string> lines;
  void Note(std::string line) { lines.push_back(line); }
  void NoteNumber(float number) { lines.push_back(std::to_string(int(number))); }
  void Fail() { throw std::runtime_error("as told"); }
  void DestroyObject() { Destroy(object); }
};
// Controls call these by name and with their argument as text, such as "7" for NoteNumber, so a
// function that a test wires up must be listed here.
COMPONENT(Notebook, Component) {
  OPERATION(Note);
  OPERATION(NoteNumber);
  OPERATION(Fail);
  OPERATION(DestroyObject);
}

namespace {

using Lines = std::vector<std::string>;

class Controls : public World {
 protected:
  void SetUp() override {
    World::SetUp();
    Screen::SetResolution(400, 300);
    canvas = MakeCanvas();
    canvas->referenceSize = {400, 300};
    Notebook::lines.clear();
    // The object is kept rather than the component, since wired calls name an object and an
    // operation.
    notebook = Make<Notebook>("Notebook").object;
  }
  Button& MakeButton(std::string_view name, Vector2 size, Component* parent = nullptr) {
    RectTransform& part = Part(parent ? *parent : *canvas, name, size);
    // The image is what a touch lands on; a button without one would have no surface.
    part.object->AddComponent<Image>();
    return part.object->AddComponent<Button>();
  }
  void Down(Vector2 place) { Input::PutFinger(0, place), Frames(); }
  // A frame runs with the finger down before it is lifted, so a Tap is seen as a press and then a
  // release.
  void Up() { Input::LiftFinger(0), Frames(2); }
  void Tap(Vector2 place) { Down(place), Up(); }
  // Leaves an empty list behind, so a line cannot be counted in two checks.
  static std::vector<std::string> Taken() { return std::exchange(Notebook::lines, {}); }

  Ref<Canvas> canvas;
  Ref<SceneObject> notebook;
  static constexpr Vector2 middle{200, 150};
};

TEST_F(Controls, ButtonsCallTheSceneFirstAndThenSubscribers) {
  ExpectError("ended early: as told");
  Button& button = MakeButton("Button", {100, 50});
  // The failing call stands in the middle on purpose: "7" and the subscriber after it must still
  // be reached, and the error must be logged once.
  button.onClick = {{notebook, "Note", "wired"}, {notebook, "Fail"}, {notebook, "NoteNumber", "7"}};
  button.onPress = {{notebook, "Note", "pressed"}};
  button.onRelease = {{notebook, "Note", "released"}};
  button.Clicked.Add(notebook->GetComponent<Notebook>().Get(),
                     [] { Notebook::lines.push_back("subscribed"); });

  Down(middle);
  EXPECT_EQ(Taken(), Lines{"pressed"});
  Up();
  EXPECT_EQ(Taken(), (Lines{"released", "wired", "7", "subscribed"}));
  EXPECT_EQ(log.size(), 1u) << "only the failing call is logged";

  // A finger that goes elsewhere clicks nothing.
  Down(middle), Down({10, 10}), Up();
  EXPECT_EQ(Taken(), (Lines{"pressed", "released"}));
  Tap({10, 10});
  EXPECT_EQ(Taken(), Lines{});

  Time::SetScale(0);
  // With press and release emptied, the three lines left are "wired", "7" and "subscribed"; the
  // failing call writes none.
  button.onPress = button.onRelease = {};
  Tap(middle);
  EXPECT_EQ(Taken().size(), 3u) << "menus work while time stands still";
}

TEST_F(Controls, ThatAreCoveredOrSwitchedOffStayQuiet) {
  Button& button = MakeButton("Button", {100, 50});
  button.onClick = {{notebook, "Note", "click"}};
  CanvasGroup& group = button.object->AddComponent<CanvasGroup>();
  struct Case {
    const char* name;
    std::function<void(bool)> set;
  };
  // The cover is added after the button and so lies over it. It starts switched off, as otherwise
  // it would silence the other cases as well.
  RectTransform& cover = Part(*canvas, "Cover", {400, 300});
  Image& sheet = cover.object->AddComponent<Image>();
  cover.object->SetActive(false);
  for (const Case& row : std::initializer_list<Case>{
           {"not interactable", [&](bool on) { button.interactable = !on; }},
           {"in a group that is not", [&](bool on) { group.interactable = !on; }},
           {"transparent", [&](bool on) { group.alpha = on ? 0 : 1; }},
           {"let through", [&](bool on) { group.blocksTouches = !on; }},
           {"disabled", [&](bool on) { button.SetEnabled(!on); }},
           {"inactive", [&](bool on) { button.object->SetActive(!on); }},
           {"covered", [&](bool on) { cover.object->SetActive(on); }},
       }) {
    // Each case is switched on and off again. The click that comes back proves that this case
    // alone kept the button quiet, and leaves the scene ready for the next.
    row.set(true);
    Tap(middle);
    EXPECT_EQ(Taken(), Lines{}) << row.name;
    row.set(false);
    Tap(middle);
    EXPECT_EQ(Taken(), Lines{"click"}) << row.name;
  }
  cover.object->SetActive(true);
  sheet.catchesTouches = false;
  Tap(middle);
  EXPECT_EQ(Taken(), Lines{"click"}) << "through a cover that lets touches pass";
}

TEST_F(Controls, SurviveTheirOwnDestruction) {
  Button& button = MakeButton("Button", {100, 50});
  // The button gets a Notebook of its own, so that its first wired call destroys the very object
  // whose list of calls is being run.
  button.object->AddComponent<Notebook>();
  button.onClick = {{button.object, "DestroyObject"}, {notebook, "Note", "after"}};
  Tap(middle);
  // The rest of the list must still run once the button is destroyed. The second tap then finds
  // nothing, and nothing may be logged.
  EXPECT_EQ(Taken(), Lines{"after"});
  Tap(middle);
  EXPECT_EQ(log, Lines{});
}

TEST_F(Controls, ThatSwitchThemselvesOffLookAsUsual) {
  Button& button = MakeButton("Button", {100, 50});
  // Both colours are black, so the tint darkens whether the button counts as pressed or as hovered
  // over.
  button.pressedColor = button.hoverColor = Color::Black();
  button.Clicked.Add(&button, [&] { button.SetEnabled(false); });
  Down(middle);
  // Gives the tint time to get dark, so that the white at the end is a real return.
  Frames(60);
  const Graphic& image = *button.GetComponent<Graphic>();
  EXPECT_LT(image.tint.r, 0.1f);
  Up();
  // The button was disabled by its own click, only two frames ago at most. It must have dropped
  // the tint at that moment instead of fading it out in frames it no longer gets.
  EXPECT_EQ(image.tint, Color::White());
}

TEST_F(Controls, SlidersReportOnlyRealChanges) {
  RectTransform& part = Part(*canvas, "Slider", {200, 40});
  part.object->AddComponent<Image>();
  Slider& slider = part.object->AddComponent<Slider>();
  slider.maximum = 10;
  slider.wholeNumbers = true;
  slider.value = 3;
  std::vector<float> changes;
  slider.Changed.Add(&slider, [&](float value) { changes.push_back(value); });
  Frames();
  // Drops whatever the first frame reported, so that the list starts from a settled value of 3.
  changes.clear();

  slider.value = 3;
  Frames();
  slider.value = 99;  // brought into its range, once
  Frames(3);
  // Brought into range this is 10 again, so nothing is reported.
  slider.value = 12;
  Frames();
  Down({150, 150});  // a quarter of the way
  // The slider reaches from x 100 to 300. The touch at 150 gives 2.5, rounded to 3; 151 and 160
  // give 2.55 and 3, which are 3 as well and report nothing. The finger at -50 is left of the
  // slider and gives 0.
  Down({151, 150});
  Down({160, 150});
  Down({-50, 0});  // a finger that left the slider still holds it
  Up();
  EXPECT_EQ(changes, (std::vector<float>{10, 3, 0}));
}

TEST_F(Controls, ScrollViewsMoveWhatIsLargerThanThey) {
  RectTransform& part = Part(*canvas, "View", {200, 100});
  part.object->AddComponent<Image>();
  ScrollView& view = part.object->AddComponent<ScrollView>();
  // As wide as the view and hung from its top edge, the content is 300 high in a view of 100,
  // which leaves 200 to scroll.
  RectTransform& content = Part(part, "Content", {0, 1}, {1, 1}, {}, {0, 300});
  content.pivot = {0.5f, 1};
  view.content = content;
  Button& button = MakeButton("Button", {200, 300}, &content);
  button.onClick = {{notebook, "Note", "click"}};
  Frames();
  EXPECT_EQ(view.ScrollPosition(), Vector2(0, 1)) << "begins at its top";

  view.SetScrollPosition({0, 0.95f});
  Frames();
  EXPECT_NEAR(view.ScrollPosition().y, 0.95f, 1e-4f);
  // Beyond the end the position is held at 1, at once and without a frame.
  view.SetScrollPosition({0, 2});
  EXPECT_EQ(view.ScrollPosition().y, 1);

  Tap(middle);
  EXPECT_EQ(Taken(), Lines{"click"});
  // Moved in two strides, the finger pulls the content up by 60 of its 200 hidden units, or about
  // 0.3 of the way from the top.
  Down(middle), Down(middle + Vector2{0, 30}), Down(middle + Vector2{0, 60});
  EXPECT_LT(view.ScrollPosition().y, 0.9f);
  Up();
  EXPECT_EQ(Taken(), Lines{}) << "whoever scrolls does not click";

  view.SetScrollPosition({0, 0.5f});
  // The view ends at y 200. Scrolled half way, the content reaches up to 300, so the button does
  // lie under this finger, but in the part that is cut off.
  Tap({200, 150 + 70});
  EXPECT_EQ(Taken(), Lines{}) << "nothing is touched outside the view";

  // Now half as high as the view, the content has nothing to scroll; corner 1 is the upper left
  // one.
  content.size.y = 50;
  Frames(3);
  EXPECT_EQ(content.Corners()[1].y, part.Corners()[1].y) << "what fits lies at the top";
}

}  // namespace
}  // namespace engine
