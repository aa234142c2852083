// A pipe or vessel that fills with anima, from the dark to the bright end of its fill texture.
include SpriteAnimaHint
property float _FillAmount 1
property float _DistortionAmplitude 0
property vector _FillTex_ST 0 0 0 0
texture _FillTex white
texture _Refraction black
pass alpha
vec4 Paint() {
  vec2 at = Within(_FillTex_ST);
  vec2 bent = (texture(_Refraction, at + _Time.y * 0.05).rg - 0.5) * _DistortionAmplitude * 0.01;
  vec4 way = texture(_FillTex, at + bent);
  vec4 c = Corrected(MainTexture(uv));
  float filled = _FillAmount <= 0.0 ? 0.0 : 1.0 - smoothstep(_FillAmount - 0.02, _FillAmount + 0.001, way.r * 0.98);
  vec3 empty = Lighted(vec4(vec3(Brightness(c.rgb)), c.a)).rgb;
  return Fogged(vec4(mix(empty, Hinted(c).rgb * max(_FlickerStrength, 1.0), filled), c.a));
}
