#include "engine/physics/Physics2D.h"
#include "game/common/Physics2DExtensions.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/levels/LevelAreaBridge.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/actions/scenes/LevelAreaActions.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

/// Asleep: only her state is read.
class TestPlayer : public PlayerBehaviour {};
COMPONENT(TestPlayer, Component) {}
class TestWay : public EventAction_TriggerAreaTransition {};
COMPONENT(TestWay, Component) {}

/// A room and the street before it, with a door between them.
class LevelAreaTest : public World {
 public:
  Ref<Collider2D> legs, roomFloor, streetFloor, doorIn, doorOut;
  Ref<LevelArea> room, street;
  Ref<LevelAreaManager> manager;
  Ref<PlayerBehaviour> player;

  void SetUp() override {
    World::SetUp();
    SceneObject& ysra = SceneObject::Create("Ysra");
    ysra.SetActive(false);
    PlayerBehaviour::Instance = player = ysra.AddComponent<TestPlayer>();
    legs = Make<CircleCollider2D>("Legs");
    player->colliders = {legs};

    room = MakeArea("Room", roomFloor);
    street = MakeArea("Street", streetFloor);
    room->transitions = {{"out", street, false, {}}};
    street->transitions = {{"in", room, false, {}}};
    manager = Make<LevelAreaManager>("Areas");
    manager->areas = {room, street};

    LevelAreaBridge& door = Make<LevelAreaBridge>("Door");
    for (Ref<Collider2D>* side : {&doorIn, &doorOut}) {
      auto& way = SceneObject::Create("Way", door.transform).AddComponent<TestWay>();
      way.levelArea = side == &doorIn ? street : room;
      *side = way.object->AddComponent<BoxCollider2D>();
      door.transitionMappings.push_back({"", &way, *side});
    }
    manager->bridges = {&door};
    manager->Initialize("Room");
  }

  Ref<LevelArea> MakeArea(const char* name, Ref<Collider2D>& floor) {
    SceneObject& object = SceneObject::Create(name);
    object.SetActive(false);
    LevelArea& area = object.AddComponent<LevelArea>();
    floor = SceneObject::Create("Colliders", area.transform).AddComponent<BoxCollider2D>();
    SceneObject::Create("InteractionPoints", area.transform);
    object.SetActive(true);
    return area;
  }
  bool Touches(const Ref<Collider2D>& collider) { return !Physics2D::IsCollisionIgnored(collider, legs); }
};

TEST_F(LevelAreaTest, ThePlayerTouchesOnlyTheAreaThatSheIsIn) {
  ExpectError("Could not find Level Area called Cellar");
  EXPECT_TRUE(Touches(roomFloor) && !Touches(streetFloor));
  EXPECT_TRUE(Touches(doorOut) && !Touches(doorIn));
  EXPECT_EQ(player->ActiveLevelArea, room);

  int changes = 0;
  player->ActiveAreaChanged.Add(player.Get(), [&](Ref<LevelArea> area) { changes += area == street; });
  EXPECT_EQ(room->TriggerTransition("out", true), street);
  EXPECT_EQ(changes, 1);
  EXPECT_TRUE(!Touches(roomFloor) && Touches(streetFloor));
  EXPECT_TRUE(!Touches(doorOut) && Touches(doorIn));
  EXPECT_FALSE(street->TriggerTransition("up", true));

  street->transitions[0].keepCollisionEnabled = true;
  street->TriggerTransition("in", false);
  EXPECT_TRUE(Touches(roomFloor) && Touches(streetFloor));
  manager->Initialize("Cellar");
  EXPECT_EQ(log.size(), 1u);
  EXPECT_EQ(player->ActiveLevelArea, room);
}

TEST_F(LevelAreaTest, WhatAppearsIsTouchedAsItsAreaIs) {
  Ref<Collider2D> nextFloor;
  Ref<LevelArea> nextLevel = MakeArea("NextLevel", nextFloor);
  player->LastGround = roomFloor;
  Ref<Collider2D> inStreet = SceneObject::Create("Crate", street->transform).AddComponent<BoxCollider2D>();
  Ref<Collider2D> inRoom = SceneObject::Create("Crate", room->transform).AddComponent<BoxCollider2D>();
  Ref<Collider2D> inNext = SceneObject::Create("Crate", nextLevel->transform).AddComponent<BoxCollider2D>();
  Ref<Collider2D> outside = Make<BoxCollider2D>("Crate");
  for (const Ref<Collider2D>& crate : {inStreet, inRoom, inNext, outside})
    LevelArea::RecoverCollisionStateForObject(*crate->object);
  EXPECT_TRUE(!Touches(inStreet) && Touches(inRoom) && Touches(inNext) && Touches(outside));

  std::vector<Ref<Collider2D>> found{inStreet, nullptr, inRoom};
  EXPECT_EQ(Physics2DExtensions::FilterOutIgnoredCollisions(found, legs), std::vector{inRoom});
  Physics2DExtensions::FilerOutIgnoredCollisionsNonAlloc(found, legs);
  EXPECT_EQ(found, (std::vector<Ref<Collider2D>>{nullptr, nullptr, inRoom}));

  room->TriggerTransition("out", false);
  EXPECT_TRUE(Touches(inStreet));
}

TEST_F(LevelAreaTest, AnAreaThatWasOffIsTouchedAsItsManagerSaidMeanwhile) {
  player->LastGround = nullptr;  // as after "Continue"
  for (const Ref<LevelArea>& area : {room, street}) area->object->SetActive(false);
  manager->Initialize("Street");
  for (const Ref<LevelArea>& area : {room, street}) {
    area->object->SetActive(true);
    LevelArea::RecoverCollisionStateForObject(*area->object);
  }
  EXPECT_TRUE(!Touches(roomFloor) && Touches(streetFloor));
}

TEST_F(LevelAreaTest, ASecondManagerDoesNotTakeTheFirstOnesPlace) {
  ExpectError("more than one Level Area Manager");
  LevelAreaManager& second = Make<LevelAreaManager>("Areas");
  EXPECT_EQ(log.size(), 1u);
  Destroy(Ref<Component>(second));
  Frames();
  EXPECT_EQ(LevelAreaManager::Find(manager->sceneName), manager);
}
