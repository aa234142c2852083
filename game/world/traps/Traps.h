#pragma once

#include <map>
#include <vector>

#include "game/common/Engine.h"

namespace engine {
class AudioClip;
}

namespace VesperinYsra {

class ConveyorBelt;
class EventAction;

/// A hatch that the motor of its hinge holds shut.
class TrapDoor : public Component {
 public:
  Ref<AudioClip> doorOpenSound;

  /// Lets it swing open.
  void Activate();
};

/// A trigger in a belt, through which the player falls. She stays locked: the scene's actions set her back.
class TrapHole : public Component {
 public:
  Ref<ConveyorBelt> conveyorBelt;
  float downForce = 5;  ///< units a second

  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D& own, Collider2D& other) override;
};

/// Pieces that rise one after another and fall again, without end.
class TrapWave : public Component {
 public:
  std::vector<Ref<Transform>> traps;  ///< the order is reversed before each fall
  float moveValue = 2;                ///< how far a piece rises
  float activationInterval = 1;       ///< seconds from one piece to the next
  float moveSpeed = 3;                ///< seconds that one move takes
  float reverseWaitTime = 1;          ///< seconds from the last piece of a wave to the first of the next

  void OnEnabled() override;
  void OnFirstFrame() override;

 private:
  Routine ActivateTraps(float moveDistance);
  Routine MoveAll(float heightAboveRest);
  Routine MoveTrap(Ref<Transform> trap, float heightAboveRest);

  std::map<const Transform*, float> restHeights;
  RoutineHandle wave;
  RoutinePerTarget moves;
};

/// A trigger that also tells when the player inside it comes to its depth.
class Trigger_CloneHit : public Component {
 public:
  float minZDistanceToTrigger = 0.1f;
  Ref<EventAction> actionsOnTriggerEnter, actionsOnTriggerExit;
  Ref<EventAction> actionsOnTrigger;  ///< once in each stay
  bool triggered = false;

  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
  void OnTriggerStay(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D& own, Collider2D& other) override;
};

class SmashableWall : public Component {
 public:
  Ref<EventAction> activateOnDestroy;
  float destroyAfter = 1;  ///< seconds

  void Smash();
};

}  // namespace VesperinYsra
