// Draws a soft dark shape into a white mask.
pass multiply
vec4 Paint() { vec4 c = MainTexture(uv); return vec4(vec3(1.0 - c.a * c.r), 1.0); }
