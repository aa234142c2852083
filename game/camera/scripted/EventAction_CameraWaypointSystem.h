#pragma once

#include <string>
#include <vector>

#include "game/camera/CameraInGame.h"
#include "game/scripting/EventAction.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

enum class CameraMoveType { Linear = 0, Curved = 1 };
enum class CameraBezierType { Symetric = 1, Cusp = 2, Smooth = 4 };
enum class BezierTangentType { Left = 0, Right = 1 };

/// A scripted shot: takes the camera from the player, plays its waypoints one after the other, and gives it
/// back, also when it is cancelled. When another one takes over, the rest of its waypoints is left out. Places
/// are seen from this object; times are seconds.
class EventAction_CameraWaypointSystem : public EventAction {
 public:
  struct AspectSpecificPosition {
    GraphicsManager::CameraAspectRatio aspect = GraphicsManager::CameraAspectRatio::Undefined;
    Vector3 position;
  };
  struct AspectSpecificZoom {
    GraphicsManager::CameraAspectRatio aspect = GraphicsManager::CameraAspectRatio::Undefined;
    float zoomAmount = 0;
  };
  struct BezierTangent {
    Vector3 localPosition{1, 1, 0};  ///< from its waypoint
    BezierTangentType type = BezierTangentType::Left;
  };

  /// The values of a waypoint's actions. Smoothing takes the smooth step of its curve, which must rise from 0
  /// to 1: with the curve left as it is, the camera jumps.
  struct CameraWaypointEventData {
    std::vector<Ref<GameAction>> onActivateGameActions;
    std::string cameraKeepAliveState;

    bool updateAtEndOfFrame = true;
    CameraMoveType moveType = CameraMoveType::Linear;  ///< a curve begins at the waypoint before
    bool moveToYsra = false;                           ///< hands the camera back to her zone
    bool moveSmoothing = false;
    Curve moveSmoothCurve = Curve::Constant(1);

    float zoomAmount = 300;  ///< the camera's z; before the stage it is negative
    std::vector<AspectSpecificZoom> aspectSpecificZoomAmounts;
    bool zoomSmoothing = false;
    Curve zoomSmoothCurve = Curve::Constant(1);

    float holdTime = 1;  ///< of Hold, and the least of Follow

    Vector3 rotationEulerAngles;
    bool rotationSmoothing = false;
    Curve rotationSmoothCurve = Curve::Constant(1);

    Ref<GameAction> condition;
    bool conditionMet = false;  ///< it completed since this waypoint was last played

    bool waitForOtherActions = true;  ///< has no effect: Follow starts at once
    Ref<Transform> followTarget;
    bool fixedFollow = false;
    Vector2 followOffset;

    float FOVtarget = 2;

    float DOFfocal = 0, DOFaperture = 1, DOFzoffset = 0;
    bool DOFchangeTarget = false;
    Ref<Transform> DOFnewTarget;

    float GetCurrentZoomAmount() const;
  };

  struct CameraWaypoint {
    std::string name = "unnamed";
    bool muted = false;
    bool editorShown = true;
    CameraAction cameraActions = CameraAction::None;
    CameraBezierType bezierType = CameraBezierType::Cusp;  ///< for the level editor
    Vector3 localPosition{1, 1, 0};
    std::vector<AspectSpecificPosition> aspectSpecificPositions;  ///< not for curves
    BezierTangent tangentIN, tangentOUT{.type = BezierTangentType::Right};
    float actionTime = 1;
    bool useLimits = false;     ///< a move stays inside the zone …
    bool updateLimits = false;  ///< … where that is at the moment
    CameraWaypointEventData eventData;

    bool HasAction(CameraAction action) const { return (cameraActions & action) == action; }
    void TriggerGameActions() const { GameAction::ActivateAllGameActions(eventData.onActivateGameActions); }
    float GetMoveTimeScale(float progress) const;
    float GetRotationTimeScale(float progress) const;
    float GetZoomTimeScale(float progress) const;
  };

  std::vector<CameraWaypoint> waypoints;
  int startIndex = 0;

  bool inAction = false;
  int currentWaypointIndex = 0;
  CameraWaypoint* targetWaypoint = nullptr;  ///< the one that is played

  /// Some sequence has the camera, also between two waypoints.
  static bool AnyHasCamera() { return latest && latest->inAction; }

  void StartSequence(int wpIndex);
  void EndSequence(int resetIndex);
  /// Waits until the camera has done all that the waypoint asks.
  Routine WaitForWaypoint(CameraWaypoint* waypoint);
  void CancelEventAction() override;

  // --- The path
  Vector3 GetCurrentWaypointWorldPosition(const CameraWaypoint& waypoint) const;
  Vector3 GetPointOnCurve(const CameraWaypoint& wpStart, const CameraWaypoint& wpEnd, float pathValue) const;
  /// Null at the ends.
  const CameraWaypoint* GetPrevious(const CameraWaypoint& waypoint) const;
  const CameraWaypoint* GetNext(const CameraWaypoint& waypoint) const;
  Vector3 GetWaypointWorldPosition(const CameraWaypoint& waypoint) const;
  void SetWaypointLocalPosition(CameraWaypoint& waypoint, Vector3 worldPosition) const;
  Vector3 GetWaypointWorldTangent(const CameraWaypoint& waypoint, const BezierTangent& tangent) const;
  void SetWaypointLocalTangent(const CameraWaypoint& waypoint, BezierTangent& tangent,
                               Vector3 worldPosition) const;

  void OnEnabled() override;
  void OnFirstFrame() override;
  void OnDisabled() override;

 private:
  void ActivationTime() override;
  GameFlow::GameActions AlsoStarts() const override;
  Routine StartWapointSystem();
  Routine ActivateWaypoint(CameraWaypoint* waypoint);
  void HandBack(const CameraWaypoint& waypoint);

  static inline Ref<EventAction_CameraWaypointSystem> latest;  ///< the last that began
  int sequencesBegun = 0;  ///< the last one of them has the camera, as a whole or with chosen waypoints

  Ref<CameraInGame> m_cam;
  RoutineHandle sequence;
};

}  // namespace VesperinYsra
