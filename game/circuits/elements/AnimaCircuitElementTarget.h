#pragma once

#include "engine/math/Curve.h"
#include "game/circuits/elements/AnimaCircuitElement.h"
#include "game/zuvi/targets/ZuviOutline.h"

namespace engine {
class BoxCollider2D;
class ParticleSystem;
}  // namespace engine

namespace VesperinYsra {

class EventAction;

/// A circuit element that the Zuvi reaches. Its outline changes along curves, and with a burst.
class AnimaCircuitElementTarget : public AnimaCircuitElement, public ZuviOutline {
 public:
  VesperinYsra::LevelAreaSubscription levelAreaSubscription;
  float transferTime = 1;  ///< seconds
  Ref<EventAction> actionsOnHoverEnter, actionsOnHoverExit;
  float controlInputThreshold = 0.5f;
  std::vector<Ref<SpriteAnimaFlickerPipe>> animaVisionSprites;
  bool isLocked = false;
  Ref<EventAction> actionsOnLockedState;
  Ref<BoxCollider2D> boxCollider;

  Ref<ParticleSystem> outlineBurst;  ///< emits when the outline begins to expand or shrink
  Curve shapeCurve = Curve::Linear(0, 0, 1, 1), dispersionCurve = Curve::Linear(0, 0, 1, 1);
  float simulationSpeed = 5;  ///< while the outline changes
  float wait = 2;             ///< seconds in which it slows down again
  float noiseStrength = 0.5f;

  /// Found by the Zuvi, or not.
  virtual void ActivateTarget();
  virtual void DeactivateTarget();
  void SetInteractiveState(bool interactive);

  const Component& TargetComponent() const override { return *this; }
  const VesperinYsra::LevelAreaSubscription& LevelAreaSubscription() const override {
    return levelAreaSubscription;
  }
  Transform& GetTransferPoint() override { return *transform; }
  Zuvi::ZuviTargetState GetZuviTargetState() const override;
  float GetTransferTime() const override { return transferTime; }
  void TransferStarted(Zuvi& zuvi) override;
  void TransferStopped(Zuvi& zuvi) override;
  void TransferCompleted(Zuvi& zuvi) override;
  void OnHoverEnter() override;
  void OnHoverExit() override;
  void OnHoverExitForced() override {}
  void ShowState(Zuvi::AnimaAmount) override { ClearOutline(); }
  void DisperseOutline(bool suckParticles) override;
  void FormOutline(bool fromCenter) override;
  void StartExpandingShape() override;
  void StartShrinkingShape() override;

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 protected:
  virtual void AnimaVisionStopped(Zuvi& zuvi);

 private:
  Routine Expand();
  Routine Shrink();
  Routine Form(float time, bool fromCenter);
  Routine Disperse(float time, bool suckParticles);
  Routine CoolOff();
};

}  // namespace VesperinYsra
