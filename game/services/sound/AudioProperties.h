#pragma once

#include <string>
#include <vector>

#include "engine/audio/Sound.h"
#include "game/common/Engine.h"
#include "game/services/sound/SoundReverbZone.h"

namespace VesperinYsra {

class LevelArea;
class Physics2DListener;

/// Makes an object sound: events are posted on it, and it tells the sound where it is, seen from the camera,
/// from the player and from the listener.
class AudioProperties : public Component {
 public:
  enum class PositioningUpdateMode { EachFrame = 0, BeforePostingAction = 1, None = 2 };
  enum class EnvironmentMasterType { Player = 0, Custom = 1 };

  void SendEvent(const std::string& eventName);
  void SendActionEvent(const std::string& eventName, Sound::Action action);
  void SetRTPC(const std::string& name, float value);
  void SetSwitch(const std::string& group, const std::string& value);
  void SendProperties();  ///< where it is, now

  Vector3 GetPosition() const;
  /// With these it notices reverb zones, and others notice the player.
  const std::vector<Ref<Collider2D>>& Colliders();
  /// Rooms of other areas are not heard.
  void ActiveLevelAreaChanged(Ref<LevelArea> area);

  // --- Where it is. Distances are world units; a panning goes from 0, the left end of a range, to 100.
  PositioningUpdateMode updateMode = PositioningUpdateMode::EachFrame;
  bool sendCameraDistance = false, sendCameraPanning = false;
  float cameraPanningRangeMultiplier = 1;  ///< the range in widths of the view
  bool sendYsraDistance = false, sendYsraPanning = false;
  float ysraPanningRange = 30;
  bool applyPositionOffset = false;
  Vector3 positionOffset;  ///< in the object's own space

  // --- How it fades with the distance from the listener, and what it sounds like
  bool sendRolloff = false;
  float rolloffMinDistance = 2, rolloffMaxDistance = 10;
  Curve rolloffCurve = Curve::EaseInOut(0, 0, 1, 1);  ///< from the largest distance to the smallest
  float rolloffVolume = 100, lowCut = 0, highCut = 0;
  float pitch = 50;  ///< 50 is as recorded

  // --- The reverb zones around it
  bool isEnvironmentAware = false;
  Ref<Physics2DListener> physicsListener;  ///< notices reverb zones in place of the object's own colliders
  bool isEnvironmentSlave = false;         ///< sounds as if it stood where its master stands
  EnvironmentMasterType environmentMasterType = EnvironmentMasterType::Player;
  Ref<AudioProperties> environmentMaster;
  bool setInitalEnvironmentData = false;  ///< always the same room
  SoundAuxBus auxiliaryBus;
  float auxiliaryBusValue = 0;
  SoundEnvironmentData envData;

  // --- As they were sent last
  float cameraDistanceRTPC = 0, cameraPanningRTPC = 0, ysraDistanceRTPC = 0, ysraPanningRTPC = 0,
        rolloffRTPC = 0;

  void OnCreated() override;
  void OnFrame() override;
  void OnDestroyed() override;
  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D& own, Collider2D& other) override;

 private:
  void Tell(SoundId parameter, float value);
  bool CanCallEvent(const std::string& eventName) const;
  void UpdateProperties(bool positionChanged);
  void SendCameraRTPCs();
  void SendYsraRTPCs();
  void SendRolloff();
  void FollowPlayersRooms();
  void EnteredTrigger(Collider2D& collider);
  void ExitedTrigger(Collider2D& collider);

  std::vector<Ref<Collider2D>> colliders;
  Vector3 cachedPosition, cachedCameraPosition, cachedPlayerPosition;
};

}  // namespace VesperinYsra
