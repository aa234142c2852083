#pragma once

#include <vector>

#include "engine/object/TypeTable.h"
#include "game/player/modifiers/PlayerStateModifier.h"

namespace VesperinYsra {

class EventAction;
class LostPieceTarget;
class Zuvi;

/// While lost pieces cling to her she cannot jump, sprint or fly, and now and then she stops to brush them off.
class PlayerStateModifier_LostPiecesBehaviour : public PlayerStateModifier {
 public:
  struct BrushOffAnimation {
    AnimatorStateName stateName;
    float probability = 0.5f;  ///< tested in the order of the list; the last one is taken when none was
  };

  std::vector<BrushOffAnimation> brushOffAnimations;
  float minPlayAnimationTime = 5, maxPlayAnimationTime = 10;  ///< seconds between two brush-offs
  Ref<SceneObject> particleEmittersParent;                    ///< shown while they cling
  Ref<EventAction> actionsOnAttached, actionsOnDetached;      ///< only while she stands on the ground
  Ref<EventAction> zuviActionsOnAttached, zuviActionsOnDetached;

  Ref<LostPieceTarget> PlayerLostPieceTarget();
  /// She has come into a light, or her Zuvi has been emptied.
  void BecameSafe();

  /// There nothing latches on.
  bool IsInsideLight() const;
  // Once for each of her colliders.
  void EnteredLight(Component& light) { lights.push_back(light); }
  void LeftLight(const Component& light);

  void Activate() override;
  void Deactivate() override;

  void OnCreated() override;

 private:
  size_t LeecherCount();
  void LeecherAttached();
  void LeecherDetached();
  void AnimaTransferComplete(Zuvi& zuvi);
  void SetSwarmMovement(bool on);
  Routine RunInitialAction();
  Routine Swarm();
  Routine BrushOff();
  std::string PickBrushOffAnimation() const;

  Ref<LostPieceTarget> playerLostPieceTarget;
  Ref<EventAction> initialLostPieceAttachedAction;
  bool playedInitialAttachedActions = false;
  float currentPlayAnimationTime = 0, playAnimationCounter = 0;
  std::vector<Ref<Component>> lights;
};

}  // namespace VesperinYsra
