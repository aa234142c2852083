#pragma once

#include <functional>
#include <span>

#include "engine/animation/AnimatorName.h"
#include "engine/math/Rect.h"
#include "game/player/Character.h"
#include "game/player/CharacterSoundManager.h"
#include "game/player/states/IPlayerState.h"

namespace VesperinYsra {

/// A way to move that depends on a marker in the level: a ladder, a ledge, a fence, a flight of stairs.
///
/// While she is attached to the marker, in the state itself or in a movement that leads into or out of it,
/// the state watches it. When it is switched off or destroyed, or a script walks her away, she lets go where
/// she is. The watch comes before the routines of a frame, so these need not test the marker after a wait.
class TraversalState : public IPlayerState {
 public:
  using State = Character::CharacterMovementState;

  bool IsAttached() const { return isAttached; }
  /// She stands if there is ground under her, and falls otherwise. Nothing happens unless she is attached.
  void LetGo();
  /// Whichever state has her.
  static void LetGoOfAll(PlayerBehaviour& player);

  void OnPhysicsStep() override { WatchMarker(); }
  void OnFrame() override { WatchMarker(); }

 protected:
  using Sound = CharacterSoundManager::CharacterSound;

  /// After the change of the movement state, whose reset may detach her.
  void Attach(Ref<Component> newMarker);
  /// To the ladder of which the area is a part, or else to the area itself.
  void AttachToArea(Ref<Collider2D> area);
  void Detach();
  virtual bool IsMarkerGone() const;
  /// Undoes what a movement that does not reach its end has set up.
  virtual void Abandoned() {}
  /// False when she is not attached, or not any more.
  bool WatchMarker();

  /// Walks her to a place for as long as a condition holds. Await it: false when she did not arrive.
  RoutineHandle WalkWhile(float targetX, bool targetIsEdge, std::function<bool()> goesOn);
  /// From its beginning to its end.
  Routine Play(AnimatorName state);
  /// At once, without a wait.
  void Show(AnimatorName state);
  void RequestSound(Sound sound);
  /// Turns her at once if she looks the other way; a turn that she was about to make is dropped.
  void Face(bool right);
  Vector3 Position() const;
  void Place(Vector3 position);
  /// At her own depth.
  void Place(float x, float y);
  void MoveBy(Vector2 offset);
  /// Gives the camera back to her if it follows a temporary target of this state.
  void ReturnCamera();
  void AssignCameraSpeeds(float x, float y, float z);
  void ResetCameraSpeeds();

  /// 1 while she faces right, -1 while she faces left.
  float Facing() const;
  /// The x at which her legs touch a box from outside, when she looks at it in this direction …
  float NearSide(const Rect& box, bool faceRight) const;
  /// … and at which they stand just on it.
  float InnerSide(const Rect& box, bool faceRight) const;
  bool PushesAway(float threshold) const;
  /// The stick asks for up (1) or down (-1). The touch button that walks on keeps her last direction.
  bool PushesVertically(float direction, float threshold, bool isLastDirection) const;
  /// The first of the nearest points; 0 where there are none.
  int NearestOf(std::span<const Vector3> points) const;
  /// From a hang against a wall she leans out until the stick comes back.
  Routine LookAwayFromWall(float threshold);

  static const AnimatorName pullUpToLook, lookPose;

 private:
  void Abandon();
  void MoveBodyToFigure();
  /// Before the marker, or the platform that it is on, takes her along.
  void LeaveCarrier();
  Routine StopWalkUnless(RoutineHandle walk, std::function<bool()> goesOn);

  Ref<Component> marker;
  bool isAttached = false;
};

}  // namespace VesperinYsra
