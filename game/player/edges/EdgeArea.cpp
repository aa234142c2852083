/*
 * Answers where one end of a ground lies, on which side it drops and whether a jump there counts
 * as perfect, and can switch that ground off for a while. OnEnabled fetches the snapper and the
 * box that the other methods read: the snapped ground gives the side, the box gives the distances.
 * The player's grounded state sets resetArea after it has stopped her, and OnPhysicsStep clears it
 * once she has left the zone above the end.
 */
#include "game/player/edges/EdgeArea.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

COMPONENT(EdgeArea, Component) {
  FIELD(hasWall);
  FIELD(hasEdgeStop);
  FIELD(edgeOffset);
  FIELD(edgeAnimationOffset);
  FIELD(edgeStopResetAreaSize);
  FIELD(hasPerfectJump);
  FIELD(perfectJumpOffset);
  FIELD(runInAirJumpWindow);
  FIELD(canAutoJump);
  FIELD(playTryGrabAnimation);
  FIELD(canPullDown);
  FIELD(areaType);
  FIELD(toMovement);
  STATE(resetArea);
}

// A missing part ends the check at once, since the offset test below reads the box. With a box 1
// wide, an offset of 1 passes and 1.2 is reported.
static ContentRule<EdgeArea> complete([](const EdgeArea& self, ContentReport& report) {
  const Ref<BoxCollider2D> box = self.GetComponent<BoxCollider2D>();
  const Ref<EdgeSnapper> snapper = self.GetComponent<EdgeSnapper>();
  if (!box) return report.Add("an edge needs a BoxCollider2D that the player's feet can find");
  if (!snapper || !snapper->snappedCollider) {
    return report.Add("an edge does nothing without an EdgeSnapper whose snappedCollider is its ground");
  }
  for (const auto& [name, value] : {std::pair{"edgeOffset", self.edgeOffset},
                                    {"edgeAnimationOffset", self.edgeAnimationOffset},
                                    {"perfectJumpOffset", self.perfectJumpOffset}}) {
    if (value < 0 || value > box->size.x) report.Add("must lie between 0 and the width of the box", name);
  }
});

void EdgeArea::OnEnabled() {
  edgeSnapper = GetComponent<EdgeSnapper>();
  boxCollider = GetComponent<BoxCollider2D>();
}

// Needs a snapped ground, so CheckIfSnapped comes first. A marker at x 10 on a ground placed at x
// 6 is a right end; equal positions count as a left one.
bool EdgeArea::IsRight() const {
  return edgeSnapper->snappedCollider->transform->Position().x < transform->Position().x;
}

// For a box from 9 to 10, a distance of 0.2 gives 9.8 at a right end and 9.2 at a left one.
float EdgeArea::InwardFromEnd(float distance) const {
  const Rect box = boxCollider->Bounds();
  return IsRight() ? box.max.x - distance : box.min.x + distance;
}

bool EdgeArea::CheckForPerfectJump() const {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  if (!player || !CheckIfSnapped() || player->facingRight != IsRight()) return false;
  const float x = player->transform->Position().x;
  return IsRight() ? x > InwardFromEnd(perfectJumpOffset) : x < InwardFromEnd(perfectJumpOffset);
}

Character::CharacterMovementState EdgeArea::GetToMovementState() const {
  return toMovement == ToMovement::Crawl ? Character::CharacterMovementState::Crawling
                                         : Character::CharacterMovementState::Idle;
}

void EdgeArea::OnPhysicsStep() {
  if (!resetArea) return;
  if (!CheckIfSnapped()) {
    resetArea = false;
    return;
  }
  static const LayerMask playerLayer = LayerMask::Of("Player");
  const float end = InwardFromEnd(0), inner = InwardFromEnd(edgeStopResetAreaSize.x);
  const float top = boxCollider->Bounds().max.y;
  // The strip starts at the drop and reaches inward, rising from the top of the box. The flag
  // holds as long as something on the Player layer overlaps it.
  resetArea = bool(Physics2D::OverlapArea({end, top}, {inner, top + edgeStopResetAreaSize.y}, playerLayer));
}

void EdgeArea::TempDisableArea(float duration) { Restart(currentTempDisableArea, DisableFor(duration)); }

void EdgeArea::CancelTempDisableArea() {
  currentTempDisableArea.Stop();
  isTempDisabled = false;
}

// Stopping this routine during the wait leaves the colliders off, which is why OnDisabled switches
// them on itself.
Routine EdgeArea::DisableFor(float duration) {
  SwitchColliders(false);
  co_await Seconds(duration);
  SwitchColliders(true);
}

void EdgeArea::SwitchColliders(bool on) {
  isTempDisabled = !on;
  if (edgeSnapper && edgeSnapper->snappedCollider) edgeSnapper->snappedCollider->SetEnabled(on);
  if (boxCollider) boxCollider->SetEnabled(on);
}

/// Else the ground would stay a hole.
void EdgeArea::OnDisabled() {
  if (!isTempDisabled) return;
  currentTempDisableArea.Stop();
  SwitchColliders(true);
}

}  // namespace VesperinYsra
