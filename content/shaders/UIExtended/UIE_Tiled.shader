// An image that repeats its texture: _MainTex_ST says how often, and how far it has moved.
property vector _MainTex_ST 1 1 0 0
pass alpha
vec4 Paint() { return MainTexture(uv * _MainTex_ST.xy + _MainTex_ST.zw) * vec4(tint.rgb * tint.a, tint.a); }
