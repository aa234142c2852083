// The slats of a conveyor belt. Its pattern is two units long, and _MainTex_ST.z says how far it has moved.
include SpriteExtras
property vector _MainTex_ST 1 1 0 0
pass alpha
vec4 Paint() {
  vec4 c = Corrected(MainTexture(uv));
  float slat = fract((place.x * 0.5 + _MainTex_ST.z) * 5.0);
  c.rgb *= mix(0.45, 1.25, smoothstep(0.1, 0.2, abs(slat - 0.5)));
  return Finished(c);
}
