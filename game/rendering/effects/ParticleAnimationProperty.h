#pragma once

#include "engine/math/Color.h"
#include "engine/math/Curve.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// A value that a script brings a setting of a particle system to.
template <class T>
struct ParticleAnimationProperty {
  bool enabled = true;
  bool instant = false;
  bool useSmoothing = false;
  Curve smoothingCurve = Curve::Linear(0, 0, 1, 1);
  float lerpTime = 2;  ///< seconds
  T target{};

  T GetInterpolatedValue(T start, float normalizedTime) const {
    return Lerp(start, target, useSmoothing ? smoothingCurve.At(normalizedTime) : normalizedTime);
  }
};

using ParticleColorProperty = ParticleAnimationProperty<Color>;
using ParticleFloatProperty = ParticleAnimationProperty<float>;

}  // namespace VesperinYsra
