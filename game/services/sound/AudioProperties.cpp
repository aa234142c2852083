#include "game/services/sound/AudioProperties.h"

#include <algorithm>

#include "engine/audio/SoundListener.h"
#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/Collider2D.h"
#include "engine/render/Camera.h"
#include "game/camera/CameraInGame.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/sound/Physics2DListener.h"
#include "game/services/sound/SoundManager.h"

namespace VesperinYsra {

COMPONENT(AudioProperties, Component) {
  FIELD(updateMode);
  FIELD(sendCameraDistance);
  FIELD(sendCameraPanning);
  FIELD(cameraPanningRangeMultiplier);
  FIELD(sendYsraDistance);
  FIELD(sendYsraPanning);
  FIELD(ysraPanningRange);
  FIELD(sendRolloff);
  FIELD(rolloffMinDistance);
  FIELD(rolloffMaxDistance);
  FIELD(rolloffCurve);
  FIELD(rolloffVolume);
  FIELD(lowCut);
  FIELD(highCut);
  FIELD(pitch);
  FIELD(applyPositionOffset);
  FIELD(positionOffset);
  FIELD(isEnvironmentAware);
  FIELD(physicsListener);
  FIELD(isEnvironmentSlave);
  FIELD(environmentMasterType);
  FIELD(environmentMaster);
  FIELD(setInitalEnvironmentData);
  FIELD(auxiliaryBus);
  FIELD(auxiliaryBusValue);
  OPERATION(SendEvent);
  STATE(rolloffRTPC);
  STATE(cameraPanningRTPC);
  STATE(ysraPanningRTPC);
}

// World units; smaller moves of the camera send nothing.
constexpr float leastCameraMove = 0.01f;

/// 0 at `from`, 1 at `to`; an empty range counts as passed.
static float PartOfWay(float from, float to, float at) {
  return from == to ? (at < from ? 0.f : 1.f) : Clamp01((at - from) / (to - from));
}

static Vector3 PlayersPlace(PlayerBehaviour& player) {
  const AudioProperties* audio = player.GetAudioProperties();
  return audio ? audio->GetPosition() : player.transform->Position();
}

void AudioProperties::OnCreated() {
  if (applyPositionOffset) Sound::SetOffset(*object, positionOffset);
  if (updateMode == PositioningUpdateMode::EachFrame) {
    cachedPosition = GetPosition();
    if (CameraInGame::Instance) cachedCameraPosition = CameraInGame::Instance->transform->Position();
    if (PlayerBehaviour* player = PlayerBehaviour::Instance.Get())
      cachedPlayerPosition = PlayersPlace(*player);
  }
  if (isEnvironmentAware) {
    envData.AddEnvironment(*object);
    if (physicsListener) {
      physicsListener->OnTriggerEntered.Add(this, &AudioProperties::EnteredTrigger);
      physicsListener->OnTriggerExited.Add(this, &AudioProperties::ExitedTrigger);
    }
    if (isEnvironmentSlave) {
      if (environmentMasterType == EnvironmentMasterType::Player) {
        FollowPlayersRooms();
      } else if (environmentMaster) {
        environmentMaster->envData.AddEnvironmentSlave(this);
      } else {
        Log::Error(object->Path() +
                   ": AudioProperties is Environment slave, but no master has been assigned!");
      }
    }
  }
  if (setInitalEnvironmentData) {
    const Sound::ReverbSend room{auxiliaryBus.auxBusID, auxiliaryBusValue};
    Sound::SetReverbSends(*object, {&room, 1});
  }
  if (sendRolloff) {
    Tell("rtpc_scene_object_volume", rolloffVolume);
    Tell("rtpc_scene_object_lowcut", lowCut);
    Tell("rtpc_scene_object_highcut", highCut);
    Tell("rtpc_scene_object_pitch", pitch);
  }
}

void AudioProperties::FollowPlayersRooms() {
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  environmentMaster = player ? player->GetAudioProperties() : nullptr;
  if (environmentMaster) environmentMaster->envData.AddEnvironmentSlave(this);
}

void AudioProperties::OnDestroyed() {
  if (isEnvironmentSlave && environmentMaster) environmentMaster->envData.RemoveEnvironmentSlave(this);
  Sound::Forget(*object);
}

void AudioProperties::OnFrame() {
  const Vector3 position = GetPosition();
  const bool moved = position != cachedPosition;
  cachedPosition = position;
  if (isEnvironmentAware && !isEnvironmentSlave) {
    envData.IsDirty |= moved;
    envData.UpdateAuxSend(*object, position);
    if (physicsListener) physicsListener->UpdateColliderOffset(positionOffset);
  } else if (isEnvironmentAware && !environmentMaster &&
             environmentMasterType == EnvironmentMasterType::Player) {
    FollowPlayersRooms();  // she may come after it
  }
  if (updateMode == PositioningUpdateMode::EachFrame) UpdateProperties(moved);
  if (sendRolloff) SendRolloff();
}

// --- Posting

bool AudioProperties::CanCallEvent(const std::string& eventName) const {
  if (Sound::IsRunning()) return true;
  Log::Error("AUDIO: Trying to play Sound event: " + eventName + " on " + object->Path() +
             ", but the sound engine is not initialized.");
  return false;
}

void AudioProperties::SendEvent(const std::string& eventName) {
  if (!CanCallEvent(eventName)) return;
  if (updateMode == PositioningUpdateMode::BeforePostingAction) SendProperties();
  Sound::Post(eventName, *object);
}

void AudioProperties::SendActionEvent(const std::string& eventName, Sound::Action action) {
  if (!CanCallEvent(eventName)) return;
  if (updateMode == PositioningUpdateMode::BeforePostingAction) SendProperties();
  Sound::Act(action, eventName, *object);
}

void AudioProperties::SetRTPC(const std::string& name, float value) { Tell(name, value); }
void AudioProperties::Tell(SoundId parameter, float value) { Sound::SetParameter(parameter, value, *object); }

void AudioProperties::SetSwitch(const std::string& group, const std::string& value) {
  Sound::SetSwitch(group, value, *object);
}

// --- Where it is

Vector3 AudioProperties::GetPosition() const {
  return applyPositionOffset ? transform->ToWorld(positionOffset) : transform->Position();
}

void AudioProperties::UpdateProperties(bool positionChanged) {
  const CameraInGame* camera = CameraInGame::Instance.Get();
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!camera || !player) return;
  const Vector3 cameraPosition = camera->transform->Position(), playerPosition = PlayersPlace(*player);
  if (positionChanged || (cameraPosition - cachedCameraPosition).Length() > leastCameraMove) {
    SendCameraRTPCs();
    cachedCameraPosition = cameraPosition;
  }
  if (positionChanged || playerPosition != cachedPlayerPosition) SendYsraRTPCs();
  cachedPlayerPosition = playerPosition;
}

void AudioProperties::SendProperties() {
  SendCameraRTPCs();
  SendYsraRTPCs();
}

void AudioProperties::SendCameraRTPCs() {
  const CameraInGame* camera = CameraInGame::Instance.Get();
  if (!camera) return;
  const Vector3 position = transform->Position();
  if (sendCameraDistance) {
    cameraDistanceRTPC = (position - camera->transform->Position()).Length();
    Tell("rtpc_camera_distance", cameraDistanceRTPC);
  }
  if (sendCameraPanning && camera->cameraRef) {
    const Camera& view = *camera->cameraRef;
    const float beyond = (cameraPanningRangeMultiplier - 1) / 2;
    const float depth = position.z - view.transform->Position().z;
    const float left = view.ViewportToWorld({-beyond, 1, depth}).x,
                right = view.ViewportToWorld({1 + beyond, 1, depth}).x;
    cameraPanningRTPC = 100 * PartOfWay(left, right, position.x);
    Tell("rtpc_camera_panning", cameraPanningRTPC);
  }
}

void AudioProperties::SendYsraRTPCs() {
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!player) return;
  const Vector3 position = transform->Position(), her = PlayersPlace(*player);
  if (sendYsraDistance) {
    ysraDistanceRTPC = (position - her).Length();
    Tell("rtpc_ysra_distance", ysraDistanceRTPC);
  }
  if (sendYsraPanning) {
    ysraPanningRTPC = 100 * PartOfWay(her.x - ysraPanningRange / 2, her.x + ysraPanningRange / 2, position.x);
    Tell("rtpc_ysra_panning", ysraPanningRTPC);
  }
}

void AudioProperties::SendRolloff() {
  const Ref<SoundListener> listener =
      SoundManager::Instance ? SoundManager::Instance->AudioListener() : nullptr;
  if (!listener) return;
  const float distance = (Vector2(listener->transform->Position()) - Vector2(GetPosition())).Length();
  rolloffRTPC = 100 * rolloffCurve.At(PartOfWay(rolloffMaxDistance, rolloffMinDistance, distance));
  Tell("rtpc_scene_rollOff", rolloffRTPC);
}

// --- The reverb zones around it

const std::vector<Ref<Collider2D>>& AudioProperties::Colliders() {
  if (colliders.empty()) {
    colliders = physicsListener ? physicsListener->GetComponents<Collider2D>() : GetComponents<Collider2D>();
  }
  return colliders;
}

void AudioProperties::ActiveLevelAreaChanged(Ref<LevelArea> area) {
  if (SoundManager* sound = SoundManager::Instance.Get())
    sound->UpdateInteractionWithReverbZones(Colliders(), area);
}

void AudioProperties::OnTriggerEnter(Collider2D&, Collider2D& other) {
  if (!physicsListener) EnteredTrigger(other);
}

void AudioProperties::OnTriggerExit(Collider2D&, Collider2D& other) {
  if (!physicsListener) ExitedTrigger(other);
}

void AudioProperties::EnteredTrigger(Collider2D& collider) {
  if (isEnvironmentAware) envData.AddEnvironment(*collider.object);
}

void AudioProperties::ExitedTrigger(Collider2D& collider) {
  if (isEnvironmentAware) envData.RemoveEnvironment(*collider.object);
}

}  // namespace VesperinYsra
