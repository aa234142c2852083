// Ten minutes of senseless input on the course, as fast as the machine can.
#include <filesystem>

#include "engine/animation/Animator.h"
#include "engine/input/TestDevices.h"
#include "engine/math/Random.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Content.h"
#include "game/player/PlayerBehaviour.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

class RandomInputTest : public World {
 public:
  using State = Character::CharacterMovementState;
  std::filesystem::path folder = temporary.path;
  TestDevices input;

  void SetUp() override {
    World::SetUp();
    Folders::SetData(folder);
    Content::LayOver("tests/content");
  }
  void TearDown() override {
    World::TearDown();
    Content::Refresh();
  }

  static PlayerBehaviour& Ysra() { return *PlayerBehaviour::Instance; }
  static float X() { return Ysra().transform->Position().x; }

  std::string Where() const {
    const Vector3 place = Ysra().transform->Position();
    return std::to_string(place.x) + ", " + std::to_string(place.y) + " in state " +
           std::to_string(int(Ysra().movementState)) + ", " + Ysra().characterAnimator->StateName();
  }

  void PlaySenselessly(int frames) {
    static constexpr const char* buttons[] = {"Jump",   "Jump", "Jump", "Interact",
                                              "Sprint", "Walk", "Zuvi", "WingsMode"};
    for (int left = frames; left > 0;) {
      input.LetGoOfAll();
      input.Push("Horizontal", float(Random::Range(-1, 2)));
      if (Random::Range(0, 4) == 0) input.Push("Vertical", float(Random::Range(-1, 2)));
      const char* button = buttons[Random::Range(0, int(std::size(buttons)))];
      if (Random::Range(0, 2) == 0) {
        input.Press(button);
      } else if (Random::Range(0, 2) == 0) {
        input.Hold(button);
      }
      const int stretch = Random::Range(2, 70);
      Frames(stretch);
      left -= stretch;
    }
    input.LetGoOfAll();
  }

  /// At rest, and ready to go in some direction.
  bool CanGoOn() {
    Frames(5 * 60);
    const float rest = X();
    Frames(10);
    if (X() != rest) return false;
    for (const float way : {1.0f, -1.0f}) {
      input.Push("Horizontal", way);
      Frames(90);
      input.LetGoOfAll();
      if (std::abs(X() - rest) > 0.3f) return true;
    }
    return false;
  }
};

TEST_F(RandomInputTest, NeverLeaveHerStuck) {
  Scenes::LoadNow("Course");
  Frames(30);
  input.Use(TestDevices::Kind::Keyboard);
  constexpr Vector2 places[] = {{0, 0},  {20, 3.1f}, {27, 3.1f}, {36, 0.3f},
                                {45, 0}, {52, 4.6f}, {46, 8.1f}, {60, 0}};
  for (int round = 0; round < 40; ++round) {
    Ysra().transform->SetPosition(places[size_t(round) % std::size(places)]);
    PlaySenselessly(10 * 60);
    ASSERT_TRUE(CanGoOn()) << "round " << round << ": " << Where();
    ASSERT_TRUE(log.empty()) << "round " << round << ": " << log.front();
  }
}
