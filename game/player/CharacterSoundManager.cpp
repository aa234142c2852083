#include "game/player/CharacterSoundManager.h"

#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/sound/AudioProperties.h"

namespace VesperinYsra {

COMPONENT(CharacterSoundManager, Component) {}

void CharacterSoundManager::OnFirstFrame() {
  if (Ref<PlayerBehaviour> player = GetComponentInParent<PlayerBehaviour>())
    target = player->GetAudioProperties();
}

}  // namespace VesperinYsra
