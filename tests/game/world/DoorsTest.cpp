/*
 * Sends her through doors in small levels written as text, by activating a door's trigger directly
 * and waiting until she may move again. The first two tests let each passage end and then look at
 * her depth or at the camera. The seam tests cut the passage short at many moments, on the way
 * from one level area into another, and ask whether there is ground under her afterwards. Names
 * such as "Door/Outside" are paths into the level text, so the two must change together.
 */
#include "game/camera/CameraInGame.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/scripting/Interactable.h"
#include "game/world/doors/Door_Front.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

class DoorsTest : public LevelWorld {
 protected:
  // Puts the overlay under the managers' group, in addition to what every level test gets.
  void AddManagers(SceneObject& group) override {
    LevelWorld::AddManagers(group);
    Copy(Template::Named("overlay/Overlay"), &group.GetTransform());
  }
};

// Street lies at depth 0 and Yard at 3, with the door between them at 1.5. Going out must
// therefore give her z 3, going in z 0, and going out again z 3.
TEST_F(DoorsTest, BehindADoorSheCanTakeTheDepthOfTheGround) {
  Level(R"(
Door: props/doors/through-door at 0 0 1.5
  Door_Front snapPlayerToInsideGround=true snapPlayerToOutsideGround=true
Street: at 0 -0.5 BoxCollider2D size=20 1
Yard: at 0 -0.5 3 BoxCollider2D size=20 1
)");
  Stand(-1);
  for (const auto& [trigger, depth] :
       {std::pair("Door/Outside", 3), {"Door/Inside", 0}, {"Door/Outside", 3}}) {
    The<Interactable>(trigger).Activate(ysra);
    // Gives the door time to set movingThroughDoor; otherwise the wait below could end before the
    // passage has begun.
    Frames(2);
    Until([&] { return !The<Door_Front>("Door").movingThroughDoor; }, 5);
    EXPECT_EQ(ysra->transform->Position().z, depth);
    EXPECT_FALSE(IsOn(trigger));
  }
}

TEST_F(DoorsTest, TheCameraStandsInAStaticZoneAndFollowsHerAgainAfterwards) {
  Level(R"(
CameraRig: camera/CameraRig
Street: at 0 3 CameraZone_Bounds sizeX=80 sizeY=14
Loft: at 3 43 CameraZone_Static
Ground: at 0 -0.5 BoxCollider2D size=80 1
Boards: at 0 39.5 BoxCollider2D size=80 1
Front: props/doors/front-door at 0 0 0.6
  Door_Front connectedDoor=/FrontAbove connectedCameraZone=/Street
FrontAbove: props/doors/front-door at 0 40 0.6
  Door_Front connectedDoor=/Front connectedCameraZone=/Loft
Side: props/doors/side-door at 24 0
  Door_Side doorType=Left connectedDoor=/SideAbove connectedCameraZone=/Street
SideAbove: props/doors/side-door at 24 40
  Door_Side doorType=Right connectedDoor=/Side connectedCameraZone=/Loft
Tunnel: props/doors/tunnel at 12 0
  Door_Port_Front connectedDoor=/TunnelAbove connectedCameraZone=/Street
TunnelAbove: props/doors/tunnel at 12 40
  Door_Port_Front connectedDoor=/Tunnel connectedCameraZone=/Loft
)");
  Stand(0);
  CameraInGame::Instance->SetTarget(ysra->transform);
  const Transform& camera = *CameraInGame::Instance->transform;
  // Uses a door and waits until she is idle and in control again. The five frames keep the idle
  // state from before the use from ending the wait, and the last thirty let the camera settle.
  const auto pass = [&](const char* trigger) {
    The<Interactable>(trigger).Activate(ysra);
    Frames(5);
    Until([&] { return ysra->movementState == State::Idle && ysra->StateUpdateAllowed(); }, 8);
    Frames(30);
  };
  for (const auto& [up, down] : {std::pair("Front/Outside", "FrontAbove/Outside"),
                                 {"Side/Left", "SideAbove/Right"},
                                 {"Tunnel/Front", "TunnelAbove/Front"}}) {
    SCOPED_TRACE(up);
    // Puts her half a unit left of the door on the street, since the round before has left her
    // somewhere else.
    ysra->transform->SetPosition(Vector3{The<Interactable>(up).transform->Position().x - 0.5f, 0, 0});
    pass(up);
    // The static zone holds the camera at its own place, 3 43, wherever upstairs she comes out.
    EXPECT_LT(Distance(Vector2(camera.Position()), Vector2{3, 43}), 0.01f);
    pass(down);
    EXPECT_LT(camera.Position().y, 10);
    // Being back at street height does not show that the camera follows. She walks 6 to the left,
    // and the camera has to go more than 4 of that with her.
    const float start = camera.Position().x;
    ysra->MoveToTarget({X() - 6, 0, 0}, false);
    Frames(240);
    EXPECT_LT(camera.Position().x, start - 4);
  }
}

/// A door from the level area "Near" into "Far".
struct Seam {
  // The two door texts are put in right after "props/doors/", so they begin with the name of a
  // template. Further lines in them need four spaces to belong to the door.
  const char *name, *door, *otherDoor, *trigger;
  const char* farGround = "at 0 -20.5";  ///< elsewhere, or behind the door
  const char* mark = "at 2 -20";         ///< on it
};
// Inherits the overlay from DoorsTest and runs once for each Seam below.
class SeamTest : public DoorsTest, public testing::WithParamInterface<Seam> {};
INSTANTIATE_TEST_SUITE_P(
    Doors, SeamTest,
    testing::Values(
        Seam{"Front",
             "front-door at 0 0 0.6\n    Door_Front connectedDoor=/Far/Door toInsideAreaTransition=/In",
             "front-door at 0 -20 0.6", "Near/Door/Outside"},
        Seam{"SideElsewhere",
             "side-door\n    Door_Side doorType=Left connectedDoor=/Far/Door toRightAreaTransition=/In",
             "side-door at 0 -20\n    Door_Side doorType=Right", "Near/Door/Left"},
        Seam{"Side", "side-door\n    Door_Side toRightAreaTransition=/In", "side-door at 40 0",
             "Near/Door/Left", "at 10 -0.5", "at 8 0"}),
    [](const auto& row) { return row.param.name; });

TEST_P(SeamTest, WhoeverIsTakenAwayOnTheWayStandsOnTheGroundOfHerArea) {
  // Near's ground is 20 wide around x -9, so it ends at x 1. In the row "Side", Far's ground
  // begins at x 0 on the same height; in the others it lies 20 lower.
  Level(std::string("Areas: LevelAreaManager areas=/Near, /Far\n"
                    "In: EventAction_TriggerAreaTransition levelArea=/Near transitionName=In\n"
                    "Near: LevelArea transitions=(name=In destinationArea=/Far)\n"
                    "  Colliders:\n    Ground: at -9 -0.5 BoxCollider2D size=20 1\n  Door: props/doors/") +
        GetParam().door +
        "\nFar: LevelArea transitions=(name=Out destinationArea=/Near)\n  Colliders:\n    Ground: " +
        GetParam().farGround + " BoxCollider2D size=20 1\n  Mark: " + GetParam().mark +
        " EventAction_PlaceObjectAtPosition usePlayer=true resetToIdle=true newPosition=.\n  Door: "
        "props/doors/" +
        GetParam().otherDoor + "\n");
  Stand(-1.2f);
  SceneObject& door = *SceneObject::FindByPath("Near/Door");
  bool hasBeenFar = false;
  for (const char* taker : {"walk", "switch", "place"}) {
    // Cuts the use after 5, 18, 31 and so on up to 187 frames, 15 moments for each taker. The
    // first failure ends the loop, as later rounds would start from a broken state.
    for (int frame = 5; frame < 200 && !HasFailure(); frame += 13) {
      SCOPED_TRACE(frame);
      // An earlier round may have ended in Far, so the area, her movement and her place are all
      // set back before each use.
      The<LevelAreaManager>("Areas").Initialize("Near");
      ysra->ResetMovementToDefault();
      ysra->transform->SetPosition(Vector3{-1.2f, 0, 0});
      Frames(3);
      The<Interactable>(GetParam().trigger).Activate(ysra);
      Frames(frame);
      // Remembered over all rounds: unless some cut comes after the change of area, the test would
      // pass without having tried the far side.
      hasBeenFar |= ysra->ActiveLevelArea == &The<LevelArea>("Far");
      // Compared as std::string, because == on two char pointers compares addresses and not text.
      if (taker == std::string("walk")) ysra->MoveToTarget({X() - 0.5f, 0, 0}, false);
      if (taker == std::string("switch")) door.SetActive(false);
      if (taker == std::string("place")) The<GameAction>("Far/Mark").Activate();
      Frames(60);
      EXPECT_TRUE(ysra->grounded) << "at " << Y();
      // The round with "switch" has turned the door off, and the next one needs it again.
      door.SetActive(true);
      Until([&] { return ysra->movementState == State::Idle && ysra->StateUpdateAllowed(); });
    }
  }
  EXPECT_TRUE(hasBeenFar);
}
