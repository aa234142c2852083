// A mirror into the other world, published as _ZoradWorld. It opens from its middle.
include SpriteExtras
property color _MirrorTint white
property float _BlurOffset 1
property float _ReflectionAmount 0.5
property vector _offset 0 0 0 0
property vector _Packed_ST 0 0 0 0
property vector _DissolveParams 0 0.06 0 0
property color _BorderColor 0.35 0.84 0.76 1
texture _DissolveTex white
global texture _ZoradWorld black
global vector _ScreenSize
pass alpha
vec4 Paint() {
  vec4 c = Finished(Corrected(MainTexture(uv)));
  vec4 world = texture(_ZoradWorld, gl_FragCoord.xy / _ScreenSize.xy + _offset.xy) * _MirrorTint;
  vec2 at = Within(_Packed_ST);
  float closed = texture(_DissolveTex, at + _Time.y * 0.02).r * 0.3 + length(at - 0.5) * 1.2 - 1.0 + _DissolveParams.x;
  float border = 1.0 - smoothstep(0.0, max(_DissolveParams.y, 0.001), abs(closed));
  vec3 seen = mix(c.rgb, world.rgb * c.a, closed < 0.0 ? max(_ReflectionAmount, 0.8) : 0.0);
  return vec4(mix(seen, _BorderColor.rgb * c.a, border * _BorderColor.a), c.a);
}
