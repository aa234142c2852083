/*
 * Looks for a Zuvi target collider around itself in every frame and forces the cylinder beside
 * that collider to the desired fill. The mask must be set on the first frame before the search
 * uses it.
 */
#include "game/zuvi/targets/AnimaCylinderEffector.h"

#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"
#include "engine/physics/Physics2D.h"
#include "game/zuvi/targets/ZuviCylinder.h"

namespace VesperinYsra {

COMPONENT(AnimaCylinderEffector, Component) {
  FIELD(radius);
  FIELD(desiredAnimaAmount);
  FIELD(actionsOnCollision);
}

void AnimaCylinderEffector::OnFrame() {
  const Ref<Collider2D> found = Physics2D::OverlapCircle(transform->Position(), radius, zuviTargetMask);
  const Ref<ZuviCylinder> cylinder = found ? found->GetComponent<ZuviCylinder>() : nullptr;
  if (!cylinder) return;
  if (desiredAnimaAmount == Zuvi::AnimaAmount::Full) {
    cylinder->Activate();
  } else if (desiredAnimaAmount == Zuvi::AnimaAmount::Empty) {
    cylinder->Deactivate();
  } else {
    throw std::out_of_range("desiredAnimaAmount is neither Empty nor Full");
  }
  // Runs again in each frame in which a cylinder is found, not just on its arrival.
  GameAction::ActivateAllGameActions(actionsOnCollision);
}

}  // namespace VesperinYsra
