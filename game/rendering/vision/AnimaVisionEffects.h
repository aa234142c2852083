#pragma once

#include <memory>
#include <string>

#include "engine/render/Material.h"
#include "engine/render/effects/ImageEffect.h"
#include "game/common/Engine.h"

// Two image effects for the look of anima vision. Each works beside any camera.

namespace VesperinYsra {

/// Streaks that run away from a point, and soft edges around them.
class AnimaVisionRadialBlur : public ImageEffect {
 public:
  enum class VelocityTarget { Free = 0, Target = 1 };

  std::string radialBlurShader = "Hidden/AnimaVisionRadialBlur";
  VelocityTarget velocitySnap = VelocityTarget::Free;
  Ref<Transform> velocityTarget;         ///< the player where there is none
  bool centerOffscreen = false;          ///< the point may lie outside the picture
  float centerX = 0.5f, centerY = 0.5f;  ///< in the viewport; with a target, added to its place there
  float radiocityIterations = 10, blurStrength = 1, exposureLevel = 0.6f, colorDecay = 0.93f, density = 0.96f;
  bool edgeBlur = true;
  float edgeBlurFalloff = 1, edgeBlurSaturation = 1;
  bool showMask = false;  ///< shows where the edges are soft, in place of the picture
  int downsample = 1;     ///< how often the size of the edge blur is halved
  float blurSize = 3;
  int blurIterations = 2;

  Vector2 Center();

  void OnCreated() override;
  void OnDisabled() override { curMaterial.reset(); }
  bool IsIdle() const override { return radialBlurShader.empty() || blurStrength == 0; }
  void OnPicture(RenderTexture& from, RenderTexture& to) override;

 private:
  void BlurEdges(RenderTexture& radial, RenderTexture& to);

  std::unique_ptr<Material> curMaterial;
};

/// Bulges the picture.
class AnimaVisionFisheye : public ImageEffect {
 public:
  enum class FalloffType { Radial = 0, Square = 1, Custom = 2, None = 3 };

  std::string animaVisionShader = "Hidden/AnimaVisionFisheye";
  FalloffType falloffType = FalloffType::Radial;
  bool visualizeFalloff = false;                                       ///< not read
  Ref<Texture> falloffTexture;                                         ///< for Custom
  Vector4 barrelValues{-1, 1, 1, 1}, falloffValues{0.5f, 0.5f, 1, 2};  ///< see the shader

  void SetShaderFalloffType();  ///< after `falloffType` was changed

  void OnDisabled() override { curMaterial.reset(); }
  bool IsIdle() const override { return animaVisionShader.empty(); }
  void OnPicture(RenderTexture& from, RenderTexture& to) override;

 private:
  std::unique_ptr<Material> curMaterial;
};

}  // namespace VesperinYsra
