/*
 * Starts the actions that switch objects, collider pairs and camera components, and checks the
 * state they leave behind. Each case builds its objects in code, sets the fields of the action and
 * activates it directly, so no scene is involved. The last test uses a small component of its own
 * that records the messages it is sent.
 */
#include "game/scripting/actions/objects/ObjectActions.h"

#include "engine/object/TypeTable.h"
#include "engine/physics/Physics2D.h"
#include "tests/support/CameraWorld.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;

class ObjectActionsTest : public GameWorld {};

TEST_F(ObjectActionsTest, ThingsAreSwitchedOnOffOrOver) {
  using Activation = EventAction_EnableDisableObjects::ObjectActivation;
  struct Row {
    Activation activation;
    bool wasOn, parentIsOn, becomes;
  };
  const Row rows[] = {
      {Activation::Enable, false, true, true}, {Activation::Disable, true, true, false},
      {Activation::Invert, true, true, false}, {Activation::Invert, false, true, true},
      {Activation::Invert, true, false, true},  // nobody sees it: so it is switched on
  };
  for (const Row& row : rows) {
    SceneObject& parent = SceneObject::Create("Parent");
    SceneObject& thing = SceneObject::Create("Thing", &parent.GetTransform());
    parent.SetActive(row.parentIsOn);
    thing.SetActive(row.wasOn);
    auto& action = Make<EventAction_EnableDisableObjects>();
    action.activationAction = row.activation;
    // The empty entry stands first on purpose: it must be passed over without keeping the action
    // from the thing behind it or from completing once.
    action.objects = {nullptr, thing};
    int completions = 0;
    action.ActionIsDone.Add(&action, [&](GameAction&) { ++completions; });
    action.Activate();
    EXPECT_EQ(thing.IsActiveSelf(), row.becomes) << int(row.activation) << row.wasOn << row.parentIsOn;
    EXPECT_EQ(completions, 1);
  }
}

TEST_F(ObjectActionsTest, AnActionThatIsStartedAsItAppearsFindsItsTag) {
  SceneObject &wall = SceneObject::Create("Wall"), &other = SceneObject::Create("Other");
  wall.SetTag("Wall");
  auto& action = Make<EventAction_EnableDisableObject>();
  action.obj = other;  // the tag goes before
  action.useTag = true;
  action.tagName = "Wall";
  action.Activate();
  EXPECT_FALSE(wall.IsActiveSelf());
  EXPECT_TRUE(other.IsActiveSelf());
}

TEST_F(ObjectActionsTest, TwoThingsPassThroughEachOtherWithAllThatHangsOnThem) {
  auto collider = [](const char* name, Transform* parent = nullptr) -> Ref<Collider2D> {
    return Make<BoxCollider2D>(name, parent);
  };
  // The wheel is a child of the cart and is not named in the action. It must still pass through
  // the wall, while cart and wheel, both on the first side, go on colliding with each other.
  const Ref<Collider2D> cart = collider("Cart"), wheel = collider("Wheel", cart->transform),
                        wall = collider("Wall");
  auto& action = Make<EventAction_DisableEnableColliderCollision>();
  action.colliders1 = cart->object;
  action.colliders2 = wall->object;
  action.Activate();
  EXPECT_TRUE(Physics2D::IsCollisionIgnored(cart, wall));
  EXPECT_TRUE(Physics2D::IsCollisionIgnored(wheel, wall));
  EXPECT_FALSE(Physics2D::IsCollisionIgnored(cart, wheel));
  // The same action works both ways: with activate set it takes back the ignored pairs, children
  // included.
  action.activate = true;
  action.Activate();
  EXPECT_FALSE(Physics2D::IsCollisionIgnored(wheel, wall));
}

namespace {
// Keeps each value it is told, in order, so that a test can see both whether a message came and
// what it said.
class TestLens : public Component {
 public:
  std::vector<bool> heard;
  void EnableComponent(bool on) { heard.push_back(on); }
};
}  // namespace
COMPONENT(TestLens, Component) { OPERATION(EnableComponent); }

class CameraComponentTest : public CameraWorld {};

TEST_F(CameraComponentTest, WhatIsBesideTheCameraIsSwitchedByNameAndToldOnRequest) {
  Stand(0);
  TestLens& lens = camera->object->AddComponent<TestLens>();
  for (const bool on : {false, true}) {
    auto& action = Make<EventAction_EnableDisableComponent>();
    action.useCamera = true;
    action.componentOnCameraName = "TestLens";
    // One value drives both fields, so the first round switches the lens off silently and the
    // second switches it on and sends the message. That is why heard holds a single true.
    action.activate = action.sendMessageJSDisableComponent = on;
    action.Activate();
    EXPECT_EQ(lens.IsEnabled(), on);
  }
  EXPECT_EQ(lens.heard, std::vector<bool>{true});
}
