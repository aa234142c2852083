#pragma once

#include "game/scripting/MoveAction.h"
#include "game/world/grid/GridPlatform.h"

namespace VesperinYsra {

/// Drives a grid platform through some of its checkpoints, or without any to the next one. It does not complete
/// when the platform stands on the first already, nor when another such action takes it over.
class EventAction_MoveGridPlatform : public MoveAction {
 public:
  using GridPlatform = NPC::Platform::GridPlatform;

  Ref<GridPlatform> gridPlatform;
  /// Without checkPoints.
  GridPlatform::AutoMoveDirection moveDirection = GridPlatform::AutoMoveDirection::Forward;
  std::vector<Ref<GridPoint>> checkPoints;

  void OnDestroyed() override;
  bool EverCompletes() const override { return bool(gridPlatform); }

 protected:
  void ActivationTime() override;
  Ref<Transform> MovedThing() const override { return PlaceOf(gridPlatform); }

 private:
  void SetMovementDirection();
  void Path_OnReachPoint(const NPC::Platform::GridPlatformCheckpoint& checkpoint);
  void GridPlatform_ChangedAutoDirection();
  void FinishMovement();
  void StopListening();

  size_t currentCheckPointIndex = 0;
};

class EventAction_GridPlatformSpeedManipulator : public EventAction {
 public:
  Ref<NPC::Platform::GridPlatform> gridPlatform;
  float maxSpeed = 1, acceleration = 0.1f, deceleration = 0.5f;

  bool EverCompletes() const override { return bool(gridPlatform); }

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
