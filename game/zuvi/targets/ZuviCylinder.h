#pragma once

#include <vector>

#include "game/core/saves/SerializableBehaviour.h"
#include "game/zuvi/targets/OutlinedZuviTarget.h"

namespace engine {
class Rigidbody2D;
}

namespace VesperinYsra {

class AudioImpact;
class EventAction;
class SpriteAnimaHintFlickering;

/// A vessel that is full of anima or empty. The Zuvi winds up to change that, and the body that carries the
/// cylinder, on its parent, then gets a kick. Starting it as an action fills it.
class ZuviCylinder : public OutlinedZuviTarget {
 public:
  VesperinYsra::LevelAreaSubscription levelAreaSubscription;
  /// DistillableWindUp is full, InstillableWindUp empty.
  Zuvi::ZuviTargetState zuviTargetState = Zuvi::ZuviTargetState::Distillable;
  float transferTime = 1;                                         ///< seconds of the wind-up
  Ref<EventAction> actionsOnInstillable, actionsOnDistillable;    ///< once, by what it begins with
  Ref<EventAction> actionsOnInstillStart, actionsOnDistillStart;  ///< whenever it is filled, or emptied
  float instillTorqueDelay = 0, instillTorque = 250;
  float distillTorqueDelay = 0, distillTorque = 250;
  std::vector<Ref<SpriteAnimaHintFlickering>> animaVisionSprites;  ///< pipes among them show its fill

  bool IsFull() const { return zuviTargetState == Zuvi::ZuviTargetState::DistillableWindUp; }
  void Activate(Ref<PlayerBehaviour> caller = nullptr) override;  ///< fills it, also when it is full
  void Deactivate();                                              ///< empties it
  void ChangeZuviTargetState(Zuvi::ZuviTargetState newState);     ///< only runs that state's actions
  void WindUpCompleted();                                         ///< the kick
  void SetAnimaFillAmount(float amount);
  void SetInteractiveState(bool interactive);

  const VesperinYsra::LevelAreaSubscription& LevelAreaSubscription() const override {
    return levelAreaSubscription;
  }
  Transform& GetTransferPoint() override { return *transform; }
  Zuvi::ZuviTargetState GetZuviTargetState() const override { return zuviTargetState; }
  float GetTransferTime() const override { return transferTime; }
  void TransferStarted(Zuvi&) override { StartShrinkingShape(); }
  void TransferStopped(Zuvi&) override { SetInteractiveState(false); }
  void TransferCompleted(Zuvi& zuvi) override;
  void OnHoverEnter() override {}
  void OnHoverExit() override {}
  void OnHoverExitForced() override {}
  void ShowState(Zuvi::AnimaAmount) override { ClearOutline(); }

  void OnCreated() override;
  void OnFirstFrame() override;

 private:
  void AnimaVisionStopped(Zuvi&);
  void Kick(Rigidbody2D& body, float torque);

  Ref<AudioImpact> audioImpact;
};

/// Whether cylinders are full. Values are stored in the order of the list: add new ones at its end.
class SavedObject_Cylinder : public SerializableBehaviour {
 public:
  std::vector<Ref<ZuviCylinder>> cylinders;

  void Serialize(SerializedDataContainer& container) override;
  bool ShouldSerializeData() const override { return true; }
};

}  // namespace VesperinYsra
