/*
 * Gives the physics tests a fixture with a ready world, short helpers to build objects, and a
 * component that records its callbacks as text. A test makes colliders with Box or Trigger, gives
 * them a body with Body, attaches a Feeler with Watch, runs frames, and compares Told() with the
 * expected sequence.
 */
#pragma once

#include "engine/physics/Physics2D.h"
#include "engine/time/Time.h"
#include "tests/support/World.h"

namespace engine {

/// Writes down what it is told.
class Feeler : public Component {
 public:
  std::vector<std::string> told;
  std::vector<Vector2> relativeVelocities, normals;
  // Called for triggers, not for collisions, and after the event was written down, so a handler
  // may destroy things without losing the entry.
  std::function<void(Collider2D& other)> onEnter;

  void OnTriggerEnter(Collider2D& own, Collider2D& other) override {
    Tell("enter", other);
    if (onEnter) onEnter(other);
  }
  void OnTriggerStay(Collider2D&, Collider2D& other) override { Tell("stay", other); }
  void OnTriggerExit(Collider2D&, Collider2D& other) override { Tell("exit", other); }
  void OnCollisionEnter(const Collision2D& collision) override {
    Tell("hit", collision.other);
    relativeVelocities.push_back(collision.relativeVelocity);
    // Relies on an enter having at least one contact point.
    normals.push_back(collision.points[0].normal);
  }
  void OnCollisionStay(const Collision2D& collision) override { Tell("touch", collision.other); }
  void OnCollisionExit(const Collision2D& collision) override { Tell("part", collision.other); }

  /// What was told since the last look, each run of the same as one.
  std::string Told() {
    std::string text;
    for (size_t i = 0; i < told.size(); ++i) {
      // Compares with the entry just before: "stay a, stay a, exit a" becomes "stay a, exit a",
      // but a and b staying in turn are all listed.
      if (i > 0 && told[i] == told[i - 1]) continue;
      text += (text.empty() ? "" : ", ") + told[i];
    }
    // The next call starts from nothing, so tests also call this just to drop earlier events.
    told.clear();
    return text;
  }

 private:
  void Tell(const std::string& what, const Collider2D& other) {
    told.push_back(what + " " + other.object->name);
  }
};

class PhysicsTest : public World {
 protected:
  // Members of derived fixtures create objects in their initializers, which run before GoogleTest
  // calls SetUp, so the world must be ready in the constructor.
  PhysicsTest() { World::SetUp(); }
  // Empty, or the world would be set up a second time.
  void SetUp() override {}  // fixtures already hold their objects
  static SceneObject& Object(const std::string& name, Vector3 position, Transform* parent = nullptr) {
    SceneObject& object = SceneObject::Create(name, parent);
    object.GetTransform().SetPosition(position);
    return object;
  }
  static BoxCollider2D& Box(const std::string& name, Vector3 position, Vector2 size = {1, 1},
                            Transform* parent = nullptr) {
    auto& box = Object(name, position, parent).AddComponent<BoxCollider2D>();
    box.size = size;
    // Makes the written size count at once instead of from the next frame.
    box.Refresh();
    return box;
  }
  static BoxCollider2D& Trigger(const std::string& name, Vector3 position, Vector2 size = {1, 1}) {
    BoxCollider2D& box = Box(name, position, size);
    box.isTrigger = true;
    box.Refresh();
    return box;
  }
  static Rigidbody2D& Body(Collider2D& collider, BodyType type = BodyType::Dynamic) {
    auto& body = collider.object->AddComponent<Rigidbody2D>();
    body.bodyType = type;
    return body;
  }
  static Feeler& Watch(Component& component) { return component.object->AddComponent<Feeler>(); }
  // Counts 60 frames to the second and rounds to whole frames: 0.5 gives 30.
  static void Seconds(float seconds) { Frames(int(std::lround(seconds * 60))); }
};

}  // namespace engine
