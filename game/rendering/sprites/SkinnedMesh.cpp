/*
 * Writes the look of a picture that bones bend into its renderer's property block.
 * UpdateMaterialPropertyBlock opens the block through ChangeBlock and hands it to the virtual
 * UpdateCustomPropertiesRuntime, so that a subclass adds values without handling the renderer. The
 * colour-corrected class calls the base first and then writes its own. The flag passed along
 * separates the values that animate from those written only on a full update.
 */
#include "game/rendering/sprites/SkinnedMesh.h"

#include "engine/object/TypeTable.h"
#include "engine/render/SkinnedSprite.h"
#include "engine/scene/ContentCheck.h"
#include "game/rendering/sprites/SharedLooks.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(SkinnedMeshBase, RenderBase) {
  FIELD(sprite);
  FIELD(opacity);
  FIELD(colorTint);
  FIELD(fogStrength);
}

COMPONENT(SkinnedMeshColorCorrected, SkinnedMeshBase) {
  FIELD(overlayColor);
  FIELD(hue);
  FIELD(saturation);
  FIELD(brightness);
  FIELD(contrast);
  FIELD(overlayOpacity);
  FIELD(colorDistortionTex);
  FIELD(colorDistiortion_CST);
  FIELD(outlineParams);
  FIELD(outlineLowpassColor);
  FIELD(outlineHighpassColor);
}

static const ContentRule<SkinnedMeshBase> standsBesideItsMesh([](const SkinnedMeshBase& self,
                                                                 ContentReport& report) {
  // Any kind of Renderer passes the first check; the pictures are compared only when a
  // SkinnedSprite and a sprite are both there.
  if (!self.GetComponent<Renderer>()) report.Add("it needs a SkinnedSprite beside it");
  const Ref<SkinnedSprite> mesh = self.GetComponent<SkinnedSprite>();
  if (mesh && self.sprite && !(mesh->sprite == self.sprite)) {
    report.Add("the SkinnedSprite beside it shows another picture", "sprite");
  }
});

void SkinnedMeshBase::CreatePropertiesDictionaries() {
  spriteFloatProperties.Add(SpriteProps::Opacity, opacity);
  spriteColorProperties.Add(SpriteProps::ColorTint, colorTint);
}

void SkinnedMeshBase::UpdateMaterialPropertyBlock(bool updateNonAnimatableProperties) {
  ChangeBlock(
      [&](PropertyBlock& values) { UpdateCustomPropertiesRuntime(values, updateNonAnimatableProperties); });
}

void SkinnedMeshBase::UpdateCustomPropertiesRuntime(PropertyBlock& values,
                                                    bool updateNonAnimatableProperties) {
  // UpdateAnimaVisionProperties is virtual, so a full update also brings in the anima values of a
  // subclass. Without a sprite this whole part is left out, while opacity and tint are still
  // written.
  if (updateNonAnimatableProperties && sprite) {
    UpdateAnimaVisionProperties(values);
    values.SetTexture("_MainTex"_shader, sprite->texture);
    values.SetFloat("_FogStrength"_shader, fogStrength);
    WriteSpriteRect(values, sprite.Get());
  }
  values.SetFloat("_Opacity"_shader, opacity.value);
  values.SetColor("_ColorTint"_shader, colorTint.value);
}

void SkinnedMeshBase::UpdateAnimaVisionProperties(PropertyBlock& values) {
  values.SetFloat("_AV_Opacity"_shader, opacity.animaValue);
}

// --- Colours

void SkinnedMeshColorCorrected::CreatePropertiesDictionaries() {
  SkinnedMeshBase::CreatePropertiesDictionaries();
  AddColorCorrection(*this);
}

void SkinnedMeshColorCorrected::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SkinnedMeshBase::UpdateCustomPropertiesRuntime(values, all);
  WriteColorCorrection(values, *this);
  if (all) WriteOutline(values, *this, sprite);
}

void SkinnedMeshColorCorrected::UpdateAnimaVisionProperties(PropertyBlock& values) {
  SkinnedMeshBase::UpdateAnimaVisionProperties(values);
  WriteAnimaColorCorrection(values, *this);
}

// The cycle follows time and not shade events, so it is written on each frame, but only while
// anima vision is on.
void SkinnedMeshColorCorrected::OnFrame() {
  const Zuvi* zuvi = Zuvi::Instance.Get();
  if (!zuvi || !zuvi->IsAnimaVisionOn()) return;
  ChangeBlock([&](PropertyBlock& values) { WriteColorCycle(values, outlineParams.w); });
}

}  // namespace VesperinYsra
