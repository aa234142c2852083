// The fogs of GlobalShadeManager. Not a shader of its own. A sprite lies at one depth, so its corners look its fog up.
property float _FogStrength 1
global texture _GF_Gradient_Normal clear second _GF_Gradient_Anima
global vector _GF_Params_Normal second _GF_Params_Anima
global texture _GF_Gradient_Objects clear
global vector _GF_Params_Objects
keyword GF
keyword ANIMA_OBJECT

carry fog                                 // its colour times how much it covers, and how much it leaves
vertex
  bool isObject = ANIMA_OBJECT && SECOND;
  vec4 params = isObject ? _GF_Params_Objects : _GF_Params_Normal;
  float deep = params.y - params.x;
  vec2 at = vec2(clamp((place.z - params.x) / (abs(deep) < 0.0001 ? 0.0001 : deep), 0.0, 1.0), 0.5);
  vec4 found = isObject ? textureLod(_GF_Gradient_Objects, at, 0.0) : textureLod(_GF_Gradient_Normal, at, 0.0);
  float covered = GF ? clamp(found.a * params.w * _FogStrength, 0.0, 1.0) : 0.0;
  fog = vec4(found.rgb * covered, 1.0 - covered);
end

vec4 Fogged(vec4 color) { return vec4(color.rgb * fog.a + fog.rgb * color.a, color.a); }
