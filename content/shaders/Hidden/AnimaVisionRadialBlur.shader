// Streaks run away from a point. Passes: 0 the streaks, 1 a smaller copy, 2 soft edges over them, 3 and 4 blur
// down and across by _Parameter.
// _FalloffValues: the point, how soon the edges get soft, how coloured they stay.
property float _BlurStrength 1
property float _ExposureLevel 0.6
property float _ColorDecay 0.93
property float _Density 0.96
property float _RadiocityIterations 10
property vector _FalloffValues 0.5 0.5 1 1
property vector _Parameter 0 0 0 0
texture _RadialTex black
keyword SHOWMASK
vec4 Along(vec2 step) {
  vec4 sum = MainTexture(uv) * 0.28;
  for (int i = 1; i <= 3; ++i) {
    float weight = i == 1 ? 0.2 : i == 2 ? 0.11 : 0.05;
    sum += (MainTexture(uv + step * float(i)) + MainTexture(uv - step * float(i))) * weight;
  }
  return sum;
}
pass none
vec4 Paint() {
  int count = int(clamp(_RadiocityIterations, 1.0, 32.0));
  vec2 step = (uv - _FalloffValues.xy) * _Density * 0.12 * _BlurStrength / float(count), at = uv;
  vec3 sum = vec3(0.0);
  float weight = 1.0, all = 0.0;
  for (int i = 0; i < count; ++i) {
    sum += MainTexture(at).rgb * weight;
    all += weight;
    weight *= _ColorDecay;
    at -= step;
  }
  vec3 plain = MainTexture(uv).rgb;
  return vec4(mix(plain, sum / all, clamp(_ExposureLevel + 0.4, 0.0, 1.0)), 1.0);
}
pass none
vec4 Paint() { return MainTexture(uv); }
pass none
vec4 Paint() {
  float soft = clamp(length(uv - _FalloffValues.xy) * _FalloffValues.z, 0.0, 1.0);
  if (SHOWMASK) return vec4(vec3(soft), 1.0);
  vec3 edge = MainTexture(uv).rgb;
  edge = mix(vec3(dot(edge, vec3(0.299, 0.587, 0.114))), edge, _FalloffValues.w);
  return vec4(mix(texture(_RadialTex, uv).rgb, edge, soft * soft), 1.0);
}
pass none
vec4 Paint() { return Along(vec2(0.0, _Parameter.x * 0.5 * _MainTex_TexelSize.y)); }
pass none
vec4 Paint() { return Along(vec2(_Parameter.x * 0.5 * _MainTex_TexelSize.x, 0.0)); }
