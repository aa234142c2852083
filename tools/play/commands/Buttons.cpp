// How large what can be pressed is for a fingertip.

#include <cmath>
#include <cstdio>

#include "engine/input/TouchButton.h"
#include "engine/object/Lookup.h"
#include "engine/render/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/RectTransform.h"
#include "tools/play/Command.h"

namespace play {

namespace {

using namespace engine;

// Pixels become millimetres as if the whole picture had this diagonal, so the sizes depend on
// layout and resolution, not on the monitor the play runs on.
constexpr double phoneDiagonal = 152.4;  ///< mm, of 6 inches

struct Target {
  std::string path;
  double width = 0, height = 0;  ///< mm, around the middle
};

// The part that is found at the place decides. Where it belongs to something else, the place
// doesn't count, even if it lies within the target's own rectangle.
bool IsTouched(const Transform& target, Vector2 place) {
  const Ref<RectTransform> part = Canvas::PartUnder(place);
  return part && part->transform->IsBelow(target);
}

/// As a finger finds it: with its unseen margin, and without what lies under other things.
std::vector<Target> FindTargets() {
  // Buttons and sliders are skipped while they are not interactable. A TouchButton is taken
  // without that question.
  std::vector<Ref<Component>> found;
  for (const Ref<TouchButton>& button : SceneObject::FindAll<TouchButton>()) found.push_back(button);
  for (const Ref<Button>& button : SceneObject::FindAll<Button>()) {
    if (button->IsInteractable()) found.push_back(button);
  }
  for (const Ref<Slider>& slider : SceneObject::FindAll<Slider>()) {
    if (slider->IsInteractable()) found.push_back(slider);
  }
  const Vector2 screen{float(Screen::Width()), float(Screen::Height())};
  // On a screen of 1280 x 720 the diagonal is about 1469 pixels, so a pixel is about 0.104 mm and
  // 100 pixels are 10.4 mm.
  const double millimetres = phoneDiagonal / screen.Length();
  std::vector<Target> targets;
  for (const Ref<Component>& each : found) {
    const Vector2 middle = Play::FindOnScreen(*each->object);
    // Walks from the middle pixel by pixel until the edge of the screen or the first place that is
    // not touched. A gap therefore ends the walk, even if the control goes on behind it.
    const auto reach = [&](Vector2 way) {
      Vector2 place = middle;
      while (place.x >= 0 && place.y >= 0 && place.x < screen.x && place.y < screen.y &&
             IsTouched(*each->transform, place)) {
        place += way;
      }
      return Distance(place, middle) * millimetres;
    };
    // Opposite walks are added up, so only the cross through the middle is measured, not the
    // corners.
    const Target target{each->object->Path(), reach({-1, 0}) + reach({1, 0}), reach({0, -1}) + reach({0, 1})};
    // If the middle is covered or off the screen, each walk ends at once with 0, and the control
    // appears neither in the list nor in the check.
    if (target.width > 0) targets.push_back(target);
  }
  return targets;
}

std::string Describe(const Target& target) {
  char size[32];
  std::snprintf(size, sizeof size, "%5.1f x %4.1f mm  ", target.width, target.height);
  return size + target.path;
}

const Command list("list buttons", [](Play& play, const Line&) {
  play.NeedGame();
  for (const Target& target : FindTargets()) std::printf("%s\n", Describe(target).c_str());
});

const Command expectSize("expect buttons of NUMBER mm", [](Play& play, const Line& line) {
  play.NeedGame();
  std::string small;
  for (const Target& target : FindTargets()) {
    // The smaller side decides: 12 x 6 mm is too small for 7. All such targets are gathered before
    // the throw, so that one run names them together.
    if (std::min(target.width, target.height) < line.Number("NUMBER")) small += "\n  " + Describe(target);
  }
  if (!small.empty()) throw std::runtime_error("these are smaller:" + small);
});

}  // namespace

}  // namespace play
