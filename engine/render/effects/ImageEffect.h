#pragma once

#include "engine/object/Component.h"

namespace engine {

/// A component that works on its camera's picture (OnPicture), and can spare the camera a pass over the screen.
class ImageEffect : public Component {
 public:
  /// It would only copy the picture now: OnPicture is not called.
  virtual bool IsIdle() const { return false; }
  /// It blends over the picture: OnPicture gets the same texture twice.
  virtual bool WorksInPlace() const { return false; }
};

}  // namespace engine
