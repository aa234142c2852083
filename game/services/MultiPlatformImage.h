#pragma once

#include "game/core/Engine.h"

namespace engine {
class Controller;
class Image;
class Sprite;
}  // namespace engine

namespace VesperinYsra {

/// A button to press, as the gamepad in use has it. Nothing for fingers.
class MultiPlatformImage : public Component {
 public:
  Ref<Sprite> xboxOne, ps4;
  Ref<Sprite> imageSprite;  ///< shown now; at first that of the keyboard

  void OnFirstFrame() override;

 private:
  void ActiveControllerChanged(Controller& controller);

  Ref<Image> image;
};

}  // namespace VesperinYsra
