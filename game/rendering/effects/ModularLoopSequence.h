#pragma once

#include <vector>

#include "game/common/Engine.h"

namespace engine {
class BoxCollider2D;
class Collider2D;
}  // namespace engine

namespace VesperinYsra {

/// A piece of a landscape that goes by.
class LoopableModule : public Component {
 public:
  Ref<Collider2D> leftEdge, rightEdge;
};

/// A landscape that goes by for ever: the module that reaches the edge joins the others at their end.
class ModularLoopSequence : public Component {
 public:
  enum class Direction { Right = 0, Left = 1 };  ///< along its own x axis

  float speed = 10;  ///< units a second
  Direction direction = Direction::Right;
  Ref<BoxCollider2D> restartCollider;        ///< the edge
  std::vector<Ref<LoopableModule>> modules;  ///< from right to left

  void StartSpeedAnimation(float targetSpeed, float acceleration);
  void StopSpeedAnimation() { speedAnimationRoutine.Stop(); }

  void OnFrame() override;

 private:
  Routine ChangeSpeed(float targetSpeed, float acceleration);

  RoutineHandle speedAnimationRoutine;
};

}  // namespace VesperinYsra
