// Random input, unplugged devices, broken files and killed processes, at any moment from launch on. Afterwards
// the game can always be played, and what it had saved is there.
//
//     YSRA_SEED=7 build/tests/game-tests --gtest_also_run_disabled_tests
//     --gtest_filter=WildPlayer.DISABLED_ChildProcess
//
// plays what seed 7 does, the same way every time. YSRA_STRETCHES says for how long; YSRA_TELL=1 prints each
// step. With YSRA_SAVE=FOLDER it continues the story from the saves there: see tests/play/story/wild-player. With
// YSRA_FINGERS=1 it only uses the screen, with up to four fingers at once, and loses the focus.
#include <sanitizer/common_interface_defs.h>
#include <sys/mman.h>
#include <sys/personality.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <deque>
#include <filesystem>
#include <optional>
#include <random>

#include "engine/animation/Animator.h"
#include "engine/app/Application.h"
#include "engine/app/Window.h"
#include "engine/base/Log.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/input/TestDevices.h"
#include "engine/input/TouchButton.h"
#include "engine/input/internal/TouchPlaces.h"
#include "engine/math/Random.h"
#include "engine/object/TypeTable.h"
#include "engine/platform/NativeDialog.h"
#include "engine/platform/Platform.h"
#include "engine/platform/services/GameServices.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/scene/Content.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "game/core/GameManager.h"
#include "game/core/Manager.h"
#include "game/core/UserEngagement.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/AndroidAdapter.h"
#include "game/core/saves/SaveCipher.h"
#include "game/core/saves/SaveManager.h"
#include "game/frontend/extras/Credits.h"
#include "game/frontend/framework/MainMenuView.h"
#include "game/frontend/pause/PauseMenuRoot.h"
#include "game/frontend/pause/QuitPrompt.h"
#include "game/frontend/start/MainMenuCommands.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/narrative/thoughts/ThoughtText.h"
#include "game/npc/characters/DezController.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/world/switches/Lever.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

namespace {

constexpr const char* mark = "wildPlayer";  ///< counts up in the save: it never goes back
constexpr auto persistent = KeyValueData::KeyType::Persistent;
// Counted in frames, 60 to a second: a press gets a third of a second to take effect, a load 20
// seconds to end.
constexpr int pressFrames = 20, longestLoad = 20 * 60;
constexpr int longestScene = 240 * 60;  ///< frames of talks, films and credits in a row
constexpr int exitToRunAgain = 2;       ///< the exit code of a run after which another one follows

/// In shared memory: what one run hands on to the next.
struct SharedState {
  int stretchesLeft = 0;
  bool isContinued = false;  ///< from a save of the story, and so without any teleport
  int run = 0;
  int frames = 0;
  // A mark is raised in the game first and reaches the disk later. With marked at 7 and saved at
  // 5, a killed run may leave 5, 6 or 7 in the file, but not 4.
  int marked = 0;  ///< the last mark that was made
  int saved = 0;   ///< the highest one that was found on the disk
};

// Thrown where something that must hold does not; Execute reports it and ends the run with code 1,
// which fails the test.
struct Failure : std::runtime_error {
  using runtime_error::runtime_error;
};

/// One run of the game, in a process of its own, from launch until it quits or is killed.
class GameRun {
 public:
  // Each run gets numbers of its own that can be had again: seed 7 and run 2 start the generator
  // with 7002.
  GameRun(SharedState& shared, unsigned seed) : shared(shared), random(seed * 1000 + unsigned(shared.run)) {}

  // Runs the game and ends the process itself, so that a child never gets back into the test that
  // forked it. Code 1 stands for a failure; otherwise Play chooses the code.
  [[noreturn]] void Execute() {
#if __has_feature(address_sanitizer)
    static GameRun* current = this;
    __sanitizer_set_death_callback([] { current->Report("crashed"); });
#endif
    std::signal(SIGALRM, [](int) { __builtin_trap(); });  // the sanitizer shows where it hangs
    int result = 1;
    try {
      result = Play();
    } catch (const std::exception& failure) {
      Report(failure.what());
      std::printf("  %s\n", Situation().c_str());
    }
    std::fflush(nullptr);
    _exit(result);
  }

 private:
  using Kind = TestDevices::Kind;

  // Draws from min up to max - 1: Range(-1, 2) gives -1, 0 or 1. The upper bound must be greater
  // than the lower one, because equal ones would mean a division by zero.
  int Range(int min, int max) { return min + int(random() % unsigned(max - min)); }  ///< without max
  // True once in that many cases on average. Each call uses up a number, so a draw added or left
  // out changes what a seed does from there on.
  bool OneIn(int cases) { return Range(0, cases) == 0; }
  template <class List>
  auto& OneOf(List& list) {
    // The list must hold something, because Range needs room between its bounds.
    return list[size_t(Range(0, int(std::size(list))))];
  }

  void Record(const std::string& what) {
    static const bool isVerbose = std::getenv("YSRA_TELL");
    // The last 60 steps are kept for Report to print; with YSRA_TELL set to anything, each one is
    // also printed at once.
    history.push_back(std::to_string(frame) + ": " + what);
    if (isVerbose) std::printf("%s\n", history.back().c_str());
    if (history.size() > 60) history.pop_front();
  }

  void Report(const char* what) {
    // The limit on file sizes also holds for output that goes to a file, so it is lifted before
    // anything is printed.
    FillDisk(false);
    for (const std::string& line : history) std::printf("  %s\n", line.c_str());
    std::printf("run %d, frame %d: %s\n", shared.run, frame, what);
    std::fflush(stdout);
  }

  void Frames(int count, double length = 1.0 / 60) {
    for (; count > 0 && !Application::IsQuitting(); --count) {
      alarm(60);  // a frame that never ends
      Application::RunFrame(length);
      ++frame;
      ++shared.frames;
      // CheckLogLine only notes the line. The exception waits until the frame is over, so that it
      // does not pass through the engine code that logged.
      if (!unexpectedLog.empty()) throw Failure(unexpectedLog);
    }
  }

  // One run: the game starts, perhaps with a broken file, and gets stretches of random input.
  // After each one it is brought back to rest, its save is read and a higher mark is set. A run
  // that is not killed on the way quits, and the code tells whether another has to follow.
  int Play() {
    Application::Start({.title = "", .showsWindow = false, .isPlay = true});
    Screen::SetWatched(false);
    Log::SetOutput(false);
    Log::SetListener([this](LogLevel level, const std::string& line) { CheckLogLine(level, line); });
    NativeDialog::SetAnswerer([this](const std::string&, const std::vector<std::string>& buttons) {
      const size_t answer = size_t(Range(0, int(buttons.size())));
      Record("answers " + buttons[answer]);
      // The copy in the cloud may be an older one: choosing it may take the save back.
      if (SaveManager::Instance->ShowingUnsyncAlert && answer == 0) shared.saved = 0;
      return buttons[answer];
    });
    if (OneIn(4)) BreakSomething();
    // Some begin right in the house; the others have its films before them.
    const bool beginsInHouse = OneIn(2) && !shared.isContinued;
    Manager::StartGame(beginsInHouse ? "Level_1_1_YsrasHouse" : SceneLoadingManager::mainMenuSceneName);
    if (shared.isContinued) Continue();
    const int stretches = Range(1, shared.isContinued ? 9 : 5);
    // stretchesLeft goes down only after a whole stretch. The continue below still counts, a break
    // or a kill does not, so the next run makes up for a stretch that was cut short.
    for (int i = 0; i < stretches && shared.stretchesLeft > 0; ++i, --shared.stretchesLeft) {
      const int end = frame + Range(60, 700);
      while (frame < end && !Application::IsQuitting()) {
        if (usesFingers) {
          PlayWithFingers();
        } else {
          shared.isContinued && !OneIn(4) ? PlayOn() : DoAnything();
        }
        Frames(OneIn(8) ? Range(10, 200) : Range(1, 15));
        if (OneIn(2000)) KillProcess();
      }
      if (Application::IsQuitting()) break;
      // Comes before Recover, which lets go of all input and so could hide a button that a lifted
      // finger still holds.
      if (usesFingers) LiftFingers();
      // The checks below need a game at rest: Recover gives the disk room again, ends the input
      // and waits for a load that is under way.
      Recover();
      if (usesFingers) NeedTouchControls();
      CheckSave();
      if (Application::IsQuitting()) break;
      if (shared.isContinued && StartScreenManager::Instance) Continue();
      // Raised after CheckSave, so it is newer than what that has read. In half of the cases
      // nobody asks for a save, and the mark reaches the disk only if the game saves by itself.
      SaveManager::Instance->SetKeyValue(mark, ++shared.marked, persistent);
      if (OneIn(2)) continue;
      SaveManager::Instance->SaveGameData();
      // A disk that was full is tried again after a while.
      for (int tries = 0; tries < 10 && shared.saved != shared.marked; ++tries) {
        Frames(60);
        CheckSave();
      }
      if (shared.saved != shared.marked && !Application::IsQuitting())
        throw Failure("a save was not written");
    }
    if (OneIn(2)) KillProcess();
    Record("quits");
    // The break right after the inner loop comes before Recover, so the disk can still be full
    // here.
    FillDisk(false);
    Application::Quit();
    Application::RunFrame(1.0 / 60);
    Application::Close();
    return shared.stretchesLeft > 0 ? exitToRunAgain : 0;
  }

  // SIGKILL cannot be caught, so the game gets no chance to save or tidy up. The text printed so
  // far is written out first, as it would be lost with the process.
  [[noreturn]] void KillProcess() {
    Record("is killed");
    std::fflush(nullptr);
    std::raise(SIGKILL);
    _exit(1);
  }

  // --- The log: only expected errors

  void CheckLogLine(LogLevel level, const std::string& line) {
    if (level == LogLevel::Info || !unexpectedLog.empty()) return;
    Record("log: " + line);
    // An empty text would be found in any line. As long as no file is broken, broken is empty, and
    // without this test no error would count.
    const auto has = [&](const std::string& text) { return !text.empty() && line.find(text) != line.npos; };
    if (diskWasFull && (has("could not be saved") || has("cannot be written") || has("File too large")))
      return;
    // With a broken file, errors may turn up anywhere and are let through. Only a line with "
    // ended early: " is looked at more closely: it passes if it names the broken file.
    if (!broken.empty() && !has(" ended early: ")) return;
    if (has(broken)) return;
    unexpectedLog = "log: " + line;
  }

  /// A file that is missing, empty or senseless. Without a scene there is nothing to play.
  void BreakSomething() {
    std::vector<std::string> files;
    for (const char* ending :
         {".mkv", ".ogg", ".wav", ".png", ".svg", ".clips", ".xml", ".txt", ".material", ".ttf"}) {
      for (const std::string& file : Content::List(ending)) files.push_back(file);
    }
    if (files.empty()) return;
    const std::string file = OneOf(files);
    const std::filesystem::path over = Folders::Data() / "broken";
    // The runs share one data folder, so what an earlier run has broken goes first.
    std::filesystem::remove_all(over);
    std::filesystem::create_directories((over / file).parent_path());
    const int how = Range(0, 3);
    WriteFileSafely(over / file, how == 1 ? "" : "\x01\xff nonsense { = \n\n- 7");
    Content::LayOver(over);
    // A file that is to be missing is laid over the content and looked up before it is removed.
    // Removed earlier, it would leave nothing to cover the file beneath.
    Content::Find(file);
    if (how == 0) std::filesystem::remove(over / file);
    // The name without folder and ending: "ui/panel.png" is looked for in the log as "panel".
    broken = std::filesystem::path(file).stem();
    Record(file + (how == 0 ? " is missing" : how == 1 ? " is empty" : " is nonsense"));
  }

  void FillDisk(bool isFull) {
    // A full disk is played by a limit on file sizes of 0, 500 or 1000 bytes: writing past it
    // fails. Only the soft limit changes, because a process may raise that again up to the hard
    // one.
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    limit.rlim_cur = isFull ? rlim_t(Range(0, 3) * 500) : limit.rlim_max;
    setrlimit(RLIMIT_FSIZE, &limit);
    // Stays set when there is room again, since a failure may still be logged later.
    diskWasFull |= isFull;
  }

  // --- Random actions

  void DoAnything() {
    static constexpr Kind kinds[] = {Kind::Keyboard, Kind::Gamepad, Kind::Touch};
    // A number below 100 chooses by rising bounds, so the distance between two bounds is the
    // chance in percent: 42 to 55 touches a button, 14 in 100. A branch put in between takes its
    // share from the one after it.
    const int what = Range(0, 100);
    if (what < 30) {
      const std::string& action = OneOf(Input::Configuration().actions).name;
      if (action.starts_with("Debug")) return;
      Record("presses " + action);
      // What is held stays down through later steps until something lets go, so actions come to
      // overlap.
      OneIn(3) ? input.Hold(action) : input.Press(action);
    } else if (what < 42) {
      const float way = float(Range(-1, 2));
      Record("walks " + std::to_string(way));
      input.Push("Horizontal", way);
      Frames(Range(5, 120));
    } else if (what < 56) {
      TouchSomeButton();
    } else if (what < 59) {
      input.Tap({float(Range(0, Screen::Width())), float(Range(0, Screen::Height()))});
    } else if (what < 64) {
      Record("lets go");
      input.LetGoOfAll();
    } else if (what < 68) {
      Record("holds Return");
      input.Hold("Return");
      Frames(Range(60, 130));
      input.LetGoOfAll();
    } else if (what < 77) {
      PullSomeLever();
    } else if (what < 80) {
      Record("opens the pause menu");
      input.LetGoOfAll();
      input.Press("Settings");
      Frames(30);
    } else if (what < 83) {
      const Kind kind = OneOf(kinds);
      Record("takes device " + std::to_string(int(kind)));
      input.Use(kind);
    } else if (what < 85) {
      const Kind kind = OneOf(kinds);
      Record("unplugs device " + std::to_string(int(kind)));
      input.Unplug(kind);
    } else if (what < 86) {
      input.Plug(OneOf(kinds));
    } else if (what < 90) {
      Record(Application::HasFocus() ? "loses the focus" : "gets the focus");
      Application::ChangeFocus(!Application::HasFocus());
    } else if (what < 92) {
      const int width = Range(1, 2600), height = Range(1, 1600);
      Record("makes the window " + std::to_string(width) + " x " + std::to_string(height));
      Window::SetSize(width, height);
    } else if (what < 93) {
      Record("loses the graphics context");
      Window::Reconnect();
    } else if (what < 95) {
      static constexpr const char* languages[] = {"English", "German"};
      const char* language = OneOf(languages);
      Record(std::string("chooses ") + language);
      if (LocalizationManager* texts = LocalizationManager::Instance.Get()) texts->ChooseLanguage(language);
    } else if (what < 97) {
      const bool isFull = OneIn(2);
      Record(isFull ? "fills the disk" : "has room on the disk");
      FillDisk(isFull);
    } else if (what < 98) {
      Record("has very long frames");
      Frames(Range(1, 4), 3);
    } else {
      Record("signs in or out");
      GameServices::condition = {.state = ServiceCondition::State(Range(0, 3)),
                                 .seconds = float(Range(0, 3))};
      GameServices::IsSignedIn() ? GameServices::SignOut({}) : GameServices::SignIn({});
    }
  }

  /// What moves the story: a push of the stick, mostly sideways, and often a button with it.
  void PlayOn() {
    static constexpr const char* buttons[] = {"Interact", "Interact",       "Jump",   "Jump",
                                              "Zuvi",     "InstillDistill", "Sprint", "WingsToggle"};
    // Two frames with nothing held, so that the next hold counts as a new press.
    input.LetGoOfAll();
    Frames(2);
    const char* axis = OneIn(4) ? "Vertical" : "Horizontal";
    const float way = OneIn(3) ? -1 : 1;
    Record(std::string("pushes ") + axis + (way < 0 ? " back" : " on"));
    input.Push(axis, way);
    Frames(Range(1, 90));
    if (OneIn(3)) return;
    const char* button = OneOf(buttons);
    Record(std::string("holds ") + button);
    input.Hold(button);
    Frames(Range(1, 60));
  }

  /// What two hands do, often on what can be pressed: taps of one frame, slides, thumbs that rest. Now and then a
  /// call comes.
  void PlayWithFingers() {
    if (OneIn(100)) {
      Record(Application::HasFocus() ? "loses the focus" : "gets the focus");
      return Application::ChangeFocus(!Application::HasFocus());
    }
    constexpr int firstFinger = 10;
    // One of four fingers, 10 to 13. The map knows which are down: a new one comes down, a known
    // one slides or lifts.
    const int finger = firstFinger + Range(0, 4);
    const std::string name = "finger " + std::to_string(finger);
    const auto known = fingers.find(finger);
    if (known == fingers.end()) {
      const Vector2 place = FindPlaceToTouch();
      Record(name + " comes down at " + std::to_string(int(place.x)) + " " + std::to_string(int(place.y)));
      Input::PutFinger(finger, place);
      // One in six lifts again in the same step and is not entered in the map. The cast gives both
      // branches the same type.
      OneIn(6) ? Input::LiftFinger(finger) : void(fingers[finger] = place);
    } else if (OneIn(2)) {
      // A slide goes up to a quarter of the screen's height each way, in tenths: at a height of
      // 720 that is 180, in steps of 18.
      const float reach = float(Screen::Height()) / 4;
      known->second += {reach * float(Range(-10, 11)) / 10, reach * float(Range(-10, 11)) / 10};
      Record(name + " slides");
      Input::PutFinger(finger, known->second);
    } else {
      Record(name + " lifts");
      Input::LiftFinger(finger);
      fingers.erase(known);
    }
  }

  Vector2 FindPlaceToTouch() {
    std::vector<Ref<Component>> buttons;
    for (const Ref<TouchButton>& button : SceneObject::FindAll<TouchButton>()) buttons.push_back(button);
    if (OneIn(4) || buttons.empty()) {
      for (const Ref<Button>& button : SceneObject::FindAll<Button>()) buttons.push_back(button);
    }
    const Vector2 screen{float(Screen::Width()), float(Screen::Height())};
    if (!buttons.empty() && !OneIn(3)) {
      const Ref<RectTransform> part = OneOf(buttons)->GetComponent<RectTransform>();
      if (part) return MiddleOnScreen(*part);
    }
    const Vector2 share{float(Range(0, 100)) / 100, float(Range(0, 100)) / 100};
    const Vector2 room = OneIn(2) ? Vector2{0.4f, 0.5f} : Vector2{1, 1};  // the left thumb's, or any
    return {screen.x * share.x * room.x, screen.y * share.y * room.y};
  }

  /// Afterwards nothing is held.
  void LiftFingers() {
    Record("lifts all fingers");
    for (const auto& [finger, place] : fingers) Input::LiftFinger(finger);
    fingers.clear();
    Frames(5);
    if (Application::IsQuitting()) return;
    for (const Ref<TouchButton>& button : SceneObject::FindAll<TouchButton>()) {
      if (button->IsHeld()) throw Failure(button->object->Path() + " is still held");
    }
    for (const InputAction& action : Input::Configuration().actions) {
      if (Input::Player().Held(action.name) || Input::Player().Axis(action.name) != 0)
        throw Failure(action.name + " is still held");
    }
  }

  /// Where keys steer somebody, a thumb does so, too.
  void NeedTouchControls() {
    for (int tries = 0; tries < 8; ++tries) {
      if (Application::IsQuitting() || StartScreenManager::Instance) return;
      // Needed again in each round, because Recover goes back to the keyboard.
      input.Use(Kind::Touch);
      Frames(30);
      if (StickMovesSomebody()) return;
      Recover();  // she has come to a talk
    }
    throw Failure("a thumb moves nobody");
  }

  /// Where the start screen offers it.
  void Continue() {
    // Waits in steps of 20 frames, 60 of them at most, until there is a player. The page may not
    // be there yet, or not respond, or a load may be running; a press comes only when none of this
    // is so.
    for (int waited = 0; waited < longestLoad && !PlayerBehaviour::Instance; waited += pressFrames) {
      const Ref<MainMenuContinue> item = MainMenuContinue::Instance;
      const Ref<MainMenuView> page = item ? item->GetComponentInParent<MainMenuView>() : nullptr;
      if (!page || !page->IsInteractable() || SceneLoadingManager::IsLoadingOrFading) {
        Frames(pressFrames);
        continue;
      }
      // When the item is hidden there is nothing to continue, and the start screen stays.
      if (!item->object->IsActiveInHierarchy()) return;
      Record("continues");
      Press("Interact");
      if (!SceneLoadingManager::IsLoadingOrFading) Press("MenuUp");  // another line was chosen
    }
  }

  void TouchSomeButton() {
    std::vector<Ref<Button>> buttons = SceneObject::FindAll<Button>();
    if (buttons.empty()) return;
    const Ref<Button> button = OneOf(buttons);
    const Ref<RectTransform> part = button->object->GetComponent<RectTransform>();
    if (!part) return;
    part->Settle();
    const auto corners = part->Corners();
    // Corners 0 and 2 lie opposite each other, so half their sum is the middle. Under a canvas
    // with a camera that is a place in the world and has to be turned into one on the screen.
    Vector3 middle = (corners[0] + corners[2]) * 0.5f;
    const Ref<Canvas> canvas = part->GetCanvas();
    if (canvas && canvas->camera) middle = canvas->camera->WorldToScreen(middle);
    // A button that something else covers is not tapped: the part on top at this place must belong
    // to the button or hold it.
    const Ref<RectTransform> touched = Canvas::PartUnder({middle.x, middle.y});
    if (!touched ||
        (!touched->transform->IsBelow(*part->transform) && !part->transform->IsBelow(*touched->transform))) {
      return;
    }
    Record("touches " + button->object->Path());
    input.Tap({middle.x, middle.y});
  }

  /// Teleports her to a lever, which random input would hardly reach.
  void PullSomeLever() {
    PlayerBehaviour* ysra = PlayerBehaviour::Instance.Get();
    if (shared.isContinued || !ysra || GameManager::IsTimeFrozen() || SceneLoadingManager::IsLoadingOrFading)
      return;
    if (ysra->movementState != Character::CharacterMovementState::Idle) return;
    std::vector<Ref<Lever>> levers = SceneObject::FindAll<Lever>();
    if (levers.empty()) return;
    const Ref<Lever> lever = OneOf(levers);
    Record("goes to " + lever->object->Path());
    const Vector3 place = lever->transform->Position();
    ysra->transform->SetPosition(
        {place.x + float(Range(-1, 2)), place.y + 0.02f, ysra->transform->Position().z});
    Frames(Range(1, 20));
    input.Hold("Interact");
    Frames(Range(1, 120));
    input.Push("Horizontal", OneIn(2) ? 1.0f : -1.0f);
    Frames(Range(1, 120));
    if (OneIn(2)) input.LetGoOfAll();
  }

  // --- What must hold

  static MainMenuView* OpenPage() {
    // The start screen comes first; a page of the pause menu counts only while the game is in that
    // menu. Null means that no page is open.
    if (StartScreenManager* screen = StartScreenManager::Instance.Get())
      return screen->activeMainMenuView.Get();
    PauseMenuRoot* pause = PauseMenuRoot::Instance.Get();
    return GameManager::Instance && GameManager::Instance->InPauseMenu && pause
               ? pause->activePauseMenuView.Get()
               : nullptr;
  }

  std::string Situation() const {
    // Each of these may be missing, because a run can fail at any moment.
    const GameManager* game = GameManager::Instance.Get();
    const PlayerBehaviour* ysra = PlayerBehaviour::Instance.Get();
    const MainMenuView* page = OpenPage();
    std::string text = "scenes:";
    for (const Ref<Scene>& scene : Scenes::All()) text += " " + scene->name;
    if (SceneLoadingManager::IsLoadingOrFading) text += ", loading";
    if (!UserEngagement::UserIsEngaged) text += ", disengaged";
    text += ", time scale " + std::to_string(Time::Scale());
    if (game) text += ", paused for " + std::to_string(int(game->GameplayPausedReasons));
    if (game && game->InIntroFlow) text += ", in the intro";
    if (page)
      text += ", page " + page->object->Path() + (page->IsInteractable() ? "" : " that does not respond");
    if (ysra) {
      const Vector3 place = ysra->transform->Position();
      text += ", Ysra at " + std::to_string(place.x) + " " + std::to_string(place.y) + " in state " +
              std::to_string(int(ysra->movementState)) + ", " + ysra->characterAnimator->StateName() +
              (ysra->PlayerLocked() ? ", locked " + ysra->HolderPaths() : "");
    }
    return text;
  }

  /// Ends the random input. Within seconds something must respond: a page of a menu, or Ysra.
  void Recover() {
    Record("recovers");
    FillDisk(false);
    Window::SetSize(1280, 720);
    Application::ChangeFocus(true);
    input.LetGoOfAll();
    for (const auto& controller : Input::Controllers()) controller->LetGo();
    input.Use(Kind::Keyboard);
    for (int i = 0; i < longestLoad && SceneLoadingManager::IsLoadingOrFading; ++i) Frames(1);
    if (SceneLoadingManager::IsLoadingOrFading) throw Failure("a load never ends");
    const int began = frame;
    // Each try takes one step towards a game that responds. While a talk, a thought or the credits
    // go on, the count starts again, but only for four minutes, so a scene that never ends is
    // still found.
    for (int tries = 0; tries < 16; ++tries) {
      if (Responds() || Application::IsQuitting()) return;
      if (StoryGoesOn() && frame - began < longestScene) tries = 0;
    }
    throw Failure("nothing responds");
  }

  static bool StoryGoesOn() {
    const DialogManager* talks = DialogManager::Instance.Get();
    const GraphicsManager* overlay = GraphicsManager::Instance.Get();
    return (talks && talks->IsTalking()) || (overlay && overlay->thoughtText->ShowingText) ||
           SceneObject::FindFirst<CreditsManager>();
  }

  /// Whoever is steered follows the stick, and not because she falls.
  bool StickMovesSomebody() {
    // Follows Dez if he is active, otherwise Ysra. While she falls there is no place: a push that
    // begins in a fall cannot count, and one that leads into a fall counts only after it.
    const auto place = []() -> std::optional<Vector3> {
      if (DezController::Instance && DezController::Instance->object->IsActiveInHierarchy())
        return DezController::Instance->transform->Position();
      const PlayerBehaviour* ysra = PlayerBehaviour::Instance.Get();
      if (!ysra || ysra->movementState == Character::CharacterMovementState::Falling) return {};
      return ysra->transform->Position();
    };
    for (const char* axis : {"Horizontal", "Vertical"}) {
      for (const float way : {1.0f, -1.0f}) {
        const std::optional<Vector3> before = place();
        bool moved = false;
        input.Push(axis, way);
        // Each of the four directions gets 150 frames, 2.5 s, so a wall on one side does not
        // decide.
        for (int i = 0; i < 150 && !moved; ++i) {  // half asleep, she is slow to turn
          Frames(1);
          moved = before && place() && Distance(*place(), *before) > 0.3f;
        }
        input.LetGoOfAll();
        if (moved) return true;
      }
    }
    return false;
  }

  void Press(const char* action) {
    input.Press(action);
    Frames(pressFrames);
  }

  // Looks at what lies in front, takes one step out of it and returns false, so that Recover looks
  // again. Only a page of the start screen that responds, or a stick that moves somebody, gives
  // true. The order matters: a prompt, a film or a page is dealt with before the game behind it is
  // tried. In the returns with commas the step is done first and the last value is returned.
  bool Responds() {
    const GraphicsManager* overlay = GraphicsManager::Instance.Get();
    if (!overlay || SceneLoadingManager::IsLoadingOrFading) return Frames(30), false;
    if (SceneObject::FindFirst<QuitPrompt>()) return Press("Return"), false;
    if (!UserEngagement::UserIsEngaged) return Press("ResumeGame"), false;
    if (overlay->moviePlayer && overlay->moviePlayer->isPlayingFullScreen()) {
      input.Hold("Return");
      Frames(120);
      input.LetGoOfAll();
      return Frames(30), false;
    }
    if (MainMenuView* page = OpenPage()) {
      if (!page->IsInteractable()) return Frames(30), false;
      if (StartScreenManager::Instance) return true;
      // A page of the pause menu is not enough: it is left, to see whether the game behind it
      // responds.
      return Press("ExitMenu"), false;
    }
    if (StartScreenManager::Instance) return Frames(30), false;
    if (!PlayerBehaviour::Instance) return Frames(30), Press("Jump"), false;  // the end screen
    if (overlay->dialogAnswers->Active) {
      input.Push("Horizontal", OneIn(2) ? 1.0f : -1.0f);
      Frames(60);
      input.Hold("Interact");
      Frames(120);
      return input.LetGoOfAll(), false;
    }
    if (overlay->thoughtText->ShowingText) return Press("Interact"), false;
    // The diary can lie open over anima vision.
    if (!GameManager::InDiary() &&
        PlayerBehaviour::Instance->movementState == Character::CharacterMovementState::ZuviDefault)
      return Press("Zuvi"), Frames(60), false;
    if (Time::Scale() != 1) return Press("Return"), Frames(30), false;  // the diary, or a letter
    if (StickMovesSomebody()) return true;
    // A view, a seat, a panel, something that she steers.
    static constexpr const char* waysOut[] = {"Return", "Interact", "Zuvi", "Jump"};
    // The counter goes on from call to call, so a way that did not help is followed by the next
    // one, and after Jump comes Return again.
    return Press(waysOut[waysOutTried++ % std::size(waysOut)]), false;
  }

  void CheckSave() {
    Frames(3);  // a request is carried out at the end of a frame
    const auto file = AndroidAdapter::SaveFilePath();
    constexpr int longestSave = 10 * 60;  // a disk that was full is tried again after a while
    for (int i = 0; i < longestSave && (SaveManager::IsSaving() || !exists(file)); ++i) Frames(1);
    if (Application::IsQuitting()) return;
    if (SaveManager::IsSaving()) throw Failure("saving never ends");
    MasterSaveData read;
    // Read from the disk and not asked of the manager, whose values may be ahead of the file.
    read.ReadJson(SaveCipher::DecryptString(ReadWholeFile(file)));
    if (!read.ActiveSaveSlot()) throw Failure("the save has no profile");
    const int found = read.persistentKeyValues.GetValue(mark);
    if (found < shared.saved) {
      throw Failure("the save went back from " + std::to_string(shared.saved) + " to " +
                    std::to_string(found));
    }
    // The next check may not find less than this, unless the copy from the cloud was chosen in
    // between.
    shared.saved = found;
  }

  SharedState& shared;
  // The standard fixes the numbers of this generator but not those of its distributions. Range
  // takes a remainder instead, so a seed gives the same draws with any library.
  std::mt19937 random;
  TestDevices input;
  std::deque<std::string> history;  ///< what was done last
  std::string unexpectedLog;        ///< the first line of the log that must not be there
  std::string broken;               ///< the file that is not as it should be
  int frame = 0;
  size_t waysOutTried = 0;
  bool diskWasFull = false;
  // Any value turns it on, even 0.
  const bool usesFingers = std::getenv("YSRA_FINGERS");
  std::map<int, Vector2> fingers;  ///< that are on the screen, and where
};

}  // namespace

// Runs in a process that has no threads yet, because only such a one can make others.
TEST(WildPlayer, DISABLED_ChildProcess) {
  const char* seed = std::getenv("YSRA_SEED");
  const char* stretches = std::getenv("YSRA_STRETCHES");
  const engine::TemporaryFolder temporary;
  const std::filesystem::path saves = temporary.path;
  // Set before the fork, so the runs share one folder and a later one finds what an earlier one
  // has saved.
  Folders::SetData(saves);
  setenv("GALLIUM_NOOP", "true", 1);  // nothing needs to be drawn
  std::signal(SIGXFSZ, SIG_IGN);      // a full disk is an error, not the end
  // Shared memory stays common to parent and children after a fork, so the counts outlive a child
  // that is killed.
  auto& shared =
      *new (mmap(nullptr, sizeof(SharedState), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))
          SharedState;
  shared.stretchesLeft = stretches ? std::atoi(stretches) : 2;
  if (const char* kept = std::getenv("YSRA_SAVE")) {
    std::filesystem::copy(kept, saves, std::filesystem::copy_options::recursive);
    shared.isContinued = true;
  }
  for (int status = 0; shared.stretchesLeft > 0; ++shared.run) {
    // Text still in the buffer would be copied into the child and printed twice.
    std::fflush(nullptr);
    const pid_t child = fork();
    // Execute does not return, so only the parent gets past this line.
    if (child == 0) GameRun(shared, seed ? unsigned(std::atoi(seed)) : 28).Execute();
    waitpid(child, &status, 0);
    const bool wasKilled = WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
    const int code = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    // Being killed is one of the ways in which a run may end. Code 1, another signal or any other
    // code fails the test, with the seed and the run to repeat.
    ASSERT_TRUE(wasKilled || code == 0 || code == exitToRunAgain)
        << "seed " << (seed ? seed : "28") << ", run " << shared.run << ": "
        << (WIFSIGNALED(status) ? strsignal(WTERMSIG(status)) : "see above");
  }
  std::printf("%d s of game time\n", shared.frames / 60);
}

TEST(WildPlayer, FindsTheGamePlayableAndItsSaveComplete) {
  const pid_t child = fork();
  if (child == 0) {
    // Takes effect for the program that is started next, so it has to come before execl.
    personality(ADDR_NO_RANDOMIZE);  // nothing depends on addresses that differ from run to run
    execl("/proc/self/exe", "game-tests", "--gtest_filter=WildPlayer.DISABLED_ChildProcess",
          "--gtest_also_run_disabled_tests", "--gtest_brief=1", nullptr);
    // Reached only when execl fails; the code is not 0, so the test fails, too.
    _exit(127);
  }
  int status = 0;
  waitpid(child, &status, 0);
  EXPECT_EQ(status, 0);
}
