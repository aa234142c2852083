#pragma once

#include <memory>

#include "engine/render/Texture.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// Beside the camera that draws the pages: it gives it a texture for as long as the diary is open.
class DiaryCamera : public Component {
 public:
  static constexpr const char* textureProperty = "_DiaryPage";

  Vector2 resolution{1024, 1024};  ///< texels of all four pages

  void OnEnabled() override;
  void OnDisabled() override;
  void OnAfterDrawing() override;

 private:
  std::unique_ptr<RenderTexture> m_renderTexture;
};

}  // namespace VesperinYsra
