#include "game/rendering/sprites/SpriteBase.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/rendering/shading/ShaderName.h"

namespace VesperinYsra {

COMPONENT(SpriteBase, RenderBase) {
  FIELD(opacity);
  FIELD(fogStrength);
}

COMPONENT(SpriteColorCorrected, SpriteBase) {
  FIELD(colorTint);
  FIELD(overlayColor);
  FIELD(hue);
  FIELD(saturation);
  FIELD(brightness);
  FIELD(contrast);
  FIELD(overlayOpacity);
  OPERATION(StartUpdateProps);
  OPERATION(StopUpdateProps);
}

static const ContentRule<SpriteBase> standsBesideASprite([](const SpriteBase& self, ContentReport& report) {
  if (!self.GetComponent<SpriteRenderer>()) report.Add("it needs a SpriteRenderer beside it");
});

SpriteRenderer* SpriteBase::GetRenderer() {
  if (!renderer) {
    renderer = GetComponent<SpriteRenderer>();
    if (!renderer) Log::Error("there is no SpriteRenderer to shade", this);
  }
  return renderer.Get();
}

void SpriteBase::EnableRenderingComponentState(bool active) {
  if (SpriteRenderer* sprite = GetRenderer()) sprite->SetEnabled(active);
}

void SpriteBase::CreatePropertiesDictionaries() { spriteFloatProperties.Add(SpriteProps::Opacity, opacity); }

void SpriteBase::UpdateMaterialPropertyBlock(bool updateNonAnimatableProperties) {
  ChangeBlock(
      [&](PropertyBlock& values) { UpdateCustomPropertiesRuntime(values, updateNonAnimatableProperties); });
}

void SpriteBase::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool updateNonAnimatableProperties) {
  if (updateNonAnimatableProperties) {
    UpdateAnimaVisionProperties(values);
    values.SetFloat("_FogStrength"_shader, fogStrength);
  }
  values.SetFloat("_Opacity"_shader, opacity.value);
}

void SpriteBase::UpdateAnimaVisionProperties(PropertyBlock& values) {
  values.SetFloat("_AV_Opacity"_shader, opacity.animaValue);
}

Vector4 SpriteBase::AtlasCorrected(Vector4 st) {
  return isPacked ? AtlasTexture_ST(GetRenderer()->sprite, st) : st;
}

// --- Colours

void SpriteColorCorrected::CreatePropertiesDictionaries() {
  SpriteBase::CreatePropertiesDictionaries();
  spriteFloatProperties.Add(SpriteProps::Hue, hue);
  spriteFloatProperties.Add(SpriteProps::Saturation, saturation);
  spriteFloatProperties.Add(SpriteProps::Brightness, brightness);
  spriteFloatProperties.Add(SpriteProps::Contrast, contrast);
  spriteFloatProperties.Add(SpriteProps::OverlayOpacity, overlayOpacity);
  spriteColorProperties.Add(SpriteProps::ColorTint, colorTint);
  spriteColorProperties.Add(SpriteProps::OverlayColor, overlayColor);
}

void SpriteColorCorrected::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SpriteBase::UpdateCustomPropertiesRuntime(values, all);
  values.SetColor("_ColorTint"_shader, colorTint.value);
  values.SetFloat("_Contrast"_shader, contrast.value);
  values.SetMatrix("COLOR_TRANSFORM_HSV"_shader,
                   ComputeHSV_Matrix({hue.value, saturation.value, brightness.value}));
  values.SetColor("_OverlayColor"_shader, overlayColor.value);
  values.SetFloat("_OverlayOpacity"_shader, overlayOpacity.value);
}

void SpriteColorCorrected::UpdateAnimaVisionProperties(PropertyBlock& values) {
  SpriteBase::UpdateAnimaVisionProperties(values);
  values.SetColor("_AV_ColorTint"_shader, colorTint.animaValue);
  values.SetColor("_AV_OverlayColor"_shader, overlayColor.animaValue);
  values.SetMatrix("AV_COLOR_TRANSFORM_HSV"_shader,
                   ComputeHSV_Matrix({hue.animaValue, saturation.animaValue, brightness.animaValue}));
  values.SetFloat("_AV_Contrast"_shader, contrast.animaValue);
  values.SetFloat("_AV_OverlayOpacity"_shader, overlayOpacity.animaValue);
}

void SpriteColorCorrected::StartUpdateProps() {
  updateProps.Stop();
  updateProps = StartRoutine(UpdateProps());
}

void SpriteColorCorrected::StopUpdateProps() {
  updateProps.Stop();
  // The clip wrote its last values after the routine had its turn.
  UpdateMaterialPropertyBlock(true);
}

Routine SpriteColorCorrected::UpdateProps() {
  while (true) {
    UpdateMaterialPropertyBlock(true);
    co_await NextFrame();
  }
}

}  // namespace VesperinYsra
