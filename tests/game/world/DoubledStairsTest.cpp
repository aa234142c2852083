// The stairs of this house double back: each flight lets through who has just come off it. They lead
// through the floor above them, where a jump must not leave her.
#include <filesystem>

#include "engine/base/Background.h"
#include "engine/input/TestDevices.h"
#include "engine/math/Random.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Content.h"
#include "game/player/PlayerBehaviour.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

// Plays the scene LeverHouse through keyboard input alone, so that she finds her way as a player
// would. GoTo picks the walks for the floor she is on, Push carries out each of them, and FloorOf
// tells both where she is.
class DoubledStairsTest : public World {
 protected:
  std::filesystem::path folder = temporary.path;
  TestDevices input;

  void SetUp() override {
    World::SetUp();
    Background::SetExact(true);
    // Clears what an earlier run has left before the folder becomes the data folder.
    std::filesystem::remove_all(folder);
    Folders::SetData(folder);
    Content::LayOver("tests/content");
    Content::LayOver("tests/content");
    Scenes::LoadNow("LeverHouse");
    input.Use(TestDevices::Kind::Keyboard);
    Frames(10);
  }

  using State = Character::CharacterMovementState;

  static Vector2 Ysra() { return PlayerBehaviour::Instance->transform->Position(); }
  // The order counts: GoTo compares floors with <, and the first test casts 0 to 2 into goals.
  // Between is no goal and has to stay last.
  enum class Floor { Ground, Middle, Attic, Between };
  // Her state goes before her height: at y 3 she is on Ground when walking, but Between when on
  // the stairs or in the air. The state is her present one, so only her present position makes
  // sense as the argument.
  static Floor FloorOf(Vector2 at) {
    const State state = PlayerBehaviour::Instance->movementState;
    if (state == State::OnSideStairs || state == State::Jumping || state == State::Falling)
      return Floor::Between;
    return at.y < 4 ? Floor::Ground : at.y < 8.5f ? Floor::Middle : Floor::Attic;
  }

  int framesBetweenJumps = 0;  ///< on stairs, about; 0 is none

  /// Holds a direction until she is in a place, or on another floor.
  void Push(float direction, float until) {
    const Floor from = FloorOf(Ysra());
    input.Push("Horizontal", direction);
    // At most 1200 frames. Running out is no failure here; GoTo notices it by the floor she is on.
    for (int left = 60 * 20; left > 0; --left) {
      const Floor now = FloorOf(Ysra());
      // The product makes one test serve both directions: pushing left until -9, she is past it at
      // -9.5, as -0.5 times -1 is above 0. On stairs or in the air neither condition ends the
      // push.
      if (now != Floor::Between && (now != from || (Ysra().x - until) * direction > 0)) break;
      const bool wantsToJump = framesBetweenJumps && Random::Range(0, framesBetweenJumps) == 0;
      if (wantsToJump && PlayerBehaviour::Instance->movementState == State::OnSideStairs) input.Press("Jump");
      Frames();
    }
    input.LetGoOfAll();
  }
  /// As somebody who sees where the stairs begin, and turns round there.
  bool GoTo(Floor goal) {
    // Twenty tries at most, so that a house she cannot get through fails the test instead of
    // hanging it.
    for (int legs = 0; legs < 20 && FloorOf(Ysra()) != goal; ++legs) {
      const bool up = FloorOf(Ysra()) < goal;
      if (FloorOf(Ysra()) == Floor::Between) {
        Push(1, 9);
      } else if (FloorOf(Ysra()) == Floor::Ground) {
        // Each pair of pushes first takes her beyond the beginning of the stairs and then back
        // onto them. A push whose mark is already behind her ends at once.
        Push(1, 1);
        Push(-1, -9);
      } else if (FloorOf(Ysra()) == Floor::Attic) {
        Push(-1, -2);
        Push(1, 9);
      } else if (up) {
        Push(1, 6);
        Push(-1, 0);
      } else {
        Push(-1, -7.3f);
        Push(1, -3);
      }
    }
    return FloorOf(Ysra()) == goal;
  }
};

TEST_F(DoubledStairsTest, EveryFloorIsReachedFromWhereverSheStrolled) {
  // A fixed seed repeats the same stroll on each run, so a failure can be followed up.
  Random::Seed(12);
  for (int round = 0; round < 12; ++round) {
    for (int i = 0; i < 25; ++i) {
      input.Push("Horizontal", float(Random::Range(-1, 2)));
      if (Random::Range(0, 4) == 0) input.Press("Jump");
      Frames(Random::Range(5, 150));
    }
    input.LetGoOfAll();
    Frames(120);
    const Vector2 from = Ysra();
    EXPECT_TRUE(GoTo(Floor(round % 3))) << "round " << round << ": from " << from.x << " " << from.y
                                        << " she came to " << Ysra().x << " " << Ysra().y;
  }
}

TEST_F(DoubledStairsTest, HoweverOftenSheJumpsOnTheStairsSheGetsEverywhere) {
  Random::Seed(3);
  framesBetweenJumps = 90;
  for (int trip = 0; trip < 8; ++trip) {
    const Floor goal = trip % 2 ? Floor::Ground : Floor::Attic;
    ASSERT_TRUE(GoTo(goal)) << "trip " << trip << " ended at " << Ysra().x << " " << Ysra().y;
    Frames(60);
    // The attic's floor is at 9, the ground at 0. If she is on the stairs again after the pause,
    // her height says nothing and is not held against her.
    const float height = goal == Floor::Attic ? 9 : 0;
    EXPECT_TRUE(std::abs(Ysra().y - height) < 0.05f ||
                PlayerBehaviour::Instance->movementState == State::OnSideStairs);
  }
}
