/*
 * Moves a row of modules along and carries one that has reached the restart collider back to the
 * free end of the row. The list stays in its order and is read as a ring, so modules change places
 * in the world but not in the list. ChangeSpeed alters the speed that OnFrame reads.
 */
#include "game/rendering/effects/ModularLoopSequence.h"

#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"

namespace VesperinYsra {

COMPONENT(LoopableModule, Component) {
  FIELD(leftEdge);
  FIELD(rightEdge);
}

COMPONENT(ModularLoopSequence, Component) {
  FIELD(speed);
  FIELD(direction);
  FIELD(restartCollider);
  FIELD(modules);
}

void ModularLoopSequence::OnFrame() {
  // The lines below read both edges without a check, so modules that lack one go first.
  std::erase_if(modules, [](const Ref<LoopableModule>& module) {
    return !module || !module->leftEdge || !module->rightEdge;
  });
  if (!restartCollider) return;
  const bool isRight = direction == Direction::Right;
  const Vector3 step = transform->Right() * (speed * Time::Delta() * (isRight ? 1.0f : -1.0f));
  // All move first: one that joined a neighbour which has yet to move would leave a gap.
  for (const Ref<LoopableModule>& module : modules)
    module->transform->SetPosition(module->transform->Position() + step);
  const size_t count = modules.size();
  for (size_t i = 0; i < count; ++i) {
    const LoopableModule& module = *modules[i];
    const Ref<Collider2D>& last = isRight ? module.leftEdge : module.rightEdge;
    if (!restartCollider->Bounds().Overlaps(last->Bounds())) continue;
    // Its first edge joins the last one of the module that is now the end of the row.
    const LoopableModule& end = *modules[isRight ? (i + count - 1) % count : (i + 1) % count];
    // Of three modules going right, module 0 joins the left edge of module 2, and later module 1
    // joins that of module 0.
    const Ref<Collider2D>& own = isRight ? module.rightEdge : module.leftEdge;
    const Ref<Collider2D>& free = isRight ? end.leftEdge : end.rightEdge;
    module.transform->SetPosition(free->transform->Position() + module.transform->Position() -
                                  own->transform->Position());
  }
}

void ModularLoopSequence::StartSpeedAnimation(float targetSpeed, float acceleration) {
  Restart(speedAnimationRoutine, ChangeSpeed(targetSpeed, acceleration));
}

Routine ModularLoopSequence::ChangeSpeed(float targetSpeed, float acceleration) {
  // Without a positive acceleration the speed would never reach a different target, and the loop
  // would not end.
  if (acceleration <= 0) co_return;
  while (speed != targetSpeed) {
    speed = MoveTowards(speed, targetSpeed, acceleration * Time::Delta());
    co_await NextFrame();
  }
}

}  // namespace VesperinYsra
