// What the special sprites share. Not a shader of its own.
include Sprite
global vector _Time                       // seconds of scaled and of unscaled time

// Where a point of the sprite lies in a texture that covers it, by a vector that the game corrects for atlases.
vec2 Within(vec4 st) { return st.x == 0.0 && st.y == 0.0 ? uv : uv * st.xy + st.wz; }

vec4 Finished(vec4 color) { return Fogged(Lighted(color)); }
const vec3 animaColor = vec3(0.42, 1.0, 0.9);  // what carries anima has it
