/*
 * Plays a list of lines on the game in frames of fixed length, until they end, fail, or need a new
 * start. Run takes the lines in order and passes them to Do, which starts the game when a command
 * first needs it and acts through the test devices. Game time moves only in Frame, which also
 * counts down the held actions. Run reads its position from "now", as NeedGame does size and
 * device, so a later life can go on from there. A failure leaves Run as a PlayError with the
 * number of its line.
 */
#include "tools/play/Session.h"

#include <cmath>
#include <filesystem>

#include "engine/app/Application.h"
#include "engine/app/Window.h"
#include "engine/base/Log.h"
#include "engine/object/SceneObject.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "game/core/Manager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "tools/play/Facts.h"

using namespace engine;
using VesperinYsra::Manager;
using VesperinYsra::SceneLoadingManager;

namespace {

constexpr double frameSeconds = 1 / 60.0;
constexpr int pressFrames = 5;  ///< about as long as a finger rests on a key
// Seconds of game time, about 3600 frames.
constexpr double longestLoad = 60;

TestDevices::Kind DeviceOf(const std::string& name) {
  if (name == "gamepad") return TestDevices::Kind::Gamepad;
  return name == "touch" ? TestDevices::Kind::Touch : TestDevices::Kind::Keyboard;
}

Vector2 OnScreen(Vector3 place, Ref<Camera> camera) {
  if (!camera) camera = Camera::Main();
  if (!camera) throw std::runtime_error("no camera shows it");
  const Vector3 pixels = camera->WorldToScreen(place);
  return {pixels.x, pixels.y};
}

// Nested canvases follow the outermost one, so the loop climbs until no canvas is above. Its
// camera, if it has one, turns the middle into pixels; a canvas in the world without one falls
// back to the main camera.
Vector2 MiddleOnScreen(const RectTransform& part) {
  part.Settle();
  const auto corners = part.Corners();
  const Vector3 middle = (corners[0] + corners[2]) * 0.5f;
  Ref<Canvas> canvas = part.GetCanvas();
  while (canvas && canvas->transform->Parent()) {
    const Ref<Canvas> above = canvas->transform->Parent()->object->GetComponentInParent<Canvas>();
    if (!above) break;
    canvas = above;
  }
  const bool isOnScreen = canvas && !canvas->camera && !canvas->isInWorld;
  return isOnScreen ? Vector2{middle.x, middle.y} : OnScreen(middle, canvas ? canvas->camera : nullptr);
}

// A loaded scene still counts as not shown while the loading manager loads or fades, so that the
// next line does not act during the change.
bool IsShown(const std::string& sceneName) {
  const Ref<Scene> scene = Scenes::Find(sceneName);
  return scene && scene->isLoaded && !SceneLoadingManager::IsLoadingOrFading;
}

// Rounds to whole frames, but never below one: 0.1 s is 6 frames, 0.04 s is 2, and 0 s is 1. A
// hold therefore lasts at least a frame.
int FramesIn(double seconds) { return std::max(1, int(std::lround(seconds / frameSeconds))); }

}  // namespace

Session::End Session::Run() {
  while (now.nextLine < script.size()) {
    // Moves on before the line is carried out, so that after a kill or restart the next life
    // begins with the line behind it.
    const Line& line = script[now.nextLine++];
    if (line.words[0] == "kill") return End::Killed;
    if (line.words[0] == "restart") {
      if (!isRunning) continue;  // after a kill, this life is the new start already
      Application::Quit();
      Frame();
      return End::Restarted;
    }
    try {
      Do(line);
      // An error heard by the listener is raised here, once the line is done, and so is charged to
      // the line in which it came.
      if (!broken.empty()) throw std::runtime_error(broken);
    } catch (const std::exception& error) {
      if (isRunning) Shoot("failed");
      throw PlayError(line.number, error.what());
    }
  }
  // A play whose lines never needed the game still starts it and runs a first frame.
  NeedGame();
  return End::Finished;
}

// Size and scene come before NeedGame on purpose: a size set early becomes that of the first
// window, and a scene named early is the first one started, without the main menu before it. The
// other commands need a running game.
void Session::Do(const Line& line) {
  const std::string& command = line.words[0];
  // Words count from 0, the command itself; std::stod throws for a word that does not begin with a
  // number, and Run reports that with the line.
  const auto number = [&](size_t word) { return std::stod(line.words[word]); };
  if (command == "size") {
    now.width = int(number(1));
    now.height = int(number(2));
    if (isRunning) Window::SetSize(now.width, now.height);
    return;
  }
  if (command == "scene") {
    if (isRunning) {
      Manager::StartGame(line.words[1]);
    } else {
      NeedGame(line.words[1]);
    }
    for (int frames = 0; !IsShown(line.words[1]); ++frames) {
      if (frames * frameSeconds > longestLoad) throw PlayError(line.number, "the scene does not come");
      Frame();
    }
    return;
  }
  NeedGame();
  if (command == "device") {
    now.device = DeviceOf(line.words[1]);
    // Counts left from the old device would otherwise let go of actions on the new one.
    framesToHold.clear();
    input.Use(now.device);
  } else if (command == "plug") {
    input.Plug(DeviceOf(line.words[1]));
  } else if (command == "unplug") {
    input.Unplug(DeviceOf(line.words[1]));
  } else if (command == "press") {
    Act(line, line.words[1], 1, pressFrames * frameSeconds);
    while (framesToHold.contains(line.words[1])) Frame();
    // The action was let go after the last frame of the hold, so this one is the first to show the
    // game the release.
    Frame();
  } else if (command == "hold") {
    Act(line, line.words[1], 1, number(2));
  } else if (command == "axis") {
    Act(line, line.words[1], float(number(2)), number(3));
  } else if (command == "tap") {
    Tap(line, line.words[1]);
  } else if (command == "wait") {
    Frames(number(1));
  } else if (command == "until") {
    Expect(line, number(5));
  } else if (command == "expect") {
    // No time means a single look, without running a frame.
    Expect(line, 0);
  } else if (command == "shot") {
    Shoot(line.words[1]);
  }
}

void Session::NeedGame(const std::string& scene) {
  if (isRunning) return;
  // Set ahead of the start, so a failure during it already counts as one of a running game in Run.
  isRunning = true;
  Application::Start(
      {.title = "", .width = now.width, .height = now.height, .showsWindow = showsWindow, .isPlay = true});
  Screen::SetWatched(showsWindow);
  // An error ends one callback, not the game. A play is there to find it.
  Log::SetListener([this](LogLevel, const std::string& message) {
    // Only the first such message is kept, as later ones may follow from it.
    if (broken.empty() && message.find(" ended early: ") != message.npos) broken = message;
  });
  input.Use(now.device);
  Manager::StartGame(scene.empty() ? SceneLoadingManager::mainMenuSceneName : scene);
  Frame();
}

// Counts go down after the frame has run: an action pushed with 5 is down for five frames and let
// go behind the fifth. LetGo needs the key, so it comes before the erase.
void Session::Frame() {
  Application::RunFrame(frameSeconds);
  now.seconds += frameSeconds;
  for (auto held = framesToHold.begin(); held != framesToHold.end();) {
    if (--held->second > 0) {
      ++held;
    } else {
      input.LetGo(held->first);
      held = framesToHold.erase(held);
    }
  }
}

void Session::Frames(double seconds) {
  for (int frames = FramesIn(seconds); frames > 0; --frames) Frame();
}

// Returns without waiting for the hold to end; Frame lets go when its count is used up, so several
// actions can be held at once.
void Session::Act(const Line& line, const std::string& action, float value, double seconds) {
  // A thumb lifts before it comes down again.
  if (framesToHold.erase(action)) {
    input.LetGo(action);
    Frames(2 * frameSeconds);
  }
  if (!input.Push(action, value)) {
    throw PlayError(line.number, "nothing on this device does \"" + action + "\" now");
  }
  framesToHold[action] = FramesIn(seconds);
}

void Session::Tap(const Line& line, const std::string& path) {
  const Ref<SceneObject> object = SceneObject::FindByPath(path);
  if (!object) throw PlayError(line.number, "there is no such object");
  if (!object->IsActiveInHierarchy()) throw PlayError(line.number, "it is not active");
  const Ref<RectTransform> part = object->GetComponent<RectTransform>();
  const Vector2 place = part ? MiddleOnScreen(*part) : OnScreen(object->GetTransform().Position(), nullptr);
  if (part) {
    const Ref<RectTransform> touched = Canvas::PartUnder(place);
    if (!touched) throw PlayError(line.number, "it cannot be touched");
    // A child or an ancestor of the part may take the touch in its place; a part from another
    // branch lies over it and fails the line.
    if (!touched->transform->IsBelow(*part->transform) && !part->transform->IsBelow(*touched->transform)) {
      throw PlayError(line.number, touched->object->Path() + " lies over it");
    }
  }
  input.Tap(place);
  Frames(2 * frameSeconds);
}

// Looks first and runs a frame only after a miss, so 0.5 s allows about 30 frames and a last look
// behind them. A fact that cannot be found holds only for == none; with other comparisons the wait
// goes on, as it may still appear.
void Session::Expect(const Line& line, double seconds) {
  const std::string &path = line.words[1], &comparison = line.words[2], &expected = line.words[3];
  for (int frames = 0;; ++frames) {
    const Fact fact = LookUp(path);
    const bool holds = fact.missing.empty() ? Compare(fact.value, comparison, expected)
                                            : expected == "none" && comparison == "==";
    if (holds) return;
    if (frames * frameSeconds >= seconds) {
      throw PlayError(line.number, fact.missing.empty() ? "found " + fact.value.ToText() : fact.missing);
    }
    Frame();
  }
}

// The capture is asked for first and the frame then run, so a shot costs one frame of game time
// and shortens holds by one.
void Session::Shoot(const std::string& name) {
  std::filesystem::create_directories(shotFolder);
  Screen::SetWatched(true);
  Screen::Capture(shotFolder + "/" + name + ".png");
  Frame();
  Screen::SetWatched(showsWindow);
}
