/*
 * Runs the game's managers and overlay over a small scene, pauses them in several ways and checks
 * that time stops and goes on where it was. SetUp picks the data folder and calls Begin, which
 * some tests call again to restart within one test. The parameterized test crosses each moment
 * with each kind of pause, while the others cover loading, films, the quit entry and questions.
 * Since Press runs two frames, game time can pass during a press.
 */
#include <cmath>
#include <functional>

#include "engine/app/Application.h"
#include "engine/base/Background.h"
#include "engine/input/TestDevices.h"
#include "engine/physics/Rigidbody2D.h"
#include "engine/platform/NativeDialog.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Content.h"
#include "engine/scene/ObjectBuilder.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/core/GameManager.h"
#include "game/core/UserEngagement.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/frontend/pause/PauseMenuRoot.h"
#include "game/frontend/pause/PauseScreenEngagement.h"
#include "game/frontend/start/MainMenuCommands.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

/// The whole game without its levels: all managers, the overlay, and a player with a keyboard.
class PausingTest : public World {
 protected:
  std::filesystem::path folder;
  TestDevices input;

  void SetUp() override {
    folder = temporary.path;
    Folders::SetData(folder);
    Begin();
  }
  // Can be called again in the middle of a test. The folder is emptied before the managers are
  // copied and the saves initialized, so no round starts from the saves of the one before.
  void Begin() {
    World::SetUp();
    Background::SetExact(true);
    Content::LayOver("tests/content");
    std::filesystem::remove_all(folder);
    Scenes::LoadNow("First");
    Copy(Template::Named("managers/Manager"));
    SaveManager::Instance->Initialize(true);
    UserEngagement::EngageUser();
    // Drops whatever an earlier round still held down.
    input = {};
    input.Use(TestDevices::Kind::Keyboard);
    Frames(3);
  }
  void Press(const char* action) {
    input.Press(action);
    Frames(2);
  }
};

/// Something that takes a second, and how far it got.
struct Moment {
  const char* name;
  void (*begin)();
  // A reading that moves with game time, so that it stands still while the game is paused.
  float (*progress)();
  void (*end)();
  // In the unit of progress(): a distance for the jump, an alpha for the fade.
  float tolerance;
};
// The functions capture nothing, so everything they share is found again in the scene or through
// GraphicsManager.
static const Moment moments[] = {
    {"Jump",
     [] {
       // The sideways position is read, since it grows steadily, while a height is passed twice in
       // one jump.
       SceneObject::Create("Thrown").AddComponent<Rigidbody2D>().velocity = {1, 9};
     },
     [] { return SceneObject::FindByPath("Thrown")->GetTransform().Position().x; },
     [] { Destroy(SceneObject::FindByPath("Thrown")); }, 0.01f},
    {"Film", [] { GraphicsManager::Instance->PlayMovie("Intro_final_Part2"); },
     [] { return GraphicsManager::Instance->moviePlayer->GetCurrentTime(); },
     [] { GraphicsManager::Instance->StopMovie(); }, 0.06f},
    {"Fade", [] { GraphicsManager::Instance->StartFadingOut(1.5f, nullptr); },
     [] { return GraphicsManager::Instance->inGameFadeTexture->color.a; },
     [] { GraphicsManager::Instance->StartFadingIn(0); }, 0.01f},
};

class PausedMomentTest : public PausingTest, public testing::WithParamInterface<Moment> {};
INSTANTIATE_TEST_SUITE_P(Each, PausedMomentTest, testing::ValuesIn(moments),
                         [](const auto& moment) { return moment.param.name; });

// A pause changes nothing, in whatever moment it comes, and whoever asks for it: what was going on stands
// still, and ends as it would have ended.
TEST_P(PausedMomentTest, GoesOnWhereItWas) {
  const Moment& moment = GetParam();
  // These are std::function and not plain pointers, because some of them need the fixture for
  // Press.
  struct Pause {
    const char* name;
    std::function<void()> begin, end;
  };
  const Pause pauses[] = {
      {"the pause menu", [&] { Press("Settings"); }, [&] { Press("Settings"); }},
      {"a call", [] { Application::ChangeFocus(false); },
       [&] {
         // Getting the focus back does not end the pause. That takes the press after it.
         Application::ChangeFocus(true);
         Press("ResumeGame");
       }},
      {"the quit prompt", [] { GraphicsManager::Instance->ShowQuitPrompt(); }, [&] { Press("Return"); }},
      {"a call in the pause menu",
       [&] {
         Press("Settings");
         UserEngagement::DisengageUser(UserEngagement::EngagementType::GamePausedScreen);
       },
       [&] {
         // Two pauses lie on each other and are lifted from the top: first the screen that came
         // with the call, then the menu.
         Press("ResumeGame");
         Frames(2);
         Press("Settings");
       }},
  };
  constexpr int whole = 60;
  moment.begin();
  Frames(whole);
  // The reading after 60 frames without a pause is the mark that each paused run has to meet.
  const float undisturbed = moment.progress();
  moment.end();
  for (const Pause& pause : pauses) {
    // One pause comes right after the beginning and one in the middle.
    for (const int after : {1, 40}) {
      SCOPED_TRACE(std::string(pause.name) + " after " + std::to_string(after) + " frames");
      Frames(3);
      moment.begin();
      Frames(after);
      pause.begin();
      // The pause gets two frames to take hold. From then on the reading must not change at all,
      // so the comparison below has no tolerance.
      Frames(2);
      const float paused = moment.progress();
      EXPECT_TRUE(GameManager::IsTimeFrozen());
      Frames(30);
      EXPECT_EQ(moment.progress(), paused);
      pause.end();
      EXPECT_FALSE(GameManager::IsTimeFrozen());
      // A few frames ran while the keys were pressed.
      int left = whole - after;
      while (left > 0 && std::abs(moment.progress() - undisturbed) > moment.tolerance) Frames(), --left;
      EXPECT_NEAR(moment.progress(), undisturbed, moment.tolerance);
      // After a pause at frame 40, 20 frames are left, and the loop stops as soon as the mark is
      // met. More than 6 unused frames would mean that the moment ran on behind the pause.
      EXPECT_LE(left, 6);
      EXPECT_TRUE(log.empty()) << log.front();
      moment.end();
    }
  }
}

// Who leaves while a level loads finds it loaded, and paused.
TEST_F(PausingTest, ALoadGoesOnAndWaitsAtItsEnd) {
  // The focus goes at once, early, and later on, to meet the load at different points.
  for (const int after : {0, 5, 45, 100}) {
    SCOPED_TRACE(after);
    Begin();
    SceneLoadingManager::Instance->LoadScene("First", 0.5f);
    Frames(after);
    // No frame runs between losing the focus and getting it back, so even the shortest absence has
    // to leave the game paused.
    Application::ChangeFocus(false);
    Application::ChangeFocus(true);
    Frames(600);
    EXPECT_FALSE(SceneLoadingManager::IsLoadingOrFading);
    EXPECT_EQ(Scenes::Active().name, "First");
    EXPECT_TRUE(PauseScreenEngagement::Instance->IsActive);
    Press("ResumeGame");
    Frames(2);
    EXPECT_FALSE(GameManager::IsTimeFrozen());
    EXPECT_EQ(Time::Scale(), 1);
  }
}

TEST_F(PausingTest, EscapePausesUnlessSomethingListensForTheWayBack) {
  const GameManager& game = *GameManager::Instance;
  Press("Return");
  EXPECT_TRUE(game.InPauseMenu);
  Frames(30);
  Press("Return");
  EXPECT_FALSE(game.InPauseMenu);

  GraphicsManager::Instance->PlayMovie("Intro_final_Part2");
  // The limit turns a film that does not start into a failed check instead of an endless loop.
  for (int frame = 0; frame < 300 && !GraphicsManager::Instance->moviePlayer->isPlayingFullScreen(); ++frame)
    Frames();
  Frames(2);
  // While the film fills the screen, the same key shows the skip indicator and must not open the
  // pause menu.
  input.Hold("Return");
  Frames(2);
  EXPECT_FALSE(game.InPauseMenu);
  EXPECT_EQ(GraphicsManager::Instance->skipMovieIndicator->alpha, 1);
}

TEST_F(PausingTest, AFilmOfThePauseMenuGivesTheMenuBack) {
  Press("Settings");
  Frames(30);
  MainMenuView& menu = *PauseMenuRoot::Instance;
  auto& film = menu.options.front()->object->AddComponent<MainMenuPlayMovie>();
  film.movieNames = {"Small"};
  // The film entry becomes the only option, so the next choice can meet nothing else.
  menu.options = {film};
  Press("Interact");
  const MoviePlayer& player = *GraphicsManager::Instance->moviePlayer;
  for (int frame = 0; frame < 120 && !player.isPlayingFullScreen(); ++frame) Frames();
  ASSERT_TRUE(player.isPlayingFullScreen());
  EXPECT_FALSE(menu.IsActive());
  for (int frame = 0; frame < 600 && !menu.IsActive(); ++frame) Frames();
  EXPECT_TRUE(menu.IsActive());
  Press("Return");
  EXPECT_FALSE(GameManager::Instance->InPauseMenu);
}

TEST_F(PausingTest, OnlyADesktopCanEndTheGameFromThePauseMenu) {
  // Linux comes last, because its round sets the quitting flag and the Android round expects it
  // unset.
  for (const PlatformKind platform : {PlatformKind::Android, PlatformKind::Linux}) {
    Begin();
    // Set before the menu is opened, as the last entry that the menu shows depends on it.
    Platform::SetKind(platform);
    Press("Settings");
    Frames(3);
    const Ref<MainMenuItem> last = PauseMenuRoot::Instance->options.back();
    EXPECT_TRUE(last->object->IsActiveInHierarchy());
    EXPECT_EQ(last->object->name, platform == PlatformKind::Linux ? "Exit" : "Quit");
    if (platform == PlatformKind::Linux) last->Select();
    EXPECT_EQ(Application::IsQuitting(), platform == PlatformKind::Linux);
  }
}

TEST_F(PausingTest, AQuestionInsideTheWindowTakesTheKeysUntilItIsAnswered) {
  NativeDialog::SetAnswerer([](const std::string&, const std::vector<std::string>&) { return ""; });
  // The reply writes to this variable by reference, so it has to live until the question is
  // answered.
  std::string answer;
  NativeDialog::Ask("Title", "Text", {"Yes", "No"},
                    Reply<const std::string&>(GameManager::Instance.Get(),
                                              [&](const std::string& button) { answer = button; }));
  Frames(3);
  Press("Interact");
  EXPECT_EQ(answer, "") << "that press was meant for the game";
  EXPECT_EQ(Time::Scale(), 0);
  Frames(60);
  // After a second the question does take keys, and the way back counts as "No".
  Press("Return");
  EXPECT_EQ(answer, "No");
  Frames(3);
  EXPECT_EQ(Time::Scale(), 1);
  EXPECT_FALSE(GameManager::Instance->InPauseMenu);
  // With the question gone, the pause key has to reach the game again.
  Press("Settings");
  EXPECT_TRUE(GameManager::Instance->InPauseMenu);
}
