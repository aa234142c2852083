#pragma once

#include <string>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Curve.h"
#include "game/common/Engine.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

class CameraInGame;
class CameraZoneManager;

/// How the camera frames one region of a level. Its triggers switch it on and off.
class CameraZone : public Component {
 public:
  /// Another depth for the camera on another shape of screen.
  struct AspectSpecificValues {
    GraphicsManager::CameraAspectRatio aspect = GraphicsManager::CameraAspectRatio::Undefined;
    float zoomZ = 0;
  };
  std::vector<AspectSpecificValues> aspectSpecificValues;
  float transitionTime = 1;                  ///< seconds
  Curve transitionCurve;                     ///< from still to still where none is set
  Ref<CameraZoneManager> cameraZoneManager;  ///< for the level editor

  /// With a time, whatever the camera does; without one, not against a script that has the camera.
  virtual void ActivateZone(float /*transitionTime*/) {}
  virtual void ActivateZone() {}
  virtual void DeactivateZone() {}
  /// Takes the camera into the zone, framed on the player or on another place.
  virtual void MoveCameraToZone(float /*time*/) {}
  virtual void MoveCameraToZone(float /*time*/, Vector3 /*targetPosition*/) {}
  virtual void CutCameraToZone() {}
  virtual void CutCameraToZone(Vector3 /*targetPosition*/) {}

  /// How far beside the camera the middle of the picture lies on a plane of the world, when it is tilted.
  static Vector2 GetRotationDifference(float referenceZValue, Vector3 targetPosition, Vector3 rotation);
  /// The "Colliders" of the level area that a component lies in, or none.
  static Ref<Transform> FindCollidersOfArea(const Component& component);

  void OnEnabled() override;

 protected:
  float ZoomOfThisScreen(float otherwise) const;
};

/// The camera follows the player and stays inside a rectangle around this object.
class CameraZone_Bounds : public CameraZone {
 public:
  bool usePositionTransition = false;  ///< takes the camera there instead of letting it follow
  bool snap = false;                   ///< at once
  bool forceWithinBounds = false;
  bool transitionToPlayer = false;  ///< straight to the player, in the time of the transition
  bool useTransitionFollowSpeed = false;
  float transitionXFollowSpeed = 3.5f, transitionYFollowSpeed = 3.5f, transitionZFollowSpeed = 3.5f;
  float sizeX = 30, sizeY = 20;
  float zoomZ = -300;                ///< where the camera stands
  bool useRelativeZPosition = true;  ///< it keeps its distance when the player changes depth
  float fieldOfView = 2;
  Vector3 rotation{-0.6f, 0, 0};
  float xScreenOffset = 0, yScreenOffset = 0;  ///< of the camera from the player, as parts of the view
  float playerXMargin = 0, playerYMargin = 0;
  float playerXFollowSpeed = 3, playerYFollowSpeed = 3, playerZFollowSpeed = 3;
  bool setDepthOfField = true;
  float focalSize = 0.14f, aperture = 0.313f;
  float xBorderDamperThreshold = 4, yBorderDamperThreshold = 4;
  Color boundsColor{1, 0.92f, 0.016f, 1};  ///< in the level editor
  std::string cameraKeepAliveState, playerMovementAnticipationState;

  float CurrentZoomZ = -300;
  Vector2 minBounds, maxBounds;
  Ref<Transform> leveAreaCollidersPosition;

  void ActivateZone(float transitionTime) override;
  void ActivateZone() override;
  void MoveCameraToZone(float time) override;
  void MoveCameraToZone(float time, Vector3 targetPosition) override;
  void CutCameraToZone() override;
  void CutCameraToZone(Vector3 targetPosition) override;
  void UpdateCameraBounds();

  void OnCreated() override;
  void OnFirstFrame() override;

 private:
  void BlendIn();
  void SetUp(CameraInGame& camera);
  void MeasureBounds();
  void KeepDistance(CameraInGame& camera, bool smoothly);
  void AssignValues(CameraInGame& camera);
  /// Where the camera stands to frame a place without leaving the rectangle.
  Vector3 ClampedCameraPosition(CameraInGame& camera, Vector3 targetPosition);
};

/// Holds the camera before this object.
class CameraZone_Static : public CameraZone {
 public:
  bool snap = false;
  float zoomZ = -600;
  float fieldOfView = 1;
  Vector3 rotation;
  bool setDepthOfField = true;
  float focalSize = 0.14f, aperture = 0.313f;
  bool transitionOutOfZone = false;  ///< back to where it was
  bool useKeepAlive = false;
  std::string cameraKeepAliveState;

  float CurrentZoomZ = -600;
  Vector3 oldCameraPos, newCameraPos;
  bool zoneActivated = false;  ///< the camera has arrived

  void ActivateZone(float transitionTime) override;
  void ActivateZone() override;
  void DeactivateZone() override;
  void MoveCameraToZone(float time) override;
  void CutCameraToZone() override;
  using CameraZone::CutCameraToZone;
  using CameraZone::MoveCameraToZone;
  void SetZoneActivated() { zoneActivated = true; }

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnLateFrame() override;
  void OnDisabled() override;

 private:
  void SetUp(CameraInGame& camera);
};

/// One end of a way along which the framing changes (CameraZoneTrigger_DynamicZoom).
class CameraZone_DynamicZoom_Target : public Component {
 public:
  float xScreenOffset = 1.8f, yScreenOffset = 0;
  float zoomZ = -600;
  float fieldOfView = 1;
  Vector3 rotation;
  float focalSize = 0.14f, aperture = 0.313f;
};

}  // namespace VesperinYsra
