/*
 * Drives a light's intensity and range through coroutines: one switches it on or off, and two
 * others animate the values along curves. OnCreated records the light's own values as full
 * strength, which the curves then scale. lightStateProgress outlives a single fade, so a new one
 * continues from where the last was stopped. Looping animations are also remembered outside their
 * coroutines, so that OnEnabled can start them again.
 */
#include "game/rendering/light/LightController.h"

#include "engine/object/TypeTable.h"
#include "engine/render/Light.h"
#include "engine/scene/ContentCheck.h"
#include "game/scripting/actions/sound/AudioActions.h"

namespace VesperinYsra {

COMPONENT(LightController, Component) {}

static const ContentRule<LightController> standsBesideALight([](const LightController& self,
                                                                ContentReport& report) {
  if (!self.GetComponent<Light>()) report.Add("it needs a Light beside it");
});

/// The part of a way that one frame makes. Without a duration all of it, and more, so that it ends at once.
static float StepOf(float frame, float time) { return time > 0 ? frame / time : 2; }

void LightController::OnCreated() {
  light = GetComponent<Light>();
  defaultIntensity = light->intensity;
  defaultRange = light->range;
}

void LightController::TellSound(const Ref<EventAction_Sound_SetRtpc>& sound, float level) {
  if (!sound) return;
  // A level of 0.35 is sent as 35; a curve that overshoots to 1.2 still sends 100.
  sound->w_rtpc.rtpcValue = Clamp(level * 100, 0, 100);
  sound->Activate();
}

void LightController::ToggleLight(bool state, const Curve& curve, float time) {
  switchRoutine.Stop();
  // Switching off also forgets the loops, or OnEnabled would bring the light back to life. This
  // happens even when the object is inactive and no fade can start.
  if (!state) {
    intensityRoutine.Stop();
    rangeRoutine.Stop();
    intensityLoop.reset();
    rangeLoop.reset();
  }
  if (!object->IsActiveInHierarchy()) return;
  // EndSwitch reads this to choose the final values, so it is set before the fade starts.
  switchesOn = state;
  switchRoutine = StartRoutine(state ? SwitchOn(curve, time) : SwitchOff(curve, time));
}

Routine LightController::SwitchOn(Curve curve, float time) {
  // With a time of 2 seconds and frames of 0.5, progress goes 0.25, 0.5, 0.75, 1, 1.25. EndSwitch
  // then brings it back to exactly 1.
  while (lightStateProgress <= 1) {
    lightStateProgress += StepOf(Time::UnscaledDelta(), time);
    const float level = curve.At(lightStateProgress);
    light->intensity = Lerp(0, defaultIntensity, level);
    light->range = Lerp(0, defaultRange, level);
    TellSound(soundRtpcEventAction, level);
    co_await NextFrame();
  }
  EndSwitch();
}

Routine LightController::SwitchOff(Curve curve, float time) {
  // An animation may have left a fully lit light away from its defaults, so the fade scales the
  // values found at its start.
  const float intensity = light->intensity, range = light->range;
  while (lightStateProgress > 0) {
    lightStateProgress -= StepOf(Time::UnscaledDelta(), time);
    const float level = curve.At(lightStateProgress);
    light->intensity = Lerp(0, intensity, level);
    light->range = Lerp(0, range, level);
    TellSound(soundRtpcEventAction, level);
    co_await NextFrame();
  }
  EndSwitch();
}

void LightController::EndSwitch() {
  lightStateProgress = switchesOn ? 1 : 0;
  light->intensity = switchesOn ? defaultIntensity : 0;
  light->range = switchesOn ? defaultRange : 0;
}

// A fade would not go on afterwards.
void LightController::OnDeactivated() {
  // EndSwitch leaves exactly 0 or 1, so a value in between marks a fade that was cut short. It
  // jumps to its end here.
  if (light && lightStateProgress > 0 && lightStateProgress < 1) EndSwitch();
}

void LightController::OnEnabled() {
  if (intensityLoop)
    Restart(intensityRoutine, AnimateIntensity(intensityLoop->curve, intensityLoop->time, true));
  if (rangeLoop) Restart(rangeRoutine, AnimateRange(rangeLoop->curve, rangeLoop->time, true));
}

void LightController::StartAnimatingIntensity(const Curve& curve, float time, bool loop) {
  // A single run clears the remembered loop, so that OnEnabled does not revive an animation that
  // has been replaced.
  intensityLoop = loop ? std::optional(Loop{curve, time}) : std::nullopt;
  Restart(intensityRoutine, AnimateIntensity(curve, time, loop));
}

void LightController::StartAnimatingRange(const Curve& curve, float time, bool loop) {
  rangeLoop = loop ? std::optional(Loop{curve, time}) : std::nullopt;
  Restart(rangeRoutine, AnimateRange(curve, time, loop));
}

Routine LightController::AnimateIntensity(Curve curve, float time, bool loop) {
  // A switch writes the intensity too, so the animation waits for a running one to end.
  co_await Until([this] { return !switchRoutine.IsRunning(); });
  for (float progress = 0; progress <= 1; co_await NextFrame()) {
    progress += StepOf(Time::Delta(), time);
    // A loop returns to the start of the curve instead of passing 1. Without a duration each step
    // lands past 1, so a loop then holds the curve's first value, while a single run ends after
    // one step.
    if (progress > 1 && loop) progress = 0;
    const float level = curve.At(progress);
    light->intensity = level * defaultIntensity;
    TellSound(soundRtpcEventAction, level);
  }
}

Routine LightController::AnimateRange(Curve curve, float time, bool loop) {
  // The range waits and loops as the intensity does, but sends nothing to the sound, which follows
  // the intensity alone.
  co_await Until([this] { return !switchRoutine.IsRunning(); });
  for (float progress = 0; progress <= 1; co_await NextFrame()) {
    progress += StepOf(Time::UnscaledDelta(), time);
    if (progress > 1 && loop) progress = 0;
    light->range = curve.At(progress) * defaultRange;
  }
}

}  // namespace VesperinYsra
