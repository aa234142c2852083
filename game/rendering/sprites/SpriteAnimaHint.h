#pragma once

#include "game/rendering/sprites/SpriteBase.h"

namespace VesperinYsra {

/// Carries anima, or wants it, and shows it by its haze.
class SpriteAnimaHint : public SpriteBase {};

/// An anima hint that can pulse, and blink to say that it can be used.
class SpriteAnimaHintFlickering : public SpriteBase {
 public:
  Ref<Texture> colorDistortion;
  Vector4 colorDistortion_ST{1, 1, 0, 0};
  Color highpassColor, lowpassColor = Color::Black();
  float loopduration = 3;  ///< seconds in which its colours go round
  Color hazeColor;
  bool isFlickering = true;
  float flickerInterval = 1;  ///< seconds of a pulse
  Gradient flickerGradient;
  float fillExposure = 2;  ///< how bright it is at rest
  float outlineAdditive = 2;
  float flickerStrength = 1;
  Curve exposureOverLifetime = Curve::Linear(0, 0, 1, 1);  ///< over a pulse
  bool isHighlighted = false;
  float highlightInterval = 1;
  Gradient highlightOverLifetime;

  /// Ignored while its object is switched off.
  void TriggerEventAction(SpriteEventAction action) override;
  void StartFlickering();
  void StopFlickering();
  void StartHighlightBlinking();
  void StopHighlightBlinking();

  /// For those who drive the pulse of many sprites at once.
  void UpdateFlickerBlockValues(Color tint, float exposure, bool flickering);
  /// As it looks at rest.
  void UpdateFlickerBlockValues() { UpdateFlickerBlockValues(Color::White(), fillExposure, false); }

  void OnFirstFrame() override;
  void OnEnabled() override;
  void OnFrame() override;
  void OnBecameVisible() override;
  void OnBecameInvisible() override;

 protected:
  void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) override;

 private:
  Routine Flicker();
  Routine Highlight();
  void ShowHighlight(Color color);

  bool hasStarted = false;
  bool update = false;  ///< it is on the screen
  RoutineHandle highlight, flicker;
};

enum class PipeState { Empty = 0, Emptying = 1, Full = 2, Filling = 3 };

/// A pipe that anima runs through.
class SpriteAnimaFlickerPipe : public SpriteAnimaHintFlickering {
 public:
  PipeState pipeState = PipeState::Full;
  float fillAmount = 1;  ///< after a change from outside, refresh the sprite
  Ref<Texture> fillTex;  ///< dark where it fills first
  Vector4 fillTex_ST;
  float fillMagnitude = 0.1f;  ///< change per second at a rate of 1
  float fa_max = 1;            ///< counts as full above it, as empty below 1 minus it: the next one can begin
  Ref<Texture> refractionTex;
  float refractionAmount = 0;

  /// At once while it is switched off: the next pipe may wait for it.
  void StartFillingPipe(float fillrate);
  void StartEmptyingPipe(float fillrate);

  void OnDeactivated() override;

 protected:
  void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) override;

 private:
  Routine Fill(float fillrate);
  Routine Empty(float fillrate);
  void Settle(PipeState state);

  RoutineHandle running;
};

}  // namespace VesperinYsra
