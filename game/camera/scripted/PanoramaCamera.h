#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

class Borders;

/// Beside a camera that looks over a wide view. The stick pushes a target toward the edges of a rectangle, and
/// the camera glides after it.
class PanoramaCamera : public Component {
 public:
  bool CanBeNavigated = false;
  Ref<Transform> controlTarget;
  Ref<Borders> targetBounds;  ///< of the target and the camera
  Ref<Borders> cameraBounds;  ///< if set, the camera goes through this while the target goes through its own
  bool centerCameraOnEnabled = true;  ///< and lets it be navigated
  float xSmooth = 1, ySmooth = 1;  ///< each frame it goes the smooth step of this times the frame's seconds
  float deadZone = 0.005f;

  bool CanMove() const;
  void ResetCameraPosition();
  void TrackTarget();

  void OnEnabled() override;
  void OnLateFrame() override;

 protected:
  /// Zero while it cannot move.
  Vector2 Stick() const;
};

}  // namespace VesperinYsra
