/*
 * Looks the player up once, in the first frame, and in each late frame sets its object to her
 * position plus an offset; without a player it switches its object off.
 */
#include "game/player/followers/FollowPlayer.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

COMPONENT(FollowPlayer, Component) {
  FIELD(followType);
  FIELD(yOffset);
  FIELD(xOffset);
  FIELD(destroyOnLoad);
  FIELD(moveIndependantly);
  FIELD(damping);
}

void FollowPlayer::OnFirstFrame() {
  if (moveIndependantly) transform->SetParent(nullptr);
  if (!destroyOnLoad) object->KeepAcrossScenes();
  if (!PlayerBehaviour::Instance) {
    Log::Warning("Follow Player: Can't find player in this scene!", this);
    object->SetActive(false);
    return;
  }
  target = PlayerBehaviour::Instance->transform;
  // Starts at her depth as well: Fixed reads back its own depth from here on, and only Smooth
  // follows hers.
  transform->SetPosition(target->Position());
}

void FollowPlayer::OnLateFrame() {
  if (!target) return;
  const Vector3 there = target->Position();
  float depth = transform->Position().z;
  if (followType == FollowType::Smooth) {
    depth = SmoothDamp(depth, there.z, depthVelocity, damping, Time::Delta());
  }
  transform->SetPosition({there.x + xOffset, there.y + yOffset, depth});
}

}  // namespace VesperinYsra
