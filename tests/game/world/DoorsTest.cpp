#include "game/scripting/Interactable.h"
#include "game/world/doors/Door_Front.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

class DoorsTest : public LevelWorld {};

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
    Frames(2);
    Until([&] { return !The<Door_Front>("Door").movingThroughDoor; }, 5);
    EXPECT_EQ(ysra->transform->Position().z, depth);
    EXPECT_FALSE(IsOn(trigger));
  }
}
