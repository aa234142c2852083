#pragma once

#include <memory>

#include "engine/render/Texture.h"
#include "game/common/Engine.h"

namespace VesperinYsra {
class AnimaVisionScreenDissolve;
class Zuvi;
}  // namespace VesperinYsra

namespace VesperinYsra::Animavision {

/// Another arrangement of anima vision, for a scene that calls Initialize: the camera beside it draws the
/// anima world to the screen, and the main camera keeps the normal world in a buffer.
class AnimaVisionCamera : public Component {
 public:
  static constexpr const char* BUFFER_NAME = "normalWorld_RT";

  Ref<AnimaVisionScreenDissolve> animaDissolve;  ///< beside the main camera
  RenderTexture::Format textureFormat = RenderTexture::Format::Color;
  bool forceRefresh = false;  ///< draws the normal world in every frame

  void Initialize();
  bool RefreshWorldBuffers() const;

  void OnBeforeVisibility() override;
  void OnPicture(RenderTexture& from, RenderTexture& to) override;
  void OnDestroyed() override;

 private:
  void CreateBuffer();
  void AnimaVisionStarted(Zuvi&) { TakeScreen(true); }
  void AnimaVisionExited(Zuvi&) { TakeScreen(false); }
  void TakeScreen(bool on);

  Ref<Camera> _mainCamera, _camera;
  std::unique_ptr<RenderTexture> normalWorldBuffer;
  Vector2 resolution;
};

}  // namespace VesperinYsra::Animavision
