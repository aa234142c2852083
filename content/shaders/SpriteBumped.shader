// Lamps bring out its relief.
include SpriteExtras
property float _BumpStrength 1
property vector _Packed_ST 0 0 0 0
property vector _LightParams 1 1 1 0      // strength of the relief's light, height above the surface, share of the plain light
texture _BumpMap clear
pass alpha
vec4 Paint() {
  vec4 c = Corrected(MainTexture(uv));
  vec4 map = texture(_BumpMap, Within(_Packed_ST));
  if (map.a == 0.0) return Finished(c);
  vec3 normal = normalize(vec3((map.xy * 2.0 - 1.0) * _BumpStrength, 1.0));
  vec3 light = _Ambient.rgb * _LightParams.z;
  for (int i = 0; i < _LightCount; ++i) {
    vec3 way = _Lights[i].xyz - place;
    float near = 1.0 - min(dot(way, way) * _Lights[i].w, 1.0);
    vec3 from = normalize(vec3(way.xy, max(0.2, _LightParams.y)));
    light += _LightColors[i].rgb * near * near * max(dot(normal, from), 0.0) * _LightParams.x * 1.4;
  }
  return Fogged(InItsWorld(vec4(c.rgb * light, c.a)));
}
