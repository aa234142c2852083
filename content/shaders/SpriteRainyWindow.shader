// Rain runs down a pane. _RainParams: scale across and down, speed, strength of the distortion.
include SpriteExtras
property vector _Packed_ST 1 1 0 0
property vector _RainParams 1 1 0.1 0.1
property color _RainTint white
property color _WindowTint 0 0 1 1
texture _RainTex black
texture _RainMask white
texture _FlowMap black
texture _Distortion black
pass alpha
vec4 Paint() {
  vec2 at = Within(_Packed_ST);
  vec2 bent = (texture(_Distortion, at).rg - 0.5) * _RainParams.w;
  vec2 flow = (texture(_FlowMap, at).rg - 0.5) * 0.1;
  float rain = texture(_RainTex, at * _RainParams.xy + bent + flow + vec2(0.0, _Time.x * _RainParams.z)).r *
               texture(_RainMask, at).r;
  vec4 c = Corrected(Shifted(bent * 0.15));
  c.rgb = mix(c.rgb, c.rgb * _WindowTint.rgb * 2.0, 0.25 * _WindowTint.a);
  return Finished(vec4(c.rgb + _RainTint.rgb * smoothstep(0.62, 0.95, rain) * _RainTint.a * 0.3 * c.a, c.a));
}
