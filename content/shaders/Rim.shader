// The thin line of light around a figure (Figure.rim): its outline in one colour, drawn behind it.
include Sprite
property color _RimColor white
pass alpha tight
vec4 Paint() {
  float opacity = tint.a * finish.x;
  // It goes sooner than the figure, which would show it through.
  float a = MainTexture(uv).a * _RimColor.a * opacity * opacity * opacity;
  return Fogged(InItsWorld(Corrected(vec4(_RimColor.rgb, 1.0) * a)));
}
