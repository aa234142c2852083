// A mirror into the other world, published as _ZoradWorld. It opens from its middle.
// _DissolveParams: how far it is closed, width of the border.
include MirrorGlass
property vector _Packed_ST 0 0 0 0
property vector _DissolveParams 0 0.06 0 0
property color _BorderColor 0.35 0.84 0.76 1
texture _DissolveTex white
global texture _ZoradWorld black
pass alpha tight solid
vec4 Paint() {
  vec2 at = Within(_Packed_ST);
  float closed = texture(_DissolveTex, at + _Time.y * 0.02).r * 0.3 + length(at - 0.5) * 1.2 - 1.0 + _DissolveParams.x;
  float border = 1.0 - smoothstep(0.0, max(_DissolveParams.y, 0.001), abs(closed));
  vec4 world = Reflected(_ZoradWorld, gl_FragCoord.xy / _ScreenSize.xy) * (closed < 0.0 ? _ReflectionAmount : 0.0);
  vec4 c = OverGlass(Finished(Corrected(MainTexture(uv))), world);
  return vec4(mix(c.rgb, _BorderColor.rgb * c.a, border * _BorderColor.a), c.a);
}
