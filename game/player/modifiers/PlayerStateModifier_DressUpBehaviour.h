#pragma once

#include <memory>
#include <string>

#include "engine/animation/AnimatorName.h"
#include "game/player/modifiers/PlayerStateModifier.h"

namespace engine {
class Animator;
class Material;
}  // namespace engine

namespace VesperinYsra {

class Character;

/// The disguise: a costume takes her place, she only walks, and three buttons become gestures.
class PlayerStateModifier_DressUpBehaviour : public PlayerStateModifier {
 public:
  Event<> YesAction, NoAction, WaveAction;  ///< after a nod, a shake of her head, a wave

  void Activate() override;
  void Deactivate() override;
  bool GesturesAreBlocked() const;
  /// A gesture plays, or she opens a door.
  bool IsBlockingMovement() const { return isBlockingMovement; }
  void GoThroughFrontDoor();

  Ref<Transform> dressUpCostumeParent;
  Ref<Animator> dressUpCostumePrefab;
  bool IsPermitted = false;           ///< gestures, although a talk has locked her
  bool HasActivatedTutorial = false;  ///< no gestures before

  PlayerStateModifier_DressUpBehaviour();
  ~PlayerStateModifier_DressUpBehaviour() override;
  void OnLateFrame() override;

 private:
  void RestrictMovement(bool on);
  void PutOnCostume();
  void ClipOwnFigure(bool clipped);
  void FollowStairs(bool follows);
  void MovementStateChanged(Character& character);
  Routine ListenForGestures();
  Routine PlayGesture(AnimatorName state, Event<>* notification);
  Routine PlayOnCostume(AnimatorName state);
  Routine OpenDoor();

  Ref<Animator> dressUpCostumeInstance;
  bool isBlockingMovement = false;
  std::string originalIdleStateBehaviour;
  Ref<Material> ownMaterial, ownRim;
  std::unique_ptr<Material> clippedMaterial;  ///< a copy: others share hers
};

}  // namespace VesperinYsra
