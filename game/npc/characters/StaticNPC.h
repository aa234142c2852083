#pragma once

#include <vector>

#include "game/zuvi/targets/OutlinedZuviTarget.h"

namespace engine {
class Collider2D;
}

namespace VesperinYsra {

class EventAction;
class SpriteAnimaHintFlickering;

/// Somebody other than the player, who stays in one place. The Zuvi can empty and fill him, and in anima vision
/// an outline of particles shows him. He faces right unless he is turned by half a turn about y.
class StaticNPC : public OutlinedZuviTarget {
 public:
  using Actions = std::vector<Ref<EventAction>>;

  Event<Ref<LevelArea>> ActiveAreaChanged;

  bool alwaysFaceYsra = false;
  Vector3 leftInteractionPoint{-1, 0, 0}, rightInteractionPoint{1, 0, 0};  ///< where she stands, from him
  Ref<LevelArea> activeLevelArea;

  bool FacingRight() const { return transform->Right().x > 0; }
  virtual void Flip();
  void Face(bool right);
  void FaceYsra();
  void FlipSpriteSortingOrder();
  /// His colliders touch the player only while both are in the same area.
  void UpdateCollisionIgnoreFlags(Ref<LevelArea> playerLevelArea);

  // --- As a target of the Zuvi
  bool targetable = true;
  Ref<Collider2D> zuviTargetCollider;
  VesperinYsra::LevelAreaSubscription levelAreaSubscription;
  Zuvi::ZuviTargetState zuviTargetState = Zuvi::ZuviTargetState::Distillable;
  float transferTime = 1;         ///< seconds
  bool revivable = true;          ///< else he is locked once he is emptied
  bool isEmptiedForGood = false;  ///< and not only locked; until his Person shows it
  bool isGrey = false;            ///< his Person shows him emptied
  /// Until he is filled, no script gives him another state, and he turns to nobody.
  bool StaysAsHeIs() const { return isGrey && zuviTargetState != Zuvi::ZuviTargetState::Distillable; }
  bool useReviveEffect = true;
  std::vector<Ref<SpriteAnimaHintFlickering>> animaVisionSprites;
  Actions onHoverEnterState, onHoverExitState, onForcedHoverExit;
  Actions onStartTransferState, onStopTransferState;
  Actions onCompleteTransferState;         ///< he was emptied
  Actions onCompleteTransferStateRevived;  ///< he was filled
  Actions actionsOnTargetLocked;

  void SetTargetableState(bool canBeTargeted);
  void SetInteractiveState(bool interactive);

  const VesperinYsra::LevelAreaSubscription& LevelAreaSubscription() const override {
    return levelAreaSubscription;
  }
  Transform& GetTransferPoint() override { return *transform; }
  Zuvi::ZuviTargetState GetZuviTargetState() const override { return zuviTargetState; }
  float GetTransferTime() const override { return transferTime; }
  void TransferStarted(Zuvi& zuvi) override;
  void TransferStopped(Zuvi& zuvi) override;
  void TransferCompleted(Zuvi& zuvi) override;
  void OnHoverEnter() override { Run(onHoverEnterState); }
  void OnHoverExit() override { Run(onHoverExitState); }
  void OnHoverExitForced() override { Run(onForcedHoverExit); }
  void ShowState(Zuvi::AnimaAmount animaAmount) override;

  void OnCreated() override;
  void OnEnabled() override;
  void OnFirstFrame() override;
  void OnFrame() override;
  void OnDisabled() override;

 private:
  static void Run(const Actions& actions);
  /// Either may appear after him.
  void ListenToPlayer();
  void ListenToZuvi();

  void AnimaVisionStarted(Zuvi& zuvi);
  void AnimaVisionStopped(Zuvi& zuvi);
  void SnappingStarted(IZuviTarget& target);
  void SnappingExited(IZuviTarget& target);

  Ref<PlayerBehaviour> knownPlayer;
  Ref<Zuvi> knownZuvi;
};

}  // namespace VesperinYsra
