#include "game/world/lifts/MovingBridge.h"

#include "engine/object/TypeTable.h"

namespace VesperinYsra {

COMPONENT(MovingBridge, ActivationObject) {
  FIELD(moveDuration);
  FIELD(endPos);
}

// A circuit may activate it before its first frame.
void MovingBridge::OnCreated() {
  startPosition = transform->Position();
  endPosition = endPos->Position();
}

Routine MovingBridge::MoveBridge(bool toEnd) {
  const Vector3 from = toEnd ? startPosition : endPosition, to = toEnd ? endPosition : startPosition;
  co_await Tween(moveDuration, [&](float progress) { transform->SetPosition(Lerp(from, to, progress)); });
  if (toEnd) {
    ActivatedObjectEvent();
  } else {
    DeactivatedObjectEvent();
  }
}

}  // namespace VesperinYsra
