// Light falls on it in steps, as if it were cut from paper of several tones.
include SpriteExtras
property float _AttenuationStrength 2
pass alpha tight solid
vec4 Paint() {
  vec4 c = Corrected(MainTexture(uv));
  vec3 lamps = Light(place) - _Ambient.rgb;
  float bright = max(max(lamps.r, lamps.g), lamps.b);
  float steps = 1.0 + _AttenuationStrength;
  if (bright > 0.001) lamps *= floor(bright * steps + 0.5) / steps / bright;
  return Fogged(InItsWorld(vec4(c.rgb * (_Ambient.rgb + lamps), c.a)));
}
