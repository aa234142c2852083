#pragma once

#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

class GameAction;

/// Fills or empties a cylinder within its radius, again in every frame.
class AnimaCylinderEffector : public Component {
 public:
  float radius = 2;
  Zuvi::AnimaAmount desiredAnimaAmount = Zuvi::AnimaAmount::Empty;
  Ref<GameAction> actionsOnCollision;

  void OnFirstFrame() override { zuviTargetMask = LayerMask::Of("ZuviTarget"); }
  void OnFrame() override;

 private:
  LayerMask zuviTargetMask;
};

}  // namespace VesperinYsra
