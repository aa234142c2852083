/*
 * Brings a sprite's look to the shader by changing the property block of the SpriteRenderer beside
 * it. UpdateMaterialPropertyBlock fetches the renderer's block, passes it down the
 * UpdateCustomPropertiesRuntime overrides, base kind first, and hands it back. The flag that
 * travels along tells a full update from one that writes only the animatable values, such as
 * opacity. SpriteColorCorrected adds its colours to both and can repeat the full update in every
 * frame.
 */
#include "game/rendering/sprites/SpriteBase.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/rendering/sprites/SharedLooks.h"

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

/// The shader that reads the values of a kind; empty for those that every sprite's shader reads.
static std::string ShaderOfKind(const std::string& kind) {
  if (kind == "SpriteAnimaFlickerPipe") return "SpriteAnimaFillable";
  if (kind == "SpriteAnimaHintFlickering") return "SpriteAnimaHint";
  // Other sprite kinds share their name with their shader: SpriteMasked gives "SpriteMasked". The
  // two plain kinds, and names without the prefix, give "" and so skip the material check.
  return kind == "SpriteBase" || kind == "SpriteColorCorrected" || !kind.starts_with("Sprite") ? "" : kind;
}

static const ContentRule<SpriteBase> standsBesideASprite([](const SpriteBase& self, ContentReport& report) {
  const Ref<SpriteRenderer> sprite = self.GetComponent<SpriteRenderer>();
  if (!sprite) return report.Add("it needs a SpriteRenderer beside it");
  const std::string shader = ShaderOfKind(std::string(self.type->name));
  if (!shader.empty() && !(sprite->material && sprite->material->BuildsOn(shader))) {
    report.Add("the sprite beside it needs a material with the shader " + shader +
               " (see materials/sprite-…)");
  }
});

SpriteRenderer* SpriteBase::GetRenderer() {
  // Looked up on first use and then kept. While there is none, every call searches again and logs
  // again.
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
    // ChangeBlock returns early without a renderer, so this is not reached with none when the call
    // comes through UpdateMaterialPropertyBlock.
    WriteSpriteRect(values, GetRenderer()->sprite.Get());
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
  spriteColorProperties.Add(SpriteProps::ColorTint, colorTint);
  AddColorCorrection(*this);
}

void SpriteColorCorrected::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SpriteBase::UpdateCustomPropertiesRuntime(values, all);
  values.SetColor("_ColorTint"_shader, colorTint.value);
  WriteColorCorrection(values, *this);
}

// Reached through the virtual call in SpriteBase::UpdateCustomPropertiesRuntime, on full updates
// only, so a partial update leaves the anima colours as they were.
void SpriteColorCorrected::UpdateAnimaVisionProperties(PropertyBlock& values) {
  SpriteBase::UpdateAnimaVisionProperties(values);
  WriteAnimaColorCorrection(values, *this);
}

void SpriteColorCorrected::StartUpdateProps() { Restart(updateProps, UpdateProps()); }

void SpriteColorCorrected::StopUpdateProps() {
  updateProps.Stop();
  // The clip wrote its last values after the routine had its turn.
  UpdateMaterialPropertyBlock(true);
}

Routine SpriteColorCorrected::UpdateProps() {
  // Has no end of its own: it writes once per frame, starting before the first wait, until
  // StopUpdateProps stops the handle.
  while (true) {
    UpdateMaterialPropertyBlock(true);
    co_await NextFrame();
  }
}

}  // namespace VesperinYsra
