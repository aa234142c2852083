#pragma once

#include "game/core/Engine.h"

namespace VesperinYsra {

/// The camera that follows the player.
class CameraInGame : public Component {
 public:
  static inline Ref<CameraInGame> Instance;
  Ref<Camera> cameraRef;
  /// The object that its depth of field looks at, or none. It goes with the camera.
  Ref<SceneObject> FocalTarget() const { return nullptr; }
  void SetTarget(Ref<Transform>) {}
  void MoveTempTargetToPosition(Ref<Transform>, Vector3, float) {}
};

}  // namespace VesperinYsra
