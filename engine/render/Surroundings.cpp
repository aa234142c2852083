/*
 * Passes an ambient colour and a fog gradient, drawn into a strip of texels, on to the global
 * shading values in each late frame.
 */
#include "engine/render/Surroundings.h"

#include "engine/render/Light.h"
#include "engine/render/PropertyBlock.h"

namespace engine {

COMPONENT(Surroundings, Component) {
  FIELD(ambient);
  FIELD(fog);
  FIELD(fogStart);
  FIELD(fogEnd);
}

void Surroundings::OnEnabled() { OnLateFrame(); }

void Surroundings::OnDisabled() {
  Light::SetAmbient(Color::White());
  // Where another gradient has been set since, the keyword stays on for it.
  if (GlobalShading::Values().GetTexture("_GF_Gradient_Normal").Get() == &gradient)
    GlobalShading::SetKeyword("GF", false);
}

void Surroundings::OnLateFrame() {
  Light::SetAmbient(ambient);
  if (fog.colors.empty()) return;
  // Each SetTexel marks the texture as changed, so it is refilled only when the fog differs.
  if (drawn != fog) {
    drawn = fog;
    // Dividing by the width less one puts the colour at 1 into the last texel.
    for (int x = 0; x < gradient.Width(); ++x)
      gradient.SetTexel(x, 0, fog.At(float(x) / float(gradient.Width() - 1)));
  }
  GlobalShading::SetKeyword("GF", true);
  for (const char* world : {"Normal", "Anima", "Objects"}) {
    GlobalShading::SetTexture(std::string("_GF_Gradient_") + world, gradient);
    GlobalShading::SetVector(std::string("_GF_Params_") + world, {fogStart, fogEnd, fogStart, 1});
  }
}

}  // namespace engine
