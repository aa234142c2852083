#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

class AudioProperties;

/// Is told of a character's movements that could be heard. In this edition the animation clips make those
/// sounds (AnimationAudioEvents), and what it is told is not heard twice.
class CharacterSoundManager : public Component {
 public:
  enum class CharacterSound {
    Jump = 0,
    DoubleJump = 1,
    SoftLand = 2,
    HardLand = 3,
    DeadlyLand = 4,
    Fall = 5,
    Walk = 6,
    Run = 7,
    Sprint = 8,
    SlideAfterSprint = 9,
    Turn = 10,
    GoingUpTheStairs = 11,
    GoingDownTheStairs = 12,
    GrabLedge_Grab = 13,
    GrabLedge_Grab_Let_Go = 14,
    GrabLedge_Grab_Get_Up = 15,
    Ladder = 16,
    Crawl = 17,
    Hide = 18,
    Unhide = 19,
    Ladder_EndMvm_Up = 20,
    Ladder_InitMvm_Down = 21,
    HitWall_Grounded = 22
  };
  void PlaySingleSound(CharacterSound) {}

  Ref<AudioProperties> target;  ///< of the player above it

  void OnFirstFrame() override;
};

}  // namespace VesperinYsra
