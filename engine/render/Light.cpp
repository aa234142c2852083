#include "engine/render/Light.h"

#include <algorithm>

#include "engine/time/FrameLoop.h"

namespace engine {

COMPONENT(Light, Component) {
  FIELD(color);
  FIELD(intensity);
  FIELD(range);
}

namespace {

std::vector<Light*> lights;
Color ambient = Color::White();
AtStage forget(Stage::Reset, [] {
  ambient = Color::White();
  Light::mostInPicture = 8;
});

}  // namespace

int Light::mostInPicture = 8;

Color Light::Ambient() { return ambient; }
void Light::SetAmbient(Color color) { ambient = color; }

void Light::OnEnabled() { lights.push_back(this); }
void Light::OnDisabled() { std::erase(lights, this); }

int Light::Strongest(Vector3 around, Vector4* places, Vector4* colors) {
  struct Candidate {
    float away;
    const Light* light;
  };
  std::vector<Candidate> candidates;
  for (const Light* light : lights)
    if (light->intensity > 0 && light->range > 0)
      candidates.push_back(
          {Distance(Vector2(light->transform->Position()), Vector2(around)) - light->range, light});
  std::ranges::sort(candidates, {}, &Candidate::away);
  int count = std::min(int(candidates.size()), std::clamp(mostInPicture, 0, 8));
  for (int i = 0; i < count; ++i) {
    const Light& light = *candidates[size_t(i)].light;
    Vector3 at = light.transform->Position();
    places[i] = {at.x, at.y, at.z, 1 / (light.range * light.range)};
    colors[i] = {light.color.r * light.intensity, light.color.g * light.intensity,
                 light.color.b * light.intensity, 1};
  }
  return count;
}

}  // namespace engine
