#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// A tug of war. Pushing the stick toward the target draws a point there, which hops up and down to get away;
/// otherwise it drifts back to its source.
class ZuviPullGame : public Component {
 public:
  float thresholdAngle = 80;  ///< degrees off the target at which the stick no longer pulls
  float randomYInterval = 1;  ///< seconds before a hop, and again after it
  float targetSpeed = 1, sourceSpeed = 0.5f;
  Ref<Transform> target, source;  ///< each with a SpriteRenderer
  Ref<Transform> point;           ///< with a LineRenderer, and a child that points along the stick

  void StartChangingPosition();

  bool wait = false;  ///< it hops
  bool randomMovement = false;
  bool movingTowardsTarget = false;
  float currentProgress = 0;  ///< 1 while the stick points right at the target
  Vector3 currentVelocity;    ///< the way of the last frame

  void OnFirstFrame() override;
  void OnFrame() override;
  void OnLateFrame() override { previousPos = point->Position(); }

 private:
  void ShowState();
  void StartOrEndHopping();
  Routine Hop();
  void SetHeight(float y);

  Vector3 previousPos;
  float randomYValue = 0;
};

}  // namespace VesperinYsra
