// An image with colour correction and a relief that a light from above brings out.
property float _Contrast 1
property float _MainBumpStrength 0
property float _Shininess 0.2
property matrix HSV
property color _Specular black
property vector _MainBump_ST 1 1 0 0
texture _MainBump clear
pass alpha
vec4 Paint() {
  vec4 c = MainTexture(uv);
  vec3 color = (HSV * vec4(c.rgb / max(c.a, 0.001) * tint.rgb, 1.0)).rgb;
  color = (color - 0.5) * _Contrast + 0.5;
  vec4 map = texture(_MainBump, uv * _MainBump_ST.xy + _MainBump_ST.wz);
  if (map.a > 0.0 && _MainBumpStrength > 0.0) {
    vec3 normal = normalize(vec3((map.xy * 2.0 - 1.0) * _MainBumpStrength, 1.0));
    float light = max(dot(normal, normalize(vec3(-0.4, 0.8, 0.9))), 0.0);
    color = color * (0.4 + light * 0.75) + _Specular.rgb * pow(light, 1.0 / max(_Shininess, 0.01));
  }
  float a = c.a * tint.a;
  return vec4(clamp(color, 0.0, 1.0) * a, a);
}
