#pragma once

#include <vector>

#include "engine/math/Curve.h"
#include "game/rendering/shading/ShadeTypes.h"

namespace VesperinYsra {

class EventAction_Sound_SetRtpc;
class SpriteColorCorrected;

/// Lets the look of sprites pulse or flicker around what shade events made of it. Switched off, they look as
/// those left them.
class ShadeProceduralAnimation : public Component {
 public:
  /// Only Curve has a course; all others hold the value.
  enum class ProcedureType {
    RandomRange = 0,
    Curve = 1,
    MinMaxCurve = 2,
    Sine = 3,
    Cosine = 4,
    Cubic = 5,
    Bicubic = 6,
    Noise = 7,
    BrawnionMotion = 8
  };

  /// Drives one value of all the sprites.
  struct ProceduralAnimationModule {
    bool unscaledDeltaTime = false;
    SpriteProps property = SpriteProps::Opacity;
    ProcedureType type = ProcedureType::Curve;
    engine::Curve curve;           ///< a factor over 0 to 1
    float time = 1;                ///< seconds of a cycle
    Gradient colorOverLifetime;    ///< for colours: what the factor picks
    float rtpcSamplingOffset = 0;  ///< seconds by which the sound is ahead of the light
    Ref<EventAction_Sound_SetRtpc> rtpcEventAction;

    float progress = 0;  ///< seconds into the cycle
    bool isUpdating = true;
  };

  bool loop = true;
  Ref<ShadeProceduralAnimation> nextAnimation;  ///< begins when this one has run once
  std::vector<Ref<SpriteColorCorrected>> sprites;
  std::vector<ProceduralAnimationModule> modules;

  void OnEnabled() override;
  void OnFrame() override;
  void OnDisabled() override;

 private:
  void Apply(const ProceduralAnimationModule& module);
};

}  // namespace VesperinYsra
