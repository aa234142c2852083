#pragma once

#include <vector>

#include "game/common/Engine.h"

namespace VesperinYsra {
class EventAction;
}

namespace VesperinYsra::Puzzle {

class PuzzleDisk;

enum class PuzzleSegmentType { Linear = 0, Curve = 1 };
enum class PuzzleStopType {
  Normal = 0,
  Goal = 1,       ///< for any disk
  GoalMatch = 2,  ///< for its targetOccupant
};
enum class PuzzleSplineState { Normal = 0, Highlighted = 1, Controlled = 2, Released = 3 };

/// Where a disk can rest.
class PuzzleStopPoint : public Component {
 public:
  Event<> onBecomeOccupied, onBecomeFree;

  PuzzleStopType type = PuzzleStopType::Normal;
  Ref<PuzzleDisk> targetOccupant;
  Ref<EventAction> onSet, onFree;  ///< the goal is met, and left again

  Ref<PuzzleDisk> currentOccupant;
  bool set = false;  ///< the goal is met

  bool isOccupied() const { return bool(currentOccupant); }
  /// False when another disk is there.
  bool Occupy(Ref<PuzzleDisk> disk);
  void Free();
};

/// The way between two stop points. Progress is 0 at its start and 1 at its end.
class PuzzleSegment : public Component {
 public:
  Ref<PuzzleSegment> prev, next;  ///< left empty, its track fills them in
  Ref<PuzzleStopPoint> start, end;
  PuzzleSegmentType type = PuzzleSegmentType::Linear;
  Vector3 tangentIN, tangentOUT;  ///< of a curve, in the spaces of its start and of its end
  float speed = 5;                ///< progress a second, at most
  float backwardThresshold = 0.1f, forwardThresshold = 0.9f;  ///< let go beyond it, a disk travels on

  bool ContainsPoint(const Ref<PuzzleStopPoint>& point) const { return point == start || point == end; }
  bool HasPreceding() const { return bool(prev); }
  bool HasFollowing() const { return bool(next); }
  Vector3 GetWorldTangentIN() const { return start->transform->ToWorld(tangentIN); }
  Vector3 GetWorldTangentOUT() const { return end->transform->ToWorld(tangentOUT); }
  Vector3 GetPoint(float t) const;
  Vector3 ForwardDirection(float t) const;
  Vector3 BackwardDirection(float t) const { return -ForwardDirection(t); }
};

/// The track of one disk. Its modes only show something, through their actions, which run at every call.
class PuzzleSpline : public Component {
 public:
  Ref<PuzzleDisk> disk;
  std::vector<Ref<PuzzleSegment>> segments;
  Ref<EventAction> onNormalModeActivated, onHighlightModeActivated;
  Ref<EventAction> onControlledModeActivated, onReleaseModeActivated;

  PuzzleSplineState state = PuzzleSplineState::Normal;

  void NormalMode(bool ignoreActions);
  void HighlightMode(bool ignoreActions);
  void ControlledMode();
  /// Highlighted instead, where the disk rests on a point.
  void ReleasedMode();

  void OnCreated() override;
};

}  // namespace VesperinYsra::Puzzle
