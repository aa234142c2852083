#pragma once

#include <optional>

#include "engine/math/Curve.h"
#include "game/common/Engine.h"

namespace engine {
class Light;
}

namespace VesperinYsra {

class EventAction_Sound_SetRtpc;

/// Switches the light beside it on and off, and lets it glow, flicker and hum.
class LightController : public Component {
 public:
  Ref<EventAction_Sound_SetRtpc> soundRtpcEventAction;  ///< its parameter follows the light, 0 to 100

  /// Fades in real time, from wherever the light is now.
  void ToggleLight(bool state, const Curve& curve, float time);
  /// Parts of the light's full strength over a time; they wait while it is being switched. One that loops begins
  /// again when its object is switched on again.
  void StartAnimatingIntensity(const Curve& curve, float time, bool loop);
  void StartAnimatingRange(const Curve& curve, float time, bool loop);
  /// Lets a sound follow a light; without a sound nothing happens.
  static void TellSound(const Ref<EventAction_Sound_SetRtpc>& sound, float level);

  void OnCreated() override;
  void OnEnabled() override;
  void OnDeactivated() override;

 private:
  struct Loop {
    Curve curve;
    float time;
  };

  Routine SwitchOn(Curve curve, float time);
  Routine SwitchOff(Curve curve, float time);
  void EndSwitch();
  Routine AnimateIntensity(Curve curve, float time, bool loop);
  Routine AnimateRange(Curve curve, float time, bool loop);

  Ref<Light> light;
  float defaultIntensity = 0, defaultRange = 0;
  RoutineHandle intensityRoutine, rangeRoutine, switchRoutine;
  std::optional<Loop> intensityLoop, rangeLoop;
  float lightStateProgress = 0;  ///< 0: off, 1: on
  bool switchesOn = false;       ///< where the latest fade leads
};

}  // namespace VesperinYsra
