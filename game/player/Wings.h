#pragma once

#include "game/common/Engine.h"
#include "game/services/input/InputManager.h"

namespace engine {
class Animator;
}

namespace VesperinYsra {

class PlayerBehaviour;
class Zuvi;

/// The pair of wings on her back. With a full Zuvi they open while their button is held, or their toggle on
/// the screen is on: then her jumps are theirs. Owning them is enough to be caught before a heavy fall ends.
class Wings : public Component {
 public:
  enum class WingsState { Deactivated = 0, Activating = 1, Activated = 2, Deactivating = 3, Standby = 4 };

  bool hasWings = true;
  Ref<Animator> graphics;  ///< kept at her shoulders

  bool WingsEnabled() const { return hasWings && wingsEnabled; }
  bool WingsActivated() const;
  bool WingsInputEnabled(InputManager::InputType inputType) const;
  WingsState State() const { return state; }
  /// They only begin to open while she stands.
  void SetState(WingsState newState);

  /// For as long as another mode forbids them; she keeps them.
  void DisableWings();
  void EnableWings();
  void GiveWings();
  void TakeWings();

  void OnCreated() override;
  void OnEnabled() override { ListenToZuvi(); }
  void OnFirstFrame() override { ListenToZuvi(); }
  void OnFrame() override;
  void OnLateFrame() override;
  void OnDisabled() override;
  void OnDestroyed() override { DisableWings(); }

 private:
  void ListenToZuvi();
  void ZuviTransferCompleted(Zuvi& zuvi);

  Ref<PlayerBehaviour> player;
  WingsState state = WingsState::Deactivated;
  bool wingsEnabled = false;
  bool wingsToggledOn = false;
  bool areInFlight = false;  ///< they carry her, whatever the button does meanwhile
};

}  // namespace VesperinYsra
