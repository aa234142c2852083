// A pipe or vessel that fills with anima, from the dark to the bright end of its fill texture. What is empty is dark grey.
include SpriteAnimaHint
property float _FillAmount 1
property float _DistortionAmplitude 0
property vector _FillTex_ST 0 0 0 0
texture _FillTex white
texture _Refraction black
pass alpha tight solid
vec4 Paint() {
  vec2 at = Within(_FillTex_ST);
  vec2 bent = (texture(_Refraction, at + _Time.y * 0.05).rg - 0.5) * _DistortionAmplitude * 0.01;
  float way = texture(_FillTex, at + bent).r;
  float filled = _FillAmount <= 0.0 ? 0.0 : 1.0 - smoothstep(_FillAmount - 0.02, _FillAmount + 0.001, way * 0.98);
  vec4 c = Corrected(MainTexture(uv));
  // The anima is drawn bright; the metal around it is dark already.
  float bright = Brightness(c.rgb);
  vec3 grey = vec3(min(bright, 0.22 * c.a + 0.15 * bright));
  vec3 empty = SECOND ? grey * vec3(0.7, 0.9, 1.0) : Lighted(vec4(grey, c.a)).rgb;
  float wave = Wave();
  vec3 anima = Anima(c, wave);
  vec3 full = ((SECOND ? anima * 0.7 : c.rgb) + anima * _OutlineAdd * 0.1 * wave) * Exposure();
  return Highlighted(mix(empty, full, filled), c.a);
}
