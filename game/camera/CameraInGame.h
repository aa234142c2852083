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
  bool InAction = false;  ///< a script moves it
  float xFollowSpeed = 3, yFollowSpeed = 3, zFollowSpeed = 3;
  float originalZFollowSpeed = 1;
  float playerFallingAnticipationThreshold = 5;
  bool tempFollowSpeedAssigned = false;

  void AssignTempFollowSpeed(float, float, float) {}
  void ResetFollowSpeedSmoothly(float) {}
  void StopAssignFollowSpeedSmoothly() {}
  void SetTarget(Ref<Transform>) {}
  void MoveTempTargetToPosition(Ref<Transform>, Vector3, float) {}
};

}  // namespace VesperinYsra
