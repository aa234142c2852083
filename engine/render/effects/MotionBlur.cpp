/*
 * Mixes the previous result into a picture, or smears it along the camera's movement. OnPicture
 * stores its result and the camera's place for the next call. As that result contains earlier
 * ones, a trace fades over several pictures.
 */
#include "engine/render/effects/MotionBlur.h"

#include "engine/render/Camera.h"
#include "engine/render/internal/Shader.h"

namespace engine {

COMPONENT(MotionBlur, Component) {
  FIELD(filterType);
  FIELD(strength);
}

// The second pass averages seven samples, from half of _Way behind to half ahead.
static const int isDefined = (Shader::Define("MotionBlur", R"(
texture _Last black
property float _Strength 0
property vector _Way 0 0 0 0
pass none
vec4 Paint() { return vec4(mix(MainTexture(uv).rgb, texture(_Last, uv).rgb, _Strength), 1.0); }
pass none
vec4 Paint() {
  vec3 sum = vec3(0.0);
  for (int i = -3; i <= 3; ++i) sum += MainTexture(uv + _Way.xy * float(i) / 6.0).rgb;
  return vec4(sum / 7.0, 1.0);
}
)"),
                              0);

void MotionBlur::OnPicture(RenderTexture& from, RenderTexture& to) {
  // Without a last picture of this size there is nothing to mix in, so the strength is 0 once.
  const bool isFirst = !last || last->Size() != from.Size();
  if (isFirst) last = std::make_unique<RenderTexture>(from.Width(), from.Height());
  const float much = isFirst ? 0 : Clamp01(strength);
  if (filterType == FilterType::Trace) {
    material.SetTexture("_Last", *last);
    // Even at full strength a fifth is new, or the picture would stand still.
    material.SetFloat("_Strength", much * 0.8f);
    to.CopyFrom(from, &material, 0);
  } else {
    Ref<Camera> camera = GetComponent<Camera>();
    // How far the plane in which people stand went by.
    Vector3 now = camera ? camera->WorldToViewport({lastPlace.x, lastPlace.y, 0}) : Vector3(0.5f, 0.5f);
    material.SetVector("_Way", {(now.x - 0.5f) * much, (now.y - 0.5f) * much, 0, 0});
    to.CopyFrom(from, &material, 1);
  }
  last->CopyFrom(to);
  lastPlace = transform->Position();
}

}  // namespace engine
