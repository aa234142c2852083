// Carries anima, or wants it: a haze of changing colours that can flicker and blink.
include SpriteExtras
property float _FlickerStrength 1         // the exposure of its anima, at rest and in the pulse
property float _Flickering 0
property float _OutlineAdd 0
property vector _ColorDistortionTexture_CST 0 0 0 0
property vector _SineColorChannels 0 0 0 0
property color _HighpassColor white
property color _LowpassColor black
property color _HazeColor white
property color _FlickerTint white
property color _HighlightColor 0 0 0 0
global vector _ChannelFactor
texture _ColorDistortionTexture white

// A sprite without a cycle of its own follows that of the scene.
float Wave() {
  vec3 channels = _SineColorChannels.rgb != vec3(0.0) ? _SineColorChannels.rgb
                  : _ChannelFactor.rgb != vec3(0.0) ? _ChannelFactor.rgb : vec3(0.333);
  return dot(texture(_ColorDistortionTexture, Within(_ColorDistortionTexture_CST)).rgb, clamp(channels, 0.0, 1.0));
}
vec3 Anima(vec4 c, float wave) {
  float bright = Brightness(c.rgb / max(c.a, 0.001));
  return mix(_LowpassColor.rgb, _HighpassColor.rgb, clamp(bright * (0.6 + wave), 0.0, 1.0)) * _HazeColor.rgb * animaColor * c.a;
}
vec3 Exposure() { return _FlickerStrength * (_Flickering > 0.5 ? _FlickerTint.rgb : vec3(1.0)); }
vec4 Highlighted(vec3 body, float opacity) {
  return Fogged(vec4(mix(body, _HighlightColor.rgb * opacity, _HighlightColor.a * 0.6), opacity));
}

pass alpha tight solid
vec4 Paint() {
  vec4 c = Corrected(MainTexture(uv));
  float wave = Wave();
  vec3 haze = Anima(c, wave) * Exposure() * ((SECOND ? 0.7 : 0.3 * wave) + _OutlineAdd * 0.1 * wave);
  return Highlighted(SECOND ? haze : Lighted(c).rgb + haze, c.a);
}
