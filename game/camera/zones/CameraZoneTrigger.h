#pragma once

#include <string>
#include <vector>

#include "game/common/Engine.h"

namespace engine {
class Collider2D;
class PolygonCollider2D;
}  // namespace engine

namespace VesperinYsra {

class CameraInGame;
class CameraZone;
class CameraZone_DynamicZoom_Target;
class CameraZoneTrigger;
class EventAction;

/// The triggers of a level area, below its child "CameraZoneTriggers": later ones take over from earlier
/// ones, so that the widest comes first.
class CameraZoneManager : public Component {
 public:
  Ref<CameraZoneTrigger> currentCameraZoneTrigger;       ///< the one in charge
  bool showBorders = true, showBordersOnSelect = false;  ///< in the level editor
  std::vector<Ref<CameraZoneTrigger>> childCameraZones;

  void OnCreated() override;
};

/// An area in which a way to frame the player holds. It feels her legs, or what she hears with.
class CameraZoneTrigger : public Component {
 public:
  Ref<EventAction> actionsOnTrigger;
  bool triggeredBySoundCollider = false;

  bool inZone = false;  ///< in charge
  Ref<CameraZoneManager> cameraZoneManager;
  Ref<Collider2D> trigger;

  /// Takes charge.
  virtual void ActivateZone();
  /// Tells the camera that this is where it is now.
  virtual void SetCurrentCameraZone() {}
  virtual void ResetCurrentCameraZone() {}
  virtual void DeactivateZone();

  void OnCreated() override;
  void OnFrame() override;
  void OnDisabled() override;
  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D& own, Collider2D& other) override;

 protected:
  virtual Ref<CameraZone> Zone() const { return nullptr; }

 private:
  bool IsPlayer(const Collider2D& collider) const;
  Ref<Collider2D> PlayersCollider() const;
  void Leave();
  /// Another one that the player is still in and that means the same zone.
  Ref<CameraZoneTrigger> FindHeir() const;
  void ActivateOuterZone();
};

/// Switches a camera zone on.
class CameraZoneTrigger_Bounds : public CameraZoneTrigger {
 public:
  Ref<CameraZone> cameraZone;

  void ActivateZone() override;
  void SetCurrentCameraZone() override;
  void ResetCurrentCameraZone() override;
  void DeactivateZone() override;

 protected:
  Ref<CameraZone> Zone() const override { return cameraZone; }
};

/// Changes the framing as the player walks from a left marker to a right one.
class CameraZoneTrigger_DynamicZoom : public CameraZoneTrigger {
 public:
  Ref<PolygonCollider2D> zoneCollider;  ///< in the level editor
  float transitionSpeed = 1;            ///< part of the way that the framing makes good in a second
  float anticipationSpeed = 3;          ///< the same, for where the player is in the picture
  float playerFollowSpeedX = 1, playerFollowSpeedY = 1;
  bool setDepthOfField = false;
  Ref<CameraZone_DynamicZoom_Target> leftCameraPoint, rightCameraPoint;
  std::string playerMovementAnticipationState, cameraKeepAliveState;

  Ref<Transform> levelAreaCollidersPosition;
  bool isPastLeftPoint = false;

  void ActivateZone() override;
  void SetCurrentCameraZone() override;
  void ResetCurrentCameraZone() override;
  void DeactivateZone() override;
  void PreviewCamera();

  void OnFirstFrame() override;
  void OnLateFrame() override;

 private:
  void Frame(CameraInGame& camera, Vector2 followed);
};

}  // namespace VesperinYsra
