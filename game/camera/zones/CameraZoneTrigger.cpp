/*
 * Decides which trigger of a level area frames the player, and passes the camera on when she
 * enters or leaves one. An entered trigger takes charge if it comes later among its siblings than
 * the one in charge: ActivateZone runs first, SetCurrentCameraZone second. Leaving looks for
 * another trigger with the same zone, then for an outer one, and otherwise clears the camera's
 * entry. The manager's currentCameraZoneTrigger and the triggers' own inZone record who is in
 * charge and have to agree. A bounds trigger leaves the framing to its CameraZone, while a dynamic
 * zoom blends two markers itself in the late frame.
 */
#include "game/camera/zones/CameraZoneTrigger.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "engine/physics/Physics2D.h"
#include "engine/render/Camera.h"
#include "engine/render/effects/DepthOfField.h"
#include "engine/scene/ContentCheck.h"
#include "game/camera/CameraInGame.h"
#include "game/camera/zones/CameraZone.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

COMPONENT(CameraZoneManager, Component) {
  FIELD(showBorders);
  FIELD(showBordersOnSelect);
  STATE(currentCameraZoneTrigger);
}

COMPONENT(CameraZoneTrigger, Component) {
  FIELD(actionsOnTrigger);
  FIELD(triggeredBySoundCollider);
  STATE(inZone);
}

COMPONENT(CameraZoneTrigger_Bounds, CameraZoneTrigger) { FIELD(cameraZone); }

COMPONENT(CameraZoneTrigger_DynamicZoom, CameraZoneTrigger) {
  FIELD(zoneCollider);
  FIELD(transitionSpeed);
  FIELD(anticipationSpeed);
  FIELD(playerFollowSpeedX);
  FIELD(playerFollowSpeedY);
  FIELD(setDepthOfField);
  FIELD(leftCameraPoint);
  FIELD(rightCameraPoint);
  FIELD(playerMovementAnticipationState);
  FIELD(cameraKeepAliveState);
  STATE(isPastLeftPoint);
}

static const ContentRule<CameraZoneTrigger> canBeFelt(+[](const CameraZoneTrigger& self,
                                                          ContentReport& report) {
  const Ref<Collider2D> trigger = self.GetComponent<Collider2D>();
  if (!trigger || !trigger->isTrigger) report.Add("it needs a collider with isTrigger=true beside it");
  if (!self.GetComponentInParent<CameraZoneManager>()) {
    report.Add("it has no CameraZoneManager above it, which knows who takes over from whom");
  }
});

static const ContentRule<CameraZoneTrigger_Bounds> hasItsZone(+[](const CameraZoneTrigger_Bounds&,
                                                                  ContentReport& report) {
  report.Need("cameraZone");
});

// Frame dereferences both markers without a test, so neither may be missing once the trigger is in
// charge.
static const ContentRule<CameraZoneTrigger_DynamicZoom> hasMarkers(
    +[](const CameraZoneTrigger_DynamicZoom& self, ContentReport& report) {
      if (!self.leftCameraPoint) report.Add("it needs a marker to begin at", "leftCameraPoint");
      if (!self.rightCameraPoint) report.Add("it needs a marker to end at", "rightCameraPoint");
    });

// Only direct children count, with one trigger each, and their order is kept because
// ActivateOuterZone takes the first that fits. Without the named child the list stays empty, and
// leaving a zone finds no outer one.
void CameraZoneManager::OnCreated() {
  const Transform* parent = transform->Find("CameraZoneTriggers");
  if (!parent) return;
  for (Transform* child : parent->Children()) {
    if (const Ref<CameraZoneTrigger> trigger = child->object->GetComponent<CameraZoneTrigger>()) {
      childCameraZones.push_back(trigger);
    }
  }
}

// --- Who is in charge

void CameraZoneTrigger::OnCreated() {
  cameraZoneManager = GetComponentInParent<CameraZoneManager>();
  trigger = GetComponent<Collider2D>();
  // Until the player stands somewhere she is still being put there.
  if (trigger) trigger->SetEnabled(false);
}

// The check goes on after the first landing, so switching off just the collider does not last: the
// next frame switches it on again.
void CameraZoneTrigger::OnFrame() {
  if (!trigger || trigger->IsEnabled()) return;
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (player && player->touchedGroundAfterAwake) trigger->SetEnabled(true);
}

void CameraZoneTrigger::ActivateZone() {
  inZone = true;
  if (cameraZoneManager) {
    const Ref<CameraZoneTrigger> before = cameraZoneManager->currentCameraZoneTrigger;
    if (before && before.Get() != this) {
      // Zone() is null for a trigger without a CameraZone, so it is tested first; otherwise two
      // such triggers would pass as sharing one. With a shared zone the qualified call goes round
      // the override that would deactivate it.
      if (Zone() && Zone() == before->Zone()) {
        before->CameraZoneTrigger::DeactivateZone();  // the zone itself goes on
      } else {
        before->DeactivateZone();
      }
    }
    cameraZoneManager->currentCameraZoneTrigger = this;
  }
  GameAction::ActivateAllGameActions(actionsOnTrigger);
}

void CameraZoneTrigger::DeactivateZone() {
  inZone = false;
  // A trigger that has already lost charge must not wipe out the entry of its successor.
  if (cameraZoneManager && cameraZoneManager->currentCameraZoneTrigger.Get() == this) {
    cameraZoneManager->currentCameraZoneTrigger = nullptr;
  }
}

// Has to name the same collider that IsPlayer accepts, because ActivateOuterZone uses it to find
// where the player is. Null without a player.
Ref<Collider2D> CameraZoneTrigger::PlayersCollider() const {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!player) return nullptr;
  return triggeredBySoundCollider ? player->soundCollisionListener : Ref<Collider2D>(player->legsCollider);
}

// The sound collider finds its player among its parents. The legs must be the very collider the
// player names, so another collider on the same object does not count. Clones are refused either
// way.
bool CameraZoneTrigger::IsPlayer(const Collider2D& collider) const {
  if (triggeredBySoundCollider) {
    if (!collider.object->HasTag("PlayerSoundCollider")) return false;
    const Ref<PlayerBehaviour> player = collider.GetComponentInParent<PlayerBehaviour>();
    return player && !player->isClone;
  }
  if (!collider.object->HasTag("Player")) return false;
  const Ref<PlayerBehaviour> player = collider.GetComponent<PlayerBehaviour>();
  return player && !player->isClone && player->legsCollider.Get() == &collider;
}

void CameraZoneTrigger::OnTriggerEnter(Collider2D&, Collider2D& other) {
  CameraInGame* camera = CameraInGame::Instance.Get();
  if (!camera || !IsPlayer(other)) return;
  // Registered before the order is compared, so that a trigger which does not take charge now can
  // still be found by FindHeir later.
  camera->RegisterCameraZoneTrigger(this);
  const Ref<CameraZoneTrigger> current =
      cameraZoneManager ? cameraZoneManager->currentCameraZoneTrigger : nullptr;
  // With number 2 in charge, entering 1 changes nothing and entering 3 takes over. Equality also
  // covers a trigger that is in charge already, whose actions would otherwise run again. The
  // numbers can only be compared between triggers under the same parent.
  if (current && current->transform->SiblingIndex() >= transform->SiblingIndex()) return;
  ActivateZone();
  SetCurrentCameraZone();
}

void CameraZoneTrigger::OnTriggerExit(Collider2D&, Collider2D& other) {
  if (IsPlayer(other)) Leave();
}

void CameraZoneTrigger::OnDisabled() {
  CameraInGame* camera = CameraInGame::Instance.Get();
  if (!camera) return;
  camera->UnregisterCameraZoneTrigger(this);
  if (inZone && PlayersCollider()) Leave();
}

void CameraZoneTrigger::Leave() {
  CameraInGame* camera = CameraInGame::Instance.Get();
  if (!camera) return;
  // Has to come before FindHeir, which does not leave out this trigger and could otherwise choose
  // it as its own heir.
  camera->UnregisterCameraZoneTrigger(this);
  if (!inZone && camera->currentDynamicCameraZone.Get() == this) {
    // She came in while a script had the camera, and the trigger before this one stayed in charge.
    const Ref<CameraZoneTrigger> inCharge =
        cameraZoneManager ? cameraZoneManager->currentCameraZoneTrigger : nullptr;
    return inCharge ? inCharge->SetCurrentCameraZone() : ResetCurrentCameraZone();
  }
  // The camera may have fallen back to this zone without this trigger in charge.
  const bool wasInCharge = inZone;
  if (!wasInCharge && !(Zone() && Zone() == camera->currentCameraZone)) return;
  // The heir means the zone the camera is already in. The qualified call gives up charge without
  // deactivating that zone, and a bounds heir does not activate it again, so the framing runs on
  // while the heir's own actions still start. If this trigger was not in charge, nothing needs
  // handing over.
  if (const Ref<CameraZoneTrigger> heir = FindHeir()) {
    if (wasInCharge) {
      CameraZoneTrigger::DeactivateZone();
      heir->ActivateZone();
    }
    return;
  }
  DeactivateZone();
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (wasInCharge && player && !Physics2D::IsCollisionIgnored(trigger, player->legsCollider))
    ActivateOuterZone();
  // Comes last because the overrides clear the camera's entry only while it still names this
  // trigger or its zone. An outer trigger that has just put in a different one is left alone.
  ResetCurrentCameraZone();
}

Ref<CameraZoneTrigger> CameraZoneTrigger::FindHeir() const {
  const Ref<CameraZone> zone = Zone();
  if (!zone || CameraInGame::Instance->currentCameraZone != zone) return nullptr;
  for (const Ref<CameraZoneTrigger>& other : CameraInGame::Instance->currentCameraZoneTriggers) {
    if (other && other->IsActiveAndEnabled() && other->Zone() == zone) return other;
  }
  return nullptr;
}

// The first trigger in child order whose bounds contain the centre of the player's collider takes
// over: if 0 and 1 both contain it, 0 is chosen. Where none fits, nobody is in charge.
void CameraZoneTrigger::ActivateOuterZone() {
  if (!cameraZoneManager) return;
  if (const Ref<Collider2D> feeler = PlayersCollider()) {
    const Vector2 place = feeler->Bounds().Center();
    for (const Ref<CameraZoneTrigger>& other : cameraZoneManager->childCameraZones) {
      if (!other || other.Get() == this || !other->object->IsActiveInHierarchy() || !other->trigger) continue;
      if (!other->trigger->Bounds().Contains(place)) continue;
      if (other->inZone) break;
      other->ActivateZone();
      other->SetCurrentCameraZone();
      return;
    }
  }
  cameraZoneManager->currentCameraZoneTrigger = nullptr;
}

// --- A zone

void CameraZoneTrigger_Bounds::ActivateZone() {
  CameraZoneTrigger::ActivateZone();
  // Compares with the zone the camera had until now, which is why callers run SetCurrentCameraZone
  // only afterwards. A zone the camera is already in is not started again.
  if (cameraZone && cameraZone != CameraInGame::Instance->currentCameraZone) cameraZone->ActivateZone();
}

void CameraZoneTrigger_Bounds::SetCurrentCameraZone() {
  CameraInGame::Instance->SetCurrentCameraZone(cameraZone);
}

void CameraZoneTrigger_Bounds::ResetCurrentCameraZone() {
  if (CameraInGame::Instance->currentCameraZone == cameraZone)
    CameraInGame::Instance->SetCurrentCameraZone(nullptr);
}

void CameraZoneTrigger_Bounds::DeactivateZone() {
  CameraZoneTrigger::DeactivateZone();
  if (cameraZone) cameraZone->DeactivateZone();
}

// --- A way between two framings

void CameraZoneTrigger_DynamicZoom::OnFirstFrame() {
  levelAreaCollidersPosition = CameraZone::FindCollidersOfArea(*this);
  if (const CameraInGame* camera = CameraInGame::Instance.Get()) {
    camera->FillInStateNames(&playerMovementAnticipationState, &cameraKeepAliveState);
  }
}

void CameraZoneTrigger_DynamicZoom::ActivateZone() {
  CameraInGame& camera = *CameraInGame::Instance;
  // Noted even if a script has the camera and the next line returns. The trigger is then known to
  // the camera without being in charge, a case that Leave handles separately.
  camera.SetCurrentDynamicCameraZone(this);
  if (camera.doingAction || camera.InAction()) return;
  CameraZoneTrigger::ActivateZone();
  camera.ZoneIsApplied(nullptr);
  camera.StopAllCameraAssignments();
  constexpr float infinity = CameraInGame::infinity;
  // Infinite limits lift the rectangle of an earlier zone, which would otherwise hold the camera
  // back along the way. Lens, rotation and depth are not set here; Frame eases them in from the
  // next late frame.
  camera.SetNewLimitsBorders({-infinity, -infinity}, {infinity, infinity}, false);
  camera.UseRelativeZPosition = false;
  camera.AssignFollowSpeedSmoothly(playerFollowSpeedX, playerFollowSpeedY, 1);
  camera.originalXFollowSpeed = playerFollowSpeedX;
  camera.originalYFollowSpeed = playerFollowSpeedY;
  camera.SetNewCameraKeepAliveState(cameraKeepAliveState);
  camera.SetNewPlayerMovementAnticipationState(playerMovementAnticipationState);
  camera.moveToDefaultOffsetTime = transitionSpeed;
}

void CameraZoneTrigger_DynamicZoom::SetCurrentCameraZone() {
  CameraInGame::Instance->SetCurrentDynamicCameraZone(this);
}

void CameraZoneTrigger_DynamicZoom::ResetCurrentCameraZone() {
  CameraInGame& camera = *CameraInGame::Instance;
  if (camera.currentDynamicCameraZone.Get() == this) camera.SetCurrentDynamicCameraZone(nullptr);
}

void CameraZoneTrigger_DynamicZoom::DeactivateZone() {
  CameraZoneTrigger::DeactivateZone();
  isPastLeftPoint = false;
}

void CameraZoneTrigger_DynamicZoom::OnLateFrame() {
  CameraInGame* camera = CameraInGame::Instance.Get();
  if (inZone && camera && !camera->doingAction && camera->target) Frame(*camera, camera->target->Position());
}

// Frames the tagged player directly, whether or not this trigger is in charge. Each call eases by
// one step only.
void CameraZoneTrigger_DynamicZoom::PreviewCamera() {
  const Ref<SceneObject> player = SceneObject::FindByTag("Player");
  if (player && CameraInGame::Instance) Frame(*CameraInGame::Instance, player->GetTransform().Position());
}

void CameraZoneTrigger_DynamicZoom::Frame(CameraInGame& camera, Vector2 followed) {
  const CameraZone_DynamicZoom_Target &left = *leftCameraPoint, &right = *rightCameraPoint;
  const Vector2 start = left.transform->Position();
  const Vector2 way = followed - start, whole = Vector2(right.transform->Position()) - start;
  // With markers at (0, 0) and (10, 0), a player at (-3, 0) gives a product of -30, so the left
  // framing holds; by length alone she would seem 3 units along. Past the marker the straight
  // distance counts, not its projection: at (3, 4) she is 5 units along.
  isPastLeftPoint = Dot(way, whole) > 0;
  const float along = isPastLeftPoint ? Progress(way.Length(), whole.Length()) : 0;

  // A share of the gap that remains, not a fixed amount. At speed 1 and a frame of 0.02 seconds, a
  // field of view of 2 heading for 1 becomes 1.98.
  const float step = Time::Delta() * transitionSpeed;
  const auto goTo = [&](float& value, float leftValue, float rightValue, float progress) {
    value = Lerp(value, Lerp(leftValue, rightValue, along), progress);
  };
  goTo(camera.cameraRef->fieldOfView, left.fieldOfView, right.fieldOfView, step);
  const Quaternion rotation = CameraInGame::BlendRotation(Quaternion::OfAngles(left.rotation),
                                                          Quaternion::OfAngles(right.rotation), along);
  camera.transform->SetRotation(CameraInGame::BlendRotation(camera.transform->Rotation(), rotation, step));
  // Halfway between depths of -600 and -400 this is -500. The camera eases towards it, but
  // SetRelativeZPosition gets the goal itself, not the depth reached so far.
  const float zoom = Lerp(left.zoomZ, right.zoomZ, along);
  camera.SetZ(Lerp(camera.transform->Position().z, zoom, step));
  if (levelAreaCollidersPosition) camera.SetRelativeZPosition(zoom, levelAreaCollidersPosition->Position().z);
  if (setDepthOfField && camera.dof) {
    goTo(camera.dof->focalSize, left.focalSize, right.focalSize, step);
    goTo(camera.dof->aperture, left.aperture, right.aperture, step);
  }
  const float offsetStep = Time::Delta() * anticipationSpeed;
  goTo(camera.xScreenOffset, left.xScreenOffset, right.xScreenOffset, offsetStep);
  goTo(camera.yScreenOffset, left.yScreenOffset, right.yScreenOffset, offsetStep);
  camera.DynamicAnticipation(anticipationSpeed);
}

}  // namespace VesperinYsra
