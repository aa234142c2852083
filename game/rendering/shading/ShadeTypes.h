#pragma once

#include "game/common/Engine.h"
#include "game/common/Flags.h"

// The words in which level data and code speak about the look of things.

namespace VesperinYsra {

/// The values of a renderer's look that can be animated. A value keys one of them; together they are flags.
enum class SpriteProps {
  Opacity = 1,
  MaskOpacity = 2,
  Hue = 4,  ///< in degrees
  Saturation = 8,
  Brightness = 16,
  ColorTint = 32,  ///< this and OverlayColor are colours, all others numbers
  Contrast = 64,
  OverlayColor = 128,
  OverlayOpacity = 256,
  None = 512
};
FLAGS(SpriteProps);
constexpr bool IsColor(SpriteProps property) {
  return property == SpriteProps::ColorTint || property == SpriteProps::OverlayColor;
}

/// What a renderer is a part of.
enum class MaterialGroup {
  Unaffected = 1,
  Background = 2,
  Collidable = 4,
  Anima = 8,
  Interior = 16,
  Exterior = 32,
  Facade = 64,
  Other = 128,
  Plane1 = 256,
  Plane2 = 512,
  Plane3 = 1024,
  Player = 2048,
  Interior1 = 4096,
  Interior2 = 8192,
  Interior3 = 16384,
  Exterior1 = 32768,
  Exterior2 = 65536,
  Exterior3 = 131072,
  Plane4 = 262144,
  Plane5 = 524288,
  Plane6 = 1048576
};
FLAGS(MaterialGroup);

/// What others can ask of a sprite that hints at anima.
enum class SpriteEventAction {
  None = 0,
  StartFlicker = 1,
  StopFlicker = 2,
  BecomeInteractable = 3,
  BecomeNonInteractable = 4,
  ToggleHighlight = 5
};

/// Backward undoes what Forward did.
enum class AnimationDirection { Forward = 0, Backward = 1 };
constexpr AnimationDirection Opposite(AnimationDirection direction) {
  return direction == AnimationDirection::Forward ? AnimationDirection::Backward
                                                  : AnimationDirection::Forward;
}

/// Equal but for rounding.
bool IsApproximately(float a, float b);

/// Three colour channels that take turns, a period long. They always sum to 1.
Vector4 SineColorChannels(double seconds, float period);

}  // namespace VesperinYsra
