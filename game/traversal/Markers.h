#pragma once

#include <cmath>

#include "engine/physics/Collider2D.h"
#include "game/common/Engine.h"

/// Measures that ladders, stairs and bridges take from the triggers at their ends.
namespace VesperinYsra::Markers {

/// Of the box beside a trigger; also while it is switched off, or has never been on.
inline Rect BoundsOf(const Component& trigger) { return trigger.GetComponent<BoxCollider2D>()->Bounds(); }

/// The middle of the box's upper side, at the trigger's depth.
inline Vector3 TopOf(const Component& trigger) {
  const Rect box = BoundsOf(trigger);
  return {box.Center().x, box.max.y, trigger.transform->Position().z};
}

/// The trigger's own place, at the height of the box's upper side.
inline Vector3 FloorAt(const Component& trigger) {
  const Vector3 place = trigger.transform->Position();
  return {place.x, BoundsOf(trigger).max.y, place.z};
}

/// Steps that cover a height. One that is a whole number of steps gets none more from rounding.
inline int StepsIn(float height, float stepHeight) {
  constexpr float rounding = 0.001f;
  return int(std::ceil(std::abs(height) / stepHeight - rounding));
}

/// 0 at one end and 1 at the other; 0 where both are the same.
inline float PartOfWay(float from, float to, float at) {
  return from == to ? 0 : Clamp01((at - from) / (to - from));
}

/// Probes know no depth, so from one end of a way into the picture she may reach the triggers of both.
inline bool StandsAt(const Component& player, const Component& end, const Component& otherEnd) {
  const Vector3 place = player.transform->Position();
  return Distance(place, end.transform->Position()) <= Distance(place, otherEnd.transform->Position());
}

}  // namespace VesperinYsra::Markers
