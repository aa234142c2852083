#pragma once

#include "game/scripting/GameAction.h"
#include "game/zuvi/targets/ZuviOutline.h"

namespace VesperinYsra {

/// The base of cylinders and people: a target whose outline changes at an even pace.
class OutlinedZuviTarget : public GameAction, public ZuviOutline {
 public:
  bool EverCompletes() const override { return false; }
  const Component& TargetComponent() const override { return *this; }
  void FormOutline(bool fromCenter) override;
  void DisperseOutline(bool suckParticles) override;
  void StartExpandingShape() override;
  void StartShrinkingShape() override;

  void OnCreated() override;

 private:
  Routine ScaleShape(float target, float time);
  Routine Form();
  Routine Disperse(bool suckParticles);
};

}  // namespace VesperinYsra
