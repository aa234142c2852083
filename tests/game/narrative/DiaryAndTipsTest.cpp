/*
 * Plays the diary, a letter and the tutorial tips in small scenes and breaks in on them at chosen
 * frames. SceneTest starts a scene and offers shortcuts to what is in it. DiaryTest opens and
 * leafs through Use and then looks at the time scale, which has to be 0 while something is read
 * and 1 once it is closed. TipTest sets the player's place and state or gives input, lets frames
 * pass and reads from the overlay which tip is shown. The loops go on in one running game, so each
 * round has to leave things as the next one expects them.
 */
#include <functional>

#include "engine/app/Application.h"
#include "engine/app/Window.h"
#include "engine/base/Background.h"
#include "engine/input/TestDevices.h"
#include "engine/platform/Platform.h"
#include "engine/render/Camera.h"
#include "engine/scene/Content.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "game/core/GameManager.h"
#include "game/core/Manager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/narrative/dialogue/PlayingDialogEvent.h"
#include "game/narrative/diary/Diary.h"
#include "game/narrative/diary/DiaryView.h"
#include "game/narrative/reader/ReadingUI.h"
#include "game/narrative/tutorial/TutorialMobileOverlay.h"
#include "game/narrative/tutorial/TutorialView.h"
#include "game/narrative/tutorial/Tutorial_Tip.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/services/achievements/AchievementManager.h"
#include "game/traversal/stairs/VerticalStairs.h"
#include "game/zuvi/targets/IZuviTarget.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

namespace {

class SceneTest : public World {
 protected:
  TestDevices input;

  void Start(const char* scene) {
    // The clock, the data folder and the test content have to be in place before the game starts
    // and reads from them.
    Background::SetExact(true);
    Folders::SetData(temporary.path);
    Content::LayOver("tests/content");
    Manager::StartGame(scene);
    input.Use(TestDevices::Kind::Gamepad);
    Frames(60);
  }
  void Press(const char* action, int frames = 2) {
    input.Press(action);
    Frames(frames);
  }
  template <class T>
  static T& Get(const std::string& path) {
    // The path has to lead to an object that carries a T; there is no answer for anything else.
    return *SceneObject::FindByPath(path)->GetComponent<T>();
  }
  static void Activate(const std::string& path) { GameAction::ActivateAllGameActions(Get<GameAction>(path)); }
  static PlayerBehaviour& Player() { return *PlayerBehaviour::Instance; }
  static GraphicsManager& Overlay() { return *GraphicsManager::Instance; }
};

// --- The diary and documents

class DiaryTest : public SceneTest {
 protected:
  static Diary& Book() { return *FindDiary(); }
  static ReadingUI& Reader() { return Get<ReadingUI>("Letter/Reader"); }

  void SetUp() override {
    SceneTest::SetUp();
    Start("Study");
    Activate("Desk");
  }
  /// Opens it and leafs on by one page, in `length` frames. `interrupt` comes before the given frame, and
  /// says whether to go on.
  static constexpr int length = 70;
  // `frame` has to be below `length`, or the interruption never comes. When `interrupt` returns
  // false, Use lets go of everything and returns at once, with the diary or the letter still open.
  void Use(bool isDocument, int direction, int frame, const std::function<bool()>& interrupt) {
    isDocument ? Activate("Letter/Open") : Press("Menu", 1);
    // The stick is held for the four frames 33 to 36, which turns one page and not two.
    constexpr int pushAt = 33, letGoAt = 37;
    for (int now = 0; now < length; ++now) {
      // The order within a frame matters: at 33 the interruption comes before the push, and at 37
      // after the stick was let go.
      if (now == letGoAt) input.LetGo("Horizontal");
      if (now == frame && !interrupt()) return input.LetGoOfAll();
      if (now == pushAt) input.Push("Horizontal", float(direction));
      Frames();
    }
  }
};

TEST_F(DiaryTest, ClosingAtAnyFrameLetsTimeGoOn) {
  for (const bool isDocument : {false, true}) {
    for (int frame = 1; frame < length; ++frame) {
      // Read anew in each round, because a round that was cut short may or may not have turned the
      // page. From page 0 it goes on and from any other back, so there is always a page to turn
      // to.
      const int page = isDocument ? Get<Reading>("Letter/Reader/Pile").CurrentPageIndex
                                  : Book().StoryTab()->activePageIndex;
      Use(isDocument, page > 0 ? -1 : 1, frame, [] { return false; });
      ASSERT_EQ(Time::Scale(), 0) << frame;
      Press("Return");
      ASSERT_EQ(Time::Scale(), 1) << frame;
      ASSERT_FALSE(Player().PlayerLocked() || Book().IsFlipping()) << frame;
      // The letter may still be moving its pages after it was closed; the next round has to find
      // them at rest.
      if (Reader().IsShifting()) Frames(40);
      // Closing in the middle of a turn must neither lose a page of the pile nor leave one in it
      // twice.
      if (isDocument) ASSERT_EQ(Get<Reading>("Letter/Reader/Pile").PageCount(), 3) << frame;
    }
  }
}

TEST_F(DiaryTest, AfterAPauseOrACallItGoesOnWhereItWas) {
  // Both interruptions return true, so that Use goes on with the frames that are left, the push
  // included if it is still to come.
  const auto pause = [&] {
    Press("Settings", 30);
    EXPECT_TRUE(GameManager::Instance->InPauseMenu);
    Press("ExitMenu");
    return true;
  };
  // As when the phone rings: the focus is away for five frames, and after it is back ResumeGame
  // leads on to the game.
  const auto call = [&] {
    Application::ChangeFocus(false);
    Frames(5);
    Application::ChangeFocus(true);
    Frames(30);
    Press("ResumeGame", 5);
    return true;
  };
  for (const bool isDocument : {false, true}) {
    // The diary opens at its last page, the letter at its first. The diary's expected pages are
    // thus 2, 1, 0, 1, 0 and so on, the letter's 0, 1, 0, 1.
    int page = isDocument ? 0 : 2;
    for (int frame = 1; frame < length; frame += 3) {
      const int direction = page > 0 ? -1 : 1;
      // In steps of three, odd and even frames take turns: a pause at 1, a call at 4, a pause at
      // 7.
      frame % 2 ? Use(isDocument, direction, frame, pause) : Use(isDocument, direction, frame, call);
      Frames(5);
      ASSERT_TRUE(isDocument ? Reader().IsReading() : Book().ActiveState() == DiaryState::Opened) << frame;
      // Wherever the interruption fell, the one push has to have turned one page. The expected
      // page moves on inside the check, which evaluates it once.
      ASSERT_EQ(isDocument ? Reader().ActiveReading->CurrentPageIndex : Book().CurrentTab->activePageIndex,
                page += direction)
          << frame;
      Press("Return");
      ASSERT_EQ(Time::Scale(), 1) << frame;
    }
  }
}

TEST_F(DiaryTest, QuittingToTheMenuLeavesNothingFrozen) {
  for (const bool isDocument : {false, true}) {
    // Frames from before, during and after the push, which lasts from 33 to 36.
    for (const int frame : {1, 15, 36, 55, 69}) {
      Use(isDocument, isDocument ? 1 : -1, frame, [] { return false; });
      ASSERT_TRUE(GameManager::IsTimeFrozen()) << frame;
      Press("Settings", 5);
      GameManager::Instance->ReturnToStartScreen();
      Frames(240);
      ASSERT_TRUE(SceneLoadingManager::IsInMainMenu());
      ASSERT_FALSE(GameManager::IsTimeFrozen()) << frame;
      SceneLoadingManager::Instance->MarkStartedByName("Study");
      SceneLoadingManager::Instance->LoadSceneFromMainMenu("Study");
      // At most 15 seconds until the diary can be opened again, and then until the fade is over;
      // before that the time scale says nothing about the level.
      for (int waited = 0; waited < 900 && !GameManager::DiaryIsAccessible(); ++waited) Frames();
      while (SceneLoadingManager::IsLoadingOrFading) Frames();
      ASSERT_EQ(Time::Scale(), 1) << frame;
      // The scene was loaded anew, so the desk has to be used again, as in SetUp.
      Activate("Desk");
    }
  }
}

TEST_F(DiaryTest, ItCanBeClosedWhenAScriptLocksHerMeanwhile) {
  Press("Menu", 40);
  // The script's lock comes on top of an open diary. Closing has to work all the same, and time
  // has to go on although she stays locked.
  Player().LockMovement(false);
  Press("Return");
  EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(DiaryTest, AScriptTakesItAwayForThisGame) {
  Activate("TakeAway");
  Press("Menu", 40);
  EXPECT_FALSE(GameManager::InDiary());
  // What the script took away is not kept beyond a hard reset: the same press opens the diary
  // afterwards.
  GameManager::Instance->PerformHardLoadReset();
  Press("Menu", 40);
  EXPECT_TRUE(GameManager::InDiary());
}

TEST_F(DiaryTest, AKeepsakeCountsOnceAndANewPlayThroughKeepsTheDiary) {
  SaveManager& saves = *SaveManager::Instance;
  Activate("Feather/Take");
  Activate("Feather/Take");
  EXPECT_EQ(saves.GetValue("Collectables", KeyValueData::KeyType::Meta), 1);
  // A provisional value belongs to one play-through and has to go, while the keepsake and the
  // three story pages stay.
  saves.SetKeyValue("Lever", 1, KeyValueData::KeyType::Provisional);
  Activate("NewPlayThrough");
  EXPECT_FALSE(saves.HasValue("Lever", KeyValueData::KeyType::Provisional));
  EXPECT_EQ(Book().CollectiblesTab()->GetUnlockedEntries(), std::vector<std::string>{"1_2_Feather"});
  EXPECT_EQ(Book().StoryTab()->GetUnlockedPages().size(), 3u);
}

TEST_F(DiaryTest, AfterALoadWithoutACurrentPageTheAlbumIsNotBlank) {
  CollectablesTab& album = *Book().CollectiblesTab();
  // The entries are added without any page being made current. OpenTab then has to choose one
  // itself: the page of the later keepsake, with another before it to leaf back to.
  album.LoadEntry("1_1_Scissors");
  album.LoadEntry("1_2_Feather");
  album.OpenTab();
  EXPECT_TRUE(album.GetPage("Keepsakes_1_2")->object->IsActiveSelf());
  EXPECT_TRUE(album.IsValidPageIndex(album.activePageIndex - 1));
}

TEST_F(DiaryTest, AKeepsakeOfTheDiaryIsGoneWhenItsPlaceIsSwitchedOn) {
  SceneObject& feather = *SceneObject::FindByPath("Feather");
  // Switched off while the entry is unlocked, so the feather can notice only when it comes on
  // again. It then has to switch itself off.
  feather.SetActive(false);
  Book().CollectiblesTab()->UnlockEntry("1_2_Feather");
  feather.SetActive(true);
  Frames(3);
  EXPECT_FALSE(feather.IsActiveSelf());
}

TEST_F(DiaryTest, ItsPagesAreDrawnAgainWhenTheGraphicsDeviceWasLost) {
  // The test needs a real graphics device that can be lost, and a small hidden window provides
  // one.
  Window::Open("test", 160, 90, Window::Mode::Hidden);
  // Blank means that not a single texel has any alpha.
  const auto isBlank = [] {
    return std::ranges::all_of(Book().diaryCamera->target->Texels(),
                               [](Color32 texel) { return texel.a == 0; });
  };
  Press("Menu");
  EXPECT_FALSE(isBlank());
  Window::Reconnect();
  Frames(2);
  EXPECT_FALSE(isBlank());
  // The game goes before the window, because the diary's camera draws into a target on that
  // window's device.
  FrameLoop::Reset();
  Window::Close();
}

TEST_F(DiaryTest, TheTenthPageThatIsReadEarnsAnAchievement) {
  const auto isEarned = [] {
    return AchievementManager::Instance->CheckUnlockedAchievement(
        AchievementManager::AchievementType::Diarist);
  };
  StoryTab& story = *Book().StoryTab();
  for (const Ref<StoryPage>& page : story.allpages()) story.UnlockEntry(page->object->name);
  // The page at which the diary opens is the first one read. Nine turns follow, and before each of
  // them the achievement must still be missing, so it comes with the tenth page and not sooner.
  Press("Menu", 160);
  for (int read = 1; read < 10; ++read) {
    EXPECT_FALSE(isEarned()) << read;
    input.Push("Horizontal", -1);
    Frames(4);
    input.LetGoOfAll();
    Frames(160);
  }
  EXPECT_TRUE(isEarned());
}

// --- Tips

class TipTest : public SceneTest {
 protected:
  using State = Character::CharacterMovementState;
  using ZuviState = Zuvi::ZuviState;
  using Step = std::function<void()>;

  static Tutorial_Tip& Tip(const std::string& kind) { return Get<Tutorial_Tip>("Tips/" + kind); }
  static const std::string& Shown() { return Overlay().tutorialView->currentTutorialName; }
  // The table uses 0 for a place inside the areas of the tips and -10 for one outside.
  static void Place(float x) { Player().transform->SetPosition(Vector2{x, 0}); }
  /// The table sets what she and her Zuvi do, so they do nothing by themselves.
  static void SetState(State state) {
    // The old state moves to previousMovementState, so that a rule sees a change from one state to
    // the next as in the game.
    Player().previousMovementState = std::exchange(Player().movementState, state);
  }
  static void SetZuvi(ZuviState state, const char* target = nullptr) {
    Player().zuvi->state = state;
    Player().zuvi->zuviTarget =
        target ? SceneObject::FindByPath(target)->GetComponent<IZuviTarget>() : nullptr;
  }
};

TEST_F(TipTest, EveryTipIsShownHiddenAndDoneByItsRule) {
  Start("Tips");
  // The steps `show`, `hide` and `byScene` hold this by reference and so act on the tip of the
  // current row. It has to be set before any of them runs.
  std::string kind;
  const Step enter = [] { Place(0); }, leave = [] { Place(-10); };
  const Step show = [&] { Activate("Tips/" + kind + "/Show"); },
             hide = [&] { Activate("Tips/" + kind + "/Hide"); };
  const Step byScene = [&] { Tip(kind).Complete(); };
  // The step is captured by value, since the argument is gone by the time the row uses it.
  const auto inArea = [](Step step) -> Step { return [=] { Place(0), step(); }; };
  const auto state = [](State wanted) -> Step { return [=] { SetState(wanted); }; };
  const auto zuvi = [](ZuviState wanted, const char* target = nullptr) -> Step {
    return [=] { SetZuvi(wanted, target); };
  };
  const auto scan = [&](const char* target) { return zuvi(ZuviState::Scanning, target); };
  const auto hold = [&](const char* action) -> Step { return [=, this] { input.Hold(action); }; };
  const Step letGo = [&] { input.LetGoOfAll(); }, push = [&] { input.Push("Horizontal", 1); };
  PlayingDialogEvent& talk = Get<PlayingDialogEvent>("Talk");
  const Step begin = [&] { talk.DialogStartedEvent(); }, answer = [&] { talk.SwitchedDialogEvent(); };
  const Step transfer = [] { Player().zuvi->TransferCompletedEvent(); };
  const auto thing = [](bool isThere) -> Step {
    return [=] { SceneObject::FindByPath("Thing")->SetActive(isThere); };
  };

  // Each row names a tip and three steps: what makes it appear, what hides it without completing
  // it, and what completes it.
  const struct {
    const char* kind;
    Step shows, hides, completes;
  } rows[] = {
      {"Interact", inArea(thing(true)), leave, hold("Interact")},
      {"Move", show, hide, push},
      // From here on she is steered by the table.
      {"Crouch", enter, leave, byScene},
      {"Sneak", inArea([] { SceneObject::FindByPath("Tips/Sneak/Area")->SetActive(true); }), leave, byScene},
      {"FenceJump", enter, leave, state(State::OnFence)},
      {"Jump", enter, leave, state(State::Jumping)},
      {"LongJump", enter, leave, [&] { input.Hold("Sprint"), input.Hold("Jump"); }},
      {"Sprint", enter, leave, state(State::Sprinting)},
      {"HangAndDrop", inArea(state(State::Hanging)), state(State::OnLedge), state(State::Falling)},
      {"SideLadderJump", inArea(state(State::Climbing)), state(State::Falling), state(State::Jumping)},
      {"Stairs", enter, leave,
       [] { Get<VerticalStairsTrigger>("Stairs/Bottom").OnStartedWalkingOnStairs(); }},
      {"Float", show, hide, byScene},
      {"ActivateWings", inArea(letGo), hold("WingsMode"), byScene},
      {"WingsJump", inArea(hold("WingsMode")), letGo, state(State::Jumping)},
      {"Diary", show, hide, hold("Pause")},
      {"BalconyExit", show, hide, hold("Return")},
      {"BalconyMoveCursor", show, hide, push},
      {"ChooseReply", show, hide, answer},
      {"RemainSilent", show, hide, answer},
      {"Talk", enter, leave, begin},
      {"Timer", show, hide, begin},
      {"Consequences", show, hide, [] { Frames(40); }},
      {"EnterZuviView", inArea(zuvi(ZuviState::Default)), scan(nullptr), byScene},
      {"HighlightObject", inArea(scan("Empty")), scan("Full"), byScene},
      {"Distill", inArea(scan("Full")), scan("Empty"), transfer},
      {"Instill", inArea(scan("Empty")), scan("Full"), transfer},
      {"Control", inArea(scan("Empty")), scan("Full"), byScene},
      {"ControlDiverter", inArea(scan("Diverter")), scan("Full"), byScene},
      {"HighlightDiverter", inArea(scan("Full")), scan("Diverter"), zuvi(ZuviState::Controlling)},
      {"RotateDiverter", inArea(zuvi(ZuviState::Controlling)), scan(nullptr), push},
      {"ControlGate", inArea(zuvi(ZuviState::Controlling)), scan(nullptr), byScene},
      {"LeverInteract", inArea(letGo), hold("Interact"), byScene},
      {"LeverPull", inArea(hold("Interact")), letGo, byScene},
      {"ActivateControlPanel", enter, leave, byScene},
      {"DeactivateControlPanel", show, hide, byScene},
      {"MakeDistillChoice", enter, leave, byScene},
      {"PowerStation", enter, leave, byScene},
      {"UseDispenser", enter, leave, state(State::ZuviDefault)},
  };
  // Each tip in the scene needs a row here; one that is added without a row fails at once.
  ASSERT_EQ(std::size(rows), SceneObject::FindByPath("Tips")->GetTransform().ChildCount());

  for (const auto& row : rows) {
    SCOPED_TRACE(kind = row.kind);
    const std::string name = "TutorialUI_" + kind;
    // Tips appear and vanish with some delay, so each step gets eight frames to take effect.
    const auto take = [](const Step& step) { step(), Frames(8); };
    // Neither is switched on again, so the rows that need her to react by herself have to stand
    // before Crouch.
    if (kind == "Crouch") Player().SetEnabled(false), Player().zuvi->SetEnabled(false);
    take([&] { Tip(kind).object->SetActive(true); });
    EXPECT_EQ(Shown(), "");
    take(row.shows);
    EXPECT_EQ(Shown(), name);
    // A Ref turns empty when its object is destroyed, so a sheet that was replaced within the next
    // three frames is noticed.
    const Ref<SceneObject> sheet = Overlay().tutorialView->currentTutorialUI;
    Frames(3);
    EXPECT_TRUE(sheet && sheet->GetComponentInChildren<Text>()) << "it has no words, or was made anew";
    take(row.hides);
    EXPECT_EQ(Shown(), "");
    // Shown a second time, because hiding must not count as completing. The tip is still enabled
    // here and is disabled only by the last step.
    take(row.shows);
    EXPECT_TRUE(Tip(kind).IsEnabled());
    take(row.completes);
    EXPECT_FALSE(Tip(kind).IsEnabled());
    EXPECT_EQ(Shown(), "");

    GameManager::Instance->CloseDiary();
    Tip(kind).object->SetActive(false);
    // Keys, place, thing and both states go back to their start, so that no row can show or
    // complete the tip of the next.
    for (const Step& reset : {letGo, leave, thing(false), state(State::Idle), zuvi(ZuviState::Default)})
      reset();
    Frames(30);
  }
}

TEST_F(TipTest, WhatIsPressedInThePauseMenuCompletesNoTip) {
  Start("Tips");
  const std::pair<const char*, Step> rows[] = {
      {"BalconyMoveCursor", [&] { input.Push("Horizontal", 1); }},
      {"BalconyExit", [&] { input.Hold("Return"); }},
  };
  for (const auto& [kind, completes] : rows) {
    SCOPED_TRACE(kind);
    Tip(kind).object->SetActive(true);
    Tip(kind).Show();
    Frames(8);
    // The same input comes twice. With the pause flag set it must leave the tip enabled, and
    // without the flag it has to complete it, so the tip is enabled exactly when `isPaused` is
    // true.
    for (const bool isPaused : {true, false}) {
      GameManager::Instance->InPauseMenu = isPaused;
      completes();
      Frames(8);
      input.LetGoOfAll();
      Frames(2);
      EXPECT_EQ(Tip(kind).IsEnabled(), isPaused);
    }
  }
}

TEST_F(TipTest, ATipThatIsLearnedBeforeItShowsStaysAway) {
  Start("Tips");
  const std::pair<const char*, Step> rows[] = {
      {"Stairs", [] { Get<VerticalStairsTrigger>("Stairs/Bottom").OnStartedWalkingOnStairs(); }},
      {"Crouch", [] { Tip("Crouch").Complete(); }},
  };
  for (const auto& [kind, completes] : rows) {
    SCOPED_TRACE(kind);
    // Half a second is 30 frames. The lesson is learned after 10, and the 60 that follow go well
    // beyond the moment at which the tip would have appeared.
    Tip(kind).displayDelay = 0.5f;
    Tip(kind).object->SetActive(true);
    Place(0);
    Frames(10);
    completes();
    Frames(60);
    EXPECT_EQ(Shown(), "");
    Place(-10);
    Frames(10);
  }
}

TEST_F(TipTest, ItsTimeCountsFromTheLastTimeThatItWasShown) {
  Start("Tips");
  Tutorial_Tip& tip = Tip("Float");
  tip.object->SetActive(true);
  tip.useTime = true;
  // Shown twice for 45 frames, the tip must still be there, though that makes 90 in all. It has to
  // be done after 75 frames without a break, so the first showing does not count towards its time.
  for (const bool isSecond : {false, true}) {
    tip.Show();
    Frames(45);
    EXPECT_TRUE(tip.IsEnabled());
    if (!isSecond) tip.Hide();
  }
  Frames(30);
  EXPECT_FALSE(tip.IsEnabled());
}

TEST_F(TipTest, ItComesAndGoesInTimeAlsoInAnimaVision) {
  Start("Tips");
  Tutorial_Tip& tip = Tip("HighlightObject");
  tip.object->SetActive(true);
  tip.displayDelay = 0.5f;
  tip.useTime = true;
  Place(0);
  Frames(10);
  input.Press("Zuvi");
  // 20 of the 30 frames of the delay have passed, so nothing is shown yet.
  Frames(10);
  EXPECT_EQ(Shown(), "");
  Frames(80);
  // The game's time stands still in this view, but both the delay and the time on the screen have
  // to run on.
  EXPECT_EQ(Time::Scale(), 0);
  EXPECT_EQ(Shown(), "TutorialUI_HighlightObject");
  Frames(90);
  EXPECT_FALSE(tip.IsEnabled());
}

TEST_F(TipTest, OnlyTheThumbThatWasAskedForLastPulsates) {
  Start("Tips");
  TutorialMobileOverlay& thumbs = *TutorialMobileOverlay::Instance;
  thumbs.PulsateLeftArea(0);
  Frames(20);
  EXPECT_GT(thumbs.leftArea->alpha, 0);
  thumbs.HideOverlay();
  // Due in half a second, but taken back before that. The 60 frames below go past that moment, so
  // a left thumb that still came would be seen.
  thumbs.PulsateLeftArea(0.5f);
  thumbs.HideOverlay();
  thumbs.PulsateRightArea(0);
  Frames(60);
  EXPECT_EQ(thumbs.leftArea->alpha, 0);
  EXPECT_GT(thumbs.rightArea->alpha, 0);
  // Two calls to hide came before the last request; neither may go on fading out what that request
  // shows.
  EXPECT_FLOAT_EQ(thumbs.root->alpha, 1);
}

TEST_F(TipTest, ANewTipReplacesTheOldAndNoneIsLeftOnTheScreen) {
  Start("Tips");
  Tutorial_Tip &first = Tip("Float"), &second = Tip("DeactivateControlPanel");
  for (Tutorial_Tip* tip : {&first, &second}) tip->object->SetActive(true);
  // Five seconds are longer than any wait in this test, so the second tip is shown but does not
  // become active.
  second.activationDelay = 5;
  first.Show();
  Frames(5);
  second.Show();
  Frames(5);
  // The first tip was already replaced. Hiding it must not take away the second, and its sheet
  // must be gone from the parent.
  first.Hide();
  EXPECT_EQ(Shown(), "TutorialUI_DeactivateControlPanel");
  EXPECT_EQ(Overlay().tutorialView->tutorialUIParent->ChildCount(), 1u);
  second.Hide();  // shown, but not yet active
  EXPECT_EQ(Shown(), "");

  // What is replaced comes back, unless its reason is gone.
  first.Show();
  Frames(5);
  second.Show();
  Frames(5);
  second.Hide();
  EXPECT_EQ(Shown(), "TutorialUI_Float");
  second.Show();
  Frames(5);
  // The first tip waits behind the second and is now switched off, so hiding the second has
  // nothing to bring back.
  first.object->SetActive(false);
  second.Hide();
  EXPECT_EQ(Shown(), "");
  first.object->SetActive(true);

  first.Show();
  Frames(5);
  // The tip goes without a call to Hide, as when its object is destroyed with a scene. The view
  // has to fade out by itself.
  Destroy(Ref<SceneObject>(first.object));
  Frames(30);
  EXPECT_EQ(Overlay().tutorialView->GetComponent<CanvasGroup>()->alpha, 0);
}

}  // namespace
