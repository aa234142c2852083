/*
 * Places, turns and animates the player for the machines that hold her, and plays such a machine's
 * own clips.
 */
#include "game/world/PlayerMoves.h"

#include "engine/animation/Animator.h"
#include "game/common/YsraAnimator.h"

namespace VesperinYsra {

void SetPlayerX(PlayerBehaviour& player, float x) {
  player.transform->SetPosition(Vector2{x, player.transform->Position().y});
}

void SetPlayerDepth(PlayerBehaviour& player, float z) {
  player.transform->SetPosition(Vector3(Vector2(player.transform->Position()), z));
}

void LeavePlayerBehind(const Transform& carrier) {
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (player && player->transform->IsBelow(carrier)) player->UnParent();
}

Routine TurnPlayer(Ref<PlayerBehaviour> player, bool right) {
  if (player->facingRight == right) co_return;
  // In a transition no arrow leads from her walk to her turn.
  player->characterAnimator->Play(YsraAnimator::idleAlert);
  player->SetFlip(true);
  // A player who is destroyed during the turn must not keep the caller waiting.
  co_await Until([&] { return !player || !player->Flip(); });
}

Routine PlayInOrder(Ref<PlayerBehaviour> player, std::vector<AnimatorName> states) {
  for (const AnimatorName state : states) {
    // Throwing skips the states that remain, so none of them plays after one that was cut short.
    if (!co_await player->PlayAnimation(state, 0.0f)) throw Interrupted();
  }
}

Routine PlayToEnd(Ref<Animator> animator, AnimatorName state) {
  animator->Play(state, 0.0f);
  // The state is read after the frame ends, so that the length is not that of the state before.
  co_await EndOfFrame();
  co_await Seconds(animator->GetState().length);
}

}  // namespace VesperinYsra
