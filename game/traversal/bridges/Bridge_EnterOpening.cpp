/*
 * Carries the player from one opening to the other as a scripted run that takes no movement input.
 * OpeningUsed works out the direction and the target, Cross holds her and plays the clips in
 * order, and RunThrough moves her and fires the area transition on the way. The target is kept in
 * targetPosition, which RunThrough reads throughout the move, so it has to stay the same until she
 * arrives.
 */
#include "game/traversal/bridges/Bridge_EnterOpening.h"

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/common/YsraAnimator.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/PlayerHold.h"
#include "game/scripting/actions/scenes/LevelAreaActions.h"
#include "game/traversal/Markers.h"
#include "game/world/doors/CallbackTriggerInteractable.h"

namespace VesperinYsra {

COMPONENT(Bridge_EnterOpening, Component) {
  FIELD(frontOpening);
  FIELD(backOpening);
  FIELD(toBackAreaTransition);
  FIELD(toFrontAreaTransition);
  FIELD(triggerTransitionOnPercent);
  FIELD(movementSpeed);
}

static const ContentRule<Bridge_EnterOpening> complete([](const Bridge_EnterOpening& self,
                                                          ContentReport& report) {
  if (!self.frontOpening || !self.backOpening) report.Add("it needs its frontOpening and backOpening");
  if (self.movementSpeed <= 0) report.Add("she would never arrive", "movementSpeed");
});

namespace {

struct Clips {
  AnimatorName turn, start, run;
};
const Clips clipsToBack{YsraAnimator::State("Ysra_inwards_turn 2"),
                        YsraAnimator::State("Ysra_run_back_startmove 2"),
                        YsraAnimator::State("Ysra_run_back 2")};
const Clips clipsToFront{YsraAnimator::State("Ysra_stairs_front_start 2"),
                         YsraAnimator::State("Ysra_run_front_startmove 2"),
                         YsraAnimator::State("Ysra_run_front 2")};

}  // namespace

void Bridge_EnterOpening::OnFirstFrame() {
  frontOpening->Activated.Add(this, &Bridge_EnterOpening::OpeningUsed);
  backOpening->Activated.Add(this, &Bridge_EnterOpening::OpeningUsed);
}

void Bridge_EnterOpening::OpeningUsed(Interactable& opening) {
  // Using the front opening sends her to the back, and the other way round.
  const bool toBack = &opening == frontOpening.Get();
  const Interactable& other = toBack ? *backOpening : *frontOpening;
  if (!Markers::StandsAt(*opening.activatingPlayer, opening, other)) return;
  const Vector3 there = other.transform->Position();
  // The height is the lower edge of the other opening's bounds, while x and z come from its
  // transform.
  targetPosition = {there.x, Markers::BoundsOf(other).min.y, there.z};
  StartRoutine(Cross(opening.activatingPlayer, toBack));
}

Routine Bridge_EnterOpening::Cross(Ref<PlayerBehaviour> player, bool toBack) {
  PlayerHold hold(*this, player);
  // She first walks to the opening she used. If that walk fails, the crossing ends before physics
  // is disabled or a clip is played.
  if (!co_await hold.WalkTo((toBack ? frontOpening : backOpening)->transform->Position())) co_return;
  hold.DisablePhysics();
  hold.BeginTransition();
  const Clips& clips = toBack ? clipsToBack : clipsToFront;
  co_await player->PlayAnimation(clips.turn, 0.0f);
  co_await player->PlayAnimation(clips.start, 0.0f);
  // Not awaited, unlike the two clips before it, so that the run plays while RunThrough moves her.
  player->characterAnimator->Play(clips.run);
  co_await RunThrough(player, toBack);
  player->characterAnimator->SetTrigger(YsraAnimator::toIdle);
  hold.Release();
}

Routine Bridge_EnterOpening::RunThrough(Ref<PlayerBehaviour> player, bool toBack) {
  // Taken after the walk and the first two clips, so the run begins where they left her.
  const Vector3 start = player->transform->Position();
  const float front = frontOpening->transform->Position().z, back = backOpening->transform->Position().z;
  bool triggeredTransitions = false;
  // The duration follows from the distance: 6 units at a speed of 1.5 take 4 seconds. A speed of
  // zero would give no usable duration.
  co_await Tween(Distance(start, targetPosition) / movementSpeed, [&](float progress) {
    player->transform->SetPosition(Lerp(start, targetPosition, progress));
    const float fraction = Markers::PartOfWay(front, back, player->transform->Position().z);
    // The fraction is measured from the front in both directions. With a threshold of 0.3, a run
    // to the back fires at 0.3 of its way, a run to the front when 0.3 is left.
    const bool isDue =
        toBack ? fraction >= triggerTransitionOnPercent : fraction <= triggerTransitionOnPercent;
    // The exchange is reached once the point is passed; it sets the flag and returns its old
    // value, so later tween calls do not fire the transition again.
    if (!isDue || std::exchange(triggeredTransitions, true)) return;
    GameAction::ActivateAllGameActions(toBack ? toBackAreaTransition : toFrontAreaTransition);
  });
}

}  // namespace VesperinYsra
