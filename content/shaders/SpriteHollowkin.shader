// A creature. In the second variant its edge runs through the colours of anima.
// _OutlineParams: offset of the distortion, its strength, width of the outline, seconds of a cycle.
include SpriteExtras
property vector _OutlineParams 0 0 0.05 3
property vector _ColorDistortionTexture_CST 1 1 0 0
property vector _SineColorChannels 0.333 0.333 0.333 0
property color _OutlineLowpassColor white
property color _OutlineHighpassColor white
texture _ColorDistortionTexture white
pass alpha
vec4 Paint() {
  vec4 c = Corrected(MainTexture(uv));
  if (!SECOND) return Finished(c);
  float wave = dot(texture(_ColorDistortionTexture, Within(_ColorDistortionTexture_CST) + _OutlineParams.x).rgb,
                   clamp(_SineColorChannels.rgb, 0.0, 1.0));
  float edge = 1.0 - smoothstep(0.0, max(_OutlineParams.z, 0.001) * 10.0, abs(c.a - 0.5));
  vec3 line = mix(_OutlineLowpassColor.rgb, _OutlineHighpassColor.rgb, clamp(wave, 0.0, 1.0)) * animaColor;
  vec3 body = mix(vec3(Brightness(c.rgb)) * 0.5, line * c.a, 0.25 * wave);
  return vec4(mix(body, line * max(c.a, edge), edge), max(c.a, edge * 0.8));
}
