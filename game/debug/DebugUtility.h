#pragma once

#include "engine/math/Color.h"
#include "engine/math/Rect.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// Outlines in the world, for a number of seconds. They show only in debug mode.
struct DebugUtility {
  static void DrawRect(const Rect& rect, Color color, float duration);
  static void DrawUIRect(const SceneObject& object, Color color, float duration);
};

}  // namespace VesperinYsra
