#include "engine/render/effects/DepthOfField.h"

#include <algorithm>

#include "engine/render/Camera.h"
#include "engine/render/effects/Blur.h"
#include "engine/render/internal/Shader.h"

namespace engine {

COMPONENT(DepthOfField, Component) {
  FIELD(focalTransform);
  FIELD(focalSize);
  FIELD(enabledOnPlatform);
  FIELD(aperture);
  FIELD(nearBlur);
  FIELD(highResolution);
  FIELD(blurSampleCount);
  FIELD(maxBlur);
}

// The second pass leaves out what is sharp, so that it does not shine into the soft parts around it.
static const int isDefined = (Shader::Define("DepthOfField", R"(
texture _Depth black
texture _Soft black
property vector _Focus 1 1 0 0
float Softness() {
  float away = texture(_Depth, uv).r * 2.0 - 1.0;
  if (away < 0.0) away *= -_Focus.z;
  return clamp((away * _Focus.x - _Focus.y) * _Focus.w, 0.0, 1.0);
}
pass none
vec4 Paint() { return vec4(MainTexture(uv).rgb, 1.0) * (Softness() + 0.002); }
pass none
vec4 Paint() {
  vec4 soft = texture(_Soft, uv);
  return vec4(mix(MainTexture(uv).rgb, soft.rgb / max(soft.a, 0.002), Softness()), 1.0);
}
)"),
                              0);

/// Depth to either side of the focus that the picture of depths tells apart.
static constexpr float reach = 40;

void DepthOfField::OnCreated() {
  initialFocalSize = focalSize;
  initialAperture = aperture;
  camera = GetComponent<Camera>();
  Shader::PrepareDepthPictures();
}

void DepthOfField::OnDisabled() {
  if (camera) camera->depthFrom = camera->depthTo = 0;
}

void DepthOfField::OnBeforeVisibility() {
  if (!camera) return;
  Sight sight = camera->GetSight();
  Vector3 focus = focalTransform ? focalTransform->Position() : Vector3(sight.eye.x, sight.eye.y, 0);
  float distance = Dot(focus - sight.eye, sight.forward);
  camera->depthFrom = distance - reach;
  camera->depthTo = distance + reach;
}

void DepthOfField::OnPicture(RenderTexture& from, RenderTexture& to) {
  const Texture* depth = camera ? camera->DepthPicture() : nullptr;
  if (!depth || aperture <= 0) return to.CopyFrom(from);
  int smaller = highResolution ? 2 : 4;
  TemporaryTexture soft(from.Width() / smaller, from.Height() / smaller, RenderTexture::Format::Half);
  material.SetTexture("_Depth", const_cast<Texture*>(depth));
  material.SetVector("_Focus", {reach, focalSize / 2, nearBlur ? 1.0f : 0.0f, aperture / 5});
  soft->CopyFrom(from, &material, 0);
  Blur(soft, maxBlur * float(soft->Height()), 1 + std::clamp(blurSampleCount, 0, 2));
  material.SetTexture("_Soft", &*soft);
  to.CopyFrom(from, &material, 1);
}

}  // namespace engine
