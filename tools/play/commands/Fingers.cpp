// Several fingers at places of the screen, beside those that the actions of a play put there.

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "tools/play/Command.h"

namespace play {

using engine::Input;
using engine::Screen;
using engine::Vector2;

/// Above the numbers of the fingers that do actions.
static int FingerOf(const Line& line) { return 100 + int(line.Number("NUMBER")); }

static void PutFinger(Play& play, const Line& line, Vector2 place) {
  Input::PutFinger(FingerOf(line), place);
  play.Frame();
}

static const Command fingerOn("finger NUMBER on PATH", [](Play& play, const Line& line) {
  play.NeedGame();
  PutFinger(play, line, Play::FindOnScreen(*NeedObject(line["PATH"])));
});

/// In widths and heights of the screen, from its lower left corner.
static const Command fingerAt("finger NUMBER at RIGHT UP", [](Play& play, const Line& line) {
  play.NeedGame();
  PutFinger(play, line,
            {float(line.Number("RIGHT") * Screen::Width()), float(line.Number("UP") * Screen::Height())});
});

static const Command fingerUp("finger NUMBER up", [](Play& play, const Line& line) {
  play.NeedGame();
  Input::LiftFinger(FingerOf(line));
  play.Frame();
});

/// The finger that came down last, from where it did so, in heights of the screen.
static const Command drag("drag finger RIGHT UP", [](Play& play, const Line& line) {
  play.NeedGame();
  if (Input::Touches().empty()) throw std::runtime_error("no finger is on the screen");
  const engine::Touch finger = Input::Touches().back();
  const Vector2 way(float(line.Number("RIGHT")), float(line.Number("UP")));
  Input::PutFinger(finger.finger, finger.start + way * float(Screen::Height()));
  play.Frame();
});

static const Command restThumb("rest left thumb", [](Play& play, const Line&) { play.RestThumb(); });

static const Command focus("lose|regain focus", [](Play& play, const Line& line) {
  play.NeedGame();
  engine::Application::ChangeFocus(line.Has("regain"));
  play.Frame();
});

}  // namespace play
