#include "game/scripting/actions/motion/PlacementActions.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/Scene.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/npc/characters/StaticNPC.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/PlayerHold.h"
#include "game/rendering/shading/LocalSpriteShadeManager.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(EventAction_PlaceObjectAtPosition, EventAction) {
  FIELD(usePlayer);
  FIELD(detectLevelAreaFromGround);
  FIELD(detectIgnoredGround);
  FIELD(resetToIdle);
  FIELD(facingRight);
  FIELD(obj);
  FIELD(newPosition);
  FIELD(useZPosition);
}

COMPONENT(EventAction_SwitchLocation, EventAction) {
  FIELD(newPlayerPosition);
  FIELD(useFading);
  FIELD(screenFadeOutDuration);
  FIELD(screenFadeInDuration);
}

COMPONENT(EventAction_ParentObject, EventAction) {
  FIELD(action);
  FIELD(obj);
  FIELD(parent);
}

COMPONENT(EventAction_ParentPlayer, EventAction) {
  FIELD(action);
  FIELD(obj);
}

COMPONENT(EventAction_FlipObject, EventAction) {
  FIELD(flipYsra);
  FIELD(smoothFlip);
  FIELD(targetObject);
}

COMPONENT(EventAction_FlipNPC, EventAction) {
  FIELD(npc);
  FIELD(action);
}

COMPONENT(EventAction_FaceDirection, EventAction) {
  FIELD(character);
  FIELD(faceRight);
}

static const ContentRule<EventAction_PlaceObjectAtPosition> hasMarker(
    +[](const EventAction_PlaceObjectAtPosition& self, ContentReport& report) {
      if (!report.IsInScene()) return;
      if (!self.newPosition) return report.Add("there is no marker", "newPosition");
      const bool startsItsArea = self.usePlayer && !self.detectLevelAreaFromGround;
      if (startsItsArea && !self.newPosition->object->GetComponentInParent<LevelArea>())
        report.Add("she arrives in no LevelArea: this place needs one above it", "newPosition");
    });

static const ContentRule<EventAction_SwitchLocation> leadsSomewhere(
    +[](const EventAction_SwitchLocation& self, ContentReport& report) {
      if (report.IsInScene() && !self.newPlayerPosition)
        report.Add("there is no marker", "newPlayerPosition");
    });

// --- Places

void EventAction_PlaceObjectAtPosition::ActivationTime() {
  if (usePlayer) {
    PlacePlayer(*PlayerBehaviour::Instance);
  } else {
    Place(obj->GetTransform());
  }
  ActionCompleted();
}

void EventAction_PlaceObjectAtPosition::Place(Transform& placed) const {
  const Vector3 marker = newPosition->Position();
  placed.SetPosition({marker.x, marker.y, useZPosition ? marker.z : placed.Position().z});
}

void EventAction_PlaceObjectAtPosition::PlacePlayer(PlayerBehaviour& player) {
  // First: a door that lets go of her also returns her to the level area from which she came.
  if (resetToIdle) player.ResetMovementToDefault();
  if (detectLevelAreaFromGround) {
    if (const Ref<LevelAreaManager> manager = LevelAreaManager::Find(Scenes::Active().name)) {
      for (const Ref<LevelArea>& area : manager->areas) area->IgnoreCollision(false);
    }
    LocalSpriteShadeManager::ClearAllVfxStacks();
    player.touchedGroundAfterAwake = false;
  } else {
    StartAreaOfMarker();
  }
  Place(*player.transform);
  player.ResetVelocity();
  if (player.facingRight != facingRight) player.FlipCharacter();
  if (detectLevelAreaFromGround) player.CheckForGround(!detectIgnoredGround, false);
}

void EventAction_PlaceObjectAtPosition::StartAreaOfMarker() {
  const SceneObject& marker = *newPosition->object;
  const Ref<LevelArea> area = marker.GetComponentInParent<LevelArea>();
  if (!area) return Log::Error("NewPosition should be parented under a Level Area!", object);
  if (const Ref<LevelAreaManager> manager = LevelAreaManager::Find(marker.GetScene()->name))
    manager->Initialize(area);
}

Routine EventAction_SwitchLocation::TransportPlayer() {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  const Ref<GraphicsManager> overlay = GraphicsManager::Instance;
  bool isCovered = useFading;
  const auto uncover = [&] {
    if (std::exchange(isCovered, false) && overlay) overlay->StartFadingIn(screenFadeInDuration);
  };
  PlayerHold hold(*this, player);
  hold.OnInterrupted(uncover);
  hold.Lock();
  if (useFading) overlay->StartFadingOut(screenFadeOutDuration, nullptr);
  co_await Seconds(screenFadeOutDuration);
  player->transform->SetPosition(newPlayerPosition->Position());
  uncover();
  co_await Seconds(screenFadeInDuration);
  hold.Release();
  ActionCompleted();
}

// --- Parents

void EventAction_ParentObject::ActivationTime() {
  const bool attaches = action == ParentingAction::Parent;
  if (obj && attaches && !parent) {
    Log::Error("Parent is null in " + object->name, object);
  } else if (obj) {
    obj->SetParent(attaches ? parent.Get() : nullptr);
    if (const Ref<Rigidbody2D> body = obj->object->GetComponent<Rigidbody2D>()) {
      body->bodyType = attaches ? BodyType::Kinematic : BodyType::Dynamic;
    }
  }
  ActionCompleted();
}

void EventAction_ParentPlayer::ActivationTime() {
  if (action == ParentingAction::Unparent) {
    PlayerBehaviour::Instance->UnParent();
  } else if (obj) {
    PlayerBehaviour::Instance->SetParent(obj.Get());
  } else {
    return Log::Info("Parent object is null", this);
  }
  ActionCompleted();
}

// --- Facing

void EventAction_FlipObject::ActivationTime() {
  if (flipYsra) {
    PlayerBehaviour::Instance->SetFlip(smoothFlip);
    if (!smoothFlip) PlayerBehaviour::Instance->FlipCharacter();
  } else if (targetObject) {
    const Vector3 scale = targetObject->GetTransform().LocalScale();
    targetObject->GetTransform().SetLocalScale({-scale.x, scale.y, scale.z});
  }
  ActionCompleted();
}

void EventAction_FlipNPC::ActivationTime() {
  if (action == Action::Flip) {
    npc->Flip();
  } else if (action == Action::FaceYsra) {
    npc->FaceYsra();
  } else {
    npc->alwaysFaceYsra = action == Action::AlwaysFaceYsra;
  }
  ActionCompleted();
}

void EventAction_FaceDirection::ActivationTime() {
  const Vector3 scale = character->LocalScale();
  character->SetLocalScale({faceRight ? std::abs(scale.x) : -std::abs(scale.x), scale.y, scale.z});
  ActionCompleted();
}

}  // namespace VesperinYsra
