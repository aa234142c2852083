/*
 * Draws two effects over the whole picture, each with a material that is built on first use and
 * dropped when the component is disabled. The radial blur finds its centre, fills in the material
 * and draws the streaks; with edgeBlur on, BlurEdges then blurs a smaller copy and combines it
 * with them. The fisheye needs one pass, and its falloff is chosen by shader keywords. An idle
 * effect copies the picture unchanged.
 */
#include "game/rendering/vision/AnimaVisionEffects.h"

#include "engine/object/TypeTable.h"
#include "engine/render/Camera.h"
#include "engine/render/Texture.h"

namespace VesperinYsra {

COMPONENT(AnimaVisionRadialBlur, Component) {
  FIELD(radialBlurShader);
  FIELD(velocitySnap);
  FIELD(velocityTarget);
  FIELD(centerOffscreen);
  FIELD(centerX);
  FIELD(centerY);
  FIELD(radiocityIterations);
  FIELD(blurStrength);
  FIELD(exposureLevel);
  FIELD(colorDecay);
  FIELD(density);
  FIELD(edgeBlur);
  FIELD(edgeBlurFalloff);
  FIELD(edgeBlurSaturation);
  FIELD(showMask);
  FIELD(downsample);
  FIELD(blurSize);
  FIELD(blurIterations);
}

COMPONENT(AnimaVisionFisheye, Component) {
  FIELD(animaVisionShader);
  FIELD(falloffType);
  FIELD(visualizeFalloff);
  FIELD(falloffTexture);
  FIELD(barrelValues);
  FIELD(falloffValues);
  OPERATION(SetShaderFalloffType);
}

// --- AnimaVisionRadialBlur

namespace {
// These are indices into the passes of the radial blur shader and must keep to their order there.
constexpr int streakPass = 0, downsamplePass = 1, combinePass = 2, blurDownPass = 3, blurAcrossPass = 4;
}

void AnimaVisionRadialBlur::OnCreated() {
  // A target that was set beforehand wins over the player. If neither exists, Center falls back to
  // centerX and centerY.
  if (velocityTarget) return;
  if (const Ref<SceneObject> player = SceneObject::FindByTag("Player"))
    velocityTarget = player->GetTransform();
}

Vector2 AnimaVisionRadialBlur::Center() {
  if (velocitySnap == VelocityTarget::Free) {
    // This clamps the fields themselves, so values outside 0 to 1 are lost, not just left out of
    // the result.
    if (!centerOffscreen) centerX = Clamp01(centerX), centerY = Clamp01(centerY);
    return {centerX, centerY};
  }
  if (velocitySnap != VelocityTarget::Target) return {};
  if (!velocityTarget) return {centerX, centerY};
  const Vector2 place = GetComponent<Camera>()->WorldToViewport(velocityTarget->Position());
  // The place is clamped before the offset is added: a target at (1.3, 0.4) with an offset of
  // (-0.1, 0) gives (0.9, 0.4). With centerOffscreen the place is used as it is, without the
  // offset.
  return centerOffscreen ? place : Vector2(Clamp01(place.x) + centerX, Clamp01(place.y) + centerY);
}

void AnimaVisionRadialBlur::OnPicture(RenderTexture& from, RenderTexture& to) {
  if (IsIdle()) return to.CopyFrom(from);
  if (!curMaterial) curMaterial = std::make_unique<Material>(radialBlurShader);
  Material& material = *curMaterial;
  const Vector2 center = Center();
  material.SetKeyword("SHOWMASK", showMask);
  material.SetFloat("_BlurStrength", blurStrength);
  material.SetFloat("_ExposureLevel", exposureLevel);
  material.SetFloat("_ColorDecay", colorDecay);
  material.SetFloat("_Density", density);
  material.SetFloat("_RadiocityIterations", radiocityIterations);
  material.SetVector("_FalloffValues", {center.x, center.y, edgeBlurFalloff, edgeBlurSaturation});
  // BlurEdges left a temporary texture of the previous picture in this slot, and its scope has
  // ended since.
  material.SetTexture("_RadialTex", nullptr);
  if (!edgeBlur) return to.CopyFrom(from, &material, streakPass);

  TemporaryTexture radial(from.Width(), from.Height(), from.GetFormat());
  radial->CopyFrom(from, &material, streakPass);
  BlurEdges(radial, to);
}

void AnimaVisionRadialBlur::BlurEdges(RenderTexture& radial, RenderTexture& to) {
  Material& material = *curMaterial;
  // With downsample at 1 the divisor is 2, so 1920 by 1080 becomes 960 by 540. The lower bound of
  // 1 keeps a tiny picture from getting a size of zero.
  const int divisor = 1 << downsample;
  const int width = std::max(1, radial.Width() / divisor), height = std::max(1, radial.Height() / divisor);
  TemporaryTexture small(width, height, radial.GetFormat()), other(width, height, radial.GetFormat());
  small->CopyFrom(radial, &material, downsamplePass);
  for (int i = 0; i < blurIterations; ++i) {
    // Each round reaches further: a blurSize of 3 and a divisor of 2 give 1.5, then 2.5.
    const float spread = blurSize / float(divisor) + float(i);
    material.SetVector("_Parameter", {spread, -spread, 0, 0});
    other->CopyFrom(small, &material, blurDownPass);
    // Every round ends in `small`, so the combine pass finds its input there even with no rounds
    // at all.
    small->CopyFrom(other, &material, blurAcrossPass);
  }
  material.SetTexture("_RadialTex", &radial);
  to.CopyFrom(small, &material, combinePass);
}

// --- AnimaVisionFisheye

void AnimaVisionFisheye::SetShaderFalloffType() {
  if (!curMaterial) curMaterial = std::make_unique<Material>(animaVisionShader);
  // None turns all three keywords off. OnPicture calls this only when it has no material, so a
  // later change of type needs its own call.
  curMaterial->SetKeyword("RADIAL_FALLOFF", falloffType == FalloffType::Radial);
  curMaterial->SetKeyword("SQUARE_FALLOFF", falloffType == FalloffType::Square);
  curMaterial->SetKeyword("CUSTOM_FALLOFF", falloffType == FalloffType::Custom);
}

void AnimaVisionFisheye::OnPicture(RenderTexture& from, RenderTexture& to) {
  if (IsIdle()) return to.CopyFrom(from);
  if (!curMaterial) SetShaderFalloffType();
  if (falloffType == FalloffType::Custom && falloffTexture)
    curMaterial->SetTexture("_FalloffTex", falloffTexture);
  curMaterial->SetVector("_BarrelValues", barrelValues);
  curMaterial->SetVector("_FalloffValues", falloffValues);
  to.CopyFrom(from, curMaterial.get());
}

}  // namespace VesperinYsra
