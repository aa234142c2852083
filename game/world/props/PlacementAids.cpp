/*
 * Places an object level with the ground on request, and starts an animator at a chosen point of
 * its clip. SnapToCollider only has its fields registered here.
 */
#include "game/world/props/PlacementAids.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"

namespace VesperinYsra {

COMPONENT(AllignWithGround, Component) {
  FIELD(ground);
  OPERATION(Allign);
}
COMPONENT(SnapToCollider, Component) {
  FIELD(snapToX);
  FIELD(xOffset);
  FIELD(snapToY);
  FIELD(yOffset);
  FIELD(snapToZ);
  FIELD(zOffset);
  FIELD(colliderLayerMask);
  FIELD(originOffset);
  FIELD(direction);
  FIELD(distance);
  FIELD(zRange);
}
COMPONENT(PlayAnimatorStateOnStart, Component) {
  FIELD(normalizedTime);
  FIELD(useCurrentState);
}

void AllignWithGround::Allign() {
  const Ref<Collider2D> own = GetComponent<Collider2D>();
  if (!ground || !own) return;
  // Takes the ground's collider to be centred on its transform. Ground at y 0 and 2 high has its
  // top at 1; an own collider 1 high with offset 0.25 then puts the object at 0.25.
  const float top = ground->transform->Position().y + ground->Bounds().Size().y / 2;
  transform->SetPosition(Vector2{transform->Position().x, top - own->Bounds().Size().y / 2 - own->offset.y});
}

void PlayAnimatorStateOnStart::OnFirstFrame() {
  if (!useCurrentState) return;
  Animator& animator = *GetComponent<Animator>();
  // Plays the state the animator is already in, so no state name is needed; a normalizedTime of
  // 0.5 starts it halfway.
  animator.Play(animator.GetState().pathHash, normalizedTime);
}

}  // namespace VesperinYsra
