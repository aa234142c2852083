// The anima in the Zuvi's view. Three patterns take turns by _ChannelFactor, all turned by _Angle, in degrees.
property vector _ChannelFactor 0.333 0.333 0.333 0
property float _Angle 0
texture _Pattern white
pass alpha
vec4 Paint() {
  float c = cos(radians(_Angle)), s = sin(radians(_Angle));
  float wave = dot(texture(_Pattern, mat2(c, s, -s, c) * place.xy * 0.6).rgb, _ChannelFactor.rgb);
  vec4 color = MainTexture(uv);
  return vec4(color.rgb * tint.rgb * (0.7 + 0.7 * wave), color.a) * tint.a;
}
