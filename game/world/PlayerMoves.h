#pragma once

#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

// What switches, doors and lifts do to a player whom they hold.

void SetPlayerX(PlayerBehaviour& player, float x);
void SetPlayerDepth(PlayerBehaviour& player, float z);
/// For something that is about to be at its end at once: if she stands on it, she stays where she is.
void LeavePlayerBehind(const Transform& carrier);
/// With the clip of her turn, if she looks the other way.
Routine TurnPlayer(Ref<PlayerBehaviour> player, bool right);
/// Await it: false when something else took her animator.
Routine PlayInOrder(Ref<PlayerBehaviour> player, std::vector<AnimatorName> states);
/// Plays a state of a machine's animator, and waits for its length.
Routine PlayToEnd(Ref<Animator> animator, AnimatorName state);

}  // namespace VesperinYsra
