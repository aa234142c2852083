#pragma once

#include <vector>

#include "engine/math/Curve.h"
#include "game/common/Engine.h"

namespace engine {
class ParticleSystem;
}

namespace VesperinYsra {

class Zuvi;

/// Draws everything on and below an object in this sorting layer and order.
void SortRenderers(const SceneObject& root, const std::string& sortingLayer, int sortingOrder);
void SortInFrontOfPlayer(const SceneObject& root);
/// The middle of the box collider on this object, at its depth; without one, its place.
Vector3 MiddleOf(const Transform& point);
/// One of them, by chance; a level line where there is none.
Curve PickCurve(const std::vector<Curve>& curves);

/// A bit of anima that flies in an arc from one point to another. The Zuvi counts those in flight.
class AnimaParticle : public Component {
 public:
  std::vector<Curve> curves;       ///< how high above the straight way, over the flight; one is picked
  Ref<ParticleSystem> particles;   ///< its trail
  float destroyAtTargetAfter = 5;  ///< seconds
  Ref<Transform> startPosition;    ///< a child that can be left behind as the start; it ends with the flight

  AnimaParticle& CopyAt(Vector3 position) const;
  /// Between the middles of both. The curve is multiplied by a random number
  /// between the two sizes. The flight is over when either end is destroyed.
  void StartFlying(Transform& startTransform, Transform& targetTransform, float time,
                   float minSizeMultiplier = 1, float maxSizeMultiplier = 3);

  void OnDisabled() override;

 private:
  Routine Fly(Ref<Transform> start, Ref<Transform> target, float time, float size);
  void EndFlight();

  Ref<Zuvi> countedBy;
};

}  // namespace VesperinYsra
