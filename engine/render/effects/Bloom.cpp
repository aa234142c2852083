/*
 * Lays a blurred copy of a picture's bright parts over it. The first pass extracts them into a
 * texture an eighth as wide and high, Blur softens that, and the second pass draws it onto the
 * target.
 */
#include "engine/render/effects/Bloom.h"

#include "engine/render/effects/Blur.h"
#include "engine/render/internal/Shader.h"

namespace engine {

COMPONENT(Bloom, Component) {
  FIELD(threshold);
  FIELD(intensity);
  FIELD(radius);
}

// At a threshold of 0.7, a brightest channel of 0.9 keeps 0.2 / 0.9 of the colour, about 22
// percent. The 0.001 avoids dividing by zero for black.
static const int isDefined = (Shader::Define("Bloom", R"(
property float _Threshold 1
property float _Intensity 1
vec3 Shine(float x, float y) {
  vec3 c = MainTexture(uv + vec2(x, y) * _MainTex_TexelSize.xy).rgb;
  float bright = max(max(c.r, c.g), c.b);
  return c * max(0.0, bright - _Threshold) / max(bright, 0.001);
}
pass none
vec4 Paint() { return vec4((Shine(-2.0, -2.0) + Shine(2.0, -2.0) + Shine(-2.0, 2.0) + Shine(2.0, 2.0)) * 0.25, 1.0); }
pass alpha
vec4 Paint() {
  vec3 shine = MainTexture(uv).rgb * _Intensity;
  return vec4(shine, (shine.r + shine.g + shine.b) / 6.0);  // what is bright already gains less
}
)"),
                              0);

void Bloom::OnPicture(RenderTexture& from, RenderTexture& to) {
  constexpr int smaller = 8;
  TemporaryTexture shine(from.Width() / smaller, from.Height() / smaller);
  material.SetFloat("_Threshold", threshold);
  material.SetFloat("_Intensity", intensity);
  shine->CopyFrom(from, &material, 0);
  // For 1080 rows the small texture has 135, so 0.03 gives about 4 texels.
  Blur(shine, radius * float(shine->Height()), 3);
  to.CopyFrom(shine, &material, 1);
}

}  // namespace engine
