#include "game/world/lifts/MovingBridge.h"

#include "engine/object/TypeTable.h"
#include "game/core/saves/SceneRestore.h"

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
  isMovingToEnd = toEnd;
  const Vector3 from = toEnd ? startPosition : endPosition, to = toEnd ? endPosition : startPosition;
  // She may be saved on it.
  const bool isRestored = SceneRestore::IsSettingMachines() || SceneRestore::IsResumingStory();
  const float seconds = isRestored ? 0 : moveDuration;
  co_await Tween(seconds, [&](float progress) { transform->SetPosition(Lerp(from, to, progress)); });
  Arrive();
}

// It is never left on its way, and those who wait for it go on.
void MovingBridge::OnDisabled() {
  if (!move.IsRunning() || IsDestroyed()) return;
  move.Stop();
  Arrive();
}

void MovingBridge::Arrive() {
  transform->SetPosition(isMovingToEnd ? endPosition : startPosition);
  if (isMovingToEnd) {
    ActivatedObjectEvent();
  } else {
    DeactivatedObjectEvent();
  }
}

}  // namespace VesperinYsra
