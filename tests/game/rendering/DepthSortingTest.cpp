// What is drawn before what, by depth.
#include "engine/render/SpriteRenderer.h"
#include "game/rendering/sorting/RelativeSorting.h"
#include "game/rendering/sorting/RenderInSortingLayer.h"
#include "game/rendering/sorting/RuntimeSpriteSorter.h"
#include "game/scripting/actions/effects/ShadeActions.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

namespace {

class DepthSortingTest : public World {
 public:
  SpriteDepthSettings depths;
  RuntimeSpriteSorter* sorter = nullptr;
  SpriteRenderer *body = nullptr, *hat = nullptr, *label = nullptr;

  void SetUp() override {
    World::SetUp();
    // Each range has a layer, its near and far depth and the orders per unit of depth. Enemy lies
    // inside Middleground on purpose, to show which of two matching ranges is taken.
    depths.ranges = {{"Middleground", 0, 10, 100}, {"Background", 10, 20, 10}, {"Enemy", 5, 6, 1}};
    SceneObject& person = SceneObject::Create("Person");
    person.SetActive(false);
    sorter = &person.AddComponent<RuntimeSpriteSorter>();
    sorter->depthSettings = &depths;
    body = &Make<SpriteRenderer>("Body", &person.GetTransform());
    hat = &Make<SpriteRenderer>("Hat", &person.GetTransform());
    // The offset is added to the depth before the order is worked out: 2.345 - 1 = 1.345, and (10
    // - 1.345) * 100 gives 865.
    hat->object->AddComponent<SortingOffset>().zOffset = -1;
    label = &Make<SpriteRenderer>("Label", &person.GetTransform());
    label->object->AddComponent<IgnoreAutomaticSorting>();
    person.GetTransform().SetPosition({0, 0, 2.345f});
    person.SetActive(true);
  }
  void MoveTo(float z) {
    sorter->transform->SetPosition({0, 0, z});
    Frames();
  }
};

TEST_F(DepthSortingTest, DepthBecomesLayerAndOrder) {
  Frames();
  EXPECT_EQ(hat->sortingOrder, 865);
  EXPECT_EQ(label->sortingOrder, 0);
  struct Case {
    float z;
    const char* layer;
    int order;
  };
  // The order is the distance to the far end times the scale, cut to a whole number: (10 - 2.345)
  // * 100 = 765. Depth 10 already counts as Background, (20 - 10) * 10 = 100, and 5.5 goes to
  // Enemy although Middleground holds it too. No range holds 25, so the layer and order of the
  // case before stay; the order of the cases matters.
  for (const Case& c : {Case{2.345f, "Middleground", 765}, Case{9.999f, "Middleground", 0},
                        Case{10, "Background", 100}, Case{5.5f, "Enemy", 0}, Case{25, "Enemy", 0}}) {
    MoveTo(c.z);
    EXPECT_EQ(body->sortingLayer, c.layer) << c.z;
    EXPECT_EQ(body->sortingOrder, c.order) << c.z;
  }
}

TEST_F(DepthSortingTest, WhatIsGoneOrIgnoredIsLeftAlone) {
  Frames();
  // The sorter has to pass over the destroyed body and still sort the hat, without a word in the
  // log.
  Destroy(Ref<SceneObject>(body->object));
  Frames();
  MoveTo(3);
  EXPECT_EQ(hat->sortingOrder, 800);
  // An ignored scene stops both the sorting after a move and the direct call, so the hat keeps the
  // 800 that it got at depth 3.
  depths.ignoredScenes = {Scenes::Active().name};
  MoveTo(4);
  sorter->SetSortingLayerBasedOnDepth(*hat, 12);
  EXPECT_EQ(hat->sortingOrder, 800);
  depths.ignoredScenes = {"Elsewhere"};
  sorter->SetSortingLayerBasedOnDepth(*hat, 12);
  EXPECT_EQ(hat->sortingLayer, "Background");
  // The mark on the label holds against a direct call as well.
  sorter->SetSortingLayerBasedOnDepth(*label, 12);
  EXPECT_EQ(label->sortingLayer, "Default");
  EXPECT_TRUE(log.empty());
}

TEST_F(DepthSortingTest, OthersFollow) {
  auto& badge = Make<SpriteRenderer>("Badge");
  auto& follow = badge.object->AddComponent<RelativeSorting>();
  follow.sortRelativeTo = body;
  follow.sortingOrderOffset = 1;
  Frames(2);
  EXPECT_EQ(badge.sortingOrder, 766);
  // While the badge is off it stays at 766; the body goes to (10 - 3) * 100 = 700, and following
  // it would give 701.
  badge.SetEnabled(false);
  MoveTo(3);
  EXPECT_EQ(badge.sortingOrder, 766);

  SceneObject& sky = SceneObject::Create("Sky");
  sky.SetActive(false);
  auto& cloud = Make<SpriteRenderer>("Cloud", &sky.GetTransform());
  // Only the order is set, so the layer checked below is the component's default. It reaches the
  // child's renderer when the parent wakes.
  sky.AddComponent<RenderInSortingLayer>().sortingOrder = 4;
  sky.SetActive(true);
  EXPECT_EQ(cloud.sortingLayer, "SkyBackground");
  EXPECT_EQ(cloud.sortingOrder, 4);
}

TEST_F(DepthSortingTest, ScriptsMoveThingsInDepth) {
  auto& back = Make<EventAction_ChangeSortingLayer>("Back");
  back.useNPC = true;
  back.targetObject = sorter->object;
  back.zOffset = 3;
  // Three units at 2 a second take 1.5 seconds: from depth 1 the person is at 2.5 after 45 frames
  // and at 4 after 92.
  back.speed = 2;
  back.instant = false;
  auto& stay = Make<EventAction_ChangeSortingLayer>("Stay");
  stay.useNPC = true;
  stay.targetObject = sorter->object;
  // With no speed and no instant move, this action holds the person where she is.
  stay.speed = 0;
  stay.instant = false;
  MoveTo(1);
  bool isDone = false;
  back.ActionIsDone.Add(&back, [&](GameAction&) { isDone = true; });
  back.Activate();
  // The action reports that it is done at once, while the move has yet to run.
  EXPECT_TRUE(isDone);
  Frames(45);
  EXPECT_NEAR(sorter->transform->Position().z, 2.5f, 0.05f);
  Frames(47);
  EXPECT_FLOAT_EQ(sorter->transform->Position().z, 4);
  // The second move starts from 4 and is still under way when the other action comes.
  back.Activate();
  Frames(10);
  const float z = sorter->transform->Position().z;
  stay.Activate();  // the newer one stops it, whoever began it
  Frames(10);
  EXPECT_EQ(sorter->transform->Position().z, z);
}

}  // namespace
