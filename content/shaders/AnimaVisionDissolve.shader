// Opens the anima world in the normal one. The first pass draws the border between them from the normal world, the
// second one lays both together.
//
// _DissolveTex: black where the anima world is. _DissolveParams: how much of it is open, softness, distortion.
// _BorderParams: width, softness, brightness, opacity.
property float _UnscaledTime 0
property float _AnimaOpacity 1
property vector _DissolveParams 0 0.25 0.01 0.01
property vector _BorderParams 1 0.02 2.5 0.5
property vector _BorderDistortion_ST 1 1 0 0
property vector _AnimaDist_ST 1 1 0 0
property color _BorderAddColor white
texture _DissolveTex white
texture _BorderDistortion black
texture _AnimaTex black
texture _Border black
texture _Border4x black
texture _AnimaDist black

// 1 well inside the anima world, 0 outside.
float Inside(vec2 at) {
  vec3 map = texture(_BorderDistortion, at * _BorderDistortion_ST.xy + _BorderDistortion_ST.zw + _UnscaledTime * 0.03).rgb;
  float open = 1.0 - texture(_DissolveTex, at + (map.rg - 0.5) * _DissolveParams.z).r;
  float edge = 1.0 - _DissolveParams.x;
  return smoothstep(edge - _DissolveParams.y * 0.5, edge + _DissolveParams.y * 0.5, open);
}
pass none
vec4 Paint() {
  float inside = Inside(uv);
  float border = inside * (1.0 - inside) * 4.0;
  return vec4(MainTexture(uv).rgb * border * _BorderParams.z + _BorderAddColor.rgb * border * 0.3, 1.0);
}
pass none
vec4 Paint() {
  float inside = _DissolveParams.x <= 0.0 ? 0.0 : Inside(uv) * _AnimaOpacity;
  vec3 map = texture(_AnimaDist, uv * _AnimaDist_ST.xy + _AnimaDist_ST.zw + _UnscaledTime * 0.02).rgb;
  vec3 anima = texture(_AnimaTex, uv + (map.rg - 0.5) * _DissolveParams.w).rgb;
  vec3 shine = texture(_Border, uv).rgb * 0.4 + texture(_Border4x, uv).rgb;
  vec3 both = mix(MainTexture(uv).rgb, anima, inside);
  return vec4(both + (_DissolveParams.x <= 0.0 ? vec3(0.0) : shine * _BorderParams.w), 1.0);
}
