#pragma once

#include "game/npc/states/NPCStateBase.h"

namespace VesperinYsra {

class Ubereact;

/// Walks straight from point to point of a route, at the speed of the move in force. It does not look into the
/// movetable: jumps and changes of area are for patrols.
class NPCStateOnRoute : public NPCStateBase {
 public:
  GridPath path;  ///< empty while he waits for a route
  int currentPathIdx = 0;
  Ref<GridPoint> target;

  void UpdateState() override;
  void OnExit() override {}
  void OnDeactivated() override { wasCutOff = true; }

 protected:
  virtual Ref<GridPoint> ChooseGoal(const Ref<GridPoint>& start) = 0;
  /// From the point closest to him.
  void Begin();
  void FindRoute(int firstIndex);
  void HeadFor(int index);
  bool IsAtEndOfPath() const { return currentPathIdx + 1 >= int(path.size()); }

  bool isStanding = false;  ///< for as long as this state lasts
  bool wasCutOff = false;   ///< he may be elsewhere when he is on again

 private:
  RouteFinder routes;
  Vector3 moveDirection;
};

/// Walks once to a point, and then changes state.
class NPCStateGoTo : public NPCStateOnRoute {
 public:
  Ref<GridPoint> destination;
  bool changeToPreviousState = false;
  Ref<NPCStateBase> nextState;
  Ref<Ubereact> ubereact;  ///< after the change

  void OnEnter() override { Begin(); }
  void SetNextDestination() override;

 private:
  Ref<GridPoint> ChooseGoal(const Ref<GridPoint>&) override { return destination; }
};

/// Walks from one random point of his grid to the next, without end.
class NPCStateWander : public NPCStateOnRoute {
 public:
  GridPath excludeList;  ///< never a goal, though he may pass them
  GridPath availableList;

  /// None when there is no other.
  Ref<GridPoint> GetRandomTargetExcluding(const Ref<GridPoint>& start) const;

  void OnEnter() override;
  void SetNextDestination() override;

 private:
  Ref<GridPoint> ChooseGoal(const Ref<GridPoint>& start) override { return GetRandomTargetExcluding(start); }
};

}  // namespace VesperinYsra
