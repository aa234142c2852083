#pragma once

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

/// A dialogue, thought or film that is told.
class PlayingEvent : public Interactable {};

/// A part of a talk.
class PlayingDialogEvent : public PlayingEvent {
 public:
  bool lockSkipButton = false;  ///< it must be heard

  // Not built yet.
  void PauseVoiceOver() {}
  void ResumeVoiceOver() {}
};

}  // namespace VesperinYsra
