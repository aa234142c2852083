// Shows a second picture only where light falls: cobwebs, writing, dust in a beam.
// _DetailParams: strength of the noise, 0, 0, brightness from which on it is seen at once.
include SpriteExtras
property vector _Detail_CST 0 0 0 0
property vector _DetailParams 0 0 0 10
property color _DeailtTint white
property float _FlowSpeed 0
property float _LightExposure 1
texture _DetailTex clear
texture _Noise white
texture _FlowMap black
pass alpha tight solid
vec4 Paint() {
  vec4 c = Corrected(MainTexture(uv));
  // The vector has the scale for the atlas, but no offset for it.
  vec2 at = OwnUv() * (_Detail_CST.xy == vec2(0.0) ? vec2(1.0) : _Detail_CST.xy * SpriteSize()) + _Detail_CST.zw;
  vec2 flow = (texture(_FlowMap, at).rg - 0.5) * _FlowSpeed * sin(_Time.x * 0.5);
  vec4 detail = texture(_DetailTex, at + flow) * _DeailtTint;
  vec3 lamps = Light(place) - _Ambient.rgb;
  float seen = clamp(Brightness(lamps) * _LightExposure * _DetailParams.w * 0.1, 0.0, 1.0);
  seen *= mix(1.0, texture(_Noise, at + _Time.x * 0.02).r, clamp(_DetailParams.x, 0.0, 1.0));
  return Fogged(InItsWorld(vec4(c.rgb * Light(place) + detail.rgb * detail.a * seen * c.a, c.a)));
}
