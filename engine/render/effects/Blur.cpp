/*
 * Softens a texture by copying it to a temporary one and back, sideways on the way there and
 * upwards on the way back.
 */
#include "engine/render/effects/Blur.h"

#include "engine/render/Material.h"
#include "engine/render/internal/Shader.h"

namespace engine {

// The weights add up to 1 (0.227 + 2 * 0.316 + 2 * 0.0705), so brightness is kept.
static const int isDefined = (Shader::Define("Blur", R"(
property vector _Step 0 0 0 0
pass none
vec4 Paint() {
  vec2 s = _Step.xy * _MainTex_TexelSize.xy;
  return MainTexture(uv) * 0.227 + (MainTexture(uv + s * 1.385) + MainTexture(uv - s * 1.385)) * 0.316 +
         (MainTexture(uv + s * 3.231) + MainTexture(uv - s * 3.231)) * 0.0705;
}
)"),
                              0);

void Blur(RenderTexture& texture, float radius, int rounds) {
  static Material along("Blur");
  TemporaryTexture other(texture.Width(), texture.Height(), texture.GetFormat());
  for (int i = 0; i < rounds; ++i) {
    // Widens with the rounds: radius 4 in three rounds gives steps of 1, 2 and 3.
    float step = radius / 4 * float(i + 1);
    along.SetVector("_Step", {step, 0, 0, 0});
    other->CopyFrom(texture, &along);
    along.SetVector("_Step", {0, step, 0, 0});
    texture.CopyFrom(other, &along);
  }
}

}  // namespace engine
