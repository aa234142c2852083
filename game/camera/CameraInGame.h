#pragma once

#include <functional>
#include <limits>
#include <map>
#include <string>
#include <vector>

#include "engine/math/Curve.h"
#include "game/common/Engine.h"
#include "game/common/Flags.h"
#include "game/player/Character.h"

namespace engine {
class Camera;
class DepthOfField;
}  // namespace engine

namespace VesperinYsra {

class CameraMirrorWorld;
class CameraZone;
class CameraZoneTrigger;
class CameraZoneTrigger_DynamicZoom;
class EventAction_CameraWaypointSystem;

/// What a scripted shot does with the camera. None is a bit of its own:
/// nothing is pending when only it is set.
enum class CameraAction {
  None = 1,
  Move = 2,
  Rotate = 4,
  Zoom = 8,
  Cut = 16,
  Follow = 32,
  DOF = 64,
  Hold = 128,
  Condition = 256,
  Return = 512,
  FOV = 1024,
  KeepAlive = 2048
};
FLAGS(CameraAction);

enum class DepthTextureMode { None = 0, Depth = 1, DepthNormals = 2, MotionVectors = 4 };

/// The camera of the game: far away, with a narrow view. It follows the player inside the current camera
/// zone, slows down near the zone's limits, looks ahead where she goes, and breathes a little. Zones and
/// scripts take it elsewhere.
///
/// There is one, content/camera/CameraRig.object, which outlives scene loads. It is created after the player,
/// so that it moves after her in each frame.
class CameraInGame : public Component {
 public:
  using CameraEvent = Event<CameraInGame&>;
  static inline Ref<CameraInGame> Instance;

  // --- Control
  /// A script moves it from now on; ActionDone gives it back to whom it follows.
  virtual void DoAction();
  void ActionDone();
  void SetTarget(Ref<Transform> newTarget);
  bool InCameraZone() const { return currentCameraZone || currentDynamicCameraZone; }
  /// Actions of a scripted shot are pending.
  bool InAction() const { return actions2Perform != CameraAction::None; }
  void ArrivedAtNewPosition() { AtNewPosition(); }
  /// The object that its depth of field looks at, or none. It goes with the camera.
  Ref<SceneObject> FocalTarget() const;

  CameraEvent ArrivedAtTarget;  ///< a scripted move did
  Event<> AtNewPosition;
  Event<> NewLimitsSet;

  // --- Scripted shots (scripted/CameraInGameWaypoints.cpp)
  /// Starts the actions of the sequence's current waypoint.
  void ActivateWaypoint(EventAction_CameraWaypointSystem& system);
  void ResetAllWaypointActions();
  void ActivateWaypointRoutine(EventAction_CameraWaypointSystem&) { ArrivedAtTarget(*this); }

  // --- Limits and the size of the view (CameraInGame.cpp)
  /// The world that may be seen. A camera outside is not pulled in unless forced:
  /// it is held from when it was inside.
  void SetNewLimitsBorders(Vector2 min, Vector2 max, bool forceWithinBorders);
  void UpdateCurrentBorder(Vector2 cameraViewSize);
  void AdjustCameraToBorders();
  void SetBorderDampingThresholds(float x, float y);
  Vector3 ClampNewPositionWithinBounds(Vector3 newPosition);
  void CheckIfWithinBounds(Vector3 position);
  static Vector2 GetCameraViewSize(float fieldOfView, float aspect, float cameraZValue);
  /// At the depth of the current zone, from a depth of the camera and with a field of view: its own where
  /// none is given.
  Vector2 GetCameraViewSizeRelativeToCameraZone() const;
  Vector2 GetCameraViewSizeRelativeToCameraZone(float cameraZValue) const;
  Vector2 GetCameraViewSizeRelativeToCameraZone(float cameraZValue, float fieldOfView) const;
  Vector2 GetCamereViewSizeEditor(float zValue) const;
  Vector3 CameraPositionWithoutKeepAlive() const;

  // --- Zones (CameraInGame.cpp)
  void RegisterCameraZoneTrigger(Ref<CameraZoneTrigger> trigger);
  void UnregisterCameraZoneTrigger(Ref<CameraZoneTrigger> trigger);
  /// With none, the next trigger that the player is in takes over.
  void SetCurrentCameraZone(Ref<CameraZone> cameraZone);
  void SetCurrentDynamicCameraZone(Ref<CameraZoneTrigger_DynamicZoom> dynamicCameraZone);
  void SetAndActivateCachedCameraZone();
  /// The zone, or a way between two framings where it is none, has set up the camera.
  void ZoneIsApplied(Ref<CameraZone> zone) {
    appliedCameraZone = zone;
    hadZone = true;
  }
  /// Its first zone sets the picture up, in place of a blend.
  bool LevelBegins() const;

  // --- What is in focus (CameraInGame.cpp)
  void UpdateDOFTracker();
  void ChangeDOFTarget(Ref<Transform> newDOFTarget) { dof_target = newDOFTarget; }
  void ResetDOFTracker(bool isCutting);

  // --- Changes over time (CameraInGameTransitions.cpp).
  // A new one of a kind takes the place of the running one.
  void AssignTempFollowSpeed(float tempXFollowSpeed, float tempYFollowSpeed, float tempZFollowSpeed);
  void AssignFollowSpeedSmoothly(float newXFollowSpeed, float newYFollowSpeed, float time);
  void AssignFollowSpeedSmoothly(float newXFollowSpeed, float newYFollowSpeed, float newZFollowSpeed,
                                 float time);
  void StopAssignFollowSpeedSmoothly();
  /// Back to the speeds of the zone.
  void ResetFollowSpeedSmoothly(float time);
  void StopResetFollowSpeedSmoothly();
  void SetTransitionFollowSpeed(float xSpeed, float ySpeed, float zSpeed);

  void AssignCameraZoneValues(float yOffset, float xOffset, float newXMargin, float newYMargin,
                              float newXFollowSpeed, float newYFollowSpeed, float newZFollowSpeed);
  void AssignCameraValuesBetweenZones(float zValue, float newyOffset, float newxOffset, bool resetFollowSpeed,
                                      float newxFollowSpeed, float newyFollowSpeed, float newzFollowSpeed,
                                      float newFieldOfView, float time, Curve curve);
  void StopAssignCameraValuesBetweenZones(bool resetValues);
  void ResetAdjustedOffsets();
  void ResetAdjustedOffsets(float zValue, float fieldOfView);

  /// Await it for the end of the move: true when it arrived, false when something else took its place.
  RoutineHandle MoveToTarget(Vector3 targetPos, float time, bool useLimits,
                             Curve curve = Curve::Linear(0, 0, 1, 1));
  void StopMoveToTarget();
  void SnapCameraToPosition(Vector3 position, bool useOffset, bool useBorders);
  void SetZ(float newZValue);
  void StartZoomingToTarget(float targetZoom, float newXOffset, float newYOffset, float time);
  /// Follows an object while gliding it to a place.
  void MoveTempTargetToPosition(Ref<Transform> tempTarget, Vector3 newPosition, float time);

  /// At an even pace, whatever the curve.
  void RotateCamera(Vector3 newRotationAngles, float time, const Curve& curve = {});
  void StopRotateCamera() { currentRotateCamera.Stop(); }
  void AssignFieldOfViewSmoothly(float newFieldOfView, float time, Curve curve = Curve::Linear(0, 0, 1, 1));
  void StopAssignFieldOfViewSmoothly() { currentAssignFieldOfViewSmoothly.Stop(); }
  void AssignDepthOfFieldValues(float focalSize, float aperture);
  void AssignDepthOfFieldSmoothly(float newFocalSize, float newAperture, float time,
                                  Curve curve = Curve::Linear(0, 0, 1, 1));
  void StopAssignDepthOfFieldSmoothly() { currentAssignDepthOfFieldSmoothly.Stop(); }
  void SetRelativeZPosition(float zoomZ, float zoneZ);
  void SetRelativeZPositionSmoothly(float zoomZ, float zoneZ, float time,
                                    Curve curve = Curve::Linear(0, 0, 1, 1));
  void StopSetRelativeZPositionSmoothly() { relativeZPositionSetter.Stop(); }
  /// All of the above but the temporary target.
  void StopAllCameraAssignments();
  /// Straight from one rotation to another.
  static Quaternion BlendRotation(const Quaternion& from, const Quaternion& to, float progress);

  // --- Looking ahead, and breathing (CameraInGameAnticipation.cpp)
  enum class CameraAxis { X, Y };

  /// Where it looks while the player moves in one way.
  struct PlayerMovementAnticipation {
    enum class AnticipationValueSign { DirectionBased, Positive, Negative };
    std::string name;
    Character::CharacterMovementState playerMovementState = Character::CharacterMovementState::Idle;
    float transitionTime = 1;  ///< seconds
    bool ignoreXOffset = false;
    bool useDefaultX = false;  ///< instead: back to the offset of the zone
    AnticipationValueSign xOffsetDirection = AnticipationValueSign::DirectionBased;
    float xScreenOffset = 0.3f;  ///< part of the view's width
    Curve xMovementAnticipationCurve = Curve::Linear(0, 0, 1, 1);
    bool ignoreYOffset = false;
    bool useDefaultY = false;
    AnticipationValueSign yOffsetDirection = AnticipationValueSign::DirectionBased;
    float yScreenOffset = 0.3f;
    Curve yMovementAnticipationCurve = Curve::Linear(0, 0, 1, 1);
    float returnSpeed = 1;  ///< units a second, back to the middle when she turned round
  };
  struct PlayerMovementAnticipationState {
    std::string stateName;
    std::vector<PlayerMovementAnticipation> playerMovementAnticipations;
  };
  struct CameraKeepAliveState {
    std::string stateName;
    float xSineRange = 0.2f, ySineRange = 0.1f;  ///< units
    float xSineDamper = 0.5f, ySineDamper = 1;   ///< radians a second
  };

  /// Unknown names change nothing.
  void SetNewPlayerMovementAnticipationState(const std::string& newState);
  void SetNewCameraKeepAliveState(const std::string& newState);
  /// Designers may leave names of states empty: then the first one is meant. Either can be null.
  void FillInStateNames(std::string* anticipationState, std::string* keepAliveState) const;
  /// Looks elsewhere when the player began to move in another way.
  void ApplyPlayerMovementAnticipationOffset(Vector2 cameraViewSize, bool forceUpdate);
  void StopMovementActicipationChangers();
  /// For zones that frame her anew in each frame.
  void DynamicAnticipation(float speed);
  Vector3 ApplyKeepAliveOffsets(Vector3 targetPosition);
  void ResetKeepAliveTime();

  // --- Set by the scene
  static constexpr float infinity = std::numeric_limits<float>::infinity();

  bool useMirrors = true;
  Ref<CameraMirrorWorld> mirrorWorld;
  float moveToDefaultOffsetTime = 1;           ///< seconds
  float xScreenOffset = 0, yScreenOffset = 0;  ///< where the target is, as parts of the view
  Curve xScreenOffsetCurve = Curve::Linear(0, 0, 1, 1), yScreenOffsetCurve = Curve::Linear(0, 0, 1, 1);
  /// Part of the way that it makes good in a second.
  float xFollowSpeed = 3, yFollowSpeed = 3, zFollowSpeed = 3;
  bool useBorderDamping = true;
  Curve xBorderDamperCurve = Curve::Linear(0, 0, 1, 1), yBorderDamperCurve = Curve::Linear(0, 0, 1, 1);
  float xBorderDamperThreshold = 4, yBorderDamperThreshold = 4;  ///< so near to a limit it slows down
  bool useAnticipation = true;
  float playerFallingAnticipationThreshold = 5;  ///< from so high on, a fall counts
  std::vector<PlayerMovementAnticipationState> playerMovementAnticipationStates;
  bool useKeepAlive = true;
  std::vector<CameraKeepAliveState> cameraKeepAliveStates;
  float xMargin = 1;  ///< so far another target than the player may go before it follows
  float yMargin = 0;
  Ref<Transform> DOFTracker;  ///< the object in focus, which glides to the depth of its target
  float dof_zOffset = 0;
  float damping = 1;  ///< seconds

  // --- Running values
  Ref<Camera> cameraRef;
  Ref<Transform> target;
  Ref<CameraZone> currentCameraZone;  ///< at most one of these two is set
  Ref<CameraZoneTrigger_DynamicZoom> currentDynamicCameraZone;
  /// Those that the player is in, in order of entry.
  std::vector<Ref<CameraZoneTrigger>> currentCameraZoneTriggers;
  CameraAction actions2Perform = CameraAction::None;
  bool autoMovement = false;           ///< a scripted move runs
  float followShare = 1;               ///< of its speed: after such a move it begins to follow from rest
  bool doingAction = false;            ///< a script has it
  bool UseRelativeZPosition = false;   ///< keeps its distance from the target
  float relativeZpositionValue = 0;    ///< that distance
  bool TransitioningToPlayer = false;  ///< on its way into a zone, straight to the player
  bool UseTransitionFollowSpeed = false;
  float xTransitionFollowSpeed = 10, yTransitionFollowSpeed = 10, zTransitionFollowSpeed = 10;
  bool tempFollowSpeedAssigned = false;  ///< a movement of the player chose the speeds
  float originalXFollowSpeed = 1, originalYFollowSpeed = 1, originalZFollowSpeed = 1;  ///< those of the zone
  bool forceResetFollowSpeed = false;
  float adjustedXFollowSpeed = 1, adjustedYFollowSpeed = 1;  ///< after slowing down near limits
  float adjustedXOffset = 0, adjustedYOffset = 0;  ///< from the target to the middle of the view, in units
  Vector2 minXAndYBorder, maxXAndYBorder;          ///< of what may be seen
  Vector2 currentMinXAndYCameraPos, currentMaxXAndYCameraPos;  ///< of its own place, therefore
  /// Was inside since the limits were set, and is held there.
  bool withinBoundsX = false, withinBoundsY = false;
  bool clampingX = false, clampingY = false;  ///< stands at a limit
  Vector2 cameraDirection;
  bool fixedFollow = false;          ///< holds another target than the player in place …
  Vector2 otherTargetScreenOffsets;  ///< … here, as parts of the view
  Ref<DepthOfField> dof;
  Ref<Transform> dof_target;
  bool dof_automove = true;
  DepthTextureMode depthTextureMode = DepthTextureMode::None;  ///< only stored: no effect reads depths
  const PlayerMovementAnticipationState* CurrentAnticipation() const;
  const CameraKeepAliveState* CurrentKeepAlive() const;

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnLateFrame() override;
  void OnBeforeVisibility() override;
  void OnBeforeDrawing() override;
  void OnAfterDrawing() override;

 private:
  /// One that she entered while a script had the camera could not set it up.
  void ApplyCurrentZone();

  // Following
  void TrackTarget(bool useBounds);
  void TrackPlayer(bool useBounds);
  void TrackOtherTarget(bool useBounds);
  void ApplyBorderDamping(Vector3 cameraPosition, Vector2 direction);
  float ZoneDepth() const;

  void DrawMirrorWorld();

  // Changes over time
  /// Calls with the progress, 0 to 1, in this call and then once a frame.
  void Blend(RoutineHandle& kind, float time, std::function<void(float progress)> apply);
  void StartFollowSpeedBlend(Vector3 newSpeeds, float time);
  Routine ResetFollowSpeed(float time);
  Routine BlendIntoZone(float zValue, Vector2 newOffsets, bool resetFollowSpeed, Vector3 newSpeeds,
                        float newFieldOfView, float time, Curve curve);
  Routine MoveToPosition(Vector3 targetPos, float time, bool useLimits, Curve curve);
  Routine Zoom(float targetZoom, Vector2 newOffsets, float time);

  // Scripted shots
  void StartWaypointAction(CameraAction action, Routine routine);
  Routine Perform(CameraAction action, Routine routine);
  Routine Move2Waypoint(Ref<EventAction_CameraWaypointSystem> system);
  Routine Rotate2Waypoint(Ref<EventAction_CameraWaypointSystem> system);
  Routine Zoom2Waypoint(Ref<EventAction_CameraWaypointSystem> system);
  Routine FollowWaypointTarget(Ref<EventAction_CameraWaypointSystem> system);
  Routine Dof2Waypoint(Ref<EventAction_CameraWaypointSystem> system);
  Routine Hold2Waypoint(Ref<EventAction_CameraWaypointSystem> system);
  Routine Condition2Waypoint(Ref<EventAction_CameraWaypointSystem> system);
  Routine FOV2Waypoint(Ref<EventAction_CameraWaypointSystem> system);
  Routine Cut(Ref<EventAction_CameraWaypointSystem> system);
  Routine KeepAlive2Waypoint(float time);

  // Looking ahead
  Routine MovementAnticipationChanger(PlayerMovementAnticipation anticipation, Vector2 currentPlayerDirection,
                                      Vector2 cameraViewSize, CameraAxis axis);
  Routine GoToDefaultOffset(Vector2 cameraViewSize, CameraAxis cameraAxis);
  float GetXAnticipationValue(const PlayerMovementAnticipation& anticipation, Vector2 cameraViewSize,
                              float directionSign) const;
  float GetYAnticipationValue(const PlayerMovementAnticipation& anticipation, Vector2 cameraViewSize,
                              Vector2 currentPlayerDirection) const;

  Ref<CameraZone> appliedCameraZone;
  bool hadZone = false;  ///< since its level began
  float shownFor = 0;    ///< seconds since she stood there, and no loading screen covered her
  Vector3 dof_velocities;
  std::map<CameraAction, RoutineHandle> waypointRoutines;

  RoutineHandle moveCameraTransition;  ///< a move or a zoom
  RoutineHandle currentAssignCameraValuesBetweenZones, currentAssignDepthOfFieldSmoothly,
      currentAssignFieldOfViewSmoothly, followSpeedAssign, followSpeedReset, relativeZPositionSetter,
      tempTargetMovement, currentRotateCamera;
  Vector3 transitionStart;            ///< of the way to the player into a zone …
  float transitionStartProgress = 0;  ///< … how much of its time was over there …
  float transitionProgress = 0;       ///< … and how much is over now

  RoutineHandle currentAnticipationChangerX, currentAnticipationChangerY;
  int currentPlayerMovementAnticipationState = -1, currentCameraKeepAliveState = -1;  ///< none yet
  Vector2 previousPlayerDirection;
  Character::CharacterMovementState previousPlayerMovementState = Character::CharacterMovementState::Unknown;
  bool previousPlayerFacingRight = false;
  float xSineValue = 0, ySineValue = 0, keepAliveTime = 0;
  bool mirrorIsStale = false;
};

}  // namespace VesperinYsra
