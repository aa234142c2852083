// Shows the people whom a mirror world's camera sees (_MirrorWorld).
include MirrorGlass
property vector _MirrorDepth 0.03 -0.012 0 0   // they stand a little behind the glass, or each would hide their own image
global texture _MirrorWorld clear
pass alpha tight solid
vec4 Paint() {
  vec2 at = gl_FragCoord.xy / _ScreenSize.xy + _MirrorDepth.xy;
  return OverGlass(Finished(Corrected(MainTexture(uv))), Reflected(_MirrorWorld, at) * _ReflectionAmount);
}
