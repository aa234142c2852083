/*
 * Plays clips while the time scale is 0 and checks where the arm stands after a counted number of
 * frames. The clip text goes into a temporary folder that is laid over the content before the
 * player is switched on. Sixty frames make one second, so a clip that moves x from 0 to 10 in 1
 * second gains 2.5 in 15 frames.
 */
#include "game/common/AnimationExtensions.h"

#include <fstream>

#include "engine/animation/ClipPlayer.h"
#include "engine/scene/Content.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

class AnimationExtensionsTest : public World {
 public:
  void TearDown() override {
    World::TearDown();
    Content::Refresh();
  }
};

TEST_F(AnimationExtensionsTest, ClipsGoOnWhileTheGameStandsStill) {
  const std::filesystem::path folder = temporary.path;
  std::filesystem::create_directories(folder / "animators");
  std::ofstream(folder / "animators/TestSign.clips")
      << "clip turn 1\n  set Arm.position 0:0/0 1:10/0 linear\n"
      << "clip swing 1 loop\n  set Arm.position 0:0/0 1:10/0 linear\n";
  Content::LayOver(folder);
  SceneObject& sign = SceneObject::Create("Sign");
  sign.SetActive(false);
  const Transform& arm = SceneObject::Create("Arm", &sign.GetTransform()).GetTransform();
  ClipPlayer& player = sign.AddComponent<ClipPlayer>();
  player.clips = "TestSign";
  sign.SetActive(true);
  const auto x = [&] { return arm.LocalPosition().x; };
  std::string done;
  const auto tell = [&](const std::string& clip) { done = clip; };

  Time::SetScale(0);
  player.StartRoutine(AnimationExtensions::PlayUnscaledTime(player, "turn", tell, 0.5f));
  Frames(15);
  EXPECT_NEAR(x(), 7.5f, 0.2f);
  Frames(20);
  EXPECT_FLOAT_EQ(x(), 10);
  EXPECT_EQ(done, "turn");

  // Both runs report the same clip name, so without this the later check would pass on the old
  // answer.
  done.clear();
  player.StartRoutine(AnimationExtensions::PlayReverseUnscaledTime(player, "turn", tell));
  Frames(15);
  EXPECT_NEAR(x(), 7.5f, 0.2f);
  Frames(50);
  EXPECT_FLOAT_EQ(x(), 0);
  EXPECT_EQ(done, "turn");
  EXPECT_FALSE(player.IsPlaying());

  // A looping clip wraps: 90 frames are 1.5 seconds, which puts x halfway at 5, and the routine
  // does not end.
  const RoutineHandle swing = player.StartRoutine(AnimationExtensions::PlayUnscaledTime(player, "swing"));
  Frames(90);
  EXPECT_NEAR(x(), 5, 0.3f);
  EXPECT_TRUE(swing.IsRunning());
}
