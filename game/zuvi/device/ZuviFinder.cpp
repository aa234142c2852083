/*
 * Moves the finder within her range and the picture, and turns its position into a selected
 * target. UpdateFinder drives one frame: SteerFinder leaves the old target, then either starts a
 * snap or moves the finder and notes a target to snap to once the input rests. In this code only
 * the snap routine selects a target; after that a press starts a transfer, while a press without a
 * target snaps to one nearby or starts the sonar. The searches look through the scan result, so
 * the scan must come first.
 */
#include "engine/audio/Sound.h"
#include "engine/physics/Collider2D.h"
#include "engine/physics/Physics2D.h"
#include "game/common/InputNames.h"
#include "game/core/Clocks.h"
#include "game/core/GameManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/InputManager.h"
#include "game/zuvi/device/Zuvi.h"
#include "game/zuvi/device/ZuviSounds.h"
#include "game/zuvi/targets/IZuviTarget.h"

// The finder: a point that stick or mouse move within the range, and that snaps onto targets.

namespace VesperinYsra {

namespace {
constexpr auto gameplay = InputManager::InputType::Gameplay;
constexpr float mousePickRadius = 0.2f;
constexpr float fullPushSquared = 0.9f;  // only so strong a push is heard at the edge
constexpr float edgeSoundInterval = 0.6f;
constexpr float restAfterSnap = 0.05f;  // real seconds
constexpr float distanceToTurn = 0.3f;  // so far behind her a free finder makes her turn
}  // namespace

// Squared lengths are compared and a tie goes to the stick. A mouse counts in pixels, so a move of
// 3 gives 9 and beats even a full push of 1.
Zuvi::FinderInput Zuvi::ReadFinderInput() {
  const InputManager& input = *InputManager::Instance;
  const auto axes = [&](std::string_view x, std::string_view y) {
    return Vector2(input.GetAxis(x, gameplay), input.GetAxis(y, gameplay));
  };
  const Vector2 stick = axes(InputNames::horizontal, InputNames::vertical);
  const Vector2 mouse =
      input.isUsingMouse ? axes(InputNames::zuviCursorHorizontal, InputNames::zuviCursorVertical) : Vector2();
  return mouse.LengthSquared() > stick.LengthSquared() ? FinderInput{mouse, true} : FinderInput{stick, false};
}

bool Zuvi::UpdateFinder() {
  ShowFinderCursor(true);
  // During a snap, including its short rest at the end, steering and presses are ignored;
  // MoveToSnapTarget looks at the held button itself.
  if (snapping.IsRunning()) return true;
  if (!CanUseZuvi()) return false;

  const FinderInput input = ReadFinderInput();
  if (input.direction.LengthSquared() > 0) {
    SteerFinder(input);
  } else if (withinRangeTarget) {
    StartSnapping(withinRangeTarget);
  }

  const InputManager& buttons = *InputManager::Instance;
  const bool transfers = buttons.GetButtonDown(InputNames::instillDistill, gameplay);
  if (zuviTarget) {
    if (transfers) StartTransfer(*zuviTarget);
  } else if (transfers || buttons.GetButtonDown(InputNames::interact, gameplay)) {
    if (const Ref<Collider2D> beside = FindBesideFinder()) {
      StartSnapping(beside);
      return true;
    }
    // A mouse has no button of its own for the sonar, which answers its clicks beside a target.
    StartSonar();
    if (IsAtRangeBorder()) PushBeyondRange();
  }
  return true;
}

// --- Steering

void Zuvi::SteerFinder(const FinderInput& input) {
  // A steered finder is free again: it no longer follows the collider it sat on, and the target
  // noted in an earlier frame no longer counts.
  withinRangeTarget = nullptr;
  snappedCollider = nullptr;
  const ScanResult candidate = input.isMouse ? FindUnderMouse() : FindAlongStick(input.direction);
  // Also true when the candidate is empty, so steering away into open space deselects.
  if (zuviTarget && zuviTarget != candidate.target) LeaveTarget();
  if (state != ZuviState::Scanning) return;  // what follows from that ended the use

  Sound::SetParameter("rtpc_anima_cursor_velocity", input.direction.Length() * zuviTargetFinderSpeedAxis,
                      PlayerBehaviour::Instance->object);
  if (candidate.target && candidate.target != zuviTarget) {
    StartSnapping(candidate.collider);
  } else {
    MoveFinder(input);
    // Chosen if the finder comes to rest here: a mouse may do so in the very frame that brings it onto a target.
    if (!zuviTarget) withinRangeTarget = input.isMouse ? FindUnderMouse().collider : FindBesideFinder();
  }
}

// Measures to the centre of the collider's bounds, in two dimensions: a target whose edge alone
// reaches into the range is out. Entries whose collider or target is null are refused here, which
// the searches rely on.
bool Zuvi::IsInRange(const ScanResult& found) const {
  return found.collider && found.target &&
         Distance(found.collider->Bounds().Center(), Vector2(RangeMiddle())) <= zuviRange;
}

Zuvi::ScanResult Zuvi::FindUnderMouse() const {
  const Ref<Collider2D> under =
      Physics2D::OverlapCircle(zuviTargetFinder->Position(), mousePickRadius, zuviTargetLayers);
  const auto found = std::ranges::find(zuviScanResult, under, &ScanResult::collider);
  return found != zuviScanResult.end() && IsInRange(*found) ? *found : ScanResult();
}

/// The nearest target that the ring of the finder touches, also when it has not been steered yet.
Ref<Collider2D> Zuvi::FindBesideFinder() const {
  Ref<Collider2D> nearest;
  float nearestDistance = zuviTargetFinderWithinRangeDistance;
  for (const ScanResult& found : zuviScanResult) {
    if (!IsInRange(found)) continue;
    const float distance = Distance(found.collider->Bounds().Center(), Vector2(zuviTargetFinder->Position()));
    if (distance >= nearestDistance) continue;
    nearest = found.collider;
    nearestDistance = distance;
  }
  return nearest;
}

Zuvi::ScanResult Zuvi::FindAlongStick(Vector2 direction) const {
  const Vector2 finder = zuviTargetFinder->Position();
  ScanResult nearest;
  float nearestDistance = zuviTargetFinderMinSnappingDistance;
  for (const ScanResult& found : zuviScanResult) {
    if (!IsInRange(found)) continue;
    const Vector2 way = found.collider->Bounds().Center() - finder;
    const float distance = way.Length();
    const bool isAhead = Dot(direction.Normalized(), way.Normalized()) > zuviTargetFinderSnapTolerance;
    if (!isAhead || distance >= nearestDistance) continue;
    nearest = found;
    nearestDistance = distance;
  }
  return nearest;
}

void Zuvi::MoveFinder(const FinderInput& input) {
  // A mouse has counted its way in pixels: how long the frame took must not count again.
  constexpr float mouseStep = 1.0f / 60;
  // With the default speeds, 120 mouse pixels move the finder one unit at whatever frame rate, and
  // a full stick push moves it 7 units in a second, unslowed by the time scale.
  const float step = input.isMouse ? zuviTargetFinderSpeedMouse * mouseStep
                                   : zuviTargetFinderSpeedAxis * Time::UnscaledDelta();
  const Vector3 finder = zuviTargetFinder->Position();
  const Vector2 middle = RangeMiddle();
  Vector2 offset = Vector2(finder) + input.direction * step - middle;

  const bool isFullPush = input.direction.LengthSquared() >= fullPushSquared;
  // Keeps the direction and shortens the way: with a range of 4, an offset of (6, 0) becomes (4,
  // 0), so the finder slides along the border.
  if (offset.Length() > zuviRange) {
    offset = offset.Normalized() * zuviRange;
    if (isFullPush) PushBeyondRange();
  }
  const Vector2 place = middle + offset;
  if (isFullPush && !Rect{lowerLeftScreenPoint, upperRightScreenPoint}.Contains(place)) TouchEdge();
  ClampTargetFinderPositionWithinScreen({place, finder.z});
  TurnToAim();
}

void Zuvi::ClampTargetFinderPositionWithinScreen(Vector3 position) {
  zuviTargetFinder->SetPosition(Vector3(Clamp(position.x, lowerLeftScreenPoint.x, upperRightScreenPoint.x),
                                        Clamp(position.y, lowerLeftScreenPoint.y, upperRightScreenPoint.y),
                                        position.z));
}

bool Zuvi::IsAtRangeBorder() const {
  // Scaling to the border may round to slightly less than the range; with 4, anything beyond 3.99
  // counts as the border.
  constexpr float slack = 0.01f;
  return Distance(Vector2(zuviTargetFinder->Position()), Vector2(RangeMiddle())) > zuviRange - slack;
}

void Zuvi::PushBeyondRange() {
  TouchEdge();
  WentBeyondZuviRange(*this);
}

void Zuvi::TouchEdge() {
  // The running routine is the lock: pushing in each frame sounds once per 0.6 real seconds, while
  // WentBeyondZuviRange is still raised each time.
  if (!touchedEdgeSound.IsRunning()) touchedEdgeSound = StartRoutine(PlayTouchedEdgeSound());
}

Routine Zuvi::PlayTouchedEdgeSound() {
  PlaySound(ZuviSounds::touchEdge);
  co_await Seconds(edgeSoundInterval, Time::RealClock());
}

void Zuvi::ReturnFinder() {
  snappedCollider = nullptr;
  zuviTargetFinder->SetPosition(zuviPosition->Position());
}

Routine Zuvi::MoveZuviTargetFinderBackToZuvi() {
  snappedCollider = nullptr;
  const Vector3 start = zuviTargetFinder->Position();
  co_await Tween(initialZuviTargetFinderMoveTime, Time::UnscaledClock(), [&](float progress) {
    zuviTargetFinder->SetPosition(Lerp(start, zuviPosition->Position(), progress));
  });
  ReturnFinder();
  zuviTargetFinder->object->SetActive(false);
  ShowFinderCursor(false);
}

/// She aims at the target, or at a finder that has passed her.
void Zuvi::TurnToAim() {
  if (zuviTarget) return TurnInRange(zuviTarget->GetTransferPoint().Position().x);
  const float finder = zuviTargetFinder->Position().x;
  if (std::abs(finder - PlayerBehaviour::Instance->transform->Position().x) > distanceToTurn)
    TurnInRange(finder);
}

/// Only she turns: what she can reach and where the finder is stay the same.
void Zuvi::TurnInRange(float x) {
  // Turning can move the hand, so the offset takes up the difference: if the hand goes from x 10.4
  // to 9.6 with an offset of 0, the offset becomes 0.8 and the middle stays at 10.4.
  const Vector3 middle = RangeMiddle(), finder = zuviTargetFinder->Position();
  TurnTo(x);
  rangeOffset = middle - zuviPosition->Position();
  zuviTargetFinder->SetPosition(finder);
}

// --- Snapping

void Zuvi::StartSnapping(Ref<Collider2D> collider) {
  withinRangeTarget = nullptr;
  Restart(snapping, MoveToSnapTarget(collider));
}

// The target is selected only after the flight, so stopping the routine earlier selects nothing.
// It may be destroyed on the way, hence the second null check.
Routine Zuvi::MoveToSnapTarget(Ref<Collider2D> snapTarget) {
  const Ref<IZuviTarget> target = snapTarget->GetComponent<IZuviTarget>();
  if (!target) co_return;
  OnSnappingStart(*target);
  const Vector3 start = zuviTargetFinder->Position();
  const Vector3 end(snapTarget->Bounds().Center(), snapTarget->transform->Position().z);
  co_await Tween(zuviTargetFinderSnapTime, FrozenUnscaledClock(), [&](float progress) {
    zuviTargetFinder->SetPosition(Lerp(start, end, zuviTargetFinderSnapCurve.At(progress)));
    TurnToAim();
  });
  if (!target) co_return;

  snappedCollider = snapTarget;
  zuviTarget = target;
  TurnToAim();
  target->OnHoverEnter();
  using enum ZuviTargetState;
  const ZuviTargetState can = target->GetZuviTargetState();
  // A full Zuvi cannot distil and an empty one cannot instil: Full with Distillable runs the
  // non-interactable actions, Full with Instillable the interactable ones.
  const bool amountIsWrong = animaAmount == AnimaAmount::Full
                                 ? can == Distillable || can == DistillableWindUp
                                 : can == Instillable || can == InstillableWindUp;
  GameAction::ActivateAllGameActions(amountIsWrong ? actionsOnHoverEnterNonInteractable
                                                   : actionsOnHoverEnterInteractable);
  // The target's own actions may have ended the use.
  if (!zuviTarget) co_return;
  PlaySound(ZuviSounds::hover);
  PlaySound(ZuviSounds::hoverLoop);

  co_await Seconds(restAfterSnap, Time::RealClock());
  // Catches a button pressed during the snap and still held, whose press UpdateFinder did not look
  // at.
  if (zuviTarget && IsTransferHeld() && !GameManager::IsTimeFrozen()) StartTransfer(*zuviTarget);
}

// Needs a selected target. The field is cleared last, so handlers still see the target; the local
// keeps all calls on the same one if a handler changes the selection.
void Zuvi::LeaveTarget() {
  const Ref<IZuviTarget> left = zuviTarget;
  OnSnappingExit(*left);
  left->OnHoverExit();
  GameAction::ActivateAllGameActions(actionsOnHoverExit);
  StopSound(ZuviSounds::hoverLoop);
  zuviTarget = nullptr;
}

// --- The sonar shows all targets for a moment

void Zuvi::StartSonar() {
  if (!sonar.IsRunning()) sonar = StartRoutine(Sonar());
}

Routine Zuvi::Sonar() {
  for (const ScanResult& found : zuviScanResult) {
    if (found.target) found.target->FormOutline(true);
  }
  co_await Seconds(sonarTime, Time::RealClock());
  DisperseOtherOutlines();
}

void Zuvi::StopSonar() {
  if (!sonar.IsRunning()) return;
  // Stopping the routine skips its last step, so the outlines are taken back here.
  sonar.Stop();
  DisperseOtherOutlines();
}

void Zuvi::DisperseOtherOutlines() {
  for (const ScanResult& found : zuviScanResult) {
    if (found.target && found.target != zuviTarget) found.target->DisperseOutline(true);
  }
}

}  // namespace VesperinYsra
