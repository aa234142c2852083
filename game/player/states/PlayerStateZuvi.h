#pragma once

#include "game/player/states/IPlayerState.h"

namespace VesperinYsra {

class EventAction;

/// While she uses the Zuvi: she stands still, and her movement state follows the device's. It also decides
/// what the Zuvi's button does at all.
class PlayerStateZuvi : public IPlayerState {
 public:
  enum class ZuviStatus { Normal = 0, Locked = 1, Jamed = 2 };

  ZuviStatus zuviStatus = ZuviStatus::Normal;
  float jammedZuviMoveOutDelay = 3;  ///< seconds that the view stays after the jammed reaction
  Ref<EventAction> actionsOnJammed;

  void StartUsingZuvi();
  void StopUsingZuvi(bool manuallyTriggered);
  bool IsJammedReactionRunning() const { return currentZuviJammedBehaviour.IsRunning(); }
  void ResetZuviJammedBehaviour();  ///< cancels that reaction

  void StartState() override;
  void UpdateState() override;
  void ResetState() override;

 private:
  void StartUsingZuviBehaviour();
  Routine ZuviJammedBehaviour();

  RoutineHandle currentZuviJammedBehaviour;
};

}  // namespace VesperinYsra
