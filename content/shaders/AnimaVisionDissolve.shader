// Opens the anima world in the normal one, like a hole that is torn into paper. The first pass draws the glow of
// the border from the normal world, the second one lays both worlds together.
//
// _DissolveTex: the darker, the sooner it opens there.
// _DissolveParams: how far it is open, how soft the edge is, how torn it is, how much the anima world wavers.
// _BorderParams: the glow's width, the width of the bright line, the glow's brightness and its opacity.
property float _UnscaledTime 0
property float _AnimaOpacity 1
property vector _DissolveParams 0 0.25 0.01 0.01
property vector _BorderParams 1 0.02 2.5 0.5
property vector _BorderDistortion_ST 1 1 0 0
property vector _AnimaDist_ST 1 1 0 0
property vector _ObjectDist_ST 1 1 0 0
property color _BorderAddColor white
texture _DissolveTex white
texture _BorderDistortion black
texture _AnimaTex black
texture _Border black
texture _Border4x black
texture _AnimaDist black
texture _ObjectDist black

vec2 Drifting(vec4 st, float speed) { return uv * st.xy + st.zw + _UnscaledTime * speed; }

// How far inside the edge a point is; negative outside. An opening that has hardly begun is hardly torn.
float Depth() {
  float torn = texture(_BorderDistortion, Drifting(_BorderDistortion_ST, 0.015)).r - 0.5;
  return _DissolveParams.x - texture(_DissolveTex, uv).r + torn * _DissolveParams.z * _DissolveParams.x;
}

float Begun() { return smoothstep(0.0, 0.08, _DissolveParams.x); }

// The opacity holds the shimmer of what shines in the anima world, which is as soft as the glow.
pass none
vec4 Paint() {
  float glow = 1.0 - smoothstep(0.0, _BorderParams.x, abs(Depth()));
  vec3 color = (MainTexture(uv).rgb * 0.5 + 0.25) * _BorderAddColor.rgb * _BorderParams.z;
  return vec4(color * glow * glow * Begun(), texture(_ObjectDist, Drifting(_ObjectDist_ST, -0.04)).g);
}

pass none
vec4 Paint() {
  const vec3 weights = vec3(0.299, 0.587, 0.114);
  float depth = Depth();
  float inside = smoothstep(-_DissolveParams.y, _DissolveParams.y, depth) * Begun() * _AnimaOpacity;
  vec4 border = texture(_Border, uv);

  // The normal world steps back.
  vec3 normal = MainTexture(uv).rgb;
  normal = mix(normal, vec3(dot(normal, weights)), 0.45 * _DissolveParams.x) * (1.0 - 0.4 * _DissolveParams.x);

  // The anima world wavers toward its edge, and is steady where she stands.
  vec2 waver = texture(_AnimaDist, Drifting(_AnimaDist_ST, 0.03)).rg - 0.5;
  float nearEdge = 1.0 - smoothstep(0.0, 0.35, depth);
  vec3 anima = texture(_AnimaTex, uv + waver * _DissolveParams.w * nearEdge).rgb;
  // What is only tinted is bluer than anima. Its lights are held down and all shadows lifted, so that anima shines
  // by day and the place can be read at night.
  anima *= 1.0 - 0.62 * dot(anima, weights) * smoothstep(0.0, 0.06, anima.b - anima.g);
  anima = mix(anima, sqrt(anima) * vec3(0.8, 1.0, 1.0), 0.4);
  anima *= 1.0 + border.a * 0.6 * smoothstep(0.45, 0.8, dot(anima, weights));
  anima += _BorderAddColor.rgb * 0.1 * nearEdge * nearEdge;

  float line = (1.0 - smoothstep(0.0, _BorderParams.y, abs(depth))) * Begun();
  vec3 glow = (border.rgb * 0.3 + texture(_Border4x, uv).rgb) * _BorderParams.w;
  return vec4(mix(normal, anima, inside) + glow + mix(_BorderAddColor.rgb, vec3(1.0), 0.5) * line * 0.7, 1.0);
}
