#pragma once

#include "game/common/Engine.h"
#include "game/common/YsraAnimator.h"

namespace VesperinYsra {
class PlayerBehaviour;
}

/// Ysra's hand on a control panel.
namespace VesperinYsra::PanelHand {

inline const AnimatorName start = YsraAnimator::State("Ysra_placehand_start");
inline const AnimatorName idle = YsraAnimator::State("Ysra_placehand_idle");
inline const AnimatorName end = YsraAnimator::State("Ysra_placehand_end");
inline const AnimatorName restingTag = YsraAnimator::Tag("HandSwitchIdle");

/// These two do nothing unless her pose is the one to begin from, and do not wait.
void Place(PlayerBehaviour& player);
void Withdraw(PlayerBehaviour& player);
/// Takes the hand off if it is on, and waits until it is down.
Routine WithdrawAndWait(Ref<PlayerBehaviour> player);

}  // namespace VesperinYsra::PanelHand
