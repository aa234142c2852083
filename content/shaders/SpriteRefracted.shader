// Shimmers like air over a fire. An amplitude of 100 bends it by a tenth of its size.
include SpriteExtras
property float _DistortionAmplitude 10
property float _ColorOffsetAmount 1
property vector _Packed_ST 0 0 0 0
texture _DistTex black
texture _ColorOffsetTex black
pass alpha
vec4 Paint() {
  vec2 at = Within(_Packed_ST);
  vec2 bent = (texture(_DistTex, at + _Time.x * vec2(0.03, 0.07)).rg - 0.5) * _DistortionAmplitude * 0.002;
  vec2 apart = (texture(_ColorOffsetTex, at).rg - 0.5) * _ColorOffsetAmount * 0.006;
  vec4 c = Shifted(bent);
  c.r = Shifted(bent + apart).r;
  c.b = Shifted(bent - apart).b;
  return Finished(Corrected(c));
}
