#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace engine {

/// Takes the lines of debug drawings, for one frame.
class LineSink {
 public:
  virtual ~LineSink() = default;
  virtual void Line(Vector3 from, Vector3 to, Color color) = 0;
};

}  // namespace engine
