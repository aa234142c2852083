#include "engine/object/TypeTable.h"
#include "engine/ui/Graphic.h"
#include "game/core/GameManager.h"

namespace VesperinYsra {

/// Up to the limit and back to 0, and again.
static float PingPong(float time, float limit) {
  if (limit <= 0) return 0;
  const float place = std::fmod(time, 2 * limit);
  return place < limit ? place : 2 * limit - place;
}

/// Lets the image beside it come and go. It rests while the game stands still.
class PingPongImageAlpha : public Component {
 public:
  float maxAlpha = 0.5f;
  float speed = 1;

  void OnFirstFrame() override {
    attachedImage = GetComponent<Image>();
    if (attachedImage) imageColor = attachedImage->color;
  }
  void OnFrame() override {
    if (!attachedImage) return;
    imageColor.a = PingPong(GameManager::FrozenUnscaledTime() * speed, maxAlpha);
    attachedImage->color = imageColor;
  }

 private:
  Ref<Image> attachedImage;
  Color imageColor;
};

COMPONENT(PingPongImageAlpha, Component) {
  FIELD(maxAlpha);
  FIELD(speed);
}

}  // namespace VesperinYsra
