/*
 * Passes its three switches to the 2D physics, which adds the lines for the colliders.
 */
#include "engine/render/ColliderView.h"

#include "engine/physics/Physics2D.h"

namespace engine {

COMPONENT(ColliderView, LineView) {
  FIELD(solid);
  FIELD(triggers);
  FIELD(bounds);
}

void ColliderView::AddLines(LineSink& lines) { Physics2D::Draw(lines, {solid, triggers, bounds}); }

}  // namespace engine
