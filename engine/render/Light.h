#pragma once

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
  /// How many lights a picture shows at most, the strongest first. 0 to 8.
  static int mostInPicture;

  /// Those that matter most around a place: (x, y, z, 1 / range squared) and colour times intensity. Answers
  /// how many.
  static int Strongest(Vector3 around, Vector4* places, Vector4* colors);

  void OnEnabled() override;
  void OnDisabled() override;
};

}  // namespace engine
