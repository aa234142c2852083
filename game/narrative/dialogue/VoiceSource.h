#pragma once

#include <string>

#include "game/common/Engine.h"

namespace VesperinYsra {

class AudioProperties;

/// Makes the lines of a speaker come from where he stands.
class VoiceSource : public Component {
 public:
  static constexpr const char* k_ysraName = "Ysra";

  std::string character;  ///< as the lines name their speaker
  Ref<AudioProperties> audioProperties;

  /// Tells the dialogue manager of it. Ysra does that herself.
  void Activate(bool overrideSpeaker);
  void PlaySoundEvent(const std::string& eventName);
  bool IsSpeaking() const;

  void OnCreated() override;
  void OnEnabled() override { Activate(false); }

 private:
  std::string lastEvent;
};

}  // namespace VesperinYsra
