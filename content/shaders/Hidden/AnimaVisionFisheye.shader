// Bulges the picture. _BarrelValues: strength, zoom, share across and down. _FalloffValues: middle, start, power.
property vector _BarrelValues -1 1 1 1
property vector _FalloffValues 0.5 0.5 1 2
texture _FalloffTex white
keyword RADIAL_FALLOFF
keyword SQUARE_FALLOFF
keyword CUSTOM_FALLOFF
pass none
vec4 Paint() {
  vec2 away = uv - _FalloffValues.xy;
  float much = 1.0;
  if (RADIAL_FALLOFF) much = pow(clamp(length(away) * 1.4 * _FalloffValues.z, 0.0, 1.0), _FalloffValues.w);
  if (SQUARE_FALLOFF) much = pow(clamp(max(abs(away.x), abs(away.y)) * 2.0 * _FalloffValues.z, 0.0, 1.0), _FalloffValues.w);
  if (CUSTOM_FALLOFF) much = texture(_FalloffTex, uv).r;
  vec2 bent = away * (1.0 + _BarrelValues.x * 0.25 * dot(away, away) * much * _BarrelValues.zw) / max(_BarrelValues.y, 0.1);
  return MainTexture(_FalloffValues.xy + bent);
}
