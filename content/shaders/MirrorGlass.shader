// What both kinds of mirror share. Not a shader of its own.
include SpriteExtras
property color _MirrorTint white
property float _BlurOffset 1              // in pixels
property float _ReflectionAmount 0.5
property vector _offset 0 0 0 0
global vector _ScreenSize

// A world that was drawn for the whole screen, at a place from 0 to 1.
vec4 Reflected(sampler2D world, vec2 at) {
  at += _offset.xy;
  vec2 soft = _BlurOffset / _ScreenSize.xy, other = vec2(soft.x, -soft.y);
  vec4 sum = texture(world, at + soft) + texture(world, at - soft) + texture(world, at + other) + texture(world, at - other);
  return sum * vec4(_MirrorTint.rgb, 1.0) * (0.25 * _MirrorTint.a);
}
vec4 OverGlass(vec4 glass, vec4 reflected) { return vec4(glass.rgb * (1.0 - reflected.a) + reflected.rgb * glass.a, glass.a); }
