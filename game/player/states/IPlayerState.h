#pragma once

#include <string_view>

#include "engine/animation/AnimatorName.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

class PlayerBehaviour;

/// One way to move: on the ground, in the air, on a ladder. The player has one component of each kind, and
/// drives the current one.
class IPlayerState : public Component {
 public:
  Ref<PlayerBehaviour> player;  ///< set when the player is created
  Ref<SceneObject> tempCameraTarget;

  virtual void StartState() {}
  virtual void FixedUpdateState() {}  ///< in each physics step
  virtual void UpdateState() {}
  virtual void LateUpdateState() {}
  virtual void ResetState() {}  ///< it is left
  virtual bool ShowsInteraction() const { return false; }
  virtual bool AllowsInteraction() const { return false; }

 protected:
  // What the player's input asks for while the game is played.
  static bool Pressed(std::string_view action);
  static bool Held(std::string_view action);
  static bool UsesTouch();

  /// Moves the player through an animation from one place to another, and the camera with her.
  Routine DoMovementTransition(AnimatorName animationState, Vector3 animationPosition,
                               Vector3 targetPosition);
  void CreateTempCameraTarget(Vector3 position, Vector3 targetPosition, float transitionTime);
  void DestroyTempCameraTarget();
};

}  // namespace VesperinYsra
