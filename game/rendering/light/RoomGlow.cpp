/*
 * Tells the glow's shader the corners of the room around it, before a draw and only when that room
 * has changed.
 */
#include "game/rendering/light/RoomGlow.h"

#include "engine/object/TypeTable.h"
#include "engine/render/Light.h"
#include "engine/render/Renderer.h"
#include "game/rendering/shading/ShaderName.h"

namespace VesperinYsra {

COMPONENT(RoomGlow, Component) {}

void RoomGlow::OnWillDraw(Camera&) {
  const Rect room = LightRoom::Around(transform->Position());
  if (std::exchange(knownRoom, room) == room) return;
  Renderer& renderer = *GetComponent<Renderer>();
  // Starts from the block that the renderer has already, so that other values in it are kept.
  PropertyBlock values = renderer.GetPropertyBlock();
  values.SetVector("_Room"_shader, {room.min.x, room.min.y, room.max.x, room.max.y});
  renderer.SetPropertyBlock(values);
}

}  // namespace VesperinYsra
