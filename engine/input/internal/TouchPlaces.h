#pragma once

#include "engine/math/Vector.h"

namespace engine {

class RectTransform;
class TouchControl;

/// Whether a finger there touches this part of a control, and no other control above it.
bool IsUnderFinger(const TouchControl& control, const RectTransform& part, Vector2 screen);
/// Where a point of the part, seen from its pivot, is on the screen.
Vector2 PlaceOnScreen(const RectTransform& part, Vector2 point);
Vector2 MiddleOnScreen(const RectTransform& part);

}  // namespace engine
