#include "game/scripting/actions/effects/ShadeActions.h"

#include "engine/object/TypeTable.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/ContentCheck.h"
#include "game/player/PlayerBehaviour.h"
#include "game/rendering/effects/ModularLoopSequence.h"
#include "game/rendering/light/LightController.h"
#include "game/rendering/shading/RenderBase.h"
#include "game/rendering/shading/ShadeProceduralAnimation.h"
#include "game/rendering/sorting/RuntimeSpriteSorter.h"

namespace VesperinYsra {

// --- EventAction_ChangeSortingLayer

COMPONENT(EventAction_ChangeSortingLayer, EventAction) {
  FIELD(useNPC);
  FIELD(targetObject);
  FIELD(relativeTo);
  FIELD(useZPosition);
  FIELD(zOffset);
  FIELD(speed);
  FIELD(instant);
  FIELD(setSortingLayer);
  FIELD(newSortingLayer);
  FIELD(sortingOrder);
}

void EventAction_ChangeSortingLayer::ActivationTime() {
  if (!useNPC) targetObject = PlayerBehaviour::Instance->object;
  if (setSortingLayer) {
    if (const Ref<Renderer> renderer = targetObject->GetComponent<Renderer>()) {
      renderer->sortingLayer = RenderInSortingLayer::NameOf(newSortingLayer);
      renderer->sortingOrder = sortingOrder;
    }
  }
  if (useZPosition) {
    const SceneObject& reference = relativeTo ? *relativeTo : *targetObject;
    const float z = reference.GetTransform().Position().z + zOffset;
    if (instant) {
      transitionRoutines.Stop(*targetObject);
      MoveInDepth(*targetObject, z);
    } else {
      transitionRoutines.Restart(*this, *targetObject, MoveToZPosition(targetObject, z));
    }
  }
  ActionCompleted();
}

void EventAction_ChangeSortingLayer::MoveInDepth(SceneObject& target, float z) {
  const Vector3 place = target.GetTransform().Position();
  target.GetTransform().SetPosition({place.x, place.y, z});
}

Routine EventAction_ChangeSortingLayer::MoveToZPosition(Ref<SceneObject> target, float z) {
  const float from = target->GetTransform().Position().z;
  const float duration = from == z ? 0 : std::abs(from - z) / speed;
  if (duration <= 0) co_return;
  co_await Tween(duration, [&](float progress) {
    if (target) MoveInDepth(*target, Lerp(from, z, progress));
  });
}

// --- EventAction_AnimateLight

COMPONENT(EventAction_AnimateLight, EventAction) {
  FIELD(lightAnimations);
  FIELD(lightControllers);
  FIELD(intensityCurve);
  FIELD(intensityTime);
  FIELD(intensityLoop);
  FIELD(rangeCurve);
  FIELD(rangeTime);
  FIELD(rangeLoop);
  FIELD(toggleLightCurve);
  FIELD(toggleTime);
  FIELD(rtpcEventAction);
}

void EventAction_AnimateLight::ActivationTime() {
  for (const Ref<LightController>& light : lightControllers) {
    if (!light) continue;
    light->soundRtpcEventAction = rtpcEventAction;
    if (HasAny(lightAnimations, LightAnimations::StopLight)) {
      light->ToggleLight(false, toggleLightCurve, toggleTime);
      continue;
    }
    if (HasAny(lightAnimations, LightAnimations::StartLight)) {
      light->ToggleLight(true, toggleLightCurve, toggleTime);
    }
    if (HasAny(lightAnimations, LightAnimations::Intensity)) {
      light->StartAnimatingIntensity(intensityCurve, intensityTime, intensityLoop);
    }
    if (HasAny(lightAnimations, LightAnimations::Range)) {
      light->StartAnimatingRange(rangeCurve, rangeTime, rangeLoop);
    }
  }
  ActionCompleted();
}

// --- EventAction_SpriteExtensionAnimator

RECORD(EventAction_SpriteExtensionAnimator::RenderAnimation) {
  FIELD(animation);
  FIELD(state);
}

COMPONENT(EventAction_SpriteExtensionAnimator, EventAction) { FIELD(animations); }

void EventAction_SpriteExtensionAnimator::ActivationTime() {
  for (const RenderAnimation& change : animations) change.animation->SetEnabled(change.state);
  ActionCompleted();
}

// --- EventAction_ChangeMaterialLayers

COMPONENT(EventAction_ChangeMaterialLayers, EventAction) {
  FIELD(affectedObjects);
  FIELD(groupsToAdd);
  FIELD(groupsToRemove);
}

void EventAction_ChangeMaterialLayers::ActivationTime() {
  for (const Ref<RenderBase>& renderer : affectedObjects) {
    renderer->materialGroup = (renderer->materialGroup | groupsToAdd) & ~groupsToRemove;
  }
}

// --- EventAction_ToggleAutomaticSorter

COMPONENT(EventAction_ToggleAutomaticSorter, EventAction) {
  FIELD(mode);
  FIELD(usePlayer);
  FIELD(runtimeSorter);
}

static const ContentRule<EventAction_ToggleAutomaticSorter> knowsTheSorter(
    [](const EventAction_ToggleAutomaticSorter& self, ContentReport& report) {
      if (!self.usePlayer && !self.runtimeSorter) report.Add("it needs a runtimeSorter, or usePlayer");
    });

void EventAction_ToggleAutomaticSorter::ActivationTime() {
  if (usePlayer) runtimeSorter = PlayerBehaviour::Instance->GetComponent<RuntimeSpriteSorter>();
  runtimeSorter->isEnabled = mode == Mode::On;
  ActionCompleted();
}

// --- EventAction_AnimateModularLoop

COMPONENT(EventAction_AnimateModularLoop, EventAction) {
  FIELD(action);
  FIELD(loopSequences);
  FIELD(targetSpeed);
  FIELD(acceleration);
}

void EventAction_AnimateModularLoop::ActivationTime() {
  for (const Ref<ModularLoopSequence>& sequence : loopSequences) {
    if (action == Action::StartSpeedInterpolation) {
      sequence->StartSpeedAnimation(targetSpeed, acceleration);
    } else {
      sequence->StopSpeedAnimation();
    }
  }
}

// --- The player's look

COMPONENT(EventAction_ChangePlayerMaterial, EventAction) { FIELD(newMaterial); }

void EventAction_ChangePlayerMaterial::ActivationTime() {
  PlayerBehaviour::Instance->GetComponent<SpriteRenderer>()->material = newMaterial;
  ActionCompleted();
}

COMPONENT(EventAction_SetPlayerShadowValues, EventAction) {
  FIELD(alpha);
  FIELD(duration);
}

void EventAction_SetPlayerShadowValues::ActivationTime() {
  PlayerBehaviour::Instance->SetShadowValues(alpha, duration);
  ActionCompleted();
}

}  // namespace VesperinYsra
