#pragma once

#include "game/zuvi/targets/OutlinedZuviTarget.h"

namespace VesperinYsra {

/// A person whom the Zuvi can empty and fill. Not built yet.
class StaticNPC : public OutlinedZuviTarget {
 public:
  Zuvi::ZuviTargetState zuviTargetState = Zuvi::ZuviTargetState::Distillable;
  bool useReviveEffect = false;
};

}  // namespace VesperinYsra
