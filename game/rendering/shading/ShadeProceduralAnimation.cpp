#include "game/rendering/shading/ShadeProceduralAnimation.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/rendering/light/LightController.h"
#include "game/rendering/sprites/SpriteBase.h"

namespace VesperinYsra {

using Module = ShadeProceduralAnimation::ProceduralAnimationModule;

RECORD(ShadeProceduralAnimation::ProceduralAnimationModule) {
  FIELD(unscaledDeltaTime);
  FIELD(property);
  FIELD(type);
  FIELD(curve);
  FIELD(time);
  FIELD(colorOverLifetime);
  FIELD(rtpcSamplingOffset);
  FIELD(rtpcEventAction);
}

COMPONENT(ShadeProceduralAnimation, Component) {
  FIELD(loop);
  FIELD(nextAnimation);
  FIELD(sprites);
  FIELD(modules);
}

static float Wrap(float seconds, float length) {
  if (length <= 0) return 0;
  const float rest = std::fmod(seconds, length);
  return rest < 0 ? rest + length : rest;
}

/// The factor at a time within the cycle.
static float FactorAt(const Module& module, float seconds) {
  if (module.type != ShadeProceduralAnimation::ProcedureType::Curve) return 1;
  return module.curve.At(Progress(Wrap(seconds, module.time), module.time));
}

void ShadeProceduralAnimation::OnEnabled() {
  for (Module& module : modules) {
    module.isUpdating = true;
    module.progress = 0;
  }
}

void ShadeProceduralAnimation::OnFrame() {
  for (Module& module : modules) {
    module.progress += module.unscaledDeltaTime ? Time::UnscaledDelta() : Time::Delta();
    if (!loop && module.progress >= module.time) module.isUpdating = false;
    module.progress = Wrap(module.progress, module.time);
    if (module.isUpdating) Apply(module);
  }
  if (loop || std::ranges::any_of(modules, &Module::isUpdating)) return;
  SetEnabled(false);
  if (nextAnimation) nextAnimation->SetEnabled(true);
}

void ShadeProceduralAnimation::Apply(const Module& module) {
  const float factor = FactorAt(module, module.progress);
  for (const Ref<SpriteColorCorrected>& sprite : sprites) {
    if (!sprite || !sprite->IsInitialized()) continue;
    LightController::TellSound(module.rtpcEventAction,
                               FactorAt(module, module.progress + module.rtpcSamplingOffset));
    if (RenderBase::SpriteColorProperty* color = sprite->FindColor(module.property)) {
      color->Modulate(module.colorOverLifetime.At(factor));
    } else if (RenderBase::SpriteFloatProperty* number = sprite->FindFloat(module.property)) {
      number->Modulate(factor * number->Established());
    }
    sprite->UpdateMaterialPropertyBlock(false);
  }
}

void ShadeProceduralAnimation::OnDisabled() {
  for (const Ref<SpriteColorCorrected>& sprite : sprites) {
    if (!sprite) {
      Log::Error("Sprite is null in: " + object->name, this);
      continue;
    }
    if (!sprite->IsInitialized()) continue;
    for (const Module& module : modules) {
      if (RenderBase::SpriteColorProperty* color = sprite->FindColor(module.property)) {
        color->EndModulation();
      } else if (RenderBase::SpriteFloatProperty* number = sprite->FindFloat(module.property)) {
        number->EndModulation();
      }
    }
    sprite->UpdateMaterialPropertyBlock(false);
  }
}

}  // namespace VesperinYsra
