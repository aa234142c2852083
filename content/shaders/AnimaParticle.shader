// A particle in the colour that the game gives it through its own stream (ParticleSystem.useCustom).
property vector _Custom1 1 1 1 1
pass add
vec4 Paint() {
  vec4 c = MainTexture(uv) * tint.a;
  return vec4(c.rgb * tint.rgb * _Custom1.rgb * _Custom1.a, 0.0);
}
