#pragma once

#include <vector>

#include "game/core/GameManager.h"

namespace VesperinYsra {

/// One place in the gallery of verdicts: shows the card of one of them, or none.
class BrandingGalleryItem : public Component {
 public:
  struct Item {
    GameManager::JudgementResult branding = GameManager::JudgementResult::Ysra;
    Ref<SceneObject> associatedGameObject;
  };

  std::vector<Item> brandingMapping;

  void Setup(GameManager::JudgementResult result);
  void Disable();
};

}  // namespace VesperinYsra
