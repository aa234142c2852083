// Only seen where its mask is bright, or dark.
include SpriteExtras
property float _MaskOpacity 1
property float _MaskInvert 0
property vector _MaskTex_myST 0 0 0 0
texture _MaskTex white
pass alpha tight
vec4 Paint() {
  vec4 mask = texture(_MaskTex, Within(_MaskTex_myST));
  float seen = Brightness(mask.rgb) * mask.a;
  if (_MaskInvert > 0.5) seen = 1.0 - seen;
  return Finished(Corrected(MainTexture(uv))) * mix(1.0, seen, _MaskOpacity);
}
