// Where the steps of a flight are, and where she stands on them.

#include <algorithm>

#include "game/common/Physics2DExtensions.h"
#include "game/player/PlayerBehaviour.h"
#include "game/traversal/stairs/PlayerStateOnSideStairs.h"
#include "game/traversal/stairs/StairSide.h"

namespace VesperinYsra {

// Two probes serve one question. With useGroundCheck, a circle at her feet must touch the stair
// layer; without it, the box between stairCheckUpper and stairCheckLower must. Either result then
// passes through the filter with her legs collider, so the answer depends on the collisions set
// for her legs and not on the layer alone.
Ref<Collider2D> PlayerStateOnSideStairs::CheckIfOnStairs(bool useGroundCheck) const {
  const Ref<Collider2D> stairs =
      useGroundCheck
          ? Physics2D::OverlapCircle(player->groundCheck->Position(), player->groundCheckRadius,
                                     stairLayerMask)
          : Physics2D::OverlapArea(stairCheckUpper->Position(), stairCheckLower->Position(), stairLayerMask);
  return Physics2DExtensions::FilterOutIgnoredCollision(stairs, player->legsCollider);
}

// The ray starts one unit above her position and runs the way she faces, so stairs behind her are
// not found. Its hit is not filtered by her legs collider, unlike in CheckIfOnStairs.
Ref<Collider2D> PlayerStateOnSideStairs::CheckIfInFrontOfStairs() const {
  const Vector2 chest = Vector2(player->transform->Position()) + Vector2{0, 1};
  return Physics2D::Raycast(chest, {player->facingRight ? 1.0f : -1.0f, 0}, inFrontOfStairDistance,
                            stairLayerMask)
      .collider;
}

// Fills slopePoints and the four enter and exit points, which the placing methods below rely on.
// currentStairSide must be set first. Either is given the value for normal stairs first and the
// one for steep stairs second.
void PlayerStateOnSideStairs::CalculateStairsPoints(const EdgeCollider2D& slope) {
  const Vector3 place = slope.transform->Position(), scale = slope.transform->WorldScale();
  // The collider's offset is added before scaling, so it is scaled too. Rotation does not enter.
  auto inWorld = [&](Vector2 point) {
    point += slope.offset;
    return Vector3{place.x + point.x * scale.x, place.y + point.y * scale.y, place.z};
  };
  const Vector3 bottom = inWorld(slope.points.at(0));
  slopeBottom = bottom;
  slopeTop = inWorld(slope.points.at(1));
  // Steps are laid out at a fixed size along this unit direction, not by dividing the slope, so
  // the last one meets slopeTop only when the collider is as long as its steps.
  const Vector2 up = (slopeTop - slopeBottom).Normalized();
  const float size = Either(stepSize, stepSizeSteep);
  const float shiftX = Either(stepOffsetX, stepOffsetSteepX);
  const Vector3 shift{currentStairSide->isRight ? -shiftX : shiftX, Either(stepOffsetY, stepOffsetSteepY), 0};
  slopePoints.clear();
  // Both ends count: a stepAmount of 10 gives 11 points, index 0 at the bottom and 10 at the top.
  // Even 0 gives one point, which front and back below need.
  for (int i = 0; i <= currentStairSide->stepAmount; ++i) {
    slopePoints.push_back(bottom + Vector3(up * (size * float(i))) + shift);
  }
  const Vector3 first = slopePoints.front(), last = slopePoints.back();
  // The offsets are written for a flight that rises to the right; side turns their x around for
  // one that rises to the left.
  const float side = last.x < first.x ? -1 : 1;
  auto beside = [side](Vector3 step, Vector2 offset) { return step + Vector3{side * offset.x, offset.y, 0}; };
  lowerEnterStairPoint = beside(first, Either(normalLowerEnterOffset, steepLowerEnterOffset));
  lowerExitStairPoint = beside(first, Either(normalLowerExitOffset, steepLowerExitOffset));
  upperEnterStairPoint = beside(last, Either(normalUpperEnterOffset, steepUpperEnterOffset));
  upperExitStairPoint = beside(last, Either(normalUpperExitOffset, steepUpperExitOffset));
}

// The points run from bottom to top, so a first x greater than the last means a flight that rises
// to the left, and facing right leads down it.
bool PlayerStateOnSideStairs::CheckIfGoingDown() const {
  const float first = slopePoints.front().x, last = slopePoints.back().x;
  return (first > last && player->facingRight) || (first < last && !player->facingRight);
}

Vector2 PlayerStateOnSideStairs::Mirrored(Vector2 offset) const {
  return {player->facingRight ? offset.x : -offset.x, offset.y};
}

// Weak movement takes precedence over the kind of stairs: it has one pair of offsets for both.
Vector2 PlayerStateOnSideStairs::GetIdleOffset(bool goingUp) const {
  if (weakMovement) return Mirrored(goingUp ? weakOffsetIdleUp : weakOffsetIdleDown);
  return Mirrored(goingUp ? Either(normalOffsetIdleUp, steepOffsetIdleUp)
                          : Either(normalOffsetIdleDown, steepOffsetIdleDown));
}

Vector2 PlayerStateOnSideStairs::GetMovementOffset(bool goingUp) const {
  if (weakMovement) return Mirrored(goingUp ? weakOffsetStepUp : weakOffsetStepDown);
  return Mirrored(goingUp ? Either(normalOffsetStepUp, steepOffsetStepUp)
                          : Either(normalOffsetStepDown, steepOffsetStepDown));
}

// Sets her place from the step itself, so a repeated call does not add up. An index beyond either
// end is held at the end step; there must be at least one point.
void PlayerStateOnSideStairs::PlaceOnStep(Vector2 offset) {
  const int step = std::clamp(currentStepPointIndex, 0, Count() - 1);
  player->transform->SetPosition(slopePoints[size_t(step)] + Vector3(offset));
}

void PlayerStateOnSideStairs::SetStairsIdleOffset(bool goingDown) { PlaceOnStep(GetIdleOffset(!goingDown)); }
void PlayerStateOnSideStairs::SetStepMovementOffset(bool goingDown) {
  PlaceOnStep(GetMovementOffset(!goingDown));
}

// Adds to where she stands now, unlike PlaceOnStep, so a second call would move her again.
void PlayerStateOnSideStairs::ApplyInitialStepDownOffset() {
  player->transform->SetPosition(
      player->transform->Position() +
      Vector3(Mirrored(Either(normalInitialStepDownOffset, steepInitialStepDownOffset))));
}

void PlayerStateOnSideStairs::ApplyInitialStepUpOffset() {
  player->transform->SetPosition(
      player->transform->Position() +
      Vector3(Mirrored(Either(normalInitialStepUpOffset, steepInitialSteepUpOffset))));
}

// Depth is ignored. Of two steps equally near, the lower one wins, because min_element keeps the
// first.
int PlayerStateOnSideStairs::NearestStep(Vector2 point) const {
  const auto nearest = std::min_element(slopePoints.begin(), slopePoints.end(), [&](Vector3 a, Vector3 b) {
    return Distance(Vector2(a), point) < Distance(Vector2(b), point);
  });
  return int(nearest - slopePoints.begin());
}

// With 11 points, steep stairs allow steps 1 to 8: a nearest step of 0 becomes 1 and 10 becomes 8.
// With three points or fewer the upper limit of 0 wins.
int PlayerStateOnSideStairs::LandingStep(Vector2 point) const {
  const int step = NearestStep(point);
  // At the ends of steep flights one step more is left out.
  return isSteepStairs ? std::min(std::max(step, 1), std::max(Count() - 3, 0)) : step;
}

void PlayerStateOnSideStairs::PutOnSlope() {
  const Vector3 place = player->transform->Position();
  // The signs cancel for a flight to the left: from x 4 at the bottom to 0 at the top, x 3 gives
  // (3 - 4) / (0 - 4) = 0.25. On an upright slope the division gives no share between 0 and 1, so
  // she is not moved.
  const float share = (place.x - slopeBottom.x) / (slopeTop.x - slopeBottom.x);
  if (share > 0 && share < 1)
    player->transform->SetPosition({place.x, Lerp(slopeBottom.y, slopeTop.y, share), place.z});
}

}  // namespace VesperinYsra
