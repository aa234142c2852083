#include <cmath>
#include <functional>

#include "engine/input/TestDevices.h"
#include "engine/physics/Rigidbody2D.h"
#include "engine/platform/Application.h"
#include "engine/platform/Background.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ObjectBuilder.h"
#include "engine/ui/Graphic.h"
#include "game/core/GameManager.h"
#include "game/core/SaveManager.h"
#include "game/core/SceneLoadingManager.h"
#include "game/core/UserEngagement.h"
#include "game/frontend/PauseScreenEngagement.h"
#include "game/services/GraphicsManager.h"
#include "game/services/MoviePlayer.h"
#include "tests/engine/World.h"

using namespace VesperinYsra;

/// The whole game without its levels: all managers, the overlay, and a player with a keyboard.
class PausingTest : public World {
 protected:
  std::filesystem::path folder;
  TestDevices hands;

  void SetUp() override {
    folder = std::filesystem::temp_directory_path() / ("ysra-pausing-" + std::to_string(getpid()));
    Folders::SetData(folder);
    Begin();
  }
  void TearDown() override {
    World::TearDown();
    std::filesystem::remove_all(folder);
  }
  void Begin() {
    World::SetUp();
    Background::SetExact(true);
    std::filesystem::remove_all(folder);
    Scenes::LoadNow("First");
    Copy(Template::Named("managers/Manager"));
    SaveManager::Instance->Initialize(true);
    UserEngagement::EngageUser();
    hands = {};
    hands.Use(TestDevices::Kind::Keyboard);
    Frames(3);
  }
  void Press(const char* action) {
    hands.Press(action);
    Frames(2);
  }
};

// A pause changes nothing, in whatever moment it comes, and whoever asks for it: what was going on stands still, and
// ends as it would have ended.
TEST_F(PausingTest, WhatIsPausedGoesOnWhereItWas) {
  struct Moment {
    const char* name;
    std::function<void()> begin;
    std::function<float()> progress;
    float tolerance;
  };
  const Moment moments[] = {
      {"a jump",
       [] {
         SceneObject& thrown = SceneObject::Create("Thrown");
         thrown.AddComponent<Rigidbody2D>().velocity = {1, 9};
       },
       [] { return SceneObject::FindByPath("Thrown")->GetTransform().Position().y; }, 0.02f},
      {"a film", [] { GraphicsManager::Instance->PlayMovie("Intro_final_Part2"); },
       [] { return GraphicsManager::Instance->moviePlayer->GetCurrentTime(); }, 0.06f},
      {"a fade", [] { GraphicsManager::Instance->StartFadingOut(1.5f, nullptr); },
       [] { return GraphicsManager::Instance->inGameFadeTexture->color.a; }, 0.02f},
  };
  struct Pause {
    const char* name;
    std::function<void()> begin, end;
  };
  const Pause pauses[] = {
      {"the pause menu", [&] { Press("Settings"); }, [&] { Press("Settings"); }},
      {"a call", [] { Application::ChangeFocus(false); },
       [&] {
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
         Press("ResumeGame");
         Frames(2);
         Press("Settings");
       }},
  };
  constexpr int whole = 60;
  for (const Moment& moment : moments) {
    Begin();
    moment.begin();
    Frames(whole);
    const float undisturbed = moment.progress();
    for (const Pause& pause : pauses) {
      for (const int after : {1, 7, 40}) {
        SCOPED_TRACE(std::string(pause.name) + " " + std::to_string(after) + " frames into " + moment.name);
        Begin();
        moment.begin();
        Frames(after);
        pause.begin();
        Frames(2);
        const float paused = moment.progress();
        EXPECT_TRUE(GameManager::IsTimeFrozen());
        Frames(30);
        EXPECT_EQ(moment.progress(), paused);
        pause.end();
        EXPECT_FALSE(GameManager::IsTimeFrozen());
        // Up to four frames ran while the keys were pressed.
        int left = whole - after;
        while (left-- > 0 && std::abs(moment.progress() - undisturbed) > moment.tolerance) Frames();
        EXPECT_NEAR(moment.progress(), undisturbed, moment.tolerance);
        EXPECT_LE(left, 6);
        EXPECT_TRUE(log.empty()) << log.front();
      }
    }
  }
}

// Who leaves while a level loads finds it loaded, and paused.
TEST_F(PausingTest, ALoadGoesOnAndWaitsAtItsEnd) {
  for (const int after : {0, 5, 45, 100}) {
    SCOPED_TRACE(after);
    Begin();
    SceneLoadingManager::Instance->LoadScene("First", 0.5f);
    Frames(after);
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
