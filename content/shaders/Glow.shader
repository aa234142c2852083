// Light itself: brightens what is behind it. Bright fog swallows it.
include Sprite
property vector _Room -1000000 -1000000 1000000 1000000   // left, bottom, right, top of where it shines
pass add tight
vec4 Paint() {
  vec2 inside = min(place.xy - _Room.xy, _Room.zw - place.xy);
  float shown = clamp(min(inside.x, inside.y) * ROOM_EDGE, 0.0, 1.0) * (1.0 - max(max(fog.r, fog.g), fog.b) * 0.5);
  return InItsWorld(Corrected(MainTexture(uv))) * shown;
}
