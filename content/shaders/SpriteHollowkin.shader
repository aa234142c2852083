// A creature. In the second variant its edge runs through the colours of anima.
// _OutlineParams: offset of the distortion, how much it frays the outline, width of that in units, seconds of a cycle.
include SpriteExtras
property vector _OutlineParams 0 0 0.05 3
property vector _ColorDistortionTexture_CST 0 0 0 0
property vector _SineColorChannels 0.333 0.333 0.333 0
property color _OutlineLowpassColor white
property color _OutlineHighpassColor white
texture _ColorDistortionTexture white

// Of the picture alone, without the shadow that its paper casts.
float Body(vec2 at) {
  bool isOwn = all(greaterThanEqual(at, _SpriteRect.xy)) && all(lessThanEqual(at, _SpriteRect.zw));
  return smoothstep(0.55, 0.95, MainTexture(at).a) * float(isOwn);
}

pass alpha tight solid
vec4 Paint() {
  vec4 c = Corrected(MainTexture(uv));
  if (!SECOND) return Finished(c);
  float wave = dot(texture(_ColorDistortionTexture, Within(_ColorDistortionTexture_CST) + _OutlineParams.x).rgb,
                   clamp(_SineColorChannels.rgb, 0.0, 1.0));
  float pixels = _OutlineParams.z * max(0.0, 1.0 + _OutlineParams.y * (wave - 0.5) * 2.0) / max(length(dFdx(place)), 0.00001);
  vec2 right = dFdx(uv) * pixels, up = dFdy(uv) * pixels;
  float edge = Body(uv) * (1.0 - min(min(Body(uv + right), Body(uv - right)), min(Body(uv + up), Body(uv - up))));
  vec3 line = mix(_OutlineLowpassColor.rgb, _OutlineHighpassColor.rgb, clamp(wave, 0.0, 1.0)) * animaColor * c.a;
  return Fogged(vec4(mix(vec3(Brightness(c.rgb)) * 0.5, line, max(edge, 0.25 * wave * Body(uv))), c.a));
}
