#pragma once

#include "engine/render/Sprite.h"
#include "engine/time/Time.h"
#include "game/rendering/shading/RenderBase.h"
#include "game/rendering/shading/ShaderName.h"

// Sprites and skinned meshes have the same values under the same names, and their shaders read them alike.

namespace VesperinYsra {

/// For shaders that lay something over the sprite's own rectangle, or must not read beyond it.
inline void WriteSpriteRect(PropertyBlock& values, const Sprite* sprite) {
  if (!sprite || !sprite->texture) return;
  const Rect uv = sprite->UvRect();
  values.SetVector("_SpriteRect"_shader, {uv.min.x, uv.min.y, uv.max.x, uv.max.y});
}

/// All of the colour correction but the tint.
template <class Look>
void WriteColorCorrection(PropertyBlock& values, const Look& look) {
  values.SetFloat("_Contrast"_shader, look.contrast.value);
  values.SetMatrix(
      "COLOR_TRANSFORM_HSV"_shader,
      RenderBase::ComputeHSV_Matrix({look.hue.value, look.saturation.value, look.brightness.value}));
  values.SetColor("_OverlayColor"_shader, look.overlayColor.value);
  values.SetFloat("_OverlayOpacity"_shader, look.overlayOpacity.value);
}

template <class Look>
void WriteAnimaColorCorrection(PropertyBlock& values, const Look& look) {
  values.SetColor("_AV_ColorTint"_shader, look.colorTint.animaValue);
  values.SetColor("_AV_OverlayColor"_shader, look.overlayColor.animaValue);
  values.SetMatrix("AV_COLOR_TRANSFORM_HSV"_shader,
                   RenderBase::ComputeHSV_Matrix(
                       {look.hue.animaValue, look.saturation.animaValue, look.brightness.animaValue}));
  values.SetFloat("_AV_Contrast"_shader, look.contrast.animaValue);
  values.SetFloat("_AV_OverlayOpacity"_shader, look.overlayOpacity.animaValue);
}

/// The edge of a creature, whose picture is `sprite`.
template <class Look>
void WriteOutline(PropertyBlock& values, const Look& look, const Ref<Sprite>& sprite) {
  values.SetVector("_OutlineParams"_shader, look.outlineParams);
  values.SetColor("_OutlineLowpassColor"_shader, look.outlineLowpassColor);
  values.SetColor("_OutlineHighpassColor"_shader, look.outlineHighpassColor);
  if (!look.colorDistortionTex) return;
  const Vector4 st = look.colorDistiortion_CST;
  values.SetTexture("_ColorDistortionTexture"_shader, look.colorDistortionTex);
  values.SetVector("_ColorDistortionTexture_CST"_shader,
                   look.isPacked ? RenderBase::AtlasTexture_ST(sprite, st) : st);
}

inline void WriteColorCycle(PropertyBlock& values, float period) {
  values.SetVector("_SineColorChannels"_shader, SineColorChannels(Time::UnscaledNow(), period));
}

}  // namespace VesperinYsra
