#pragma once

#include <memory>
#include <string>

#include "engine/math/Color.h"
#include "engine/math/Rect.h"
#include "engine/object/Layers.h"
#include "engine/render/Material.h"
#include "engine/render/effects/ImageEffect.h"
#include "game/common/Engine.h"

namespace engine {
class DepthOfField;
class Texture;
}  // namespace engine

namespace VesperinYsra {

class RenderBuffer;
class Zuvi;

/// Beside the gameplay camera: opens the anima world around the player and around the finder.
///
/// From the start of anima vision until time runs normally again, the camera draws the anima world, and a
/// second camera the normal one. That is drawn anew only while time changes its speed.
class AnimaVisionScreenDissolve : public ImageEffect {
 public:
  std::string animaVisionShader = "AnimaVisionDissolve", blurShader = "FourTapBlur",
              cursorShader = "MaskShape";
  Ref<Texture> cursorTexture;  ///< the soft shape of both openings
  Ref<Texture> borderDist, animaDist, objectDist;
  Vector2 borderDistortion_S{1, 1}, animaDist_S{1, 1}, objectDist_S{1, 1};  ///< their scales
  Vector2 borderDistortion_T, animaDist_T, objectDist_T;                    ///< and offsets
  Vector2 animaRectSize{1, 1}, animaRectOffset;  ///< the opening around the player, in her own space
  Vector2 cursorRectSize{1, 1};                  ///< the one around the finder
  float smoothTime = 0.3f, maxSpeed = 3;         ///< how that follows the finder
  float borderBlurSpread = 0.6f;
  int iterations = 3;  ///< of the border's blur
  float animaVisionOpacity = 1;
  Vector4 dissolveParams{0, 0.25f, 0.01f, 0.01f};  ///< x: how far it is open; see the shader
  Vector4 borderParams{1, 0.02f, 2.5f, 0.5f};
  Color borderAddColor;
  Ref<RenderBuffer> normalWorldBuffer;
  LayerMask animaMask;  ///< what the camera draws in anima vision

  bool renderAnimaVision = false;
  Vector3 cursorRectOffset;  ///< where the finder's opening is

  void OnFirstFrame() override;
  void OnLateFrame() override;
  bool IsIdle() const override { return !renderAnimaVision; }
  void OnPicture(RenderTexture& from, RenderTexture& to) override;

 private:
  bool FindPlayer();
  void AnimaVisionStarted(Zuvi&) { ShowAnimaWorld(true); }
  void AnimaVisionExited(Zuvi&) { ShowAnimaWorld(false); }
  void ShowAnimaWorld(bool on);
  const RenderTexture& NormalWorld(Vector2 size);
  void DrawMask(RenderTexture& mask) const;
  void SetDistortion(const char* name, Ref<Texture> texture, Vector2 scale, Vector2 offset);
  void FourTapBlur(const Texture& from, RenderTexture& to, float offset);

  Ref<Transform> player, cursor;
  Ref<Camera> camera;
  Ref<DepthOfField> dof;
  Vector3 cursorVelocities;
  LayerMask normalMaskCache;
  bool normalWorldIsStale = true;
  unsigned devicesLostBefore = 0;
  std::unique_ptr<Material> dissolveMaterial, blurMaterial, cursorMaterial;
};

}  // namespace VesperinYsra
