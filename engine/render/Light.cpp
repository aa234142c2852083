/*
 * Keeps the lists of lights and rooms that are switched on; the components join them in OnEnabled
 * and leave in OnDisabled. A reset puts the ambient colour and the light limit back to their
 * defaults but does not touch the lists, which depend on the components alone.
 */
#include "engine/render/Light.h"

#include <algorithm>

#include "engine/render/internal/VisibleLights.h"
#include "engine/time/FrameLoop.h"

namespace engine {

COMPONENT(Light, Component) {
  FIELD(color);
  FIELD(intensity);
  FIELD(range);
}

COMPONENT(LightRoom, Component) { FIELD(area); }

namespace {

std::vector<Light*> lights;
std::vector<LightRoom*> rooms;
Color ambient = Color::White();
AtStage forget(Stage::Reset, [] {
  ambient = Color::White();
  Light::mostInPicture = VisibleLights::most;
});

}  // namespace

int Light::mostInPicture = VisibleLights::most;

Color Light::Ambient() { return ambient; }
void Light::SetAmbient(Color color) { ambient = color; }

const std::vector<Light*>& Light::All() { return lights; }
void Light::OnEnabled() { lights.push_back(this); }
void Light::OnDisabled() { std::erase(lights, this); }

void LightRoom::OnEnabled() { rooms.push_back(this); }
void LightRoom::OnDisabled() { std::erase(rooms, this); }

Rect LightRoom::Around(Vector2 place) {
  constexpr float everywhere = 1e6f;
  Rect smallest{{-everywhere, -everywhere}, {everywhere, everywhere}};
  for (const LightRoom* room : rooms) {
    const Transform& at = *room->transform;
    const Rect rect = Rect::OfCorners(at.ToWorld(room->area.min), at.ToWorld(room->area.max));
    // Areas decide between nested rooms: a place in a room of 10 by 4.5 inside one of 40 by 20
    // gets the area of 45, not 800. On a tie the room that was enabled first stays.
    if (rect.Contains(place) && rect.Width() * rect.Height() < smallest.Width() * smallest.Height())
      smallest = rect;
  }
  return smallest;
}

}  // namespace engine
