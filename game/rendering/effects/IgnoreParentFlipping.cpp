/*
 * Late in each frame, sets the object's world rotation anew or cancels the parent's mirroring;
 * without a parent it does nothing.
 */
#include "game/rendering/effects/IgnoreParentFlipping.h"

#include "engine/object/TypeTable.h"

namespace VesperinYsra {

COMPONENT(IgnoreParentFlipping, Component) {
  FIELD(flippingType);
  FIELD(useFixedRotation);
  FIELD(fixedRotation);
}

void IgnoreParentFlipping::OnLateFrame() {
  const Transform* parent = transform->Parent();
  if (!parent) return;
  if (flippingType == FlippingType::Scale) {
    // A parent at -1 gives its child -1 too, and the two multiply to 1.
    transform->SetLocalScale(parent->LocalScale());
  } else {
    transform->SetRotation(useFixedRotation ? Quaternion::OfAngles(fixedRotation) : initialRotation);
  }
}

}  // namespace VesperinYsra
