/*
 * Shifts the camera's offsets towards where the player is heading and adds a slow sway to its
 * position. Both depend on a state picked by name, and without one they do nothing.
 * ApplyPlayerMovementAnticipationOffset watches the player from call to call and, on a change,
 * starts one routine per axis that blends adjustedXOffset or adjustedYOffset to a new goal.
 * DynamicAnticipation writes the same two offsets without routines, a small step in each call. The
 * sway keeps its own clock and values and leaves those offsets alone.
 */
#include <algorithm>

#include "game/camera/CameraInGame.h"
#include "game/player/PlayerBehaviour.h"

// How it looks ahead where the player goes, and breathes.

namespace VesperinYsra {

using State = Character::CharacterMovementState;
using ValueSign = CameraInGame::PlayerMovementAnticipation::AnticipationValueSign;

// Gives an index, not a pointer, and the first match wins where a name occurs twice.
template <class States>
static int FindState(const States& states, const std::string& name, int otherwise) {
  const auto found = std::ranges::find_if(states, [&](const auto& state) { return state.stateName == name; });
  return found == states.end() ? otherwise : int(found - states.begin());
}

void CameraInGame::SetNewPlayerMovementAnticipationState(const std::string& newState) {
  // The current index is also the fallback, so an unknown name keeps the state, or keeps -1 if
  // none was chosen yet.
  currentPlayerMovementAnticipationState =
      FindState(playerMovementAnticipationStates, newState, currentPlayerMovementAnticipationState);
}

void CameraInGame::SetNewCameraKeepAliveState(const std::string& newState) {
  currentCameraKeepAliveState = FindState(cameraKeepAliveStates, newState, currentCameraKeepAliveState);
}

void CameraInGame::FillInStateNames(std::string* anticipationState, std::string* keepAliveState) const {
  const auto fillIn = [](std::string* name, const auto& states) {
    // A null name is skipped, and with no states at all an empty name stays empty.
    if (name && name->empty() && !states.empty()) *name = states.front().stateName;
  };
  fillIn(anticipationState, playerMovementAnticipationStates);
  fillIn(keepAliveState, cameraKeepAliveStates);
}

const CameraInGame::PlayerMovementAnticipationState* CameraInGame::CurrentAnticipation() const {
  // As size_t, -1 becomes the largest value, so this one comparison rejects both "none yet" and an
  // index past the end.
  const size_t current = size_t(currentPlayerMovementAnticipationState);
  return current < playerMovementAnticipationStates.size() ? &playerMovementAnticipationStates[current]
                                                           : nullptr;
}

const CameraInGame::CameraKeepAliveState* CameraInGame::CurrentKeepAlive() const {
  const size_t current = size_t(currentCameraKeepAliveState);
  return current < cameraKeepAliveStates.size() ? &cameraKeepAliveStates[current] : nullptr;
}

// --- Looking ahead

/// A state that she is about to leave again, or has not really begun.
static bool IsNotYetMeant(PlayerBehaviour& player, float fallingThreshold) {
  switch (player.movementState) {
    case State::Running:
    case State::Sprinting:
    case State::Walking:
      return player.animatedSpeed < 0;
    case State::Falling:
      // With a threshold of 5, a fall seen 4 above the ground does not count, one at 5 does.
      return player.GetPlayerDistanceToGround() < fallingThreshold;
    default:
      return false;
  }
}

void CameraInGame::ApplyPlayerMovementAnticipationOffset(Vector2 cameraViewSize, bool forceUpdate) {
  const PlayerMovementAnticipationState* current = CurrentAnticipation();
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!current || !player) return;
  const Vector2 direction = player->GetPlayerDirection();
  const State state = player->movementState;
  // Negative only if both directions are non-zero and opposite: 1 then -1 counts, but starting
  // from 0 does not.
  const bool reversed = direction.x * previousPlayerDirection.x < 0;
  const bool turned = player->facingRight != previousPlayerFacingRight;
  const bool changed =
      state != previousPlayerMovementState && !IsNotYetMeant(*player, playerFallingAnticipationThreshold);

  if (reversed || turned || changed || forceUpdate) {
    // The old routines must end first, since they write the same offsets as the new ones.
    StopMovementActicipationChangers();
    const auto& records = current->playerMovementAnticipations;
    const auto record = std::ranges::find(records, state, &PlayerMovementAnticipation::playerMovementState);
    const bool hasRecord = record != records.end();
    if (hasRecord && !record->ignoreXOffset) {
      // With ignoreXOffset set and useDefaultX not, neither branch runs: the offset stays where
      // the stopped blend left it. Y works likewise.
      currentAnticipationChangerX =
          StartRoutine(MovementAnticipationChanger(*record, direction, cameraViewSize, CameraAxis::X));
    } else if (!hasRecord || record->useDefaultX) {
      currentAnticipationChangerX = StartRoutine(GoToDefaultOffset(cameraViewSize, CameraAxis::X));
    }
    if (hasRecord && !record->ignoreYOffset) {
      currentAnticipationChangerY =
          StartRoutine(MovementAnticipationChanger(*record, direction, cameraViewSize, CameraAxis::Y));
    } else if (!hasRecord || record->useDefaultY) {
      currentAnticipationChangerY = StartRoutine(GoToDefaultOffset(cameraViewSize, CameraAxis::Y));
    }
  }
  // A state that is not yet meant is not stored, so the next call compares it again and reacts
  // once it counts. Running, a short fall and Running again thus cause no change of state.
  if (changed) previousPlayerMovementState = state;
  previousPlayerDirection = direction;
  previousPlayerFacingRight = player->facingRight;
}

// The offsets keep their values halfway, and the next blend starts from there without a jump.
void CameraInGame::StopMovementActicipationChangers() {
  currentAnticipationChangerX.Stop();
  currentAnticipationChangerY.Stop();
}

/// An offset of the zone and one of a movement:
/// the larger of two on one side, the sum of two on different sides.
static float Anticipated(ValueSign sign, float offset, float direction, float zoneOffset) {
  const float own = offset * (sign == ValueSign::Positive   ? 1
                              : sign == ValueSign::Negative ? -1
                                                            : Sign(direction));
  // With own 0.3 and zone 0.1 the sum 0.4 is clamped to 0.3; with own 0.3 and zone -0.1 the sum
  // 0.2 lies between the two and stays.
  return Clamp(own + zoneOffset, std::min(own, zoneOffset), std::max(own, zoneOffset));
}

float CameraInGame::GetXAnticipationValue(const PlayerMovementAnticipation& anticipation,
                                          Vector2 cameraViewSize, float directionSign) const {
  // Turns a part of the view into units: 0.3 of a view 20 wide is 6.
  return cameraViewSize.x *
         Anticipated(anticipation.xOffsetDirection, anticipation.xScreenOffset, directionSign, xScreenOffset);
}

float CameraInGame::GetYAnticipationValue(const PlayerMovementAnticipation& anticipation,
                                          Vector2 cameraViewSize, Vector2 currentPlayerDirection) const {
  return cameraViewSize.y * Anticipated(anticipation.yOffsetDirection, anticipation.yScreenOffset,
                                        currentPlayerDirection.y, yScreenOffset);
}

// The record comes by value because the routine runs on over later frames; the curve reference
// below points into this copy.
Routine CameraInGame::MovementAnticipationChanger(PlayerMovementAnticipation anticipation,
                                                  Vector2 currentPlayerDirection, Vector2 cameraViewSize,
                                                  CameraAxis axis) {
  const bool isX = axis == CameraAxis::X;
  float& offset = isX ? adjustedXOffset : adjustedYOffset;
  const Curve& curve =
      isX ? anticipation.xMovementAnticipationCurve : anticipation.yMovementAnticipationCurve;
  // The goal is fixed here for the whole blend; a later change of view or direction needs a new
  // routine.
  const float end =
      isX ? GetXAnticipationValue(anticipation, cameraViewSize, PlayerBehaviour::Instance->moveValueX)
          : GetYAnticipationValue(anticipation, cameraViewSize, currentPlayerDirection);
  // Only X does this, and only if the offset lies on the other side. From -2 to a goal of 3 at a
  // returnSpeed of 1, it takes about two seconds to reach 0, and transitionTime starts after that.
  if (isX && end * offset < 0) {
    // First back to the middle, at a pace of its own.
    const bool upwards = offset < 0;
    while (upwards ? offset < 0 : offset > 0) {
      offset += Time::Delta() * anticipation.returnSpeed * (upwards ? 1 : -1);
      co_await NextFrame();
    }
    // The last step can overshoot the middle, so the blend is made to start from exactly 0.
    offset = 0;
  }
  const float start = offset;
  co_await Tween(
      anticipation.transitionTime, [&](float progress) { offset = Lerp(start, end, curve.At(progress)); },
      TweenWait::EndOfFrame);
}

Routine CameraInGame::GoToDefaultOffset(Vector2 cameraViewSize, CameraAxis cameraAxis) {
  const bool isX = cameraAxis == CameraAxis::X;
  float& offset = isX ? adjustedXOffset : adjustedYOffset;
  // The zone's X offset is mirrored with her facing: 0.1 of a view 20 wide gives 2 facing right
  // and -2 facing left. Y has no side.
  const float side = PlayerBehaviour::Instance->facingRight ? 1 : -1;
  const float end = isX ? xScreenOffset * cameraViewSize.x * side : yScreenOffset * cameraViewSize.y;
  const float start = offset;
  co_await Tween(moveToDefaultOffsetTime, [&](float progress) {
    offset = Lerp(start, end, (isX ? xScreenOffsetCurve : yScreenOffsetCurve).At(progress));
  });
}

void CameraInGame::DynamicAnticipation(float speed) {
  const PlayerMovementAnticipationState* current = CurrentAnticipation();
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!useAnticipation || !current || !player || player->Flip()) return;
  const Vector2 view = GetCameraViewSizeRelativeToCameraZone();
  const float step = Time::Delta() * speed;
  // Covers a share of the remaining way per call, so it slows down near the goal: at speed 3 and
  // 0.02 seconds a frame, 6 percent.
  const auto goTo = [step](float& offset, float goal) { offset = Lerp(offset, goal, step); };
  bool found = false;
  for (const PlayerMovementAnticipation& record : current->playerMovementAnticipations) {
    if (record.playerMovementState != player->movementState) continue;
    // Set even if the record ignores both axes, so that the offsets then hold still instead of
    // drifting to the zone's.
    found = true;
    if (!record.ignoreXOffset) {
      // The side comes from her facing here, whereas the routine takes it from moveValueX.
      goTo(adjustedXOffset, GetXAnticipationValue(record, view, player->facingRight ? 1 : -1));
    } else if (record.useDefaultX) {
      goTo(adjustedXOffset, view.x * xScreenOffset);
    }
    if (!record.ignoreYOffset) {
      goTo(adjustedYOffset, GetYAnticipationValue(record, view, player->GetPlayerDirection()));
    } else if (record.useDefaultY) {
      goTo(adjustedYOffset, view.y * yScreenOffset);
    }
  }
  if (found) return;
  goTo(adjustedXOffset, view.x * xScreenOffset);
  goTo(adjustedYOffset, view.y * yScreenOffset);
}

// --- Breathing

Vector3 CameraInGame::ApplyKeepAliveOffsets(Vector3 targetPosition) {
  const CameraKeepAliveState* current = CurrentKeepAlive();
  if (!current) return targetPosition;
  const float step = Time::Delta();
  keepAliveTime += step;
  // The value glides after the sine instead of taking it over, so switching to a state with
  // another range or pace causes no jump. A damper of 0.5 makes one swing last about 12.6 seconds.
  xSineValue = Lerp(xSineValue, std::sin(keepAliveTime * current->xSineDamper) * current->xSineRange, step);
  ySineValue = Lerp(ySineValue, std::sin(keepAliveTime * current->ySineDamper) * current->ySineRange, step);
  return targetPosition + Vector3{xSineValue, ySineValue};
}

// All three go together: with the time alone at 0, the old sway would remain and only fade out
// slowly.
void CameraInGame::ResetKeepAliveTime() { xSineValue = ySineValue = keepAliveTime = 0; }

}  // namespace VesperinYsra
