// Shows what a mirror world's camera sees, as it was published under the name _MirrorWorld.
include SpriteExtras
property color _MirrorTint white
property float _BlurOffset 1
property float _ReflectionAmount 0.5
property vector _offset 0 0 0 0
global texture _MirrorWorld black
global vector _ScreenSize
vec4 Reflected() {
  vec2 at = vec2(gl_FragCoord.x / _ScreenSize.x, gl_FragCoord.y / _ScreenSize.y) + _offset.xy;
  vec2 soft = _BlurOffset / _ScreenSize.xy;
  return (texture(_MirrorWorld, at + soft) + texture(_MirrorWorld, at - soft) +
          texture(_MirrorWorld, at + vec2(soft.x, -soft.y)) + texture(_MirrorWorld, at + vec2(-soft.x, soft.y))) * 0.25;
}
pass alpha
vec4 Paint() {
  vec4 c = Finished(Corrected(MainTexture(uv)));
  return vec4(mix(c.rgb, Reflected().rgb * _MirrorTint.rgb * c.a, _ReflectionAmount * _MirrorTint.a), c.a);
}
