#pragma once

#include "engine/math/Curve.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

namespace Circuit {
class ConnectedObject;
}

enum class CommandType {
  PingPong = 0,  ///< has no behaviour, and is never done
  MoveTo = 1,
  Forward = 2,
  Backward = 3,
  NonGrid = 4,  ///< likewise
  ReturnToLast = 5,
  ReturnToStart = 6,
  Rotate = 7,
  RotateRepeat = 8,
  InfiniteRotation = 9,
  StopTranslation = 10,
  StopRotation = 11,
};

/// One order to a mover. It is done at the mover's next arrival, whichever order led to that.
struct ConnectedObjectCommand {
  Ref<Circuit::ConnectedObject> connectedObject;
  CommandType type = CommandType::MoveTo;
  int index = -1;  ///< of the point, or of the rotation
  int param = 0;   ///< how often RotateRepeat turns
  bool completed = false;
  bool overrideMotion = false;                       ///< each segment takes the time and curve below
  float motionTime = 3;                              ///< seconds
  Curve motionCurve = Curve::EaseInOut(0, 1, 1, 1);  ///< as it is, a jump

  void Exec();
  /// The same, but the way along the row takes no time.
  void ExecAtOnce();
  void OnCommandCompleted();

  /// Owns the subscription, so that this ends with the command. A copy of a command waits for nothing.
  struct Listener : Referable {
    Listener() = default;
    Listener(const Listener&) : Referable() {}
    Listener& operator=(const Listener&) { return *this; }
  } listener;
};

}  // namespace VesperinYsra
