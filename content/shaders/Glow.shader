// Light itself: brightens what is behind it. Bright fog swallows it.
include Sprite
pass add tight
vec4 Paint() { return InItsWorld(Corrected(MainTexture(uv))) * (1.0 - max(max(fog.r, fog.g), fog.b) * 0.5); }
