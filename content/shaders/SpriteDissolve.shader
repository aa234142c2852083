// Goes away piece by piece, with a burning border. _DissolveParams: how much is gone, width of the border.
include SpriteExtras
property vector _DissolveParams 0 0.06 0 0
property vector _DissolveTex_CST 0 0 0 0
property color _BorderColor 1 0.6 0.2 1
texture _DissolveTex white
pass alpha tight
vec4 Paint() {
  vec4 c = Finished(Corrected(MainTexture(uv)));
  float left = texture(_DissolveTex, Within(_DissolveTex_CST)).r - _DissolveParams.x * 1.01;
  if (_DissolveParams.x <= 0.0) return c;
  if (left < 0.0) return vec4(0.0);
  float burning = 1.0 - smoothstep(0.0, max(_DissolveParams.y, 0.001), left);
  return vec4(mix(c.rgb, _BorderColor.rgb * c.a, burning * _BorderColor.a), c.a);
}
