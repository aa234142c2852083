#pragma once

#include "game/narrative/dialogue/PlayingEvent.h"

namespace VesperinYsra {

/// Whoever can speak.
class VoiceSource : public Component {};

/// Knows who is there to speak.
class DialogManager : public Component {
 public:
  static inline Ref<DialogManager> Instance;
  bool DialogPlaying = false;
  Ref<PlayingDialogEvent> CurrentDialog;
  void AddOrReplaceSpeaker(Ref<VoiceSource>) {}
};

}  // namespace VesperinYsra
