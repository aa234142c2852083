#include "engine/render/effects/Bloom.h"

#include "engine/render/effects/Blur.h"
#include "engine/render/internal/Shader.h"

namespace engine {

COMPONENT(Bloom, Component) {
  FIELD(threshold);
  FIELD(intensity);
  FIELD(radius);
}

static const int isDefined = (Shader::Define("Bloom", R"(
texture _Shine black
property float _Threshold 1
property float _Intensity 1
pass none
vec4 Paint() {
  vec3 c = MainTexture(uv).rgb;
  float bright = max(max(c.r, c.g), c.b);
  return vec4(c * max(0.0, bright - _Threshold) / max(bright, 0.001), 1.0);
}
pass none
vec4 Paint() {
  vec3 c = MainTexture(uv).rgb;
  vec3 shine = texture(_Shine, uv).rgb * _Intensity;
  return vec4(c + shine * (1.0 - clamp(c, 0.0, 1.0) * 0.5), 1.0);
}
)"),
                              0);

void Bloom::OnPicture(RenderTexture& from, RenderTexture& to) {
  constexpr int smaller = 4;
  TemporaryTexture shine(from.Width() / smaller, from.Height() / smaller);
  material.SetFloat("_Threshold", threshold);
  material.SetFloat("_Intensity", intensity);
  shine->CopyFrom(from, &material, 0);
  Blur(shine, radius * float(shine->Height()), 3);
  material.SetTexture("_Shine", &*shine);
  to.CopyFrom(from, &material, 1);
}

}  // namespace engine
