#pragma once

#include "game/zuvi/targets/IZuviTarget.h"

namespace VesperinYsra {
class EventAction;
}
namespace VesperinYsra::NPC::Platform {
class GridPlatform;
}

namespace VesperinYsra::Animavision {

/// A target that is neither a person, a circuit element nor a cylinder. It keeps the state that the scene
/// gives it, and turns each completed transfer into Activate or Deactivate.
class ZuviTarget : public Component, public IZuviTarget {
 public:
  float transferTime = 1;  ///< seconds
  Ref<Transform> transferPoint;
  Zuvi::ZuviTargetState state = Zuvi::ZuviTargetState::Distillable;
  VesperinYsra::LevelAreaSubscription area;

  virtual void Activate() {}
  virtual void Deactivate() {}  ///< of a target that is DistillableWindUp

  const Component& TargetComponent() const override { return *this; }
  const VesperinYsra::LevelAreaSubscription& LevelAreaSubscription() const override { return area; }
  Transform& GetTransferPoint() override { return *transferPoint; }
  Zuvi::ZuviTargetState GetZuviTargetState() const override { return state; }
  float GetTransferTime() const override { return transferTime; }
  void TransferStarted(Zuvi&) override {}
  void TransferStopped(Zuvi&) override {}
  void TransferCompleted(Zuvi&) override;
  void OnHoverEnter() override {}
  void OnHoverExit() override {}
  void OnHoverExitForced() override {}
  void ShowState(Zuvi::AnimaAmount) override {}
  void DisperseOutline(bool) override {}
  void FormOutline(bool) override {}
};

/// Begins or ends the control of a grid platform from a distance.
class ZuviTargetPlatform : public ZuviTarget {
 public:
  Ref<NPC::Platform::GridPlatform> platform;

  void Activate() override;
  void Deactivate() override;
};

/// Takes or gives anima without any effect of its own.
class ZuviTargetTrigger : public ZuviTarget {
 public:
  Ref<EventAction> onTransferComplete, onInstill, onDistill;  ///< never started
};

}  // namespace VesperinYsra::Animavision
