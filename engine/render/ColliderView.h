#pragma once

#include "engine/render/LineView.h"

namespace engine {

/// Shows where colliders really are, for the debug view: solid ones green, triggers yellow, bounds grey.
class ColliderView : public LineView {
 public:
  bool solid = true, triggers = true, bounds = false;

 protected:
  void AddLines(LineSink& lines) override;
};

}  // namespace engine
