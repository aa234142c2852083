#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/math/Curve.h"
#include "game/common/Engine.h"
#include "game/core/levels/LevelAreaSubscription.h"

namespace engine {
class BoxCollider2D;
}

namespace VesperinYsra {

class AudioProperties;

/// A reverb, as content/sound/sounds names it.
struct SoundAuxBus {
  SoundName auxBusID;
};

/// A box in which things sound as in a room. It lies over the room, with a collider that is a trigger on the
/// layer "Audio".
class SoundReverbZone : public Component, public ISubscribeToLevelAreas {
 public:
  SoundAuxBus auxBus;
  VesperinYsra::LevelAreaSubscription levelAreaSubscription;
  float triggerExitLerpThreshold = 0.01f;  ///< what was quieter than this is dropped on leaving, not faded
  float interpolationTime = 1;             ///< seconds of that fade
  // Bands at both ends in which the room is heard less and less, as parts of the width. Curves lead inwards.
  float leftFadeRange = 0, rightFadeRange = 0;
  Curve leftFadeCurve = Curve::EaseInOut(0, 0, 1, 1), rightFadeCurve = Curve::EaseInOut(0, 0, 1, 1);

  /// 0 to 1: how much of the room is heard at a place.
  float GetAuxSendValueForPosition(Vector3 position) const;
  const VesperinYsra::LevelAreaSubscription& LevelAreaSubscription() const override {
    return levelAreaSubscription;
  }

  Ref<BoxCollider2D> Collider;

  void OnCreated() override;
  void OnDestroyed() override;
};

/// The rooms around one emitter, and how much of its sound goes into each.
class SoundEnvironmentData {
 public:
  static constexpr size_t MAX_NB_ENVIRONMENTS = 4;

  bool IsDirty = false;  ///< to be worked out anew
  Event<> UpdatedAuxSends;

  // What is no room is ignored.
  void AddEnvironment(SceneObject& room);
  void RemoveEnvironment(SceneObject& room);
  /// In each frame, for the emitter and those that follow it.
  void UpdateAuxSend(SceneObject& emitter, Vector3 position);

  /// They sound as if they stood where this emitter stands.
  void AddEnvironmentSlave(Ref<AudioProperties> slave) { environmentSlaves.push_back(slave); }
  void RemoveEnvironmentSlave(const Ref<AudioProperties>& slave);

  /// On stairs that lead into the picture, the way along them decides instead of the place.
  void SetDepthReverb(Ref<SoundReverbZone> zone, float value) { RoomOf(zone).byDepth = value; }
  void RemoveDepthReverb(Ref<SoundReverbZone> zone) { RoomOf(zone).byDepth.reset(); }

 private:
  struct Room {
    Ref<SoundReverbZone> zone;
    bool isInside = false;
    float fadesFrom = 0, elapsed = 0;  ///< after leaving
    std::optional<float> byDepth;
    float lastTotal = 0;  ///< of its reverb, when this room was added to it
  };
  Room& RoomOf(const Ref<SoundReverbZone>& zone);
  static float LevelOf(const Room& room, Vector3 position);
  static bool IsOver(const Room& room);

  std::vector<Room> rooms;  ///< in the order entered
  std::vector<Ref<AudioProperties>> environmentSlaves;
};

/// Beside stairs and bridges that lead into the picture: fades from the rooms in front to those behind, by
/// how far along somebody is.
class DepthReverb : public Component {
 public:
  Curve frontReverbCurve = Curve::EaseInOut(0, 0, 1, 1), backReverbCurve = Curve::EaseInOut(0, 0, 1, 1);
  std::vector<Ref<SoundReverbZone>> frontReverbZones, backReverbZones;

  void CalculateStartingValue(Vector3 frontPosition, Vector3 backPosition);
  void EnableInterpolation() { isEnabled = true; }
  void UpdateAuxSends(AudioProperties& emitter, float t);  ///< 0 in front, 1 behind
  void DisableInterpolation(AudioProperties& emitter);

 private:
  bool isEnabled = false;
  std::vector<float> frontStartingValues, backStartingValues;
};

}  // namespace VesperinYsra
