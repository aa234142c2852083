// A page of the diary: what its camera drew, on the image's paper.
property vector _DiaryPage_ST 1 1 0 0
texture _DiaryPage clear
pass alpha
vec4 Paint() {
  vec4 paper = MainTexture(uv) * tint.a;
  vec4 page = texture(_DiaryPage, uv * _DiaryPage_ST.xy + _DiaryPage_ST.zw);
  return vec4((paper.rgb * (1.0 - page.a) + page.rgb * paper.a) * tint.rgb, paper.a);
}
