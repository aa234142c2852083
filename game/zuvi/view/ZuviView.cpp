/*
 * Slides a picture along x, folds its wings, glides its fill and passes looks on to the animator.
 * Sliding, folding and filling have a handle each, so they run side by side, while a new request
 * of one kind takes the place of the running one. Slides and folds set their state before they
 * wait and raise their event after it, which is how a repeated request is recognised. A lock can
 * hold the picture in until a caller releases it.
 */
#include "game/zuvi/view/ZuviView.h"

#include "engine/animation/Animator.h"
#include "engine/animation/AnimatorNeeds.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Camera.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"
#include "game/camera/CameraInGame.h"
#include "game/core/Clocks.h"
#include "game/scripting/EventAction.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/services/sound/SoundManager.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(ZuviView, Component) {
  FIELD(zuviTargetFinder);
  FIELD(animaFillImage);
  FIELD(animator);
  FIELD(zuviMoveTime);
  FIELD(zuviMoveInCurve);
  FIELD(zuviMoveOutCurve);
  FIELD(zuviSize);
  FIELD(zuviInOffset);
  FIELD(zuviOutOffsetMobile);
  FIELD(wingsFoldOutTime);
  FIELD(wingsFoldInTime);
  FIELD(wingsObjects);
  FIELD(crystalGlow);
  FIELD(zuviCover);
  FIELD(zuviCoverGlow);
  FIELD(actionsOnZuviStartMoveIn);
  FIELD(actionsOnZuviStartMoveOut);
  FIELD(actionsOnZuviFoldWingsOut);
  FIELD(actionsOnZuviFoldWingsIn);
  OPERATION(Shake);
  OPERATION(ScaleUp);
  OPERATION(ScaleDown);
  OPERATION(FoldWingsOut);
  OPERATION(FoldWingsIn);
  OPERATION(StopFoldingMovement);
  STATE(zuviViewMovementState);
  STATE(zuviViewWingsState);
  STATE(isEnabled);
  STATE(zuviViewLockedIn);
}

namespace {
AnimatorNeeds<ZuviView> needs(&ZuviView::animator);
const AnimatorName rest = needs.State("ZuviView_rest");
const AnimatorName isAlert = needs.Parameter("IsAlert");
const AnimatorName shake = needs.Parameter("Shake");
const AnimatorName scaleUp = needs.Parameter("ScaleUp");
const AnimatorName scaleDown = needs.Parameter("ScaleDown");

using enum ZuviView::ZuviViewMovementState;
using enum ZuviView::ZuviViewWingsState;
}  // namespace

void ZuviView::OnCreated() {
  for (const Ref<SceneObject>& wing : wingsObjects) wing->SetActive(false);
  rectTransform = GetComponent<RectTransform>();
  // Starts at the outer end of the slide, which matches the first state, ZuviOut. With the default
  // sizes that is 200 - 200 = 0, and the inner end is -200.
  rectTransform->anchoredPosition.x = zuviSize + GetZuviOutOffset();
}

void ZuviView::OnEnabled() {
  // Set at once, without a glide. Any amount other than Full shows as empty.
  if (const Zuvi* zuvi = Zuvi::Instance.Get())
    animaFillImage->fillAmount = zuvi->animaAmount == Zuvi::AnimaAmount::Full ? 1 : 0;
}

void ZuviView::ResetView() {
  ExitAlertMode();
  // Triggers still waiting are dropped before the rest state plays, or they could lead straight
  // out of it.
  animator->ResetAllTriggers();
  animator->Play(rest);
  zuviTargetFinder->object->SetActive(false);
  MoveZuviOut(0, true);
  HideCrystal();
}

// --- Sliding

bool ZuviView::MoveZuviIn(bool lockZuviViewIn) {
  // The lock is taken even if no slide begins, so a view that is already in can be locked as well.
  if (lockZuviViewIn) zuviViewLockedIn = true;
  if (zuviViewMovementState == ZuviIn || zuviViewMovementState == ZuviMovingIn) return false;
  Restart(zuviMovement, SlideIn());
  return true;
}

bool ZuviView::MoveZuviOut(float delay, bool unlockZuviView) {
  // Unlocking comes first, so one call can both release the view and send it out. It stays
  // released even when the answer is false.
  if (unlockZuviView) zuviViewLockedIn = false;
  if (zuviViewLockedIn || zuviViewMovementState == ZuviMovingOut || zuviViewMovementState == ZuviOut)
    return false;
  Restart(zuviMovement, SlideOut(delay));
  return true;
}

Routine ZuviView::SlideIn() {
  zuviViewMovementState = ZuviMovingIn;
  GameAction::ActivateAllGameActions(actionsOnZuviStartMoveIn);
  co_await Slide(zuviInOffset - zuviSize, zuviMoveInCurve);
  zuviViewMovementState = ZuviIn;
  ZuviIsIn();
}

Routine ZuviView::SlideOut(float delay) {
  // Set before the delay, so a second MoveZuviOut is refused while this one waits. MoveZuviIn is
  // still accepted then and replaces the waiting slide.
  zuviViewMovementState = ZuviMovingOut;
  co_await Seconds(delay, Time::RealClock());
  GameAction::ActivateAllGameActions(actionsOnZuviStartMoveOut);
  co_await Slide(zuviSize + GetZuviOutOffset(), zuviMoveOutCurve);
  zuviViewMovementState = ZuviOut;
  // Raised last, so listeners already find the state ZuviOut and may ask for the next slide.
  ZuviIsOut();
}

Routine ZuviView::Slide(float targetX, Curve curve) {
  // Starting from the present x lets a slide turn round midway without a jump. It still takes the
  // whole zuviMoveTime, however short the way.
  const float start = rectTransform->anchoredPosition.x;
  co_await Tween(zuviMoveTime, Time::UnscaledClock(), [&](float progress) {
    rectTransform->anchoredPosition.x = Lerp(start, targetX, curve.At(progress));
  });
}

// --- What it shows

void ZuviView::GlideFill(float target, float time) {
  const float start = animaFillImage->fillAmount;
  // The values are captured by copy because this function returns before the tween has run.
  Restart(currentSetZuviFill, Tween(time, FrozenUnscaledClock(), [=, this](float progress) {
            animaFillImage->fillAmount = Lerp(start, target, progress);
          }));
}

void ZuviView::ChangeZuviTargetFinderPosition(Vector3 position) {
  if (!CameraInGame::Instance) return;
  // Two cameras are involved: the game's camera gives the screen point, and the interface camera
  // turns it into a place for the cursor.
  const Vector2 screen = CameraInGame::Instance->cameraRef->WorldToScreen(position);
  zuviTargetFinder->transform->SetPosition(
      zuviTargetFinder->PointUnder(screen, GraphicsManager::Instance->uICamera.Get()));
}

void ZuviView::SetCrystalShown(bool shown) {
  zuviCover->SetActive(!shown);
  zuviCoverGlow->SetActive(!shown);
  crystalGlow->SetActive(shown);
}

void ZuviView::EnableZuvi() {
  // The sound plays only on a real change. isEnabled begins as true, so a first call without a
  // DisableZuvi before it is silent.
  if (!std::exchange(isEnabled, true) && SoundManager::Instance)
    SoundManager::Instance->PlayGlobalEvent("Play_UI_Zuvi_Slide_Out");
}

void ZuviView::DisableZuvi() {
  if (std::exchange(isEnabled, false) && SoundManager::Instance)
    SoundManager::Instance->PlayGlobalEvent("Play_UI_Zuvi_Slide_In");
}

void ZuviView::EnterAlertMode() { animator->SetBool(isAlert, true); }
void ZuviView::ExitAlertMode() { animator->SetBool(isAlert, false); }
void ZuviView::Shake() { animator->SetTrigger(shake); }

void ZuviView::ScaleUp() {
  // The opposite trigger may still be waiting. Left set, it would undo this scaling later.
  animator->ResetTrigger(scaleDown);
  animator->SetTrigger(scaleUp);
}

void ZuviView::ScaleDown() {
  animator->ResetTrigger(scaleUp);
  animator->SetTrigger(scaleDown);
}

// --- Wings. The hooks show and hide them.

void ZuviView::FoldWingsOut() {
  if (zuviViewWingsState == WingsFoldingOut || zuviViewWingsState == WingsOut) return;
  Restart(wingsFoldingMovement, FoldOut());
}

void ZuviView::FoldWingsIn(bool force) {
  // With force, the hooks and the event run again even if the wings are in already.
  if (!force && (zuviViewWingsState == WingsFoldingIn || zuviViewWingsState == WingsIn)) return;
  Restart(wingsFoldingMovement, FoldIn());
}

Routine ZuviView::FoldOut() {
  zuviViewWingsState = WingsFoldingOut;
  GameAction::ActivateAllGameActions(actionsOnZuviFoldWingsOut);
  co_await Seconds(wingsFoldOutTime);
  zuviViewWingsState = WingsOut;
  ZuviWingsFoldedOut();
}

Routine ZuviView::FoldIn() {
  zuviViewWingsState = WingsFoldingIn;
  GameAction::ActivateAllGameActions(actionsOnZuviFoldWingsIn);
  co_await Seconds(wingsFoldInTime, Time::RealClock());
  // The state changes before the event, so a listener can call FoldWingsOut and is not refused.
  zuviViewWingsState = WingsIn;
  ZuviWingsFoldedIn();
}

}  // namespace VesperinYsra
