#pragma once

#include "engine/math/Color.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// The light of a level without its lamps. While several levels are loaded, that of the level in whose area the
/// player stands holds, or else the oldest; the picture glides from one to the next.
class AmbientLight : public Component {
 public:
  Color ambient;  ///< white shows pictures as they are drawn
  /// Where the gameplay camera sees nothing; clear leaves the camera's own.
  Color background = Color::Clear();
  /// What all that carries no anima looks like in anima vision; the opacity says how much.
  Color secondTint{0.5f, 0.75f, 1, 0.85f};
  float glideTime = 1.5f;  ///< real seconds in which it takes over from another

  void OnEnabled() override;
  void OnDisabled() override;
  void OnLateFrame() override;

 private:
  static AmbientLight* Holding();
  void Show() const;
};

}  // namespace VesperinYsra
