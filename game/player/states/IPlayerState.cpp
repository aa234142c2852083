#include "game/player/states/IPlayerState.h"

#include "engine/animation/Animator.h"
#include "game/camera/CameraInGame.h"
#include "game/player/CharacterSoundManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

COMPONENT(IPlayerState, Component) {}

bool IPlayerState::Pressed(std::string_view action) {
  return InputManager::Instance &&
         InputManager::Instance->GetButtonDown(action, InputManager::InputType::Gameplay);
}

bool IPlayerState::Held(std::string_view action) {
  return InputManager::Instance &&
         InputManager::Instance->GetButton(action, InputManager::InputType::Gameplay);
}

bool IPlayerState::UsesTouch() {
  return InputManager::Instance && InputManager::Instance->IsUsingTouchInput();
}

Routine IPlayerState::DoMovementTransition(AnimatorName animationState, Vector3 animationPosition,
                                           Vector3 targetPosition) {
  if (player->InLateUpdate()) co_await NextFrame();
  const Vector3 start = player->transform->Position();
  if (player == PlayerBehaviour::Instance && CameraInGame::Instance)
    CameraInGame::Instance->SetTarget(nullptr);
  player->transform->SetPosition(animationPosition);
  player->characterAnimator->Play(animationState);
  co_await EndOfFrame();
  const float transitionTime = player->characterAnimator->GetState().length;
  CreateTempCameraTarget(start, targetPosition, transitionTime);
  if (player->soundManager) {
    player->soundManager->PlaySingleSound(CharacterSoundManager::CharacterSound::Ladder_EndMvm_Up);
  }
  co_await Seconds(transitionTime);
  DestroyTempCameraTarget();
  player->transform->SetPosition(targetPosition);
}

void IPlayerState::CreateTempCameraTarget(Vector3 position, Vector3 targetPosition, float transitionTime) {
  if (player != PlayerBehaviour::Instance || !CameraInGame::Instance) return;
  SceneObject& target = SceneObject::Create("TempCameraTarget");
  target.SetTag("TempCameraTarget");
  target.GetTransform().SetPosition(position);
  tempCameraTarget = target;
  CameraInGame::Instance->MoveTempTargetToPosition(target.GetTransform(), targetPosition, transitionTime);
}

void IPlayerState::DestroyTempCameraTarget() {
  if (player != PlayerBehaviour::Instance) return;
  if (CameraInGame::Instance) CameraInGame::Instance->SetTarget(player->transform);
  Destroy(tempCameraTarget);
}

}  // namespace VesperinYsra
