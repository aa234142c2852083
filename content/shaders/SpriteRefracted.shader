// Shimmers like air over a fire.
include SpriteExtras
property float _DistortionAmplitude 10
property float _ColorOffsetAmount 1
property vector _Packed_ST 0 0 0 0
texture _DistTex black
texture _ColorOffsetTex black
pass alpha
vec4 Paint() {
  vec2 at = Within(_Packed_ST);
  vec2 bent = (texture(_DistTex, at + _Time.x * vec2(0.03, 0.07)).rg - 0.5) * _DistortionAmplitude * 0.0003;
  vec2 apart = (texture(_ColorOffsetTex, at).rg - 0.5) * _ColorOffsetAmount * 0.0012;
  vec4 c = MainTexture(uv + bent);
  c.r = MainTexture(uv + bent + apart).r;
  c.b = MainTexture(uv + bent - apart).b;
  return Finished(Corrected(c));
}
