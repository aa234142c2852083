#pragma once

#include "game/player/Character.h"
#include "game/player/edges/EdgeSnapper.h"

namespace VesperinYsra {

/// Marks the end of a ground and says what the player may do there: balance, slip off, run on for a moment,
/// jump from a fixed point, climb down and hang, grab it from below.
class EdgeArea : public Component {
 public:
  enum class InterActableAreaType { Grabable, SmallClimb, Edge };
  enum class ToMovement { Idle, Crawl };

  bool hasWall = true;                  ///< one runs down from here
  bool hasEdgeStop = false;             ///< who walks stops and balances
  float edgeOffset = 0.2f;              ///< jumps leave this far before the end …
  float edgeAnimationOffset = 0.2f;     ///< … and she balances so far before it
  Vector2 edgeStopResetAreaSize{0, 2};  ///< to be left before the edge stops her again
  bool hasPerfectJump = false;
  float perfectJumpOffset = 0.4f;  ///< jumps so near to the end begin at `edgeOffset`
  float runInAirJumpWindow = 0;    ///< seconds in which she runs on over the end and can still jump
  bool canAutoJump = true;         ///< from below she walks to the right place first
  bool playTryGrabAnimation = true;
  bool canPullDown = true;
  InterActableAreaType areaType = InterActableAreaType::Grabable;
  ToMovement toMovement = ToMovement::Idle;
  bool resetArea = false;  ///< it has just stopped her

  Ref<BoxCollider2D> boxCollider;
  Ref<EdgeSnapper> edgeSnapper;

  bool CheckIfSnapped() const { return edgeSnapper && edgeSnapper->snappedCollider; }
  /// The drop is to the right.
  bool IsRight() const;
  float GetEdgeOffsetXValue() const { return InwardFromEnd(edgeOffset); }
  float GetEdgeSnapXValue() const { return InwardFromEnd(edgeAnimationOffset); }
  bool CheckForPerfectJump() const;
  Character::CharacterMovementState GetToMovementState() const;
  /// Nothing stands on this ground for a while.
  void TempDisableArea(float duration);
  /// Without switching anything on again.
  void CancelTempDisableArea();

  void OnEnabled() override;
  void OnPhysicsStep() override;
  void OnDisabled() override;

 private:
  float InwardFromEnd(float distance) const;
  Routine DisableFor(float duration);
  void SwitchColliders(bool on);

  RoutineHandle currentTempDisableArea;
  bool isTempDisabled = false;
};

}  // namespace VesperinYsra
