/*
 * Drives a creature that clings to the player and hinders her, in a small level written as text. A
 * test builds the level with Dark, forces the piece into a state or position, advances frames and
 * then looks at her limits, the piece's state or where it ended up. The anima amount in the shared
 * Zuvi instance steers much of this: Dark fills it, and several tests empty it to make the piece
 * let go or hunt something else. Dark has to run before Piece, which looks the object up in the
 * loaded level.
 */
#include "game/npc/lostpieces/LostPiece.h"

#include "engine/render/SpriteRenderer.h"
#include "game/player/modifiers/PlayerStateModifier_LostPiecesBehaviour.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/scripting/EventAction.h"
#include "game/zuvi/targets/IZuviTarget.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

namespace {

class LostPieceTest : public LevelWorld {
 public:
  /// Ysra with a full Zuvi at 0, and a piece that is too far away to sense her.
  void Dark(const std::string& more = "") {
    // The ground box is centred at y -1 and is 2 high, so its top lies at y 0. The text in more
    // follows the piece's line and may add whole objects.
    Level(
        "Ground: at 0 -1 BoxCollider2D size=80 2\n"
        "Zone: props/people/movement-zone with behaviour=LostPiecesMovement width=60\n"
        "Piece: props/people/lost-piece at 12 0.25\n" +
        more);
    Stand(0);
    Zuvi::Instance->animaAmount = Zuvi::AnimaAmount::Full;
  }
  LostPiece& Piece() { return The<LostPiece>("Piece"); }
  void Cling() { Piece().SetActiveState(LostPieceStateType::Leech); }
  // True while both limits hold together; a false result means that at least one of the two has
  // been lifted.
  bool IsHindered() const { return ysra->jumpingState->jumpLocked && !ysra->groundState->canSprint; }
};

TEST_F(LostPieceTest, SheIsFreeAgainHoweverAClingingPieceGoes) {
  // The lambdas look their objects up when called, after Restart and Dark, so each acts on the
  // level of its own round.
  const std::function<void()> ways[] = {
      [&] { Destroy(Piece().object); },
      [&] { Piece().object->SetActive(false); },
      [&] { Zuvi::Instance->animaAmount = Zuvi::AnimaAmount::Empty; },
      [&] { SceneObject::FindByPath("Lamp")->SetActive(true); },
  };
  for (const auto& way : ways) {
    Restart();
    Dark("Lamp: props/people/safe-light off\n");
    Cling();
    Frames(10);
    EXPECT_TRUE(IsHindered());
    way();
    Frames(3);
    // Since way is a reference into the array, the subtraction yields the index, 0 to 3, of the
    // way that failed.
    EXPECT_FALSE(IsHindered()) << &way - ways;
    EXPECT_EQ(ysra->GetComponent<LostPieceTarget>()->LeecherCount(), 0);
  }
}

TEST_F(LostPieceTest, SheNoticesThatALightHasFreedHer) {
  // The piece sits half a unit in front of her or behind her as she walks right to the lamp at 6,
  // so it comes to the light before or after she does.
  for (const float ahead : {0.5f, -0.5f}) {
    Restart();
    Dark("Lamp: props/people/safe-light at 6 0\nRid: EventAction_SelfComplete\n");
    int runs = 0;
    The<EventAction>("Rid").ActionIsDone.Add(ysra, [&](GameAction&) { ++runs; });
    ysra->lostPiecesBehaviour->zuviActionsOnDetached = &The<EventAction>("Rid");
    Piece().body->SetPosition({ahead, 0.5f});
    Frames();
    Cling();
    input.Push("Horizontal", 1);
    Until([&] { return Piece().ActiveState != LostPieceStateType::Leech; });
    EXPECT_EQ(runs, 1) << ahead;
    input.LetGoOfAll();
    Cling();  // in the light
    Frames(5);
    EXPECT_NE(Piece().ActiveState, LostPieceStateType::Leech) << ahead;
  }
}

TEST_F(LostPieceTest, APieceWithoutItsPictureAndSenseStillLetsGoOfHer) {
  Dark();
  Cling();
  // Both parts vanish while the piece still clings, so letting go must work without either of
  // them.
  Destroy(Piece().spriteRenderer);
  Destroy(Piece().animaSense.circleCollider);
  Frames(3);
  Zuvi::Instance->animaAmount = Zuvi::AnimaAmount::Empty;
  Frames(10);
  EXPECT_FALSE(IsHindered());
}

TEST_F(LostPieceTest, APieceThatDropsOffFallsToTheGround) {
  Dark();
  Piece().body->SetPosition({0.3f, 0.23f});
  Cling();
  Frames(10);
  Zuvi::Instance->animaAmount = Zuvi::AnimaAmount::Empty;
  Frames(60);
  EXPECT_EQ(Piece().ActiveState, LostPieceStateType::Idle);
  EXPECT_LT(Piece().transform->Position().y, 0.3f);
}

TEST_F(LostPieceTest, APieceThatIsSwitchedOffAsItFleesComesToRest) {
  Dark();
  Frames(30);
  Piece().SetActiveState(LostPieceStateType::ExitLight);
  Piece().object->SetActive(false);
  Frames(2);
  SceneObject::FindByPath("Piece")->SetActive(true);
  Frames(120);
  EXPECT_EQ(Piece().ActiveState, LostPieceStateType::Idle);
}

TEST_F(LostPieceTest, SheIsSafeUntilSheHasLeftTheLastLight) {
  Dark("Lamp: props/people/safe-light\nOther: props/people/safe-light\n");
  const auto& modifier = *ysra->lostPiecesBehaviour;
  SceneObject::FindByPath("Lamp")->SetActive(false);
  Frames(2);
  // Both lamps stand where she stands. Switching one off must not end her protection while the
  // other still covers her.
  EXPECT_TRUE(modifier.IsInsideLight());
  The<BoxCollider2D>("Other").offset.y = 3;  // above her legs
  Frames(2);
  EXPECT_TRUE(modifier.IsInsideLight());
  Destroy(SceneObject::FindByPath("Other"));
  Frames(2);
  EXPECT_FALSE(modifier.IsInsideLight());
}

TEST_F(LostPieceTest, ItHuntsThePlayerFirstAndElseTheNearestAnima) {
  Dark(R"(
Near: at 5 0 LostPieceTarget hasAnimaOverride=true
Far: at 7 0 LostPieceTarget hasAnimaOverride=true
Bob: people/Person at 4.5 0
  + LostPieceTarget
)");
  Piece().body->SetPosition({4, 0.25f});
  // Far heads the list, so taking the first entry would fail. Ysra is not in the list at all, yet
  // she wins at distance 4 over Bob at 0.5; once the Zuvi is empty the order is Bob at 0.5, then
  // Near at 1.
  Piece().targets = {The<LostPieceTarget>("Far"), The<LostPieceTarget>("Near"), The<LostPieceTarget>("Bob")};
  EXPECT_EQ(Piece().FindClosestTarget()->object->name, "Ysra");
  Zuvi::Instance->animaAmount = Zuvi::AnimaAmount::Empty;
  EXPECT_EQ(Piece().FindClosestTarget()->object->name, "Bob");
  The<IZuviTarget>("Bob").TransferCompleted(*Zuvi::Instance);
  EXPECT_EQ(Piece().FindClosestTarget()->object->name, "Near");
}

TEST_F(LostPieceTest, BesideAWallItTakesTheFartherExit) {
  // The wall spans x 10.75 to 11.75, just left of the piece at 12, and so bars the nearer way out
  // of the light at 13.5.
  Dark("Wall: at 11.25 2 tag Wall BoxCollider2D size=1 4\nLamp: props/people/safe-light at 13.5 0\n");
  Until([&] {
    return Piece().transform->Position().x > 15.8f && Piece().ActiveState == LostPieceStateType::Idle;
  });
}

TEST_F(LostPieceTest, ItHopsOutOfALightByTheExitThatTheLightNames) {
  Dark(
      "Lamp: props/people/safe-light at 11 0\n"
      "  LostPieceLight jumpToExit=true exitToSpecificPoint=true exitToRight=false\n");
  // The piece starts one unit right of the lamp's centre, but exitToRight=false must send it out
  // on the left.
  Zuvi::Instance->animaAmount = Zuvi::AnimaAmount::Empty;
  Until([&] { return Piece().ActiveState == LostPieceStateType::Idle; });
  EXPECT_LT(Piece().transform->Position().x, 8.3f);
}

TEST_F(LostPieceTest, TheFirstContactRunsItsActionOnceWhenSheStands) {
  Dark("First: tag InitialLostPieceAction EventAction_SelfComplete\n");
  int runs = 0;
  The<EventAction>("First").ActionIsDone.Add(ysra, [&](GameAction&) { ++runs; });
  input.Press("Jump");
  Until([&] { return Y() > 0.5f; });
  Cling();
  Piece().SetActiveState(LostPieceStateType::Idle);  // it lets go before she lands
  // Far away, the piece cannot touch her again while she lands, so a run counted here could come
  // only from the contact in the air.
  Piece().body->SetPosition({20, 0.25f});
  Frames(90);
  EXPECT_EQ(runs, 0);
  for (int contact = 0; contact < 2; ++contact) {
    Cling();
    Piece().SetActiveState(LostPieceStateType::Idle);
  }
  EXPECT_EQ(runs, 1);
}

TEST_F(LostPieceTest, ButtonsOfThePauseMenuDoNotMakeHerBrush) {
  Dark();
  Cling();
  Game().InPauseMenu = true;
  input.Press("Jump");
  Frames(5);
  EXPECT_EQ(Animation(), "Ysra_idle_alert");
  Game().InPauseMenu = false;
  Frames(10);
  // The same button does work once the menu is closed, which shows that the first check did not
  // pass merely because Jump has no effect.
  input.Press("Jump");
  Frames(5);
  EXPECT_TRUE(Animation().starts_with("Ysra_brush_off")) << Animation();
}

}  // namespace
