#pragma once

#include <map>

#include "game/circuits/elements/AnimaCircuitElementTarget.h"
#include "game/circuits/movers/ControllableMover.h"

namespace engine {
class Animator;
}

namespace VesperinYsra {

/// The end of a circuit. The Zuvi finds it only while power comes in.
class CircuitElement_Receiver : public AnimaCircuitElementTarget {
 public:
  Ref<Port> portIn;
  bool controlled = false;  ///< the Zuvi holds it

  bool Powered() const override { return portIn->powered; }
  void TransferStarted(Zuvi& zuvi) override;
  void TransferStopped(Zuvi& zuvi) override;

  void OnCreated() override;
};

/// A machine that follows the stick while the Zuvi holds it, such as a crane.
/// Afterwards its parts return by themselves.
class CircuitElement_Receiver_Controllable : public CircuitElement_Receiver {
 public:
  float inputDeadZone = 0.65f;  ///< of each axis
  Obsolete::ConnectedObject mainConnectedObject;
  /// Of the animator beside it, which may lack any of them.
  std::string moveValueY = "MoveValueY", moveValueX = "MoveValueX", actionPressed = "ActionPressed";
  bool hasChildren = false;
  std::vector<Obsolete::ConnectedObject> childConnectedObjects;  ///< move along with the main one

  bool autoMovement = false;  ///< a script drives it, and nothing returns meanwhile

  int CurrentIndex() const { return mainConnectedObject.currentIndex; }
  bool IsAtRest() const { return mainConnectedObject.IsAtRest(); }
  virtual void UpdateMovement(Vector2 direction);
  virtual void UpdateReturningMovement();
  void UpdateChildren(Vector2 direction, bool forceMovement);
  void BlockPositionIndex(int positionIndex) { mainConnectedObject.BlockPositionIndex(positionIndex); }
  void UnblockPositionIndex(int positionIndex) { mainConnectedObject.UnblockPositionIndex(positionIndex); }
  /// These ignore a child that is not there.
  void BlockPositionIndex(int childObjectIndex, int positionIndex);
  void UnblockPositionIndex(int childObjectIndex, int positionIndex);

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnFrame() override;
  /// Unlike other targets, it does not listen to the Zuvi's finder.
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  bool HasChild(int index) const;
  void Animate(Vector2 stick);

  Ref<Animator> animator;
  std::map<std::string, bool> parametersDic;  ///< whether the animator has them
  int currentAnimatorState = -1;              ///< kept while it is switched off
};

}  // namespace VesperinYsra
