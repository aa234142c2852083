/*
 * Copies another sprite's layer and order on each frame, shifted by an offset, so that changes to
 * the other sprite are followed.
 */
#include "game/rendering/sorting/RelativeSorting.h"

#include "engine/object/TypeTable.h"
#include "engine/render/SpriteRenderer.h"

namespace VesperinYsra {

COMPONENT(RelativeSorting, Component) {
  FIELD(sortRelativeTo);
  FIELD(sortingOrderOffset);
}

void RelativeSorting::OnFirstFrame() { ownSpriteRenderer = GetComponent<SpriteRenderer>(); }

void RelativeSorting::OnFrame() {
  // A missing partner or a disabled sprite leaves the order as it was.
  if (!ownSpriteRenderer || !sortRelativeTo || !ownSpriteRenderer->IsEnabled()) return;
  ownSpriteRenderer->sortingLayer = sortRelativeTo->sortingLayer;
  ownSpriteRenderer->sortingOrder = sortRelativeTo->sortingOrder + sortingOrderOffset;
}

}  // namespace VesperinYsra
