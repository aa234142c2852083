#include "game/narrative/encounters/Judgement.h"

#include "engine/render/SpriteRenderer.h"
#include "game/rendering/sprites/SpriteBase.h"

namespace VesperinYsra {

RECORD(JudgementInfo, Asset) {
  FIELD(type);
  FIELD(largeTarotCard);
  FIELD(smallTarotCard);
  FIELD(descriptionLocalizationId);
}

COMPONENT(JudgementCloseup, Component) {
  FIELD(spriteExtension);
  FIELD(localizationId);
}

void JudgementCloseup::OnCreated() { spriteRenderer = spriteExtension->GetComponent<SpriteRenderer>(); }

void JudgementCloseup::SetContent(Ref<Sprite> sprite, bool saturate,
                                  const std::string& localizationIdString) {
  spriteRenderer->sprite = sprite;
  if (saturate) {
    spriteExtension->saturation = 0;
    spriteExtension->UpdateMaterialPropertyBlock(false);
  }
  localizationId = localizationIdString;
}

}  // namespace VesperinYsra
