#pragma once

#include "game/core/Engine.h"

namespace VesperinYsra {

/// Plays the game's films.
class MoviePlayer : public Component {
 public:
  bool isPlayingFullScreen() const { return false; }
  void StopMovie() {}
  void PauseMovie() {}
  void ResumeMovie() {}
  void SetVolume(float) {}
};

}  // namespace VesperinYsra
