/*
 * Plays random operations on a scene of colliders, bodies and hinges, and checks that each meeting
 * has its begin and end in turn and that no position turns into NaN. The test calls DoSomething
 * between frames; a Bookkeeper on each created object calls it again from inside its callbacks,
 * reaching the current Chaos through a static pointer. Random choices come from one generator
 * seeded by the test parameter, so a failing seed can be run again.
 */
#include <map>
#include <random>

#include "tests/engine/physics/PhysicsTest.h"

namespace engine {
namespace {

/// Does anything to anything, also from inside callbacks.
class Chaos {
 public:
  // Set by the constructor and cleared by the destructor. The Chaos is local to the test body
  // while the scene objects are not, so callbacks check this for null before use.
  static inline Chaos* running = nullptr;

  std::mt19937 random;
  // A destroyed object leaves an empty entry until the test's next sweep, so Any() can return null
  // although the list is not empty.
  std::vector<Ref<SceneObject>> objects;
  int met = 0;

  explicit Chaos(unsigned seed) : random(seed) { running = this; }
  ~Chaos() { running = nullptr; }

  // Gives 0 to count - 1. The count must be above zero, as it is the divisor of a remainder.
  int Below(int count) { return int(random() % unsigned(count)); }
  bool Maybe() { return Below(2); }
  float Number(float low, float high) { return std::uniform_real_distribution<float>(low, high)(random); }
  Vector2 Place() { return {Number(-10, 10), Number(-10, 10)}; }
  SceneObject* Any() { return objects.empty() ? nullptr : objects[random() % objects.size()].Get(); }

  void Make(SceneObject* parent);
  void DoSomething();
};

/// Counts that each meeting has one beginning and one end.
class Bookkeeper : public Component {
 public:
  void OnTriggerEnter(Collider2D& own, Collider2D& other) override { Begin(own, other, false); }
  void OnTriggerExit(Collider2D& own, Collider2D& other) override { End(own, other, false); }
  void OnCollisionEnter(const Collision2D& collision) override {
    Begin(collision.own, collision.other, true);
  }
  void OnCollisionExit(const Collision2D& collision) override { End(collision.own, collision.other, true); }

 private:
  std::map<std::tuple<uint64_t, uint64_t, bool>, int> meetings;

  void Begin(Collider2D& own, Collider2D& other, bool solid) {
    if (own.object != object) return;  // reported to the body above, which may change
    // A new key starts at 0, so the first begin makes 1, and a second begin without an end between
    // them makes 2 and fails. The solid flag is part of the key: a pair that changes from trigger
    // to collision is counted as two separate meetings.
    EXPECT_EQ(++meetings[std::tuple(own.Number(), other.Number(), solid)], 1);
    if (!Chaos::running) return;
    ++Chaos::running->met;
    // The meeting is entered in the books first, because DoSomething may pick this very object or
    // either collider to destroy or change.
    if (Chaos::running->Below(8) == 0) Chaos::running->DoSomething();
  }
  void End(Collider2D& own, Collider2D& other, bool solid) {
    if (own.object != object) return;
    // An end without a begin gives -1 here.
    EXPECT_EQ(--meetings[std::tuple(own.Number(), other.Number(), solid)], 0);
    // Both colliders must still answer for their bounds when their meeting ends. The sum is NaN if
    // either side is.
    EXPECT_FALSE(std::isnan(own.Bounds().min.x + other.Bounds().min.x));
    if (Chaos::running && Chaos::running->Below(8) == 0) Chaos::running->DoSomething();
  }
};
COMPONENT(Bookkeeper, Component) {}

void Chaos::Make(SceneObject* parent) {
  // Empty entries count too until they are swept, so the limit may hold for a while after objects
  // were destroyed.
  if (objects.size() > 150) return;
  SceneObject& object = SceneObject::Create("thing", parent ? &parent->GetTransform() : nullptr);
  object.GetTransform().SetPosition(Place());
  Collider2D* collider = nullptr;
  switch (Below(5)) {
    case 0:
      collider = &object.AddComponent<BoxCollider2D>();
      break;
    case 1:
      collider = &object.AddComponent<CircleCollider2D>();
      break;
    case 2:
      collider = &object.AddComponent<CapsuleCollider2D>();
      break;
    case 3:
      collider = &object.AddComponent<PolygonCollider2D>();
      break;
    default:
      collider = &object.AddComponent<EdgeCollider2D>();
  }
  collider->isTrigger = Maybe();
  object.AddComponent<Bookkeeper>();
  // About half of the objects get no body of their own. The cast relies on BodyType having the
  // values 0 to 2.
  if (Maybe()) object.AddComponent<Rigidbody2D>().bodyType = BodyType(Below(3));
  objects.push_back(&object);
}

// Draws one number and acts on it: below 4 makes an object, 4 to 12 need only an object, 13 to 17
// also a collider and 18 to 24 also a body. If that component is missing nothing happens; a 20 for
// an object without a body, for example, passes both later switches and returns.
void Chaos::DoSomething() {
  SceneObject* object = Any();
  const int what = Below(25);
  // Without an object there is nothing to change, so a new one is made whatever the number; this
  // starts the scene from nothing.
  if (!object || what < 4) return Make(Below(3) == 0 ? object : nullptr);
  Transform& transform = object->GetTransform();
  const Ref<Collider2D> collider = object->GetComponent<Collider2D>();
  const Ref<Rigidbody2D> body = object->GetComponent<Rigidbody2D>();
  // May be null, and may be the same object again.
  SceneObject* other = Any();
  switch (what) {
    case 4:
      transform.SetPosition(Place());
      return;
    case 5:
      transform.SetLocalScale({Maybe() ? -1.2f : 0.9f, Maybe() ? -0.8f : 1.1f, 1});
      return;
    case 6:
      // One time in four the x scale becomes 0, which leaves the shape without width.
      transform.SetLocalScale({Below(4) ? 1.0f : 0.0f, 1, 1});
      return;
    case 7:
      transform.SetAngles({0, Maybe() ? 180.0f : 0.0f, Number(0, 360)});
      return;
    case 8:
      transform.SetParent(nullptr);
      return;
    case 9:
      object->SetActive(Maybe());
      return;
    case 10:
      Destroy(Ref<SceneObject>(object));
      return;
    case 11:
      // Keeps an object from being hung under one of its own descendants, which would close a
      // loop.
      if (other && !other->GetTransform().IsBelow(transform))
        transform.SetParent(&other->GetTransform(), Maybe());
      return;
    case 12:
      if (!body) object->AddComponent<Rigidbody2D>();
      return;
    default:
      break;
  }
  if (collider) {
    switch (what) {
      case 13:
        collider->SetEnabled(Maybe());
        return;
      case 14:
        collider->isTrigger = Maybe();
        return;
      case 15:
        collider->offset = {Number(-1, 1), Number(-1, 1)};
        return;
      case 16:
        Destroy(Ref<Component>(collider));
        return;
      case 17:
        // The second collider may equal the first, as both objects are drawn independently.
        if (Ref<Collider2D> second = other ? other->GetComponent<Collider2D>() : nullptr) {
          Physics2D::IgnoreCollision(collider, second, Maybe());
        }
        return;
      default:
        break;
    }
  }
  if (body) {
    switch (what) {
      case 18:
        body->MoveTo(Place());
        return;
      case 19:
        body->bodyType = BodyType(Below(3));
        return;
      case 20:
        body->simulated = Maybe();
        return;
      case 21:
        body->freeze = {Maybe(), Maybe(), Maybe()};
        return;
      case 22:
        body->velocity = Place() * 2;
        return;
      case 23:
        Destroy(Ref<Component>(body));
        return;
      case 24:
        // One hinge per object at most. The connected body may be null, when the other object has
        // none, or this object's own.
        if (!object->GetComponent<HingeJoint2D>()) {
          auto& hinge = object->AddComponent<HingeJoint2D>();
          if (other) hinge.connectedBody = other->GetComponent<Rigidbody2D>();
          hinge.useMotor = Maybe();
          hinge.motorSpeed = 90;
        }
        return;
      default:
        break;
    }
  }
}

class AnyOrderOfEvents : public PhysicsTest, public testing::WithParamInterface<unsigned> {};

TEST_P(AnyOrderOfEvents, KeepsEveryMeetingWhole) {
  Chaos chaos(GetParam());
  for (int frame = 0; frame < 3000; ++frame) {
    // The count is drawn once, so each frame gets 0 to 5 actions.
    for (int i = chaos.Below(6); i > 0; --i) chaos.DoSomething();
    // The scale becomes 0, 1 or 2 and stays for 97 frames, so whole stretches of changes happen
    // while time stands still.
    if (frame % 97 == 0) Time::SetScale(float(chaos.Below(3)));
    Frames();
    if (frame % 20 == 0) std::erase_if(chaos.objects, [](const Ref<SceneObject>& object) { return !object; });
    for (const Ref<SceneObject>& object : chaos.objects) {
      if (!object) continue;
      const Vector2 place = object->GetTransform().Position();
      ASSERT_FALSE(std::isnan(place.x) || std::isnan(place.y));
      // Things that fall or drift far away are removed, which makes room under the limit in Make
      // at the next sweep.
      if (place.Length() > 200) Destroy(object);
    }
  }
  // Makes sure that the run had plenty of meetings, since the checks in the callbacks would pass
  // with none.
  EXPECT_GT(chaos.met, 200);
}
// The end of the range is exclusive: the seeds are 1 to 6.
INSTANTIATE_TEST_SUITE_P(Seeds, AnyOrderOfEvents, testing::Range(1u, 7u));

}  // namespace
}  // namespace engine
