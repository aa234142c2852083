// Lamps bring out its relief.
include SpriteExtras
property float _BumpStrength 1
property vector _Packed_ST 0 0 0 0
property vector _LightParams 1 1 1 0      // strength of the relief's light, height above the surface, share of the plain light
texture _BumpMap clear
pass alpha tight solid
vec4 Paint() {
  vec4 c = Corrected(MainTexture(uv));
  vec4 map = texture(_BumpMap, Within(_Packed_ST));
  if (map.a == 0.0) return Finished(c);
  vec3 normal = normalize(vec3((map.xy * 2.0 - 1.0) * _BumpStrength, 1.0));
  vec3 light = _Ambient.rgb * _LightParams.z;
  for (int i = 0; i < LIGHTS; ++i) {
    vec3 from = normalize(vec3(_Lights[i].xy - place.xy, max(0.2, _LightParams.y)));
    light += LightOf(i, place) * max(dot(normal, from), 0.0) * _LightParams.x * 1.4;
  }
  return Fogged(InItsWorld(vec4(c.rgb * light, c.a)));
}
