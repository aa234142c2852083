/*
 * Adds the shader values of each special look to the property block. Every override first lets
 * SpriteColorCorrected write the common values, then adds its own, nearly all of them on a full
 * update only. Vectors that lay a second texture over the picture go through AtlasCorrected, since
 * a packed sprite covers just a part of its atlas. Two kinds do more: SpriteHollowkin also writes
 * in each frame of anima vision, and SpriteMasked has an animatable opacity for its mask.
 */
#include "game/rendering/sprites/SpriteKinds.h"

#include "engine/object/TypeTable.h"
#include "game/rendering/sprites/SharedLooks.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

/// A texture that is not set leaves the material's own.
static void SetIfThere(PropertyBlock& values, PropertyName name, const Ref<Texture>& texture) {
  // Skipping the call leaves what the renderer's block already holds, because ChangeBlock starts
  // from that block and not from an empty one.
  if (texture) values.SetTexture(name, texture);
}

// --- SpriteAdditive

COMPONENT(SpriteAdditive, SpriteColorCorrected) { FIELD(additiveDegree); }

void SpriteAdditive::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SpriteColorCorrected::UpdateCustomPropertiesRuntime(values, all);
  // Not written by a partial update, so a clip that animates this field needs StartUpdateProps,
  // whose routine asks for full updates.
  if (all) values.SetFloat("_AdditiveDegree"_shader, additiveDegree);
}

// --- SpriteBumped

COMPONENT(SpriteBumped, SpriteColorCorrected) {
  FIELD(normalTexture);
  FIELD(normalStrength);
  FIELD(packedST);
  FIELD(lightParams);
}

void SpriteBumped::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SpriteColorCorrected::UpdateCustomPropertiesRuntime(values, all);
  if (!all) return;
  SetIfThere(values, "_BumpMap"_shader, normalTexture);
  // Outside an atlas the field itself is reset, so a value set by hand does not outlast a full
  // update. AtlasCorrected then passes the reset vector on unchanged.
  if (!isPacked) packedST = {};
  values.SetVector("_Packed_ST"_shader, AtlasCorrected(packedST));
  values.SetFloat("_BumpStrength"_shader, normalStrength);
  values.SetVector("_LightParams"_shader, lightParams);
}

// --- SpriteDissolve

COMPONENT(SpriteDissolve, SpriteColorCorrected) {
  FIELD(dissolveTex_CST);
  FIELD(dissolveParams);
  FIELD(dissolveTexture);
  FIELD(borderColor);
}

void SpriteDissolve::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SpriteColorCorrected::UpdateCustomPropertiesRuntime(values, all);
  if (!all) return;
  values.SetColor("_BorderColor"_shader, borderColor);
  // The parameters go with the texture: without one, both keep the values they had. The border
  // colour and the texture's vector are written either way.
  if (dissolveTexture) {
    values.SetTexture("_DissolveTex"_shader, dissolveTexture);
    values.SetVector("_DissolveParams"_shader, dissolveParams);
  }
  values.SetVector("_DissolveTex_CST"_shader, AtlasCorrected(dissolveTex_CST));
}

// --- SpriteFlatlit

COMPONENT(SpriteFlatlit, SpriteColorCorrected) { FIELD(lightAttenuation); }

void SpriteFlatlit::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SpriteColorCorrected::UpdateCustomPropertiesRuntime(values, all);
  if (all) values.SetFloat("_AttenuationStrength"_shader, lightAttenuation);
}

// --- SpriteHollowkin

COMPONENT(SpriteHollowkin, SpriteColorCorrected) {
  FIELD(colorDistortionTex);
  FIELD(colorDistiortion_CST);
  FIELD(outlineParams);
  FIELD(outlineLowpassColor);
  FIELD(outlineHighpassColor);
}

void SpriteHollowkin::OnFrame() {
  const Zuvi* zuvi = Zuvi::Instance.Get();
  // Out of anima vision the frame ends here, which saves fetching and setting the block for each
  // creature.
  if (!zuvi || !zuvi->IsAnimaVisionOn()) return;
  // Goes straight to ChangeBlock, so only the colour cycle is written and not the whole look. With
  // the default outlineParams a cycle takes 3 seconds.
  ChangeBlock([&](PropertyBlock& values) { WriteColorCycle(values, outlineParams.w); });
}

void SpriteHollowkin::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SpriteColorCorrected::UpdateCustomPropertiesRuntime(values, all);
  if (all) WriteOutline(values, *this, GetRenderer()->sprite);
}

// --- SpriteLightDetail

COMPONENT(SpriteLightDetail, SpriteColorCorrected) {
  FIELD(detailTexture);
  FIELD(detailTint);
  FIELD(detailParams);
  FIELD(detailST);
  FIELD(noiseTexture);
  FIELD(flowMap);
  FIELD(flowSpeed);
  FIELD(lightExposure);
}

void SpriteLightDetail::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SpriteColorCorrected::UpdateCustomPropertiesRuntime(values, all);
  if (!all) return;
  SetIfThere(values, "_DetailTex"_shader, detailTexture);
  SetIfThere(values, "_Noise"_shader, noiseTexture);
  SetIfThere(values, "_FlowMap"_shader, flowMap);
  const Vector4 scale = AtlasCorrected(detailST);
  // Only the scale is taken from the atlas correction; the offset stays as it was set. A detailST
  // of (2, 2, 0.5, 0) sends 0.5 and 0 as its last two parts, packed or not.
  values.SetVector("_Detail_CST"_shader, {scale.x, scale.y, detailST.z, detailST.w});
  values.SetColor("_DeailtTint"_shader, detailTint);
  values.SetVector("_DetailParams"_shader, detailParams);
  values.SetFloat("_FlowSpeed"_shader, flowSpeed);
  values.SetFloat("_LightExposure"_shader, lightExposure);
}

// --- SpriteMasked

COMPONENT(SpriteMasked, SpriteColorCorrected) {
  FIELD(maskTexture);
  FIELD(maskInvert);
  FIELD(mask_ST);
  FIELD(maskOpacity);
}

void SpriteMasked::CreatePropertiesDictionaries() {
  // The base adds the entries for opacity and the colours; without this call only the mask's
  // opacity could be found by its key.
  SpriteColorCorrected::CreatePropertiesDictionaries();
  spriteFloatProperties.Add(SpriteProps::MaskOpacity, maskOpacity);
}

void SpriteMasked::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SpriteColorCorrected::UpdateCustomPropertiesRuntime(values, all);
  if (all) {
    if (maskTexture) {
      values.SetTexture("_MaskTex"_shader, maskTexture);
      values.SetFloat("_MaskInvert"_shader, maskInvert ? 1.0f : 0.0f);
    }
    values.SetVector("_MaskTex_myST"_shader, AtlasCorrected(mask_ST));
  }
  // Stands outside the full update because it is animatable: a partial update must carry it to the
  // shader too.
  values.SetFloat("_MaskOpacity"_shader, maskOpacity.value);
}

// --- SpriteRainyWindow

COMPONENT(SpriteRainyWindow, SpriteColorCorrected) {
  FIELD(rainTexture);
  FIELD(rainMask);
  FIELD(packedST);
  FIELD(flowTexture);
  FIELD(distortionTexture);
  FIELD(rainParams);
  FIELD(rainTint);
  FIELD(windowTint);
}

void SpriteRainyWindow::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SpriteColorCorrected::UpdateCustomPropertiesRuntime(values, all);
  if (!all) return;
  // Unlike in SpriteBumped, the field is not reset outside an atlas, so there it reaches the
  // shader as it was set, by default (1, 1, 0, 0).
  values.SetVector("_Packed_ST"_shader, AtlasCorrected(packedST));
  SetIfThere(values, "_RainTex"_shader, rainTexture);
  SetIfThere(values, "_RainMask"_shader, rainMask);
  SetIfThere(values, "_FlowMap"_shader, flowTexture);
  SetIfThere(values, "_Distortion"_shader, distortionTexture);
  values.SetVector("_RainParams"_shader, rainParams);
  values.SetColor("_WindowTint"_shader, windowTint);
  values.SetColor("_RainTint"_shader, rainTint);
}

// --- SpriteRefracted

COMPONENT(SpriteRefracted, SpriteColorCorrected) {
  FIELD(distortionTexture);
  FIELD(distortionAmplitude);
  FIELD(colorOffsetTexture);
  FIELD(colorOffsetAmount);
  FIELD(packed_ST);
}

void SpriteRefracted::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SpriteColorCorrected::UpdateCustomPropertiesRuntime(values, all);
  if (!all) return;
  // Either texture may be missing without the other. The two amounts are written all the same and
  // then act on the material's textures, unless the block already holds others.
  SetIfThere(values, "_DistTex"_shader, distortionTexture);
  SetIfThere(values, "_ColorOffsetTex"_shader, colorOffsetTexture);
  values.SetFloat("_DistortionAmplitude"_shader, distortionAmplitude);
  values.SetFloat("_ColorOffsetAmount"_shader, colorOffsetAmount);
  values.SetVector("_Packed_ST"_shader, AtlasCorrected(packed_ST));
}

}  // namespace VesperinYsra
