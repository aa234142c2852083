/*
 * Marks a fence for the player's probes through its tag and layer, and tells her fence state which
 * faces she may hang on.
 */
#include "game/traversal/fences/FenceArea.h"

#include "engine/object/Layers.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"

namespace VesperinYsra {

COMPONENT(FenceArea, Component) {
  FIELD(hanging);
  FIELD(allowSwingGrab);
  FIELD(hangingType);
}

static const ContentRule<FenceArea> needsBox([](const FenceArea& self, ContentReport& report) {
  if (!self.GetComponent<BoxCollider2D>()) report.Add("a fence needs a BoxCollider2D");
});

void FenceArea::OnEnabled() {
  boxCollider = GetComponent<BoxCollider2D>();
  // What the player's probes look for.
  object->SetTag("Fence");
  object->SetLayer(Layers::Number("InteractableArea"));
}

bool FenceArea::CanHangOn(bool leftFace) const {
  // Rules out just the opposite type, so Both passes for either face: Left allows the left face
  // and refuses the right one.
  return hangingType != (leftFace ? FenceAreaHangingType::Right : FenceAreaHangingType::Left);
}

}  // namespace VesperinYsra
