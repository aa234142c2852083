/*
 * Changes a picture's colours in one copy: gamma, contrast and brightness first, then a curve for
 * each channel, then saturation. The curves reach the shader as a table of 256 texels, which
 * OnPicture refills when a curve differs from its copy in inTable.
 */
#include "engine/render/effects/ColorCurves.h"

#include "engine/render/internal/Shader.h"

namespace engine {

COMPONENT(ColorCurves, Component) {
  FIELD(red);
  FIELD(green);
  FIELD(blue);
  FIELD(saturation);
  FIELD(gamma);
  FIELD(contrast);
  FIELD(brightness);
}

// The exponent is 1 + gamma, so -0.5 turns 0.25 into 0.5. The lookup is moved to the middles of
// texels: 0 reads at 0.5 / 256 and 1 at 255.5 / 256.
static const int isDefined = (Shader::Define("ColorCurves", R"(
texture _Curves white
property float _Saturation 1
property vector _Look 0 0 0 0
pass none
vec4 Paint() {
  vec3 c = MainTexture(uv).rgb;
  c = pow(max(c, vec3(0.0)), vec3(max(0.05, 1.0 + _Look.x)));
  c = clamp((c - 0.5) * (1.0 + _Look.y) + 0.5 + _Look.z, 0.0, 1.0);
  vec3 at = c * (255.0 / 256.0) + 0.5 / 256.0;
  c = vec3(texture(_Curves, vec2(at.r, 0.5)).r, texture(_Curves, vec2(at.g, 0.5)).g, texture(_Curves, vec2(at.b, 0.5)).b);
  return vec4(mix(vec3(dot(c, vec3(0.299, 0.587, 0.114))), c, _Saturation), 1.0);
}
)"),
                              0);

bool ColorCurves::IsIdle() const {
  static const Curve straight = Curve::Linear(0, 0, 1, 1);
  constexpr float unseen = 0.002f;  // less than one step of a colour
  return std::abs(gamma) < unseen && contrast == 0 && brightness == 0 && saturation == 1 && red == straight &&
         green == straight && blue == straight;
}

void ColorCurves::OnPicture(RenderTexture& from, RenderTexture& to) {
  const Curve* curves[] = {&red, &green, &blue};
  if (inTable[0] != red || inTable[1] != green || inTable[2] != blue) {
    std::span<Color32> texels = table.WriteTexels();
    for (size_t i = 0; i < texels.size(); ++i) {
      // Texel 51 holds the curves at 0.2, just where the shader looks for 0.2.
      float at = float(i) / 255;
      texels[i] = Color(red.At(at), green.At(at), blue.At(at));
    }
    for (int i = 0; i < 3; ++i) inTable[i] = *curves[i];
  }
  material.SetTexture("_Curves", table);
  material.SetFloat("_Saturation", saturation);
  material.SetVector("_Look", {gamma, contrast, brightness, 0});
  to.CopyFrom(from, &material);
}

}  // namespace engine
