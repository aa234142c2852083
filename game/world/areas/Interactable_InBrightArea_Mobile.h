#pragma once

#include <vector>

#include "game/scripting/Interactable.h"

namespace engine {
class Image;
}

namespace VesperinYsra {

/// A bright place: while the player is inside, the touch controls take colours that can be seen against it.
class Interactable_InBrightArea_Mobile : public Interactable {
 public:
  Color inAreaSettingsColor = Color::Black();
  Color inAreaJoystickOuterRingColor = Color::Black();
  Color inAreaJoystickStickColor = Color::Black();

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void StartActivationOnExit(Ref<PlayerBehaviour>) override {
    if (shown == this) SetDefaultValues();  // she may have come into another one that overlaps it
  }
  void SetInAreaValues();
  void SetDefaultValues();

  void OnFirstFrame() override;
  void OnDestroyed() override;

 private:
  struct Control {
    Ref<Image> image;
    Color Interactable_InBrightArea_Mobile::*inAreaColor;
    Color defaultColor;
  };
  std::vector<Control> controls;
  static inline Ref<Interactable_InBrightArea_Mobile> shown;  ///< whose colours the controls have now
};

}  // namespace VesperinYsra
