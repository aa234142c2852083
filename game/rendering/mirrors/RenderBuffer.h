#pragma once

#include <memory>
#include <string>

#include "engine/render/Texture.h"
#include "game/common/Engine.h"

namespace engine {
class Camera;
}

namespace VesperinYsra {

/// Beside a second camera: keeps its picture in a texture of its own, for shaders that show it.
class RenderBuffer : public Component {
 public:
  bool setGlobalShader = false;  ///< gives the picture to all shaders, as the texture `globalShaderTarget`
  std::string globalShaderTarget;
  bool useCustomResolution = true;  ///< otherwise that of the camera it copies
  Vector2 resolution{1024, 1024};
  RenderTexture::Format textureFormat = RenderTexture::Format::Color;
  bool copyPropertiesFromCamera = false;  ///< before each picture that is asked for: place, angle and view
  Ref<Camera> originalCamera;             ///< the gameplay camera where there is none
  bool useReplacementShader = false;      ///< draws every material in its second variant

  /// Its picture; drawn anew first if one asks for that.
  RenderTexture* GetBufferContent(bool redraw);
  void CreateRT();
  void RegenerateRT();
  void CopyCamProperties(const Camera& from);

  Camera& OwnCamera();

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnAfterDrawing() override;
  void OnEnabled() override;
  void OnDisabled() override;

 protected:
  virtual bool MustPublish() const { return setGlobalShader; }

  std::unique_ptr<RenderTexture> renderTexture;

 private:
  Ref<Camera> ownCamera;
  bool hasDroppedTexture = false;
};

/// What mirrors show. The gameplay camera has it drawn after itself, while a reflector is on the screen.
class CameraMirrorWorld : public RenderBuffer {
 public:
  int rendsCount = 0;  ///< reflectors on the screen
  bool MirrorRequested() const { return rendsCount > 0; }

 protected:
  bool MustPublish() const override { return setGlobalShader && MirrorRequested(); }
};

}  // namespace VesperinYsra
