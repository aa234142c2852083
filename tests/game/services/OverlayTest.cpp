/*
 * Runs the overlay from its real template and checks its fades, subtitles, prompts and notices by
 * stepping time and reading the parts on screen. Two textures cover the screen: one for fades in
 * play, which stop with game time, and one for loads, which run on regardless. Many tests turn on
 * how they hand over to each other, and on IsFadingScreen, which is set while the screen is held
 * dark. The others follow the language, a hard reset and notices that leave by themselves.
 */
#include "engine/animation/Animator.h"
#include "engine/render/Camera.h"
#include "engine/scene/Content.h"
#include "engine/scene/ObjectBuilder.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/scripting/actions/flow/FlowActions.h"
#include "game/services/input/InputManager.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;

namespace {

/// The real overlay, as the game has it.
class OverlayTest : public GameWorld {
 protected:
  void AddManagers(SceneObject& managers) override {
    auto& texts = managers.AddComponent<LocalizationManager>();
    texts.loadUIText = texts.loadDialogue = texts.loadThoughts = true;
    managers.AddComponent<DialogManager>();
    Copy(Template::Named("overlay/Overlay"), &managers.GetTransform());
  }
  GraphicsManager& Overlay() { return *GraphicsManager::Instance; }
  float Alpha() { return Overlay().inGameFadeTexture->color.a; }
  // One count is 15 frames of 1/60 second, so times in the tests are read in quarters.
  static void QuarterSeconds(int count) {
    while (count-- > 0) {
      for (int i = 0; i < 15; ++i) FrameLoop::Run(1.0 / 60);
    }
  }
};

}  // namespace

// --- Fades

TEST_F(OverlayTest, AScreenStaysDarkUntilItIsLitAgain) {
  Frames();
  std::vector<float> ends;
  Overlay().DoneFadingEvent.Add(&Overlay(), [&](float alpha) { ends.push_back(alpha); });
  EventAction& move = Make<EventAction_SelfComplete>("move");
  int moves = 0;
  move.ActionIsDone.Add(&move, [&](GameAction&) { ++moves; });

  // The action handed over is completed when the fade ends. After 2 quarters of 1 second the alpha
  // is 0.5, the 2 with time stopped add nothing, and 3 more bring it past the end.
  Overlay().StartFadingOut(1, move);
  EXPECT_EQ(Alpha(), 0);
  QuarterSeconds(2);
  EXPECT_NEAR(Alpha(), 0.5f, 0.02f);
  Time::SetScale(0);
  QuarterSeconds(2);
  EXPECT_NEAR(Alpha(), 0.5f, 0.02f) << "it waits with the game";
  Time::SetScale(1);
  EXPECT_EQ(moves, 0);
  QuarterSeconds(3);
  EXPECT_EQ(Alpha(), 1);
  EXPECT_EQ(moves, 1);
  // A finished fade out still counts as fading, since the screen stays dark.
  EXPECT_TRUE(Overlay().IsFadingScreen);

  Overlay().StartFadingIn(0.5f);
  EXPECT_FALSE(Overlay().IsFadingScreen) << "she can walk while it gets light";
  QuarterSeconds(3);
  EXPECT_FALSE(Overlay().inGameFadeTexture->IsEnabled());
  EXPECT_EQ(ends, (std::vector<float>{1, 0}));

  // A fade of 0 seconds is done within the call: the action completes a second time, but
  // DoneFadingEvent is not raised.
  Overlay().StartFadingOut(0, move);
  EXPECT_EQ(Alpha(), 1);
  EXPECT_EQ(moves, 2);
  EXPECT_EQ(ends.size(), 2u) << "what takes no time ends without a word";
}

TEST_F(OverlayTest, ADarkScreenStaysDarkWhenItIsFadedOutAgain) {
  Frames();
  Overlay().StartFadingOut(0, nullptr);
  // 10 frames are 0.17 seconds, so the second fade begins while the first is still running. A fade
  // that started from clear would let the picture through.
  for (const float seconds : {0.5f, 0.5f, 0.0f}) {
    Overlay().StartFadingOut(seconds, nullptr);
    for (int frame = 0; frame < 10; ++frame, Frames()) EXPECT_EQ(Alpha(), 1);
  }
}

// Waits in a routine for a fade out. If a replaced fade never let go of it, hasArrived would stay
// false.
struct Traveller : Component {
  bool hasArrived = false;
  Routine Travel() {
    co_await GraphicsManager::Instance->FadeOut(1, Color::Black(), nullptr);
    hasArrived = true;
  }
};
COMPONENT(Traveller, Component) {}

TEST_F(OverlayTest, ANewerFadeLetsThoseGoWhoWaitForTheOlderOne) {
  Frames();
  Traveller& traveller = Make<Traveller>();
  traveller.StartRoutine(traveller.Travel());
  QuarterSeconds(1);
  Overlay().StartFadingIn(1);
  QuarterSeconds(1);
  EXPECT_TRUE(traveller.hasArrived);
  EXPECT_FALSE(Overlay().IsFadingScreen);
  // The newer fade starts from full dark, not from the 0.25 reached so far: a quarter second into
  // a fade of 1 second leaves about 0.75.
  EXPECT_GT(Alpha(), 0.6f) << "the newer one has the screen";
  QuarterSeconds(4);
  EXPECT_FALSE(Overlay().inGameFadeTexture->IsEnabled());
}

TEST_F(OverlayTest, ALoadCoversTheScreenWhileTimeStandsStill) {
  Frames();
  Overlay().StartFadingOut(0, nullptr);
  Time::SetScale(0);
  // The load fade takes over from the dark play texture, which must be off afterwards, and gets to
  // its end although time is stopped.
  Overlay().StartRoutine(Overlay().LoadingFadeOut(0.5f, Color::White()));
  QuarterSeconds(3);
  EXPECT_FALSE(Overlay().inGameFadeTexture->IsEnabled());
  EXPECT_EQ(Overlay().loadingFadeTexture->color, Color::White());
  Overlay().StartRoutine(Overlay().LoadingFadeIn(0.5f));
  QuarterSeconds(1);
  // Unlike a fade in during play, this one keeps the flag until it is through.
  EXPECT_TRUE(Overlay().IsFadingScreen);
  QuarterSeconds(2);
  EXPECT_FALSE(Overlay().IsFadingScreen);
  EXPECT_FALSE(Overlay().loadingFadeTexture->IsEnabled());
}

TEST_F(OverlayTest, ALevelThatGoesDoesNotLeaveTheNextOneDark) {
  AllowError("We should never end up here");
  Content::LayOver("tests/game/core/levels");
  for (const char* name : {"TestYard", "TestHouse"}) {
    levels->levelInfoList.emplace_back().sceneAsset.sceneAssets = {{SceneConfiguration::Default, name}};
  }
  // Gives up after 1200 frames, so a load that hangs fails the checks instead of blocking the run.
  const auto finishLoading = [] {
    for (int frame = 0; SceneLoadingManager::IsLoadingOrFading && frame < 60 * 20; ++frame) Frames();
  };
  Loader().LoadScene("TestYard", 0.5f);
  finishLoading();
  for (const bool toMainMenu : {false, true}) {
    // The cast to void gives both branches of the choice the same type.
    toMainMenu ? Loader().LoadMainMenu() : void(Loader().LoadScene("TestHouse", 0.5f));
    // The load's own fade of 0.5 seconds is half done when the old level starts another, which
    // nobody would light again.
    QuarterSeconds(1);
    Overlay().StartFadingOut(0.1f, nullptr);  // by a script of the old level
    finishLoading();
    EXPECT_FALSE(Overlay().inGameFadeTexture->IsEnabled());
    EXPECT_FALSE(Overlay().loadingFadeTexture->IsEnabled());
    EXPECT_FALSE(Overlay().IsFadingScreen);
  }
  Content::Refresh();
}

// --- Talks

/// Shows a line of a talk and, like every teller, renews it with the language.
struct Teller : Component {
  void OnCreated() override { LocalizationManager::Instance->ReloadText.Add(this, &Teller::Tell); }
  void Tell() {
    GraphicsManager::Instance->ShowSubtitles(LocalizationManager::dialogueMap.at("Example_Stairs")[0].Text,
                                             "Neighbour", false);
  }
};
COMPONENT(Teller, Component) {}

TEST_F(OverlayTest, EverythingChangesWithTheLanguageInOneFrame) {
  Frames();
  Make<Teller>().Tell();
  Overlay().ShowContinueActionButton(0);
  Overlay().NewUnlockedBonusContent();
  Frames(5);
  // Reads the speaker, the line, the button and the notice in that order. They come from different
  // owners, and the line is renewed by Teller through ReloadText.
  const auto words = [&] {
    std::vector<std::string> shown{Overlay().dialogSpeakerName->text, Overlay().subtitles->text};
    for (Component* part : std::initializer_list<Component*>{Overlay().continueActionButton.Get(),
                                                             Overlay().bonusContentNotification.Get()}) {
      shown.push_back(part->object->Find("Word")->GetComponent<Text>()->text);
    }
    return shown;
  };
  EXPECT_EQ(words(),
            (std::vector<std::string>{"A neighbour", "You’re up late.", "Continue", "New in the extras"}));
  // No frame runs between this and the check, so the four texts must change within the call.
  GameManager::GameSettings().SetLanguage(1);
  EXPECT_EQ(words(),
            (std::vector<std::string>{"Eine Nachbarin", "So spät noch auf?", "Weiter", "Neu in den Extras"}));
}

TEST_F(OverlayTest, AGameThatEndsTakesEverythingWithIt) {
  Frames();
  Overlay().ShowSubtitles("Hello", "Dez", false);
  Overlay().FadeInSpeakerName();
  Overlay().ShowDialogAnswers({"Yes"}, {"No"});
  Overlay().SpawnLogEntry("Dez", "Hello", false);
  Overlay().ShowSkipButton();
  Overlay().cancelActionButton->alpha = 1;
  // Long enough for the name to fade in fully, so its 0 after the reset means something.
  Frames(30);
  const Ref<CanvasGroup> name = Overlay().subtitlesAnimator->GetComponent<CanvasGroup>();
  EXPECT_EQ(name->alpha, 1);
  EXPECT_TRUE(Overlay().dialogAnswers->Active);
  Game().PerformHardLoadReset();
  Frames(2);
  EXPECT_EQ(Overlay().subtitles->text + Overlay().dialogSpeakerName->text, "");
  EXPECT_EQ(name->alpha, 0);
  EXPECT_FALSE(Overlay().dialogAnswers->Active);
  EXPECT_EQ(Overlay().logView->content->transform->ChildCount(), 0u);
  EXPECT_FALSE(Overlay().IsSkipButtonVisible());
  EXPECT_EQ(Overlay().cancelActionButton->alpha, 0);
  // The first entry is read just when the check fails, and then the log is not empty.
  EXPECT_TRUE(log.empty()) << log.front();
}

// --- Prompts

TEST_F(OverlayTest, CrystalsFillWhileAFilmIsSkipped) {
  Frames();
  // Draws the row as text: x for a full crystal, a dot for one that is filling and a dash for an
  // empty one.
  const auto crystals = [&] {
    std::string row;
    for (auto& crystal : Overlay().timerCrystalImages) {
      row += crystal->color.a >= 1 ? 'x' : crystal->color.a > 0 ? '.' : '-';
    }
    return row;
  };
  Overlay().ShowSkipMovieIndicator();
  QuarterSeconds(3);
  // 0.75 seconds is close to where the third crystal begins, so it may or may not have started.
  EXPECT_TRUE(crystals() == "xx--" || crystals() == "xx.-") << crystals();
  Overlay().HideSkipMovieIndicator();
  EXPECT_EQ(crystals(), "----");
  Overlay().ShowSkipMovieIndicator();
  QuarterSeconds(7);
  EXPECT_EQ(Overlay().skipMovieIndicator->alpha, 0) << "it went by itself";
  EXPECT_EQ(crystals(), "----");
}

TEST_F(OverlayTest, NewsComeAndGo) {
  Frames();
  const Vector2 rest = Overlay().bonusContentNotification->anchoredPosition;
  Overlay().NewUnlockedBonusContent();
  QuarterSeconds(4);
  EXPECT_NEAR(Overlay().bonusContentNotification->anchoredPosition.y, rest.y - 160, 0.01f);
  Overlay().NewUnlockedBonusContent();  // dropped: one at a time
  // 14 quarters after the dropped call the notice is back where it rested.
  QuarterSeconds(14);
  EXPECT_EQ(Overlay().bonusContentNotification->anchoredPosition, rest);
}

TEST_F(OverlayTest, OnlyRealSavesShowTheirSign) {
  Frames();
  // Waits long enough for the sign to fade either way before its alpha is read.
  const auto shows = [&] {
    QuarterSeconds(3);
    return Overlay().saveIndicatorCanvasGroup->alpha;
  };
  SaveManager::ShouldShowSavingIndicator = false;
  Overlay().ShowSavingIndicator();
  EXPECT_EQ(shows(), 0);
  SaveManager::ShouldShowSavingIndicator = true;
  Overlay().ShowSavingIndicator();
  EXPECT_EQ(shows(), 1);
  Overlay().HideSavingIndicator();
  // Hiding the sign also clears the flag, so the next save has to set it again.
  EXPECT_FALSE(SaveManager::ShouldShowSavingIndicator);
  EXPECT_EQ(shows(), 0);
}

TEST(ScreenShape, EveryScreenHasItsClass) {
  using Shape = GraphicsManager::CameraAspectRatio;
  // The classes are sets of known ratios, not ranges: 1.45 lies between 4:3 and 3:2, which share a
  // class, yet has none itself. The match is tight as well, since 1.8 is not taken for 16:9
  // (1.778).
  for (const auto& [aspect, shape] : {std::pair{16 / 9.f, Shape::Aspect169},
                                      {2.f, Shape::Aspect2171},
                                      {19.5f / 9, Shape::Aspect2171},
                                      {4 / 3.f, Shape::Aspect43},
                                      {16 / 10.f, Shape::Aspect43},
                                      {5 / 3.f, Shape::Aspect43},
                                      {3 / 2.f, Shape::Aspect43},
                                      {5 / 4.f, Shape::Undefined},
                                      {1.45f, Shape::Undefined},
                                      {1.8f, Shape::Undefined}}) {
    EXPECT_EQ(GraphicsManager::ClassifyAspect(aspect), shape) << aspect;
  }
}

TEST_F(OverlayTest, AFadeInPlayEndsTheLoadingFadeThatItTakesOverFrom) {
  Frames();
  Overlay().StartRoutine(Overlay().LoadingFadeOut(0, Color::Black()));
  Overlay().StartRoutine(Overlay().LoadingFadeIn(1));
  QuarterSeconds(1);
  // The load fade is a quarter through its second here. It has to be off and clear at once, or two
  // covers would lie over each other.
  Overlay().StartFadingOut(0.25f, nullptr);
  EXPECT_FALSE(Overlay().loadingFadeTexture->IsEnabled());
  EXPECT_EQ(Overlay().loadingFadeTexture->color.a, 0);
}
