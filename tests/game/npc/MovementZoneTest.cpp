/*
 * Checks how movement actions and a zone limit the player and how those limits are taken back.
 * Street builds a level with a zone at 10 and two loose actions; a test activates an action or
 * moves her in and out of the zone with PutAt. Limits then turns everything unusual about her
 * movement into one string, so a single comparison also catches a limit that nobody expected. An
 * empty string means that she moves in her ordinary way.
 */
#include "game/player/modifiers/AnimationSetModifiers.h"
#include "game/player/modifiers/PlayerStateModifier_DressUpBehaviour.h"
#include "game/player/modifiers/PlayerStateModifier_LostPiecesBehaviour.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/scripting/actions/player/EventAction_ChangeMovementBehaviour.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

namespace {

class MovementZoneTest : public LevelWorld {
 public:
  using Zone = EventAction_ChangeMovementBehaviour;

  /// Ysra at 0, a zone at 10, and the actions Other and Default.
  void Street(const std::string& zone, const std::string& other) {
    // Tests call this in a loop, and a limit left from the previous row would spoil the next.
    Restart();
    Level(
        "Ground: at 0 -1 BoxCollider2D size=80 2\n"
        "Zone: props/people/movement-zone at 10 0 with behaviour=CustomMovement\n"
        "  EventAction_ChangeMovementBehaviour " +
        zone +
        "\n"
        "Other: EventAction_ChangeMovementBehaviour " +
        other +
        "\n"
        "Default: EventAction_ChangeMovementBehaviour movementBehaviour=Default\n");
    Stand(0);
  }
  void PutAt(float x) {
    ysra->transform->SetPosition(Vector2(x, 0));
    // She is placed without walking, so the zone needs a few frames to notice that she has come or
    // gone.
    Frames(3);
  }
  /// All that differs from her ordinary way of moving.
  std::string Limits() const {
    std::string limits;
    // A word is followed by a space, so expected strings end in one too, and their words follow
    // the order of the calls below.
    const auto note = [&](bool holds, const char* word) { limits += holds ? std::string(word) + " " : ""; };
    note(ysra->explorativeBehaviour->isActive, "explorative");
    note(ysra->weakBehaviour->isActive, "weak");
    note(ysra->tramBehaviour->isActive, "tram");
    note(ysra->lostPiecesBehaviour->isActive, "pieces");
    note(ysra->dressUpBehaviour->isActive, "disguise");
    note(ysra->characterAnimator->GetBool("WindMovement"), "wind");
    note(!ysra->characterAnimator->ReplacedClips().empty(), "clips");
    note(!ysra->groundState->canRun, "run");
    note(!ysra->groundState->canSprint, "sprint");
    note(ysra->jumpingState->jumpLocked, "jump");
    note(!ysra->groundState->lookAnimationEnabled, "look");
    note(ysra->onSideStairsState->weakMovement, "stairs");
    note(ysra->currentState != ysra->groundState, "state");
    note(ysra->zuviState->zuviStatus != PlayerStateZuvi::ZuviStatus::Normal, "zuvi");
    note(!InputManager::Instance->blockedInputsFromEA.empty(), "input");
    note(ysra->axisXModifierPositive == 0, "right");
    note(ysra->axisXModifierNegative < 0, "left-reversed");
    note(ysra->axisYModifierPositive == 0 && ysra->axisYModifierNegative == 0, "vertical");
    return limits;
  }
};

TEST_F(MovementZoneTest, ADefaultActionOrLeavingAnyZoneResetsEverything) {
  const std::pair<const char*, const char*> rows[] = {
      {"movementBehaviour=ExplorativeMovement", "explorative clips run jump "},
      {"movementBehaviour=WeakMovement", "weak clips run jump look stairs zuvi "},
      {"movementBehaviour=TramMovement", "tram clips jump state "},
      {"movementBehaviour=LostPiecesMovement", "pieces "},
      {"movementBehaviour=DressUpMovement", "disguise run sprint jump look zuvi "},
      {"movementBehaviour=WindMovement", "wind look "},
      {"blockedMovements=Run, Sprint, Jump blockedInput=Zuvi", "run sprint jump input "},
      {"blockHorizontalAxisPositive=true reverseHorizontalAxisNegative=true blockVerticalAxis=true",
       "right left-reversed vertical "},
  };
  for (const auto& [fields, limits] : rows) {
    // The zone's own action locks but names nothing to lock, so entering must leave the limits set
    // by Other as they are.
    Street("movementAssignBehaviour=Lock", fields);
    // The second pass begins with her still inside the zone, so PutAt(10) does not take her out,
    // and the reset comes from PutAt(0).
    for (const bool byLeaving : {false, true}) {
      The<Zone>("Other").Activate();
      PutAt(10);
      EXPECT_EQ(Limits(), limits);
      if (!byLeaving) The<Zone>("Default").Activate();
      if (byLeaving) PutAt(0);
      EXPECT_EQ(Limits(), "") << fields;
    }
  }
}

TEST_F(MovementZoneTest, LockAndUnlockChangeWhatIsInForceButNotTheActionThatSetIt) {
  Street("movementAssignBehaviour=Unlock blockedInput=Jump blockedMovements=Run blockVerticalAxis=true",
         "blockedInput=Jump blockedMovements=Run, Sprint blockVerticalAxis=true "
         "blockHorizontalAxisPositive=true");
  The<Zone>("Other").Activate();
  PutAt(10);
  // Of what Other set, the zone lifts the Jump input, Run and the vertical axis; Sprint and the
  // blocked way to the right remain.
  EXPECT_EQ(Limits(), "sprint right ");
  // Unlocking must not shorten the action's own list, or activating it a second time would block
  // less than configured.
  EXPECT_EQ(The<Zone>("Other").blockedInput.size(), 1u);
}

TEST_F(MovementZoneTest, TheTramModeOutlastsItsOwnZoneAndTheZuviStaysAsConfigured) {
  Street("movementBehaviour=TramMovement overrideZuviStatus=true zuviStatus=Locked",
         "movementBehaviour=WindMovement");
  PutAt(10);
  PutAt(0);
  EXPECT_EQ(Limits(), "tram clips jump state zuvi ");
  input.Push("Horizontal", 1);
  input.Press("Jump");
  Frames(30);
  EXPECT_EQ(X(), 0);
  EXPECT_LT(Y(), 0.05f);
  EXPECT_EQ(Animation(), "Ysra_idle_alert");
  The<Zone>("Other").Activate();
  EXPECT_EQ(Limits(), "wind look zuvi ");
  // Right has been held since before the tram mode ended, so she walks off without a new push. The
  // Zuvi status set by the zone outlasts both changes.
  Until([&] { return X() > 0.5f; });
}

}  // namespace
