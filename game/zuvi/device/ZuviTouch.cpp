/*
 * Turns fingers on the screen into the use of a target, frame by frame in UpdateTouch. A lifted
 * finger first ends what it held; then a finger that has not yet made a request is looked up among
 * the scanned targets. TouchTarget starts the transfer at once, or in some cases after a delay in
 * which the target counts as hovered. The list answeredFingers ties this together: its last entry
 * is the finger that holds, and a finger in it must leave the screen before it can choose again.
 */
#include "engine/input/Input.h"
#include "engine/physics/Collider2D.h"
#include "engine/render/Camera.h"
#include "game/camera/CameraInGame.h"
#include "game/core/Clocks.h"
#include "game/npc/characters/StaticNPC.h"
#include "game/scripting/EventAction.h"
#include "game/zuvi/device/Zuvi.h"
#include "game/zuvi/effects/AnimaParticle.h"
#include "game/zuvi/targets/IZuviTarget.h"
#include "game/zuvi/view/ZuviView.h"

// With touch input there is no finder: a finger rests on the target for as long as a button would be held. Others
// may be on the screen, such as the thumb that was on the stick.

namespace VesperinYsra {

static std::vector<Touch> FingersThatChoose() { return Input::TouchesOn("Transfer"); }

std::optional<Touch> Zuvi::FindHoldingFinger() const {
  for (const Touch& touch : FingersThatChoose()) {
    if (!answeredFingers.empty() && touch.finger == answeredFingers.back()) return touch;
  }
  return {};
}

void Zuvi::UpdateTouch() {
  // While she is locked the Zuvi's button is hidden, so nothing else could end anima vision.
  if (state == ZuviState::Scanning && !CanUseZuvi()) return;
  if (state == ZuviState::Scanning && snappedCollider) {  // chosen before the player took to the screen
    if (zuviTarget) LeaveTarget();
    ReturnFinder();
  }
  // Asked before lifted fingers are erased: if 1 and then 2 have answered and 2 lifts, erasing
  // first would leave 1 at the end, and it would pass for the holding one.
  if (!IsTransferHeld() || !FindHoldingFinger()) EndTouch();
  const std::vector<Touch> fingers = FingersThatChoose();
  std::erase_if(answeredFingers,
                [&](int finger) { return !std::ranges::count(fingers, finger, &Touch::finger); });
  if (!IsTransferHeld() || state != ZuviState::Scanning || currentDelayedTransfer.IsRunning()) return;

  bool searches = false;
  for (size_t i = fingers.size(); i-- > 0;) {
    if (std::ranges::count(answeredFingers, fingers[i].finger)) continue;
    searches = true;
    const Ref<IZuviTarget> target = FindUnderFinger(fingers[i].position);
    // Such a finger is not marked as answered, so it still chooses a target if it slides onto one
    // later.
    if (!target) continue;
    answeredFingers.push_back(fingers[i].finger);
    return TouchTarget(*target);
  }
  if (!searches) return;
  zuviTarget = nullptr;
  StartSonar();
}

/// The finger that held the target is gone.
void Zuvi::EndTouch() {
  // Relies on the order of the enum, in which the states of a running use come after Scanning. If
  // StopTransfer lets the transfer go on, the target stays selected.
  if (zuviTarget && state > ZuviState::Scanning) {
    StopTransfer(*zuviTarget);
    if (state == ZuviState::Scanning) zuviTarget = nullptr;
  } else {
    StopDelayedStartTransfer();
  }
}

Ref<IZuviTarget> Zuvi::FindUnderFinger(Vector2 screen) {
  if (!CameraInGame::Instance) return nullptr;
  const Camera& camera = *CameraInGame::Instance->cameraRef;
  const auto fingerAt = [&](const Transform& depthOf) {
    // The depth is the distance along z: a camera at -10 gives 10 for an object at 0 and 12 for
    // one at 2, so the finger's place is worked out anew for each collider.
    return camera.ScreenToWorld({screen, std::abs(camera.transform->Position().z - depthOf.Position().z)});
  };
  if (Distance(fingerAt(*zuviPosition), RangeMiddle()) > zuviRange) {
    WentBeyondZuviRange(*this);
    return nullptr;
  }
  for (const ScanResult& found : zuviScanResult) {
    if (IsInRange(found) && found.collider->Contains(fingerAt(*found.collider->transform)))
      return found.target;
  }
  return nullptr;
}

void Zuvi::TouchTarget(IZuviTarget& target) {
  StopSonar();
  zuviTarget = target;
  TurnInRange(target.GetTransferPoint().Position().x);
  const Ref<ZuviView> view = View();
  const bool crystalShows = view && !view->zuviCover->IsActiveSelf();
  if (!crystalShows || !target.TargetComponent().GetComponent<StaticNPC>()) return StartTransfer(target);

  if (currentOnHoverTarget != &target) StopShowOnHoverMobile();
  if (!currentShowOnHoverMobile.IsRunning())
    currentShowOnHoverMobile = StartRoutine(ShowOnHoverMobile(target));
  if (zuviTarget) currentDelayedTransfer = StartRoutine(DelayedStartTransfer(target));
}

// --- A person shows first what would happen

Routine Zuvi::ShowOnHoverMobile(Ref<IZuviTarget> target) {
  currentOnHoverTarget = target;
  target->OnHoverEnter();
  co_await WaitForSecondsFrozenUnscaled(displayOnHoverTime);
  StopShowOnHoverMobile();
}

void Zuvi::StopShowOnHoverMobile() {
  currentShowOnHoverMobile.Stop();
  // The exchange empties the field before the call, so one OnHoverEnter gets at most one
  // OnHoverExit from here.
  if (const Ref<IZuviTarget> target = std::exchange(currentOnHoverTarget, nullptr)) target->OnHoverExit();
}

Routine Zuvi::DelayedStartTransfer(Ref<IZuviTarget> target) {
  if (animaRing) animaRing->SetPosition(MiddleOf(target->GetTransferPoint()));
  GameAction::ActivateAllGameActions(actionsOnWindUpStart);
  co_await WaitForSecondsFrozenUnscaled(delayedHollowkinTransferTime);
  // Cleared first, so that a stop requested during StartTransfer finds nothing running and does
  // not run the interrupt actions a second time.
  currentDelayedTransfer = {};
  GameAction::ActivateAllGameActions(actionsOnWindUpInterrupt);
  if (target) StartTransfer(*target);
}

void Zuvi::StopDelayedStartTransfer() {
  if (!currentDelayedTransfer.IsRunning()) return;
  currentDelayedTransfer.Stop();
  GameAction::ActivateAllGameActions(actionsOnWindUpInterrupt);
}

}  // namespace VesperinYsra
