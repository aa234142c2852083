#pragma once

#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"
#include "game/rendering/shading/RenderBase.h"

namespace VesperinYsra {

/// The look of a picture that bones bend: a flag, a cloth, a creature's body. Shade events reach it as they
/// reach a sprite, but never switch its renderer off.
class SkinnedMeshBase : public RenderBase {
 public:
  Ref<Sprite> sprite;  ///< the one that the renderer beside it shows; without it there is no fog and no twins
  SpriteFloatProperty opacity = 1;
  SpriteColorProperty colorTint;
  float fogStrength = 1;

  void UpdateMaterialPropertyBlock(bool updateNonAnimatableProperties) override;

 protected:
  void CreatePropertiesDictionaries() override;
  virtual void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool updateNonAnimatableProperties);
  virtual void UpdateAnimaVisionProperties(PropertyBlock& values);
  /// Changes single values of the renderer, and leaves all others.
  template <class Change>
  void ChangeBlock(Change change) {
    if (!renderer) renderer = GetComponent<Renderer>();
    renderer->GetPropertyBlock(block);
    change(block);
    renderer->SetPropertyBlock(block);
  }

 private:
  Ref<Renderer> renderer;
  PropertyBlock block;  ///< kept for its memory
};

/// With all colour corrections, and the edge that creatures have in anima vision (materials/sprite-hollowkin).
class SkinnedMeshColorCorrected : public SkinnedMeshBase {
 public:
  SpriteColorProperty overlayColor;
  SpriteFloatProperty hue = 0, saturation = 1, brightness = 1, contrast = 1, overlayOpacity = 0;
  Ref<Texture> colorDistortionTex;
  Vector4 colorDistiortion_CST{1, 1, 0, 0};
  Vector4 outlineParams{0, 0, 0.05f, 3};  ///< the last is the seconds of a cycle
  Color outlineLowpassColor, outlineHighpassColor;

  void OnFrame() override;

 protected:
  void CreatePropertiesDictionaries() override;
  void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) override;
  void UpdateAnimaVisionProperties(PropertyBlock& values) override;
};

}  // namespace VesperinYsra
