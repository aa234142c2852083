/*
 * Publishes the light, second tint and fog of a scene as global shader values, again in each late
 * frame. The fog gradient is baked into two textures one texel high, plain and tinted, which are
 * refilled when the fog or the tint has changed. Switching on publishes at once, and switching off
 * puts white light back.
 */
#include "engine/render/AmbientLight.h"

#include "engine/render/Light.h"
#include "engine/render/PropertyBlock.h"

namespace engine {

COMPONENT(AmbientLight, Component) {
  FIELD(ambient);
  FIELD(fog);
  FIELD(fogStart);
  FIELD(fogEnd);
  FIELD(secondTint);
}

void AmbientLight::OnEnabled() { OnLateFrame(); }

void AmbientLight::OnDisabled() {
  Light::SetAmbient(Color::White());
  // The fog is switched off only while the global texture is still this one's gradient; if another
  // has put its own there since, that fog stays on.
  if (GlobalShading::Values().GetTexture("_GF_Gradient_Normal").Get() == &gradient)
    GlobalShading::SetKeyword("GF", false);
}

void AmbientLight::OnLateFrame() {
  Light::SetAmbient(ambient);
  GlobalShading::SetColor("_SecondTint", secondTint);
  if (fog.colors.empty()) return;
  if (drawn != fog || drawnTint != secondTint) {
    drawn = fog;
    drawnTint = secondTint;
    for (int x = 0; x < gradient.Width(); ++x) {
      // Dividing by the width less one puts the first texel at exactly 0 and the last at exactly
      // 1.
      Color color = fog.At(float(x) / float(gradient.Width() - 1));
      float bright = color.r * 0.299f + color.g * 0.587f + color.b * 0.114f;
      // The tint is scaled by the brightness, so dark fog stays dark. White fog with the default
      // tint has brightness 1 and becomes (0.575, 0.7875, 1); its opacity is kept.
      Color tinted = Lerp(color, secondTint * bright, secondTint.a).WithAlpha(color.a);
      gradient.SetTexel(x, 0, color);
      secondGradient.SetTexel(x, 0, tinted);
    }
  }
  GlobalShading::SetKeyword("GF", true);
  GlobalShading::SetTexture("_GF_Gradient_Normal", gradient);
  GlobalShading::SetTexture("_GF_Gradient_Anima", secondGradient);
  GlobalShading::SetTexture("_GF_Gradient_Objects", secondGradient);
  for (const char* params : {"_GF_Params_Normal", "_GF_Params_Anima", "_GF_Params_Objects"})
    GlobalShading::SetVector(params, {fogStart, fogEnd, fogStart, 1});
}

}  // namespace engine
