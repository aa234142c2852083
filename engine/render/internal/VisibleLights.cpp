/*
 * Picks the lights for one picture and tells which of them touch a given box. The constructor
 * fills three parallel arrays, nearest light first. The bits that Reaching answers are indices
 * into these arrays, so a mask has meaning only together with the object that made it.
 */
#include "engine/render/internal/VisibleLights.h"

#include <algorithm>
#include <bit>

#include "engine/render/Camera.h"
#include "engine/render/Light.h"

namespace engine {

VisibleLights::VisibleLights(const Sight& sight) {
  struct Candidate {
    float away;
    const Light* light;
    Rect room;
  };
  std::vector<Candidate> candidates;
  for (const Light* light : Light::All()) {
    if (light->intensity <= 0 || light->range <= 0) continue;
    const Vector3 at = light->transform->Position();
    const float range = light->range;
    const Rect room = LightRoom::Around(at).Grown(roomEdge);
    const Bounds lit{{std::max(at.x - range, room.min.x), std::max(at.y - range, room.min.y), at.z - range},
                     {std::min(at.x + range, room.max.x), std::min(at.y + range, room.max.y), at.z + range}};
    if (sight.Sees(lit))
      candidates.push_back({Distance(Vector2(at), Vector2(sight.eye)) - range, light, room});
  }
  // What counts is the distance to a light's rim: one 10 away with range 6 comes before one 5 away
  // with range 0.5.
  std::ranges::sort(candidates, {}, &Candidate::away);
  count = std::min(int(candidates.size()), std::clamp(Light::mostInPicture, 0, most));
  for (int i = 0; i < count; ++i) {
    const auto& [away, light, room] = candidates[size_t(i)];
    const Vector3 at = light->transform->Position();
    const Color color = light->color * light->intensity;
    places[i] = {at.x, at.y, at.z, 1 / (light->range * light->range)};
    colors[i] = {color.r, color.g, color.b, 1};
    rooms[i] = {room.min.x, room.min.y, room.max.x, room.max.y};
  }
}

VisibleLights::Mask VisibleLights::Reaching(const Bounds& bounds) const {
  Mask mask = 0;
  // Ends at the eighth light that reaches the box, so those nearest to the eye win.
  for (int i = 0; i < count && std::popcount(mask) < mostOnSurface; ++i) {
    const Vector4 &at = places[i], &room = rooms[i];
    if (bounds.max.x < room.x || bounds.max.y < room.y || bounds.min.x > room.z || bounds.min.y > room.w)
      continue;
    // Leads from the light to the nearest point of the box. With range 4, a box 3 away gives 9 /
    // 16 and is lit; at exactly 4 it is not.
    const Vector3 way{Clamp(at.x, bounds.min.x, bounds.max.x) - at.x,
                      Clamp(at.y, bounds.min.y, bounds.max.y) - at.y,
                      Clamp(at.z, bounds.min.z, bounds.max.z) - at.z};
    if (Dot(way, way) * at.w < 1) mask |= Mask(1) << i;
  }
  return mask;
}

}  // namespace engine
