#pragma once

#include <string>

#include "engine/object/TypeTable.h"
#include "game/core/GameManager.h"

namespace engine {
class Sprite;
class SpriteRenderer;
}  // namespace engine

namespace VesperinYsra {

class SpriteColorCorrected;

/// The card of a verdict.
class JudgementInfo : public Asset {
 public:
  GameManager::JudgementResult type = GameManager::JudgementResult::Ysra;
  Ref<Sprite> largeTarotCard, smallTarotCard;
  TextId descriptionLocalizationId;
};

/// Shows such a card from near.
class JudgementCloseup : public Component {
 public:
  Ref<SpriteColorCorrected> spriteExtension;
  TextId localizationId;

  /// `saturate` takes its colours away.
  void SetContent(Ref<Sprite> sprite, bool saturate, const std::string& localizationIdString);

  void OnCreated() override;

 private:
  Ref<SpriteRenderer> spriteRenderer;
};

}  // namespace VesperinYsra
