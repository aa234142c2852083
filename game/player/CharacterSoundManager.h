#pragma once

#include "game/core/Engine.h"

namespace VesperinYsra {

/// The sounds of a character's movements. On this edition the animation clips make them, and requests are empty.
class CharacterSoundManager : public Component {
 public:
  enum class CharacterSound { Ladder_EndMvm_Up, Jump, GoingUpTheStairs, GoingDownTheStairs };
  void PlaySingleSound(CharacterSound) {}
};

}  // namespace VesperinYsra
