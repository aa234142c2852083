/*
 * Runs one checkpoint through its whole use: a touch by her legs stores its name and area in the
 * active save slot, and loading the slot puts her where the checkpoint stands. Before that, a
 * second checkpoint of the same name provokes the expected error and is destroyed again, so that
 * one "Stairs" is left for the rest.
 */
#include "engine/physics/Collider2D.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/progression/ProgressionEventManager.h"
#include "game/world/areas/CheckPoint.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;

class CheckPointTest : public GameWorld {
 public:
  /// Asleep: only her place matters.
  class Player : public PlayerBehaviour {
    void FlipCharacter() override { facingRight = !facingRight; }
  };
  Ref<PlayerBehaviour> MakePlayer();
};
COMPONENT(CheckPointTest::Player, Component) {}

Ref<PlayerBehaviour> CheckPointTest::MakePlayer() {
  SceneObject& object = SceneObject::Create("Ysra");
  // Switched off before the component is added, which keeps her asleep; Instance is set by hand
  // below.
  object.SetActive(false);
  return PlayerBehaviour::Instance = object.AddComponent<Player>();
}

TEST_F(CheckPointTest, ThePlayerComesBackToTheLastOne) {
  ExpectError("Two checkpoints of this scene");
  Make<ProgressionEventManager>("Story");
  CheckPoint& stairs = Make<CheckPoint>("Stairs");
  CheckPoint& second = Make<CheckPoint>("Stairs");
  EXPECT_TRUE(Logged("Two checkpoints of this scene have the name Stairs"));
  Destroy(Ref<SceneObject>(second.object));
  Frames();

  const Ref<PlayerBehaviour> player = MakePlayer();
  stairs.transform->SetPosition(Vector3{4, 2, 1});
  CircleCollider2D &legs = Make<CircleCollider2D>("Legs"), &barrel = Make<CircleCollider2D>("Barrel");
  player->legsCollider = legs;
  stairs.OnTriggerEnter(barrel, barrel);
  EXPECT_FALSE(Game().LatestCheckPoint) << "only she sets it off";
  stairs.OnTriggerEnter(legs, legs);
  EXPECT_EQ(Saves().ActiveSaveSlot()->checkpointData().name, "Stairs");
  EXPECT_EQ(Saves().ActiveSaveSlot()->checkpointData().currentLevelArea, "Missing Level Area");
  Frames(3);
  EXPECT_FALSE(SaveManager::IsSaving());

  Saves().LoadCheckpointAndZuvi();
  // The test itself never moves her, so this place has to come from loading the checkpoint.
  EXPECT_EQ(player->transform->Position(), (Vector3{4, 2, 1}));
  EXPECT_FALSE(player->facingRight);
}
