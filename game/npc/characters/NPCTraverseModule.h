#pragma once

#include <string>
#include <vector>

#include "engine/object/TypeTable.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

class EventAction;
class GridNPC;
class GridPoint;

enum class TraversalModuleType { Linear = 0, Curved = 1, Teleport = 2 };

/// One way to cross a connection: a walk, a jump along its curve, or a teleport. The fields that end in Hash
/// name triggers of his animator, and may be empty.
class NPCTraverseModule : public Component {
 public:
  std::string title = "unnamed";  ///< by it the default module is found in the movetable
  TraversalModuleType type = TraversalModuleType::Linear;
  float speed = 1;                   ///< of a teleport without waitAnimation: seconds until it happens
  Curve curve = Curve::Constant(1);  ///< a factor of the speed, over the phase of his animation
  AnimatorParameterName traversalHash;

  // Before and after a jump: as long as their animation, unless the time is fixed.
  AnimatorParameterName anticipationHash, followThroughHash;
  float anticipationTime = 1, followThroughTime = 1;  ///< seconds
  bool anticipationFixedTime = false, followThroughFixedTime = false;

  // Of a teleport.
  bool waitAnimation = false;
  Vector3 pivotOffset;                         ///< where he appears, in this object's space
  Ref<NPCTraverseModule> followThroughModule;  ///< for the rest of the connection
};

// --- An older form of the same. Scenes may still carry it; no state reads it.

struct NPCTraverseEntry {
  Ref<GridPoint> point;
  int animationHash = 0;
  std::string animationName;
};

struct NPCEventModule {
  Ref<GridPoint> point;
  std::vector<Ref<EventAction>> actions;

  void TriggerActions() const;
};

class TraversalModule : public Component {
 public:
  Ref<GridNPC> parent;
  std::string title = "unnamed";
  float speed = 1;
  Curve curve = Curve::Constant(1);
  AnimatorParameterName traversalHash;
};

class LinearTranslateModule : public TraversalModule {};

class CurveTranslateModule : public TraversalModule {
 public:
  AnimatorParameterName anticipationHash, followThroughHash;
  float anticipationTime = 1, followThroughTime = 1;
};

}  // namespace VesperinYsra
