// Shines over what is behind it.
include SpriteExtras
property float _AdditiveDegree 2
pass add tight
vec4 Paint() { return vec4(Fogged(InItsWorld(Corrected(MainTexture(uv)))).rgb * _AdditiveDegree * 0.5, 0.0); }
