#pragma once

#include "game/world/props/ActivationObject.h"

namespace VesperinYsra {

/// Slides to an end point when it is activated, and back when it is deactivated. Each move begins at its own
/// start, wherever the bridge is, and only a move that gets to its end raises its event.
class MovingBridge : public ActivationObject {
 public:
  float moveDuration = 1;  ///< seconds
  Ref<Transform> endPos;   ///< is read once

  void Activate() override { Restart(move, MoveBridge(true)); }
  void Deactivate() override { Restart(move, MoveBridge(false)); }

  void OnCreated() override;
  void OnDisabled() override;

 private:
  Routine MoveBridge(bool toEnd);
  void Arrive();

  Vector3 startPosition, endPosition;
  RoutineHandle move;
  bool isMovingToEnd = false;
};

}  // namespace VesperinYsra
