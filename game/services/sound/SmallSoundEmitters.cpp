#include "game/services/sound/SmallSoundEmitters.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "engine/physics/Physics2D.h"
#include "engine/physics/Rigidbody2D.h"
#include "game/scripting/actions/sound/AudioActions.h"

namespace VesperinYsra {

RECORD(ParticleSoundEmitter::Module) {
  FIELD(loop);
  FIELD(loopDuration);
  FIELD(loopOffset);
  FIELD(soundEvent);
}
COMPONENT(ParticleSoundEmitter, Component) { FIELD(modules); }
COMPONENT(AnimationAudioEvents, Component) {
  FIELD(m_ignoreEvents);
  FIELD(audioEvents);
  OPERATION(PlayAudioEvent);
}
COMPONENT(AudioImpact, Component) {
  FIELD(impactThreshold);
  FIELD(impactRtpcMultiplier);
  FIELD(impactEvent);
  FIELD(impactRtpc);
  OPERATION(Trigger);
}

void ParticleSoundEmitter::OnFirstFrame() {
  for (size_t i = 0; i < modules.size(); ++i) {
    if (modules[i].loop) {
      StartRoutine(PlayLoopingModule(i));
    } else if (modules[i].soundEvent) {
      modules[i].soundEvent->Activate();
    }
  }
}

Routine ParticleSoundEmitter::PlayLoopingModule(size_t index) {
  const float duration = modules[index].loopDuration;
  co_await Seconds(modules[index].loopOffset);
  while (modules[index].loop) {
    if (modules[index].soundEvent) modules[index].soundEvent->Activate();
    co_await Seconds(duration);
  }
}

void AnimationAudioEvents::PlayAudioEvent(int id) {
  if (m_ignoreEvents) return;
  const auto found =
      std::find_if(audioEvents.begin(), audioEvents.end(), [id](const auto& each) { return each.id == id; });
  if (found != audioEvents.end()) found->Execute(*object);
}

void AudioImpact::OnCollisionEnter(const Collision2D&) {
  const Ref<Rigidbody2D> body = GetComponent<Rigidbody2D>();
  if (!body) return;
  const float speed = body->VelocityBeforeStep().Length();
  if (speed >= impactThreshold) Trigger(speed * impactRtpcMultiplier);
}

void AudioImpact::Trigger(float rtpcValue) {
  if (impactRtpc) {
    impactRtpc->w_rtpc.rtpcValue = rtpcValue;
    impactRtpc->Activate();
  }
  if (impactEvent) impactEvent->Activate();
}

}  // namespace VesperinYsra

namespace VesperinYsra::CollectorsEdition {

COMPONENT(MusicPlayer, Component) {}

void MusicPlayer::OnCreated() {
  if (Instance) {
    Destroy(Ref<SceneObject>(object));
    return;
  }
  Instance = this;
  object->KeepAcrossScenes();
}

}  // namespace VesperinYsra::CollectorsEdition
