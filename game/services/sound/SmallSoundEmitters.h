#pragma once

#include <vector>

#include "game/common/Engine.h"
#include "game/services/sound/SoundComponents.h"

// Things that make sound without a script.

namespace VesperinYsra {

class EventAction_Sound_CallEvent;
class EventAction_Sound_SetRtpc;

/// Sounds of something that goes on by itself, once or again and again.
class ParticleSoundEmitter : public Component {
 public:
  struct Module {
    bool loop = false;
    float loopDuration = 0, loopOffset = 0;  ///< seconds, between two sounds and before the first one
    Ref<EventAction_Sound_CallEvent> soundEvent;
  };
  std::vector<Module> modules;

  void OnFirstFrame() override;
  void OnDisabled() override { StopAllRoutines(); }

 private:
  Routine PlayLoopingModule(size_t index);
};

/// Lets clips make sounds: they call PlayAudioEvent with a number from this list.
class AnimationAudioEvents : public Component {
 public:
  bool m_ignoreEvents = false;  ///< silent for a while
  std::vector<SoundBehaviour> audioEvents;

  void PlayAudioEvent(int id);
};

/// A body that is heard when it hits something, by how fast it was.
class AudioImpact : public Component {
 public:
  float impactThreshold = 0.1f;  ///< units a second; what is slower makes no sound
  float impactRtpcMultiplier = 50;
  Ref<EventAction_Sound_CallEvent> impactEvent;
  Ref<EventAction_Sound_SetRtpc> impactRtpc;

  void Trigger(float rtpcValue);
  void OnCollisionEnter(const Collision2D& collision) override;
};

}  // namespace VesperinYsra

namespace VesperinYsra::CollectorsEdition {

/// Music that goes on through scene loads. The first one stays, later ones go.
class MusicPlayer : public Component {
 public:
  static inline Ref<MusicPlayer> Instance;
  void OnCreated() override;
};

}  // namespace VesperinYsra::CollectorsEdition
