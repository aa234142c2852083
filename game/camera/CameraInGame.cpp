/*
 * Moves the game's one camera after a target, at first the player, and keeps it within the borders
 * of its zone. Unless something holds the camera, OnLateFrame has TrackTarget work out the limits
 * from the size of the view, ease toward the target and clamp the result. Triggers register
 * themselves while they count, and when the current zone is given up another registered one takes
 * over. The camera also looks after the point that is in focus and has the mirrors drawn.
 */
#include "game/camera/CameraInGame.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/effects/DepthOfField.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/Scene.h"
#include "game/camera/zones/CameraZone.h"
#include "game/camera/zones/CameraZoneTrigger.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/rendering/mirrors/RenderBuffer.h"
#include "game/rendering/shading/GlobalShadeManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/zuvi/device/Zuvi.h"

// Its life, and how it follows.

namespace VesperinYsra {

RECORD(CameraInGame::PlayerMovementAnticipation) {
  FIELD(name);
  FIELD(playerMovementState);
  FIELD(transitionTime);
  FIELD(ignoreXOffset);
  FIELD(useDefaultX);
  FIELD(xOffsetDirection);
  FIELD(xScreenOffset);
  FIELD(xMovementAnticipationCurve);
  FIELD(ignoreYOffset);
  FIELD(useDefaultY);
  FIELD(yOffsetDirection);
  FIELD(yScreenOffset);
  FIELD(yMovementAnticipationCurve);
  FIELD(returnSpeed);
}

RECORD(CameraInGame::PlayerMovementAnticipationState) {
  FIELD(stateName);
  FIELD(playerMovementAnticipations);
}

RECORD(CameraInGame::CameraKeepAliveState) {
  FIELD(stateName);
  FIELD(xSineRange);
  FIELD(ySineRange);
  FIELD(xSineDamper);
  FIELD(ySineDamper);
}

COMPONENT(CameraInGame, Component) {
  FIELD(useMirrors);
  FIELD(mirrorWorld);
  FIELD(moveToDefaultOffsetTime);
  FIELD(xScreenOffset);
  FIELD(yScreenOffset);
  FIELD(xScreenOffsetCurve);
  FIELD(yScreenOffsetCurve);
  FIELD(xFollowSpeed);
  FIELD(yFollowSpeed);
  FIELD(zFollowSpeed);
  FIELD(useBorderDamping);
  FIELD(xBorderDamperCurve);
  FIELD(yBorderDamperCurve);
  FIELD(xBorderDamperThreshold);
  FIELD(yBorderDamperThreshold);
  FIELD(useAnticipation);
  FIELD(playerFallingAnticipationThreshold);
  FIELD(playerMovementAnticipationStates);
  FIELD(useKeepAlive);
  FIELD(cameraKeepAliveStates);
  FIELD(xMargin);
  FIELD(yMargin);
  FIELD(DOFTracker);
  FIELD(dof_zOffset);
  FIELD(damping);
  OPERATION(DoAction);
  OPERATION(ActionDone);
  OPERATION(ArrivedAtNewPosition);
  STATE(currentCameraZone);
  STATE(currentDynamicCameraZone);
  STATE(doingAction);
  STATE(autoMovement);
  STATE(actions2Perform);
  STATE(target);
  STATE(depthTextureMode);
}

// Checks scenes for what the code below relies on, such as OnCreated keeping or destroying the
// whole root object together with the camera.
static const ContentRule<CameraInGame> hasRig(+[](const CameraInGame& self, ContentReport& report) {
  const Transform* rig = self.transform->Parent();
  if (!rig || rig->Parent())
    report.Add("the camera must stand directly below a root object, which goes with it");
  if (!self.GetComponent<Camera>()) report.Add("there is no Camera beside it");
  if (self.DOFTracker && rig && !self.DOFTracker->IsBelow(*rig)) {
    report.Add("what is in focus must stay with the camera, below the same root object", "DOFTracker");
  }
  if (!rig) return;
  const std::vector<SceneObject*>& roots = self.object->GetScene()->Roots();
  // The search begins at the camera's own root, so a player found here does not stand before it in
  // the scene's list.
  for (auto root = std::ranges::find(roots, rig->object); root != roots.end(); ++root) {
    const Ref<PlayerBehaviour> player = (*root)->GetComponentInChildren<PlayerBehaviour>(true);
    if (player && !player->isClone) {
      report.AddToScene(
          "the player must stand before the camera here, so that she moves first in each frame");
    }
  }
});

static Ref<Transform> PlayersTransform() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  return player ? player->transform : nullptr;
}

// --- Life

void CameraInGame::OnCreated() {
  // The camera that came first stays. A later one, as from a newly loaded scene, goes together
  // with its whole rig.
  if (Instance) {
    Destroy(Ref<SceneObject>(transform->Root().object));
    return;
  }
  Instance = this;
  transform->Root().object->KeepAcrossScenes();
  cameraRef = GetComponent<Camera>();
  // Endless borders stay endless when half a view is added or taken away, so clamping changes
  // nothing until a zone sets real ones.
  minXAndYBorder = {-infinity, -infinity};
  maxXAndYBorder = {infinity, infinity};
  target = PlayersTransform();
}

void CameraInGame::OnFirstFrame() {
  if (GraphicsManager* overlay = GraphicsManager::Instance.Get()) overlay->SetBloomComponent();
  dof = GetComponent<DepthOfField>();
  ResetDOFTracker(true);
  if (dof) dof->focalTransform = DOFTracker;
  // Following reads these working copies. Border damping lowers the speeds from frame to frame,
  // while the values from the content stay as they are.
  adjustedXFollowSpeed = xFollowSpeed;
  adjustedYFollowSpeed = yFollowSpeed;
  adjustedXOffset = xScreenOffset;
  adjustedYOffset = yScreenOffset;
}

Ref<SceneObject> CameraInGame::FocalTarget() const {
  return dof && dof->focalTransform ? dof->focalTransform->object : nullptr;
}

void CameraInGame::OnLateFrame() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  // LevelBegins measures the first moment of a level with this, so time spent loading, fading or
  // before she has landed does not count.
  if (player && player->touchedGroundAfterAwake && !SceneLoadingManager::IsLoadingOrFading)
    shownFor += Time::Delta();
  UpdateDOFTracker();
  const Zuvi* zuvi = Zuvi::Instance.Get();
  if (!doingAction && !autoMovement && !(zuvi && zuvi->InAnimaVision)) return TrackTarget(true);
  // Held on its way into a zone, it goes the rest of the way from here.
  transitionStart = CameraPositionWithoutKeepAlive();
  transitionStartProgress = transitionProgress;
  // During such an action the camera sits right on the target, without easing and without limits.
  if (doingAction && HasAny(actions2Perform, CameraAction::Follow) && target) {
    transform->SetPosition(Vector2(target->Position()));
  }
}

// Mirrors show the frame before. Nobody looked at that one, so its drawing was left out.
void CameraInGame::OnBeforeVisibility() {
  if (mirrorIsStale && Screen::IsWatched()) DrawMirrorWorld();
}

void CameraInGame::OnBeforeDrawing() {
  if (GlobalShadeManager* shade = GlobalShadeManager::Instance.Get()) shade->UpdateGlobals();
}

void CameraInGame::OnAfterDrawing() {
  // Remembers a drawing that was left out, so that OnBeforeVisibility can make up for it once
  // somebody watches again.
  mirrorIsStale = !Screen::IsWatched();
  if (!mirrorIsStale) DrawMirrorWorld();
}

void CameraInGame::DrawMirrorWorld() {
  if (useMirrors && mirrorWorld && mirrorWorld->MirrorRequested()) mirrorWorld->GetBufferContent(true);
}

// --- Control

void CameraInGame::DoAction() {
  Log::Info("Camera doing action", this);
  doingAction = true;
  StopMovementActicipationChangers();
}

void CameraInGame::ActionDone() {
  Log::Info("Camera stop doing action", this);
  doingAction = false;
  ApplyCurrentZone();
}

// A zone that is entered during an action is only noted by SetAndActivateCachedCameraZone, and
// this activates it afterwards. A zone that is already in force is not activated a second time.
void CameraInGame::ApplyCurrentZone() {
  if (InAction()) return;
  if (currentDynamicCameraZone) {
    if (!currentDynamicCameraZone->inZone) currentDynamicCameraZone->ActivateZone();
  } else if (currentCameraZone && currentCameraZone != appliedCameraZone &&
             currentCameraZone->IsActiveAndEnabled()) {
    currentCameraZone->ActivateZone();
  }
}

void CameraInGame::SetTarget(Ref<Transform> newTarget) {
  tempTargetMovement.Stop();
  target = newTarget;
}

// --- Following

void CameraInGame::TrackTarget(bool useBounds) {
  if (!target) return;
  // The limits depend on the camera's depth, its tilt and the size of the view, which may change
  // in any frame. They must be fresh before the check and the clamping below read them.
  UpdateCurrentBorder(GetCameraViewSizeRelativeToCameraZone());
  if (target == PlayersTransform() || target->object->HasTag("TempCameraTarget")) {
    CheckIfWithinBounds(CameraPositionWithoutKeepAlive());
    TrackPlayer(useBounds);
  } else {
    TrackOtherTarget(useBounds);
  }
}

void CameraInGame::TrackPlayer(bool useBounds) {
  Vector3 place = CameraPositionWithoutKeepAlive();
  const Vector3 followed = target->Position();
  const float step = Time::SmoothDelta();
  if (TransitioningToPlayer) {
    // With a relative depth the camera keeps its distance to the target along z. Otherwise it
    // stays at the depth it has.
    const float depth = UseRelativeZPosition ? followed.z - relativeZpositionValue : place.z;
    const Vector3 goal{followed.x + adjustedXOffset, followed.y + adjustedYOffset, depth};
    // The goal moves along with the target. When tracking takes over at a progress of 0.4, only
    // the rest of the way counts: at 0.7 that is 0.3 out of 0.6, so the camera does not jump where
    // it was held.
    place = Lerp(transitionStart, goal,
                 Progress(transitionProgress - transitionStartProgress, 1 - transitionStartProgress));
  } else {
    if (InCameraZone() && useAnticipation && !currentDynamicCameraZone) {
      ApplyPlayerMovementAnticipationOffset(GetCameraViewSizeRelativeToCameraZone(), false);
    }
    const Vector2 goal = Vector2(followed) + Vector2{adjustedXOffset, adjustedYOffset};
    cameraDirection = goal - Vector2(place);
    if (useBorderDamping) {
      ApplyBorderDamping(place, cameraDirection);
    } else {
      adjustedXFollowSpeed = xFollowSpeed;
      adjustedYFollowSpeed = yFollowSpeed;
    }
    const bool inTransition = UseTransitionFollowSpeed;
    constexpr float secondsToFullSpeed = 0.4f;
    // Following sets in softly. From 0, with steps of 0.02 seconds, the share grows by 0.05 a
    // frame and is full after 0.4 seconds.
    followShare = std::min(followShare + step / secondsToFullSpeed, 1.0f);
    const float share = followShare * step;
    // At full share, a speed of 5 and a step of 0.02 close a tenth of the gap in this frame.
    place.x = Lerp(place.x, goal.x, (inTransition ? xTransitionFollowSpeed : adjustedXFollowSpeed) * share);
    place.y = Lerp(place.y, goal.y, (inTransition ? yTransitionFollowSpeed : adjustedYFollowSpeed) * share);
    if (UseRelativeZPosition && !currentDynamicCameraZone) {
      place.z = Lerp(place.z, followed.z - relativeZpositionValue,
                     (inTransition ? zTransitionFollowSpeed : zFollowSpeed) * step);
    }
  }
  // The limits hold for the place without the sway, which is laid on afterwards. The next frame
  // starts from CameraPositionWithoutKeepAlive, so the sway does not add up.
  if (useBounds) place = ClampNewPositionWithinBounds(place);
  if (useKeepAlive) place = ApplyKeepAliveOffsets(place);
  transform->SetPosition(place);
}

void CameraInGame::TrackOtherTarget(bool useBounds) {
  const Vector2 view = GetCameraViewSizeRelativeToCameraZone();
  // The offsets are shares of the view: with a view 20 units wide, 0.25 puts the goal 5 units
  // beside the target.
  const Vector2 goal = Vector2(target->Position()) +
                       Vector2{view.x * otherTargetScreenOffsets.x, view.y * otherTargetScreenOffsets.y};
  const float step = Time::SmoothDelta();
  Vector3 place = transform->Position();
  // Within the margin the camera stays still sideways, so small movements of the target do not
  // shake it. Height has no such margin.
  if (std::abs(place.x - goal.x) > xMargin) place.x = Lerp(place.x, goal.x, adjustedXFollowSpeed * step);
  place.y = Lerp(place.y, goal.y, adjustedYFollowSpeed * step);
  // With fixedFollow the eased place is dropped and the goal itself is clamped, so the camera is
  // there at once.
  if (useBounds) place = ClampNewPositionWithinBounds(fixedFollow ? Vector3(goal, place.z) : place);
  transform->SetPosition(place);
}

/// How far a value has come from one end of a range to the other.
static float InverseLerp(float from, float to, float value) {
  // The range may also fall: from 12 to 10, the value 11 gives 0.5. Equal ends give 0 instead of a
  // division by zero.
  return from == to ? 0 : Clamp01((value - from) / (to - from));
}

void CameraInGame::ApplyBorderDamping(Vector3 cameraPosition, Vector2 direction) {
  // Damping multiplies the speeds, so they start from the full values in each frame. Otherwise the
  // slowing would pile up.
  adjustedXFollowSpeed = xFollowSpeed;
  adjustedYFollowSpeed = yFollowSpeed;
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!player) return;

  // Toward a limit it slows down, to nothing at the limit itself. It keeps its speed when the player goes
  // back from there, or is far away from it.
  const auto damp = [](float& speed, const Curve& curve, float limit, float threshold, float place) {
    // With a low limit of 10, a threshold of 2 and the camera at 11, the curve is read at 0.5. The
    // high limit passes a negative threshold, so that its range climbs from 8 to 10 instead.
    speed *= 1 - curve.At(InverseLerp(limit + threshold, limit, place));
  };
  // An axis that is not yet held within the limits is not slowed down, since the camera may still
  // be on its way in from outside.
  if (withinBoundsX) {
    const float low = currentMinXAndYCameraPos.x, high = currentMaxXAndYCameraPos.x;
    const float threshold = xBorderDamperThreshold, place = cameraPosition.x, way = direction.x;
    if (std::abs(low - place) < threshold) {
      // The camera keeps its speed when the player faces away from this limit and the goal does
      // not lie toward it, or when the goal is farther inward than the threshold.
      const bool leaves = (player->facingRight && way >= 0) || way > threshold;
      if (!leaves) damp(adjustedXFollowSpeed, xBorderDamperCurve, low, threshold, place);
    } else if (std::abs(high - place) < threshold) {
      const bool leaves = (!player->facingRight && way < 0) || way < -threshold;
      if (!leaves) damp(adjustedXFollowSpeed, xBorderDamperCurve, high, -threshold, place);
    }
  }
  if (withinBoundsY) {
    using Look = PlayerStateGrounded::lookDirection;
    const float low = currentMinXAndYCameraPos.y, high = currentMaxXAndYCameraPos.y;
    const float threshold = yBorderDamperThreshold, place = cameraPosition.y, way = direction.y;
    const float movement = player->GetPlayerDirection().y;
    // Height has no facing, so her movement or where she looks decides instead. Without a ground
    // state the look counts as straight.
    const Look look = player->groundState ? player->groundState->currentLookDirection : Look::Straight;
    if (std::abs(low - place) < threshold) {
      const bool leaves = ((movement > 0 || look == Look::Up) && way >= 0) || way > threshold;
      if (!leaves) damp(adjustedYFollowSpeed, yBorderDamperCurve, low, threshold, place);
    } else if (std::abs(high - place) < threshold) {
      const bool leaves = ((movement < 0 || look == Look::Down) && way < 0) || way < -threshold;
      if (!leaves) damp(adjustedYFollowSpeed, yBorderDamperCurve, high, -threshold, place);
    }
  }
}

Vector3 CameraInGame::CameraPositionWithoutKeepAlive() const {
  const Vector3 position = transform->Position();
  // The sway is what was last added to the position, so taking it off gives the place that the
  // following is reckoned from.
  return useKeepAlive ? position - Vector3{xSineValue, ySineValue} : position;
}

// --- Limits and the size of the view

Vector2 CameraInGame::GetCameraViewSize(float fieldOfView, float aspect, float cameraZValue) {
  // An angle of 90 degrees at a distance of 10 gives a height of 20, and an aspect of 1.6 makes
  // that 32 wide. The sign of the depth does not matter.
  const float height = 2 * std::abs(cameraZValue) * std::tan(fieldOfView / 2 * degreesToRadians);
  return {height * aspect, height};
}

// The depth of the plane in which the view is measured. Without any zone that is the plane at 0.
float CameraInGame::ZoneDepth() const {
  if (currentCameraZone) return currentCameraZone->transform->Position().z;
  if (currentDynamicCameraZone) return currentDynamicCameraZone->transform->Position().z;
  return 0;
}

Vector2 CameraInGame::GetCameraViewSizeRelativeToCameraZone() const {
  return GetCameraViewSizeRelativeToCameraZone(transform->Position().z);
}

Vector2 CameraInGame::GetCameraViewSizeRelativeToCameraZone(float cameraZValue) const {
  return GetCameraViewSizeRelativeToCameraZone(cameraZValue, cameraRef->fieldOfView);
}

Vector2 CameraInGame::GetCameraViewSizeRelativeToCameraZone(float cameraZValue, float fieldOfView) const {
  // A camera at -12 before a zone at 3 is measured at a distance of 15.
  return GetCameraViewSize(fieldOfView, cameraRef->Aspect(), ZoneDepth() - cameraZValue);
}

Vector2 CameraInGame::GetCamereViewSizeEditor(float zValue) const {
  return GetCameraViewSize(cameraRef->fieldOfView, cameraRef->Aspect(), zValue);
}

void CameraInGame::SetNewLimitsBorders(Vector2 min, Vector2 max, bool forceWithinBorders) {
  minXAndYBorder = min;
  maxXAndYBorder = max;
  NewLimitsSet();
  // Without force both axes are let go, so a camera outside the new limits is not thrown to them.
  // CheckIfWithinBounds takes hold of each axis again once the camera has come inside.
  withinBoundsX = withinBoundsY = forceWithinBorders;
}

void CameraInGame::UpdateCurrentBorder(Vector2 cameraViewSize) {
  if (!target) return;  // the last limits hold
  // A tilted camera sees something else than what lies straight before it.
  const Vector2 tilt = transform->Forward() * (target->Position().z - transform->Position().z);
  // The centre of the view must stay half a view away from the border: borders of 0 and 100 with a
  // view 20 wide leave 10 to 90.
  const Vector2 min = minXAndYBorder + cameraViewSize / 2 - tilt,
                max = maxXAndYBorder - cameraViewSize / 2 - tilt;
  // A view that is larger than the zone always shows all of it.
  currentMinXAndYCameraPos = {std::min(min.x, max.x), std::min(min.y, max.y)};
  // Borders of 0 and 10 with a view 20 wide come out as 10 and 0. Sorting them gives Clamp a
  // proper range, here 0 to 10.
  currentMaxXAndYCameraPos = {std::max(min.x, max.x), std::max(min.y, max.y)};
}

// Moves the camera within the limits at once on both axes, even where withinBoundsX or
// withinBoundsY is not set.
void CameraInGame::AdjustCameraToBorders() {
  UpdateCurrentBorder(GetCameraViewSizeRelativeToCameraZone());
  const Vector3 position = transform->Position();
  transform->SetPosition(Vector2{Clamp(position.x, currentMinXAndYCameraPos.x, currentMaxXAndYCameraPos.x),
                                 Clamp(position.y, currentMinXAndYCameraPos.y, currentMaxXAndYCameraPos.y)});
}

void CameraInGame::SetBorderDampingThresholds(float x, float y) {
  xBorderDamperThreshold = x;
  yBorderDamperThreshold = y;
}

// Turns the flags on but never off, so an axis that has once been inside stays held until
// SetNewLimitsBorders decides anew. A place exactly on a limit does not count as inside.
void CameraInGame::CheckIfWithinBounds(Vector3 position) {
  const Vector2 min = currentMinXAndYCameraPos, max = currentMaxXAndYCameraPos;
  if (min.x < position.x && position.x < max.x) withinBoundsX = true;
  if (min.y < position.y && position.y < max.y) withinBoundsY = true;
}

Vector3 CameraInGame::ClampNewPositionWithinBounds(Vector3 newPosition) {
  constexpr float near = 0.1f;
  const Vector2 min = currentMinXAndYCameraPos, max = currentMaxXAndYCameraPos;
  if (withinBoundsX) newPosition.x = Clamp(newPosition.x, min.x, max.x);
  if (withinBoundsY) newPosition.y = Clamp(newPosition.y, min.y, max.y);
  // These tell that the place is within 0.1 of a limit, whether or not the axis was clamped.
  clampingX = std::abs(newPosition.x - min.x) < near || std::abs(newPosition.x - max.x) < near;
  clampingY = std::abs(newPosition.y - min.y) < near || std::abs(newPosition.y - max.y) < near;
  return newPosition;
}

// --- Zones

bool CameraInGame::LevelBegins() const {
  constexpr float firstMoment = 0.25f;  // seconds; the triggers find her some frames after she stands
  return !hadZone && shownFor < firstMoment;
}

void CameraInGame::RegisterCameraZoneTrigger(Ref<CameraZoneTrigger> trigger) {
  // A trigger that reports twice is kept once. The order of arrival stays, and the search for
  // another zone begins with the oldest.
  if (!std::ranges::count(currentCameraZoneTriggers, trigger)) currentCameraZoneTriggers.push_back(trigger);
}

void CameraInGame::UnregisterCameraZoneTrigger(Ref<CameraZoneTrigger> trigger) {
  std::erase(currentCameraZoneTriggers, trigger);
}

// A plain and a dynamic zone never hold together, so each setter clears the other kind. Given none
// while triggers are still registered, both setters fall back to one of those.
void CameraInGame::SetCurrentCameraZone(Ref<CameraZone> cameraZone) {
  currentDynamicCameraZone = nullptr;
  if (!cameraZone && !currentCameraZoneTriggers.empty()) {
    SetAndActivateCachedCameraZone();
  } else {
    currentCameraZone = cameraZone;
  }
}

void CameraInGame::SetCurrentDynamicCameraZone(Ref<CameraZoneTrigger_DynamicZoom> dynamicCameraZone) {
  currentCameraZone = nullptr;
  if (!dynamicCameraZone && !currentCameraZoneTriggers.empty()) {
    SetAndActivateCachedCameraZone();
  } else {
    currentDynamicCameraZone = dynamicCameraZone;
  }
}

void CameraInGame::SetAndActivateCachedCameraZone() {
  // During an action the new zone is only noted, and ApplyCurrentZone can activate it later.
  const bool mayActivate = !doingAction && !InAction();
  for (const Ref<CameraZoneTrigger>& trigger : currentCameraZoneTriggers) {
    if (const Ref<CameraZoneTrigger_Bounds> bounds = trigger.As<CameraZoneTrigger_Bounds>()) {
      const Ref<CameraZone> zone = bounds->cameraZone;
      // The trigger of the present zone may still be registered, and choosing it would change
      // nothing.
      if (!zone || zone == currentCameraZone) continue;
      // The setter gets a real zone here, so it does not call back into this method.
      SetCurrentCameraZone(zone);
      if (mayActivate) zone->ActivateZone();
      return;
    }
    if (const Ref<CameraZoneTrigger_DynamicZoom> dynamic = trigger.As<CameraZoneTrigger_DynamicZoom>()) {
      if (dynamic == currentDynamicCameraZone) continue;
      SetCurrentDynamicCameraZone(dynamic);
      if (mayActivate) dynamic->ActivateZone();
      return;
    }
  }
  // No registered trigger offers another zone. The camera then belongs to none, though the borders
  // that were set last stay as they are.
  currentCameraZone = nullptr;
  currentDynamicCameraZone = nullptr;
}

// --- What is in focus

void CameraInGame::UpdateDOFTracker() {
  if (!dof_automove || !dof_target || !DOFTracker) return;
  const Vector3 place = dof_target->Position();
  const float depth =
      SmoothDamp(DOFTracker->Position().z, place.z + dof_zOffset, dof_velocities.x, damping, Time::Delta());
  DOFTracker->SetPosition({place.x, place.y, depth});
}

void CameraInGame::ResetDOFTracker(bool isCutting) {
  dof_target = PlayersTransform();
  // On a cut the focus goes straight to the player. Otherwise UpdateDOFTracker lets its depth
  // glide there.
  if (isCutting && dof_target && DOFTracker) DOFTracker->SetPosition(dof_target->Position());
}

}  // namespace VesperinYsra
