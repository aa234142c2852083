/*
 * Decides how much of an emitter's sound goes into each reverb. A zone turns a place in its box
 * into a level; the environment data keeps the rooms around an emitter, and UpdateAuxSend sums
 * their levels per reverb and hands them to the emitter and its slaves. It does so only while
 * IsDirty is set, which a running fade does by itself. DepthReverb replaces the place with the
 * progress along a way, and needs CalculateStartingValue before UpdateAuxSends.
 */
#include "game/services/sound/SoundReverbZone.h"

#include <algorithm>

#include "engine/audio/Sound.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/Scene.h"
#include "game/common/TransformExtensions.h"
#include "game/services/sound/AudioProperties.h"
#include "game/services/sound/SoundManager.h"

namespace VesperinYsra {

RECORD(SoundAuxBus) { FIELD(auxBusID); }
COMPONENT(SoundReverbZone, Component) {
  FIELD(auxBus);
  FIELD(levelAreaSubscription);
  FIELD(triggerExitLerpThreshold);
  FIELD(interpolationTime);
  FIELD(leftFadeRange);
  FIELD(leftFadeCurve);
  FIELD(rightFadeRange);
  FIELD(rightFadeCurve);
}
COMPONENT(DepthReverb, Component) {
  FIELD(frontReverbCurve);
  FIELD(frontReverbZones);
  FIELD(backReverbCurve);
  FIELD(backReverbZones);
}

static ContentRule<SoundReverbZone> hasABox([](const SoundReverbZone& self, ContentReport& report) {
  if (!self.GetComponent<BoxCollider2D>()) report.Add("a room needs a BoxCollider2D to be heard in");
  if (report.IsInScene() && !LayerMask::Of({"Audio"}).Contains(self.object->Layer()))
    report.Add("a room is heard only on the layer Audio");
});

// --- The room

void SoundReverbZone::OnCreated() {
  Collider = GetComponent<BoxCollider2D>();
  if (SoundManager* sound = SoundManager::Instance.Get())
    sound->AddReverbZone(object->GetScene()->name, this);
}

void SoundReverbZone::OnDestroyed() {
  if (SoundManager* sound = SoundManager::Instance.Get())
    sound->RemoveReverbZone(object->GetScene()->name, this);
}

float SoundReverbZone::GetAuxSendValueForPosition(Vector3 position) const {
  const float width = Collider->size.x;
  const float x = TransformExtensions::WorldToLocal(*transform, position, TransformType::Point).x;
  // Runs from 0 at the left edge to 1 at the right: in a box 4 wide without offset, x = -1.5 gives
  // 0.125, and a leftFadeRange of 0.25 then reads the curve at 0.5. A box without width gives -1,
  // hence silence. Height plays no part.
  const float across = width > 0 ? (x - Collider->offset.x) / width + 0.5f : -1;
  if (across < 0 || across > 1) return 0;
  if (leftFadeRange > 0 && across <= leftFadeRange) return leftFadeCurve.At(across / leftFadeRange);
  if (across > 1 - rightFadeRange) return rightFadeCurve.At((1 - across) / rightFadeRange);
  return 1;
}

// --- The rooms around an emitter

SoundEnvironmentData::Room& SoundEnvironmentData::RoomOf(const Ref<SoundReverbZone>& zone) {
  // An unknown zone gets a new entry, which may move the others in memory, so a Room reference
  // must not be kept across another call.
  const auto known =
      std::find_if(rooms.begin(), rooms.end(), [&](const Room& room) { return room.zone == zone; });
  return known != rooms.end() ? *known : rooms.emplace_back(Room{.zone = zone});
}

void SoundEnvironmentData::AddEnvironment(SceneObject& place) {
  const Ref<SoundReverbZone> zone = place.GetComponent<SoundReverbZone>();
  if (!zone) return;
  RoomOf(zone).isInside = true;
  IsDirty = true;
}

void SoundEnvironmentData::RemoveEnvironment(SceneObject& place) {
  const Ref<SoundReverbZone> zone = place.GetComponent<SoundReverbZone>();
  if (!zone) return;
  Room& left = RoomOf(zone);
  if (!left.isInside) return;
  left.isInside = false;
  left.elapsed = left.fadesFrom = 0;
  // Another room of the same reverb that still surrounds the emitter carries the sound on; a fade
  // on top would count it twice.
  const bool goesOn = std::any_of(rooms.begin(), rooms.end(), [&](const Room& room) {
    return room.isInside && room.zone && room.zone->auxBus.auxBusID == zone->auxBus.auxBusID;
  });
  if (!left.byDepth && !goesOn && left.lastTotal > zone->triggerExitLerpThreshold)
    left.fadesFrom = left.lastTotal;
}

float SoundEnvironmentData::LevelOf(const Room& room, Vector3 position) {
  if (room.byDepth) return *room.byDepth;
  if (room.isInside) return room.zone->GetAuxSendValueForPosition(position);
  return room.fadesFrom * (1 - Progress(room.elapsed, room.zone->interpolationTime));
}

bool SoundEnvironmentData::IsOver(const Room& room) {
  if (!room.zone) return true;
  return !room.isInside && !room.byDepth &&
         (room.fadesFrom <= 0 || room.elapsed >= room.zone->interpolationTime);
}

void SoundEnvironmentData::UpdateAuxSend(SceneObject& emitter, Vector3 position) {
  for (Room& room : rooms) {
    if (room.isInside || room.byDepth || room.fadesFrom <= 0) continue;
    room.elapsed += Time::Delta();
    IsDirty = true;
  }
  if (!IsDirty) return;
  IsDirty = false;
  // Comes before the sums because LevelOf reads the zone without a test. When a fade has run out,
  // the sends go out once more without it.
  std::erase_if(rooms, IsOver);

  std::vector<Sound::ReverbSend> sends;
  for (Room& room : rooms) {
    const SoundId reverb = room.zone->auxBus.auxBusID;
    auto total =
        std::find_if(sends.begin(), sends.end(), [&](const auto& send) { return send.reverb == reverb; });
    if (total == sends.end()) total = sends.insert(sends.end(), {reverb, 0});
    // Rooms of one reverb add up to at most 1: 0.7 and 0.6 give 1. The running sum is kept, as a
    // fade after leaving starts from it.
    total->level = std::clamp(total->level + LevelOf(room, position), 0.f, 1.f);
    room.lastTotal = total->level;
  }
  // The order of the rooms decides, not loudness: the reverbs found last are cut.
  if (sends.size() > MAX_NB_ENVIRONMENTS) sends.resize(MAX_NB_ENVIRONMENTS);
  Sound::SetReverbSends(emitter, sends);
  for (const Ref<AudioProperties>& slave : environmentSlaves) {
    if (slave) Sound::SetReverbSends(*slave->object, sends);
  }
  UpdatedAuxSends();
}

void SoundEnvironmentData::RemoveEnvironmentSlave(const Ref<AudioProperties>& slave) {
  std::erase(environmentSlaves, slave);
}

// --- Into the picture

void DepthReverb::CalculateStartingValue(Vector3 front, Vector3 back) {
  frontStartingValues.clear();
  backStartingValues.clear();
  for (const auto& zone : frontReverbZones)
    frontStartingValues.push_back(zone->GetAuxSendValueForPosition(front));
  for (const auto& zone : backReverbZones)
    backStartingValues.push_back(zone->GetAuxSendValueForPosition(back));
}

void DepthReverb::UpdateAuxSends(AudioProperties& emitter, float t) {
  if (!isEnabled) return;
  // The index pairs each value with its zone, so the lists must stay as CalculateStartingValue
  // found them. At t = 0.25 the front curve is read at 0.75 and the back curve at 0.25.
  for (size_t i = 0; i < frontStartingValues.size(); ++i) {
    emitter.envData.SetDepthReverb(frontReverbZones[i], frontStartingValues[i] * frontReverbCurve.At(1 - t));
  }
  for (size_t i = 0; i < backStartingValues.size(); ++i) {
    emitter.envData.SetDepthReverb(backReverbZones[i], backStartingValues[i] * backReverbCurve.At(t));
  }
}

// Rooms that the emitter is inside return to their level by place; those with neither that nor a
// fade are dropped at the next UpdateAuxSend.
void DepthReverb::DisableInterpolation(AudioProperties& emitter) {
  isEnabled = false;
  for (const auto& zone : frontReverbZones) emitter.envData.RemoveDepthReverb(zone);
  for (const auto& zone : backReverbZones) emitter.envData.RemoveDepthReverb(zone);
  emitter.envData.IsDirty = true;
}

}  // namespace VesperinYsra
