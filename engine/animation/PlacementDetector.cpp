/*
 * Splits the way of an object between two looks into motion and placement. Take measures the step,
 * lets Unexplained compare it with the known speeds and then stores the new state; HasNews asks,
 * later in the same frame, whether something has changed since.
 */
#include "engine/animation/PlacementDetector.h"

#include <algorithm>

#include "engine/object/Transform.h"
#include "engine/physics/Rigidbody2D.h"
#include "engine/time/Time.h"

namespace engine {

namespace {

constexpr float smallestPlacement = 0.08f;  ///< units in a frame of a sixtieth of a second
constexpr float framesPerSecond = 60;

/// From the nearest point between none and all of the expected step, to the step.
Vector2 Beyond(Vector2 step, Vector2 expected) {
  const float length = expected.LengthSquared();
  // With an expected step of 1, a step of 0.4 leaves 0, 1.5 leaves 0.5, and -0.3 stays whole.
  return length > 0 ? step - expected * Clamp01(Dot(step, expected) / length) : step;
}

}  // namespace

Vector2 PlacementDetector::OwnStep(const Transform& transform) const {
  // While the parent is the same, the old local position is carried along with it and only the
  // difference counts. After a change of parent, world positions are compared.
  const bool isCarried = parent && parent.Get() == transform.Parent();
  return Vector2(transform.Position() - (isCarried ? parent->ToWorld(localPosition) : position));
}

Vector2 PlacementDetector::Unexplained(const Transform& transform, Vector2 step, float seconds) const {
  // Grows with long frames: 0.05 seconds allow 0.24 units, while a sixtieth or less allows 0.08.
  const float tolerance = smallestPlacement * std::max(1.f, seconds * framesPerSecond);
  const Vector2 beyond = Beyond(step, velocity * seconds);
  if (beyond.Length() < tolerance) return {};
  // The same step twice is the start of a fast motion.
  if (seconds > 0 && Distance(step, previousStep) < tolerance) return {};
  const Ref<Rigidbody2D> body = transform.object->GetComponent<Rigidbody2D>();
  if (body && Beyond(step, body->velocity * seconds).Length() < tolerance) return {};
  return beyond;
}

PlacementDetector::Change PlacementDetector::Take(const Transform& transform, bool facesLeft) {
  Change change{.isFirst = !hasLooked};
  if (hasLooked) {
    // A second look in the same frame has no time for motion, so a step of 0.08 or more counts as
    // placed, and the speed is kept.
    const float seconds = frame == Time::FrameCount() ? 0 : Time::Delta();
    const Vector2 step = OwnStep(transform), placed = Unexplained(transform, step, seconds);
    if (seconds > 0) {
      // Only the explained part makes speed, so a teleport is not expected to go on. previousStep
      // keeps the whole step, by which a second equal one is recognised as motion.
      velocity = (step - placed) * (1 / seconds);
      previousStep = step;
    }
    const Vector3 scale = transform.WorldScale();
    const auto inOwnUnits = [&](Vector2 way) {
      if (scale.x == 0 || scale.y == 0) return Vector2{};
      // Facing left at scale 2, a world step of 1 to the right becomes -0.5.
      return Vector2{(facesLeft ? -way.x : way.x) / std::abs(scale.x), way.y / scale.y};
    };
    change.way = inOwnUnits(Vector2(transform.Position() - position));
    change.placed = inOwnUnits(placed);
    change.mirrored = facesLeft != facedLeft;
  }
  hasLooked = true;
  facedLeft = facesLeft;
  frame = Time::FrameCount();
  parent = transform.Parent();
  position = transform.Position();
  localPosition = transform.LocalPosition();
  return change;
}

bool PlacementDetector::HasNews(const Transform& transform, bool facesLeft) const {
  return hasLooked && frame == Time::FrameCount() &&
         (facesLeft != facedLeft || OwnStep(transform).Length() >= smallestPlacement);
}

}  // namespace engine
