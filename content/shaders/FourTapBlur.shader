// The middle of four points around each, _Offset texels away.
property float _Offset 1
pass none
vec4 Paint() {
  vec2 o = _Offset * _MainTex_TexelSize.xy;
  return (MainTexture(uv - o) + MainTexture(uv + o) + MainTexture(uv + vec2(-o.x, o.y)) +
          MainTexture(uv + vec2(o.x, -o.y))) * 0.25;
}
