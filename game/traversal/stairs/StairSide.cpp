/*
 * Keeps the slope collider of a side flight in step with its direction, type and number of steps.
 * Step sizes and angles come from the player's stair state, so a change of stride changes what
 * CreateStairs lays. CreateStairsFromPoints works the other way round: it derives direction, type
 * and step count from two points and then hands over to CreateStairs. The content rule compares
 * the finished collider with its steps, and OnCreated reads the direction back from it.
 */
#include "game/traversal/stairs/StairSide.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"
#include "engine/scene/ContentCheck.h"
#include "game/player/PlayerBehaviour.h"
#include "game/traversal/stairs/PlayerStateOnSideStairs.h"

namespace VesperinYsra {

COMPONENT(StairSide, Component) {
  FIELD(isRight);
  FIELD(stairType);
  FIELD(stepAmount);
  OPERATION(CreateStairs);
}

static ContentRule<StairSide> walkable([](const StairSide& self, ContentReport& report) {
  const Ref<EdgeCollider2D> slope = self.GetComponent<EdgeCollider2D>();
  // Returning here keeps the code below from reading points that do not exist. Two ends at equal
  // height pass.
  if (!slope || slope->points.size() != 2 || slope->points[0].y > slope->points[1].y) {
    return report.Add("stairs need an EdgeCollider2D with two points, the lower end first");
  }
  if (self.object->Layer() != Layers::Number("Stair")) report.Add("stairs must be on the layer Stair");
  const Vector2 way = slope->points[1] - slope->points[0];
  // A default state supplies the step sizes, so the check needs no player in the content, and it
  // does not see values set on one.
  const PlayerStateOnSideStairs stride;
  const bool isSteep = self.stairType == StairSide::StairType::SteepStairs;
  const float length = float(self.stepAmount) * (isSteep ? stride.stepSizeSteep : stride.stepSize);
  // Both lengths are in the collider's own units, before scale. If a step were 0.5 long, ten would
  // need 5: a collider of 4.95 passes, one of 4.8 is reported.
  if (std::abs(way.Length() - length) > 0.1f) {
    report.Add("the collider is " + std::to_string(way.Length()) + " long, but its steps need " +
                   std::to_string(length),
               "stepAmount");
  }
});

void StairSide::OnCreated() {
  const Ref<EdgeCollider2D> slope = GetComponent<EdgeCollider2D>();
  // The scale's sign counts as well: points that run to the left under a negative x scale rise to
  // the right in the world.
  if (slope && slope->points.size() > 1)
    isRight = (slope->points[1].x - slope->points[0].x) * transform->WorldScale().x > 0;
}

// The first tagged object that has the component wins; without one the result is null. Both
// operations below use the result at once, so they need a player to be present.
Ref<PlayerBehaviour> StairSide::GetPlayer() {
  for (const Ref<SceneObject>& object : SceneObject::FindAllByTag(PlayerBehaviour::playerTag)) {
    if (Ref<PlayerBehaviour> player = object->GetComponent<PlayerBehaviour>()) return player;
  }
  return nullptr;
}

void StairSide::CreateStairs() {
  const PlayerStateOnSideStairs& stride = *GetPlayer()->onSideStairsState;
  const bool isSteep = stairType == StairType::SteepStairs;
  const float angle = (isSteep ? stride.steepStairAngle : stride.normalStairAngle) * degreesToRadians;
  const float length = (isSteep ? stride.stepSizeSteep : stride.stepSize) * float(stepAmount);
  // The lower end is the object's own origin, which is why CreateStairsFromPoints moves the object
  // there first. The upper end follows from the length along the slope and the type's angle.
  GetComponent<EdgeCollider2D>()->points = {
      {}, {(isRight ? length : -length) * std::cos(angle), length * std::sin(angle)}};
}

void StairSide::CreateStairsFromPoints(Vector3 point1, Vector3 point2, float maxAngleDifference) {
  const PlayerStateOnSideStairs& stride = *GetPlayer()->onSideStairsState;
  // The points may come in either order; at equal height they stay as given.
  const auto [lower, upper] = point1.y > point2.y ? std::pair(point2, point1) : std::pair(point1, point2);
  transform->SetPosition(lower);
  isRight = lower.x < upper.x;
  // Measured from the horizontal on the side to which the flight rises, so left and right flights
  // give the same angle.
  const float angle = Angle(Vector2(upper - lower), {isRight ? 1.0f : -1.0f, 0});
  Log::Info("angle: " + std::to_string(angle), this);
  auto fits = [&](float wanted) { return std::abs(angle - wanted) < maxAngleDifference; };
  // Normal is tried first, so it wins when a wide maxAngleDifference lets both types fit.
  if (fits(stride.normalStairAngle)) {
    stairType = StairType::NormalStairs;
  } else if (fits(stride.steepStairAngle)) {
    stairType = StairType::SteepStairs;
  } else {
    Log::Error("Invalid Stair angle!", this);
    Destroy(object);
    return;
  }
  const float step = stairType == StairType::SteepStairs ? stride.stepSizeSteep : stride.stepSize;
  // Rounded up: with steps of 0.5, a distance of 4.8 gives 10 steps and a flight of 5. As
  // CreateStairs also uses the type's exact angle, the upper end may lie a little off the given
  // point.
  stepAmount = int(std::ceil(Distance(Vector2(point1), Vector2(point2)) / step));
  CreateStairs();
}

}  // namespace VesperinYsra
