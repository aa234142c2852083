#pragma once

#include "engine/math/Rect.h"
#include "engine/object/TypeTable.h"

namespace engine {

/// Brightens what lies around it. A scene without lights shows its pictures as they are drawn; `Ambient`
/// darkens it, so that its lamps can tell where to go.
class Light : public Component {
 public:
  Color color;
  float intensity = 1;
  float range = 10;  ///< in units; it fades to nothing there

  /// What every surface gets without a lamp. White until a scene darkens it.
  static Color Ambient();
  static void SetAmbient(Color color);
  /// How many lights a picture shows at most, the nearest first. 0 to 16; up to 8 of them reach one sprite.
  static int mostInPicture;

  /// Those that are switched on.
  static const std::vector<Light*>& All();

  void OnEnabled() override;
  void OnDisabled() override;
};

/// Walls and floors for light: a lamp inside this rectangle lights nothing outside it, at any depth. Of several
/// rooms around a lamp, the smallest counts.
class LightRoom : public Component {
 public:
  Rect area{{0, 0}, {10, 4.5f}};  ///< seen from its object, which is not turned

  /// In the world; without a room, everything.
  static Rect Around(Vector2 place);

  void OnEnabled() override;
  void OnDisabled() override;
};

}  // namespace engine
