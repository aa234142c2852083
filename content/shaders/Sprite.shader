// A drawing: corrected, lit and fogged. Nearly every pixel of the game goes through here, so all that is the same
// across a sprite is worked out at its corners.
property float _Opacity 1 second _AV_Opacity
property float _Contrast 1 second _AV_Contrast
property float _OverlayOpacity 0 second _AV_OverlayOpacity
property vector _LightLimits 0 1000 0.085 0   // least and most light on it; how much of a lamp's own colour it takes on
property color _ColorTint white second _AV_ColorTint
property color _OverlayColor white second _AV_OverlayColor
property matrix COLOR_TRANSFORM_HSV second AV_COLOR_TRANSFORM_HSV
opacity _Opacity _ColorTint
global vector _SecondTint
keyword UNLIT
keyword GF_Clip                           // nothing of it shows: a costume takes its place
include Fog

carry toRed toGreen toBlue                // tint, hue, saturation, brightness, contrast and overlay in one matrix
carry finish                              // opacity, share of the other world's tint
carry limits
vertex
  float overlaid = _OverlayOpacity * _OverlayColor.a;
  vec3 scale = _ColorTint.rgb * _Contrast * (1.0 - overlaid);
  mat4 rows = transpose(COLOR_TRANSFORM_HSV);
  vec3 added = mix((vec3(rows[0].w, rows[1].w, rows[2].w) - 0.5) * _Contrast + 0.5, _OverlayColor.rgb, overlaid);
  toRed = vec4(rows[0].xyz * scale, added.r);
  toGreen = vec4(rows[1].xyz * scale, added.g);
  toBlue = vec4(rows[2].xyz * scale, added.b);
  finish = vec4(GF_Clip ? 0.0 : _Opacity * _ColorTint.a, SECOND && !ANIMA_OBJECT ? _SecondTint.a : 0.0, 0.0, 0.0);
  limits = UNLIT ? vec4(1.0, 1.0, 0.0, 0.0) : _LightLimits;
end

float Brightness(vec3 c) { return dot(c, vec3(0.299, 0.587, 0.114)); }

vec4 Corrected(vec4 color) {
  vec4 c = vec4(color.rgb * tint.rgb, color.a);
  return vec4(clamp(vec3(dot(toRed, c), dot(toGreen, c), dot(toBlue, c)), 0.0, c.a), c.a) * (tint.a * finish.x);
}

// The second variant shows another world: all but its own objects in one tint.
vec4 InItsWorld(vec4 color) { return vec4(mix(color.rgb, Brightness(color.rgb) * _SecondTint.rgb, finish.y), color.a); }

// Under a strong lamp a colour gets as bright as it can, but stays more or less itself: faces do not turn yellow.
// Some of the light comes back as it is, or a warm lamp would not show on a blue wall.
vec4 Lighted(vec4 color) {
  vec3 light = Light(place);
  color.rgb *= clamp(light, limits.x, limits.y);
  if (LIGHTS > 0) {
    color.rgb += (light - _Ambient.rgb) * (limits.z * color.a);
    float most = max(max(color.r, color.g), max(color.b, color.a));
    color.rgb = min(color.rgb, color.a) * 0.4 + color.rgb * (color.a / (most + 0.00001) * 0.6);
  }
  return InItsWorld(color);
}

pass alpha tight solid frequent batched
vec4 Paint() { return Fogged(Lighted(Corrected(MainTexture(uv)))); }
