#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "engine/render/Screen.h"
#include "engine/ui/Text.h"
#include "game/common/InputNames.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/debug/menu/DebugManager.h"
#include "game/debug/menu/DebugViewList.h"
#include "tools/play/Command.h"

namespace play {
namespace {

using namespace VesperinYsra;

/// One short push, and a pause that is longer than the menu's repeat.
void Nudge(Play& play, std::string_view axis, float value) {
  constexpr double pause = 8 * Play::frameSeconds;
  play.Push(std::string(axis), value);
  play.Frame();
  play.LetGo(std::string(axis));
  play.Wait(pause);
}

/// Moves the selection of the open debug menu to the first entry whose label begins so.
void Select(Play& play, const std::string& label) {
  play.NeedGame();
  const DebugManager& debug = *DebugManager::Instance;
  if (!debug.IsMenuOpen()) throw std::runtime_error("the debug menu is closed");
  Nudge(play, InputNames::vertical, 0);
  for (size_t left = debug.currentList->items.size(); !debug.SelectedLabel().starts_with(label); --left) {
    if (left == 0) throw std::runtime_error("this list has no such entry");
    Nudge(play, InputNames::vertical, -1);
  }
}

const Command choose("debug select|open|activate LABEL", [](Play& play, const Line& line) {
  Select(play, line["LABEL"]);
  if (line.Has("open")) Nudge(play, InputNames::horizontal, 1);
  if (line.Has("activate"))
    Nudge(play, GamePlatform::IsMobilePlatform() ? InputNames::jump : InputNames::interact, 1);
});

/// The key belongs to no action, and the picture is written beside the saves.
const Command screenshot("debug screenshot", [](Play& play, const Line&) {
  play.NeedGame();
  const Device device = play.Device();
  play.UseDevice(Device::Keyboard);
  Controller& keyboard = *Input::Player().FirstController(ControllerKind::Keyboard);
  keyboard.Feed(int(Key::P), 1);
  keyboard.Feed(int(Key::P), 0);
  Screen::SetWatched(true);
  play.Until([] { return std::filesystem::exists(Folders::Data() / "Screenshot 1.png"); }, 1,
             "none is written");
  Screen::SetWatched(play.options.showsWindow);
  play.UseDevice(device);
});

const Command back("debug back", [](Play& play, const Line&) { Nudge(play, InputNames::horizontal, -1); });

}  // namespace
}  // namespace play
