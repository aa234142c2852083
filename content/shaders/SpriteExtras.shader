// What the special sprites share. Not a shader of its own.
include Sprite
property vector _SpriteRect 0 0 1 1       // the sprite's corners in its texture
global vector _Time                       // seconds of scaled and of unscaled time

vec2 SpriteSize() { return _SpriteRect.zw - _SpriteRect.xy; }
// From 0 to 1 across the sprite.
vec2 OwnUv() { return (uv - _SpriteRect.xy) / SpriteSize(); }
// Where a point of the sprite lies in a texture that covers it, by a vector that the game corrects for atlases.
vec2 Within(vec4 st) { return st.x == 0.0 && st.y == 0.0 ? OwnUv() : uv * st.xy + st.wz; }
// The picture a part of the sprite's size away, but not beyond its rectangle: there lie other drawings.
vec4 Shifted(vec2 by) { return MainTexture(clamp(uv + by * SpriteSize(), min(_SpriteRect.xy, uv), max(_SpriteRect.zw, uv))); }

vec4 Finished(vec4 color) { return Fogged(Lighted(color)); }
const vec3 animaColor = vec3(0.42, 1.0, 0.9);  // what carries anima has it
