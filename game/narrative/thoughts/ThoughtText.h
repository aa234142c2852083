#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// The box with what Ysra thinks.
class ThoughtText : public Component {
 public:
  bool ShowingText = false;        ///< it takes input
  bool displayingThought = false;  ///< until it has gone

  void HideThought() { ShowingText = displayingThought = false; }
};

}  // namespace VesperinYsra
