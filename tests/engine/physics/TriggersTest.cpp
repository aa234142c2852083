/*
 * Checks when trigger callbacks begin, repeat and end, as one collider visits an area. Each test
 * moves the visitor or switches something, runs frames, and reads what the Feelers on both sides
 * were told. Since Told() also clears the record, every check covers only the time since the
 * previous one, and the order of calls within a test matters.
 */
#include "tests/engine/physics/PhysicsTest.h"

namespace engine {
namespace {

class Triggers : public PhysicsTest {
 protected:
  /// A visitor that goes only where it is put.
  Rigidbody2D& visitor = Body(Box("visitor", {10, 0, 0}), BodyType::Kinematic);
  // Members are initialized in the order of declaration, so the watchers have to stay below what
  // they watch.
  BoxCollider2D& area = Trigger("area", {0, 0, 0}, {2, 2});
  Feeler& atArea = Watch(area);
  Feeler& atVisitor = Watch(visitor);

  // Only moves the body; the meeting is noticed in the next frame.
  void Visit() { visitor.SetPosition({0, 0}); }
  void Leave() { visitor.SetPosition({10, 0}); }
};

TEST_F(Triggers, TellBothSidesOfEnteringStayingAndLeaving) {
  Frames(2);
  EXPECT_EQ(atArea.Told(), "");
  Visit();
  Frames();
  EXPECT_EQ(atArea.Told(), "enter visitor");
  Frames(3);
  // One stay for each of the three frames. This is read before Told(), which merges repeats and
  // clears the list.
  EXPECT_EQ(atArea.told.size(), 3u);
  EXPECT_EQ(atArea.Told(), "stay visitor");
  Leave();
  Frames(2);
  EXPECT_EQ(atArea.Told(), "exit visitor");
  EXPECT_EQ(atVisitor.Told(), "enter area, stay area, exit area");
}

TEST_F(Triggers, NeedAMovingBodyAndNeverNoticeTheirOwn) {
  Box("wall", {0, 0, 0});  // stands still, as the area does
  Frames(2);
  // Neither the wall nor the area has a body, so their overlap is not reported.
  EXPECT_EQ(atArea.Told(), "");
  // Two kinematic triggers meet.
  area.object->AddComponent<Rigidbody2D>().bodyType = BodyType::Kinematic;
  visitor.GetComponent<Collider2D>()->isTrigger = true;
  Frames();
  // Now that the area has a body, it also meets the wall, which has stood there all along.
  EXPECT_EQ(atArea.Told(), "enter wall");
  Visit();
  Frames();
  EXPECT_EQ(atArea.Told(), "enter visitor, stay wall");
  // Colliders of one body do not meet.
  area.transform->SetParent(visitor.transform);
  // Without a body of its own, the area belongs to the visitor's body above it.
  Destroy(Ref<Component>(area.GetComponent<Rigidbody2D>()));
  Frames(2);
  // Drops what the change itself caused; only the state after it is of interest.
  atArea.Told();
  Frames();
  EXPECT_EQ(atArea.Told(), "stay wall");
}

TEST_F(Triggers, AreSilentAboutMirrorsParentsAndDepth) {
  Visit();
  Frames(2);
  atArea.Told();
  visitor.transform->SetLocalScale({-1, 1, 1});
  Frames();
  visitor.transform->SetParent(&Object("cart", {3, 3, 0}).GetTransform());
  Frames();
  visitor.transform->SetPosition({0, 0, 7});
  Frames();
  area.transform->SetAngles({0, 180, 0});
  Frames();
  // Four frames with a change before each, and nothing but stays: an exit followed by a new enter
  // would show up here.
  EXPECT_EQ(atArea.Told(), "stay visitor");
}

TEST_F(Triggers, FollowColliderAndPairSwitches) {
  area.SetEnabled(false);
  Visit();
  Frames();
  area.SetEnabled(true);  // inside: an enter in the next step
  // Switching on tells nothing by itself; the event waits for the next frame.
  EXPECT_EQ(atArea.Told(), "");
  Frames();
  EXPECT_EQ(atArea.Told(), "enter visitor");

  const Ref<Collider2D> own = visitor.GetComponent<Collider2D>();
  Physics2D::IgnoreCollision(&area, own);
  Frames(3);
  // Ignoring a pair that is already meeting ends the meeting, once.
  EXPECT_EQ(atArea.Told(), "exit visitor");
  EXPECT_EQ(Physics2D::OverlapPointAll({0, 0}).size(), 2u);  // queries do not care
  area.SetEnabled(false);
  area.SetEnabled(true);
  // Switching the collider off and on has kept the pair ignored, and the order of the two
  // arguments makes no difference.
  EXPECT_TRUE(Physics2D::IsCollisionIgnored(own, &area));
  Physics2D::IgnoreCollision(own, &area, false);
  Frames();
  EXPECT_EQ(atArea.Told(), "enter visitor");

  Physics2D::IgnoreCollision(own, &area);
  area.SetEnabled(false);
  area.object->SetActive(false);  // the object forgets its pairs
  EXPECT_FALSE(Physics2D::IsCollisionIgnored(own, &area));
  Physics2D::IgnoreCollision(own, &area);  // but can get new ones at any time
  area.object->SetActive(true);
  EXPECT_TRUE(Physics2D::IsCollisionIgnored(own, &area));
}

TEST_F(Triggers, EndInTheFrameInWhichAColliderGoesAlsoWhileTimeStandsStill) {
  Visit();
  Frames();
  atArea.Told();
  Time::SetScale(0);
  atArea.SetEnabled(false);  // ends reach components that are switched off
  visitor.GetComponent<Collider2D>()->SetEnabled(false);
  // No step runs at a scale of 0, so the end has to be told by the frame itself.
  Frames();
  EXPECT_EQ(atArea.Told(), "exit visitor");
  Time::SetScale(1);
  visitor.GetComponent<Collider2D>()->SetEnabled(true);
  Frames();
  // The watcher is still switched off here, and the enter reaches it too.
  EXPECT_EQ(atArea.Told(), "enter visitor");
  Time::SetScale(0);
  Destroy(Ref<SceneObject>(visitor.object));
  Frames();
  EXPECT_EQ(atArea.Told(), "exit visitor");
  Time::SetScale(1);
  Frames();
  // The end was already told while time stood still and must not come again when time goes on.
  EXPECT_EQ(atArea.Told(), "");
}

/// Stops the time in the middle of a step, as a game that is paused does.
class Pauser : public Component {
  void OnPhysicsStep() override { Time::SetScale(0); }
};
COMPONENT(Pauser, Component) {}

TEST_F(Triggers, OutliveAStepInWhichTimeIsStopped) {
  Visit();
  Frames(2);
  EXPECT_EQ(atArea.Told(), "enter visitor, stay visitor");
  auto& pauser = Object("pauser", {}).AddComponent<Pauser>();
  Frames(2);
  // Neither a stay nor a false exit may come from a step in which time was stopped.
  EXPECT_EQ(atArea.Told(), "");
  // Has to go before time is started again, or it would stop the next step as well.
  Destroy(pauser.object);
  Frames();
  Time::SetScale(1);
  Frames();
  // The meeting goes on where it was, without a second enter.
  EXPECT_EQ(atArea.Told(), "stay visitor");
}

TEST_F(Triggers, LetAHandlerDestroyBothColliders) {
  // A second trigger around the same place, which the handler leaves alone. It shows that the
  // events after the destruction still arrive.
  Feeler& other = Watch(Trigger("second", {0, 0, 0}, {3, 3}));
  atArea.onEnter = [&](Collider2D& collider) {
    Destroy(Ref<SceneObject>(collider.object));
    Destroy(Ref<SceneObject>(area.object));
  };
  std::vector<std::string> toldVisitor;
  atVisitor.onEnter = [&](Collider2D& collider) { toldVisitor.push_back(collider.object->name); };
  Visit();
  Frames(2);
  // The visitor is told of both triggers, although the handler at the area has asked for its
  // destruction.
  EXPECT_EQ(toldVisitor, (std::vector<std::string>{"area", "second"}));
  // The enter is followed by its exit, so the meeting is complete although the visitor is gone.
  EXPECT_EQ(other.Told(), "enter visitor, exit visitor");
}

TEST_F(Triggers, RespectTheLayerTable) {
  Layers::Define(21, "TestGhost");
  visitor.object->SetLayer(21);
  // Objects that were given no layer are on 0, as the area is here.
  Layers::SetMeet(21, 0, false);
  Visit();
  Frames(2);
  EXPECT_EQ(atArea.Told(), "");
  Layers::SetMeet(21, 0, true);
  Frames();
  // Nothing has moved since; allowing the two layers to meet is enough to begin the meeting.
  EXPECT_EQ(atArea.Told(), "enter visitor");
}

TEST_F(Triggers, TellTheBodyAboveACollider) {
  SceneObject& foot = Object("foot", {10, 0, 0}, visitor.transform);
  foot.AddComponent<CircleCollider2D>();
  Visit();
  Frames();
  // The visitor hears of its own collider and of the foot's, as both belong to its body. The raw
  // list is compared, because Told() would merge the two equal entries.
  EXPECT_EQ(atVisitor.told, (std::vector<std::string>{"enter area", "enter area"}));
  EXPECT_EQ(atArea.told, (std::vector<std::string>{"enter visitor", "enter foot"}));
}

TEST_F(Triggers, KnowTheirBodyAlsoWhileSwitchedOff) {
  BoxCollider2D& box = Box("box", {20, 0, 0}, {1, 1}, visitor.transform);
  Frames();
  EXPECT_EQ(box.Body(), Ref<Rigidbody2D>(visitor));
  box.SetEnabled(false);
  Rigidbody2D& other = Body(Box("other", {30, 0, 0}));
  box.transform->SetParent(other.transform);
  // The new body is known at once, without a frame and with the collider switched off.
  EXPECT_EQ(box.Body(), Ref<Rigidbody2D>(other));
}

TEST_F(Triggers, BelongToTheNearestBodyAboveAlsoAfterThatChanges) {
  Rigidbody2D& other = Body(Box("other", {20, 0, 0}), BodyType::Kinematic);
  // Has neither body nor collider, so the grip must look two levels up to find its body.
  SceneObject& arm = Object("arm", {0, 0, 0}, visitor.transform);
  SceneObject& hand = Object("hand", {0, 0, 0}, &arm.GetTransform());
  auto& grip = hand.AddComponent<CircleCollider2D>();
  Frames();
  EXPECT_EQ(grip.Body(), &visitor);
  EXPECT_EQ(atArea.Told(), "enter hand");
  arm.GetTransform().SetParent(other.transform);  // in place: nobody hears of it
  Frames();
  EXPECT_EQ(grip.Body(), &other);
  EXPECT_EQ(atArea.Told(), "stay hand");
  arm.GetTransform().SetParent(nullptr);  // two things that stand still do not meet
  Frames();
  EXPECT_FALSE(grip.Body());
  // With no body above it, the grip stands still like the area, and the meeting ends although
  // neither has moved.
  EXPECT_EQ(atArea.Told(), "exit hand");
}

}  // namespace
}  // namespace engine
