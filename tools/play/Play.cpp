/*
 * Carries out the lines of a script against the running game and turns whatever throws into a
 * printed failure with a picture. Run hands each line to its command, which calls back into Play;
 * waits, presses, taps and shots there pass through Frame, where time moves, holds run out, log
 * errors surface and watches look. What must survive a new process, such as the next line, the
 * clock and the device, lives in Progress and is read again when the engine starts. The log
 * listener only stores an error, and ThrowLoggedError raises it later.
 */
#include "tools/play/Play.h"

#include <cmath>
#include <cstdio>

#include "engine/animation/Animator.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/base/LogFilter.h"
#include "engine/base/Strings.h"
#include "engine/physics/Collider2D.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/time/Time.h"
#include "engine/ui/Canvas.h"
#include "game/core/Manager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/player/PlayerBehaviour.h"
#include "tools/play/Command.h"

namespace play {

using namespace VesperinYsra;

namespace {

constexpr double pressSeconds = 5 * Play::frameSeconds;  ///< about as long as a finger rests on a key
constexpr double roundingError = 1e-6;                   ///< seconds; at most, of sums of frames
constexpr double controlsComeWithin = 1;  ///< seconds; those on the screen follow what the game shows
constexpr double liftSeconds = 2 * Play::frameSeconds;  ///< until a finger comes down again
// At ten frames a second, 2/60 s counts as reached at once, so without this number no frame would
// run between lift and push.
constexpr int liftFrames = 2;                           ///< at least, with few pictures a second

// A static inside the function exists by its first use, so FrameWatch objects at file scope can
// register in whatever order their files are initialised.
std::vector<void (*)(Play&)>& FrameWatches() {
  static std::vector<void (*)(Play&)> watches;
  return watches;
}

/// The log is held against these lines from where they stand; they do nothing themselves.
const Command announceError("expect|allow error TEXT", [](Play&, const Line&) {});

Vector2 OnScreen(Vector3 place, Ref<Camera> camera) {
  if (!camera) camera = Camera::Main();
  if (!camera) throw std::runtime_error("no camera shows it");
  const Vector3 pixels = camera->WorldToScreen(place);
  return {pixels.x, pixels.y};
}

// Corners 0 and 2 lie opposite each other: (100, 40) and (300, 80) give the middle (200, 60). The
// climb through the parents finds the outermost canvas, whose camera and isInWorld decide for
// those nested in it. With neither, the corners count as pixels already; otherwise the middle goes
// through a camera.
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

void PrintPlayer(const PlayerBehaviour& player) {
  const Vector3 place = player.transform->Position();
  const std::string holders = player.HolderPaths();
  const std::string state = ValueTypeOf<decltype(player.movementState)>().Get(&player.movementState).text;
  std::printf("  Ysra is at %.2f %.2f %.2f: %s, %s%s%s%s%s%s\n", place.x, place.y, place.z, state.c_str(),
              player.characterAnimator ? player.characterAnimator->StateName().c_str() : "no animator",
              player.grounded ? "" : ", in the air", player.PlayerMovementLocked() ? ", locked" : "",
              holders.empty() ? "" : " by ", holders.c_str(),
              player.AutoMovement() ? ", walking by herself" : "");
}

}  // namespace

FrameWatch::FrameWatch(void (*watch)(Play& play)) { FrameWatches().push_back(watch); }

Play::Play(const Script& script, Progress& progress, const Options& options)
    : progress(progress), options(options), script(script) {
  Log::SetOutput(options.isVerbose);
  LogFilter::PrintInfo(options.isVerbose);
  Log::SetListener([this](LogLevel level, const std::string& message) {
    if (level == LogLevel::Error) HearError(message);
    if (level == LogLevel::Warning && !this->options.isVerbose) std::printf("warning: %s\n", message.c_str());
  });
}

// The listener holds this, so it must be gone before the object is.
Play::~Play() { Log::SetListener({}); }

Play::End Play::Run() {
  try {
    while (progress.nextLine < script.lines.size() && !restarts) {
      // Counted on before the command runs, so that a following process starts at the line after
      // it, and ReportFailure finds the current line at nextLine - 1.
      const Line& line = script.lines[progress.nextLine++];
      line.command->run(*this, line);
      ThrowLoggedError();
    }
    // Cleared before Close, so that a failure in closing is reported without asking a closed
    // engine for a picture. The check after it catches errors logged while closing.
    if (std::exchange(isRunning, false)) Application::Close();
    ThrowLoggedError();
    // Only a restart leaves lines over here; a restart on the last line goes on to the final
    // check.
    if (progress.nextLine < script.lines.size()) return End::Restarted;
    NeedAnnouncedErrors();
    return End::Passed;
  } catch (const std::exception& error) {
    ReportFailure(error.what());
    return End::Failed;
  }
}

void Play::ReportFailure(const std::string& why) {
  const Line& line = script.lines[progress.nextLine - 1];
  std::printf("%s: %s\n  %s\n", line.place.c_str(), line.text.c_str(), why.c_str());
  if (const PlayerBehaviour* player = PlayerBehaviour::Instance.Get()) PrintPlayer(*player);
  std::printf("  after %.2f s, by %s\n", progress.seconds, NameOf(Device()).c_str());
  // Without a running game, Shoot would start one just for the picture.
  if (!isRunning) return;
  try {
    Shoot("failed");
  } catch (const std::exception&) {
    // What failed may fail again in the frame of the picture, which is written all the same.
  }
  std::printf("  the picture is %s/failed%s.png\n", options.shots.c_str(), options.shotSuffix.c_str());
}

// --- The log

void Play::HearError(const std::string& message) {
  // Guards loggedError, which ThrowLoggedError reads under the same lock, should a message come
  // from another thread.
  const std::lock_guard lock(logMutex);
  bool isAnnounced = false;
  for (size_t i = 0, announcement = 0; i < progress.nextLine; ++i) {
    const Line& line = script.lines[i];
    if (line.command != &announceError) continue;
    if (message.find(line["TEXT"]) != message.npos) progress.errorCame.set(announcement), isAnnounced = true;
    ++announcement;
  }
  if (isAnnounced) return;
  if (loggedError.empty()) {
    loggedError = message;
  } else if (!options.isVerbose) {
    std::printf("error: %s\n", message.c_str());
  }
}

// The error is not cleared, so a later call throws it again, as in the frame of the failure
// picture, where ReportFailure catches it.
void Play::ThrowLoggedError() {
  const std::lock_guard lock(logMutex);
  if (!loggedError.empty()) throw std::runtime_error("error: " + loggedError);
}

// Comes after the last line of the whole script. The bits lie in Progress, so errors heard before
// a restart count too. Lines with "allow" take up a bit as well, but need no error.
void Play::NeedAnnouncedErrors() const {
  size_t announcement = 0;
  for (const Line& line : script.lines) {
    if (line.command != &announceError) continue;
    if (!progress.errorCame.test(announcement++) && line.Has("expect"))
      throw std::runtime_error("the error " + Quote(line["TEXT"]) + " of " + line.place + " never came");
  }
}

// --- The game

void Play::NeedEngine() {
  if (std::exchange(isRunning, true)) return;
  Application::Start({.title = "",
                      .width = progress.width,
                      .height = progress.height,
                      .showsWindow = options.showsWindow,
                      .isPlay = true});
  Screen::SetWatched(options.showsWindow || options.drawsEveryFrame);
  // Thumb and device come from Progress, so the process after a restart goes on with those of the
  // one before.
  input.thumbRests = progress.thumbRests;
  input.Use(progress.device);
}

void Play::NeedGame() {
  // Tested here as well: a command that called NeedEngine and brought its own scene must not get
  // the start screen instead.
  if (isRunning) return;
  NeedEngine();
  Manager::StartGame(SceneLoadingManager::mainMenuSceneName);
  Frame();
}

void Play::Restart() {
  if (!isRunning) return;  // after a kill, this process is the new start already
  Application::Quit();
  Frame();
  restarts = true;
}

// --- Time

void Play::Frame() {
  // Put off while another picture is pending; nextShotSeconds moves only when a timed one is
  // taken. The time 12.5 gives the name 0012.5, so names sort by time. After a long frame the mark
  // moves on by one interval a frame until it has caught up.
  if (options.secondsBetweenShots > 0 && progress.seconds >= progress.nextShotSeconds && !isCapturing) {
    char time[16];
    std::snprintf(time, sizeof time, "%06.1f", progress.nextShotSeconds);
    CaptureNextFrame(time);
    progress.nextShotSeconds += options.secondsBetweenShots;
  }
  // The clock adds what the game counted, not the length asked for, as the two differ for a very
  // long frame.
  const double before = Time::UnscaledNow();
  aroundFrame([this] { Application::RunFrame(progress.frameLengths.Next()); });
  if (std::exchange(isCapturing, false)) Screen::SetWatched(options.showsWindow || options.drawsEveryFrame);
  progress.seconds += Time::UnscaledNow() - before;
  // A hold ends after the frame that reaches its time, so the next frame is the first without it.
  // Play::LetGo would erase from the map while erase_if walks it, hence the direct call to input.
  std::erase_if(heldUntil, [this](const auto& held) {
    if (!HasReached(held.second)) return false;
    input.LetGo(held.first);
    return true;
  });
  // Comes before the watches, so that a logged error is reported rather than what a watch finds in
  // its wake.
  ThrowLoggedError();
  for (const auto watch : FrameWatches()) watch(*this);
  for (size_t i = 0; i < watches.size(); ++i) watches[i]();
}

// Half a mean frame of tolerance picks the frame nearest to the wanted time. To wait 2/60 s in
// frames of 1/60 s, one frame gives 1.5/60, which is too little, and two give 2.5/60, which is
// enough.
bool Play::HasReached(double seconds) const {
  return progress.seconds + progress.frameLengths.Mean() / 2 > seconds + roundingError;
}

void Play::Wait(double seconds, int leastFrames) {
  const double end = progress.seconds + seconds;
  for (int frames = 0; frames < leastFrames || !HasReached(end); ++frames) Frame();
}

// The condition is asked before the clock, so one that comes true in the last frame still counts.
// With 0 seconds it is asked once and no frame runs.
void Play::Until(const std::function<bool()>& holds, double seconds, const std::string& otherwise) {
  for (const double end = progress.seconds + seconds; !holds();) {
    if (progress.seconds + roundingError >= end) throw std::runtime_error(otherwise);
    Frame();
  }
}

// --- Input

void Play::UseDevice(play::Device device) {
  progress.device = device;
  // Old holds must not run out later and let go of the same action on the new device.
  heldUntil.clear();
  if (isRunning) input.Use(device);
}

bool Play::TryPush(const std::string& action, float value, double seconds) {
  NeedGame();
  // An action still held is lifted first, and frames run so that the game can see it up. If the
  // push then fails, the old hold is gone all the same.
  if (heldUntil.contains(action)) {
    LetGo(action);
    Wait(liftSeconds, liftFrames);
  }
  if (!input.Push(action, value)) return false;
  heldUntil[action] = progress.seconds + seconds;
  return true;
}

void Play::Push(const std::string& action, float value, double seconds) {
  Until([&] { return TryPush(action, value, seconds); }, controlsComeWithin,
        "nothing on this device does " + Quote(action) + " now");
}

// In ordinary frames the hold ends after the fifth, and the sixth, also waited for here, shows the
// game the release.
void Play::Press(const std::string& action, float value) {
  Push(action, value, pressSeconds);
  Wait(pressSeconds + frameSeconds);
}

void Play::LetGo(const std::string& action) {
  heldUntil.erase(action);
  input.LetGo(action);
}

void Play::LetGoOfAll() {
  heldUntil.clear();
  input.LetGoOfAll();
}

void Play::RestThumb() { input.thumbRests = progress.thumbRests = true; }

// The centre of a collider goes before the object's position, which need not lie within its shape.
// Depth still comes from the position, as the bounds are flat.
Vector2 Play::FindOnScreen(const SceneObject& object) {
  if (!object.IsActiveInHierarchy()) throw std::runtime_error("it is not active");
  if (const Ref<RectTransform> part = object.GetComponent<RectTransform>()) return MiddleOnScreen(*part);
  const Transform& place = object.GetTransform();
  const Ref<Collider2D> shape = object.GetComponent<Collider2D>();
  return OnScreen(shape ? Vector3(shape->Bounds().Center(), place.Position().z) : place.Position(), nullptr);
}

void Play::Tap(const std::string& path) {
  NeedGame();
  const Ref<SceneObject> object = NeedObject(path);
  const Vector2 place = FindOnScreen(*object);
  if (const Ref<RectTransform> part = object->GetComponent<RectTransform>()) {
    const Ref<RectTransform> touched = Canvas::PartUnder(place);
    if (!touched) throw std::runtime_error("it cannot be touched");
    // What lies under the finger may be a child, such as the label of a button, or an ancestor;
    // only a part from another branch counts as lying over it.
    if (!touched->transform->IsBelow(*part->transform) && !part->transform->IsBelow(*touched->transform))
      throw std::runtime_error(touched->object->Path() + " lies over it");
  }
  input.Tap(place);
  Wait(liftSeconds, liftFrames);
}

void Play::Shoot(const std::string& name) {
  NeedGame();
  CaptureNextFrame(name);
  Frame();
}

// The capture is asked for ahead of the frame it shows. Frame sets the watching back afterwards,
// told by isCapturing.
void Play::CaptureNextFrame(const std::string& name) {
  std::filesystem::create_directories(options.shots);
  Screen::SetWatched(true);
  Screen::Capture(options.shots / (name + options.shotSuffix + ".png"));
  isCapturing = true;
}

}  // namespace play
