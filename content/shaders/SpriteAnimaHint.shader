// Carries anima, or wants it: a haze of changing colours that can flicker and blink.
include SpriteExtras
property float _FlickerStrength 1
property float _Flickering 0
property float _OutlineAdd 0
property vector _ColorDistortionTexture_CST 1 1 0 0
property vector _SineColorChannels 0.333 0.333 0.333 0
property color _HighpassColor white
property color _LowpassColor black
property color _HazeColor white
property color _FlickerTint white
property color _HighlightColor 0 0 0 0
texture _ColorDistortionTexture white
vec4 Hinted(vec4 c) {
  float wave = dot(texture(_ColorDistortionTexture, Within(_ColorDistortionTexture_CST)).rgb,
                   clamp(_SineColorChannels.rgb, 0.0, 1.0));
  float bright = Brightness(c.rgb / max(c.a, 0.001));
  vec3 anima = mix(_LowpassColor.rgb, _HighpassColor.rgb, clamp(bright * (0.6 + wave), 0.0, 1.0)) * _HazeColor.rgb * animaColor;
  float strength = _Flickering > 0.5 ? _FlickerStrength : 1.0;
  if (_Flickering > 0.5) anima *= _FlickerTint.rgb;
  vec3 body = SECOND ? anima * strength * c.a : c.rgb;
  body += anima * _OutlineAdd * 0.1 * wave * c.a;
  return vec4(mix(body, _HighlightColor.rgb * c.a, _HighlightColor.a * 0.6), c.a);
}
pass alpha
vec4 Paint() {
  vec4 c = Corrected(MainTexture(uv));
  return Fogged(Hinted(SECOND ? c : Lighted(c)));
}
