/*
 * Switches the objects mapped to verdicts, so that those of the given verdict show and the others
 * are hidden.
 */
#include "game/world/props/BrandingGalleryItem.h"

#include "engine/object/TypeTable.h"

namespace VesperinYsra {

RECORD(BrandingGalleryItem::Item) {
  FIELD(branding);
  FIELD(associatedGameObject);
}
COMPONENT(BrandingGalleryItem, Component) {
  FIELD(brandingMapping);
  OPERATION(Setup);
  OPERATION(Disable);
}

void BrandingGalleryItem::Setup(GameManager::JudgementResult result) {
  for (const Item& item : brandingMapping) {
    // Entries that share a verdict are shown together, and a verdict without an entry hides them
    // all. Entries without an object are skipped.
    if (item.associatedGameObject) item.associatedGameObject->SetActive(item.branding == result);
  }
}

void BrandingGalleryItem::Disable() {
  for (const Item& item : brandingMapping) {
    if (item.associatedGameObject) item.associatedGameObject->SetActive(false);
  }
}

}  // namespace VesperinYsra
