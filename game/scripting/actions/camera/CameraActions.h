#pragma once

#include <string>

#include "game/camera/CameraInGame.h"
#include "game/scripting/EventAction.h"

// Single things that scripts do with cameras. Times are seconds; an empty name of a state means the first.

namespace VesperinYsra {

class InteractionCamera;
class PanoramaCamera;

class EventAction_ChangeAnticipationState : public EventAction {
 public:
  std::string playerMovementAnticipationState;

 private:
  void ActivationTime() override;
};

class EventAction_ChangeCameraKeepAliveState : public EventAction {
 public:
  std::string cameraKeepAliveState;

 private:
  void ActivationTime() override;
};

class EventAction_EnableDisableCameraControl : public EventAction {
 public:
  bool enableControl = false;  ///< off: the camera stops following

 private:
  void ActivationTime() override;
};

/// Moves the camera to a marker, depth included, and perhaps back. At its end the camera follows again, whoever
/// held it; also when a zone or another action takes the camera elsewhere meanwhile. A snap completes at once, and
/// again when it returns.
class EventAction_MoveCameraToPosition : public EventAction {
 public:
  bool returnToOriginalPos = false;
  float returnToOriginalPosAfter = 1;  ///< from the activation
  bool snapToPosition = false;
  float moveTime = 1;
  bool useLimits = false;
  Ref<Transform> newPosition;

  void CancelEventAction() override;

 private:
  void ActivationTime() override;
  void ReturnToOriginalPos();
  Routine MoveTo(Vector3 place, bool isLast);
  void HandleArrivedAtTarget();
  void GiveCameraBack();
  bool IsMoving() const;

  static inline Ref<EventAction_MoveCameraToPosition> latest;  ///< that moved the camera
  Vector3 originalPosition;
  RoutineHandle move;
};

class EventAction_ZoomCamera : public EventAction {
 public:
  float targetZoom = 0;                           ///< the camera's z
  float playerYOffset = 1.8f, playerXOffset = 0;  ///< parts of the view
  float time = 1;

 private:
  void ActivationTime() override;
};

class EventAction_SetCameraDepthMode : public EventAction {
 public:
  DepthTextureMode depthMode = DepthTextureMode::None;

 private:
  void ActivationTime() override;
};

/// Fires a trigger of the animator beside the camera, or of that on its rig.
class EventAction_PlayAnimationOnCamera : public EventAction {
 public:
  AnimatorParameterName triggerName;
  bool useParent = false;

 private:
  void ActivationTime() override { StartRoutine(PlayAnimation()); }
  Routine PlayAnimation();
};

enum class DOFAnimations { lerpFocalSize = 1, lerpAperture = 2, changeTarget = 4, lerpInitialSetup = 8 };
FLAGS(DOFAnimations);

/// Changes the depth of field. A newer blend of a value takes over, whichever action began it. Never done.
class EventAction_dofAnimation : public EventAction {
 public:
  DOFAnimations dofAnimations = DOFAnimations::lerpFocalSize;
  bool instant = false;
  float focalTargetSize = 0, focalSizeAnimationTimer = 1;
  float apertureTarget = 0, apertureAnimationTimer = 1;
  Ref<Transform> newTarget;

  bool EverCompletes() const override { return false; }

 private:
  void ActivationTime() override;
  void Blend(RoutineHandle& blend, float DepthOfField::*value, float target, float time);

  static inline Global<RoutineHandle> focalSizeBlend, apertureBlend;
};

class EventAction_ExitInteractionCamera : public EventAction {
 public:
  Ref<InteractionCamera> interactionCamera;

 private:
  void ActivationTime() override;
};

/// Never done.
class EventAction_ChangePanoramaCamera : public EventAction {
 public:
  Ref<PanoramaCamera> panoramaCamera;
  bool canBeNavigated = false;

  bool EverCompletes() const override { return false; }

 private:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
