#pragma once

namespace engine {

/// For who draws into a texture only now and then: when to draw again.
struct Redrawing {
  /// If this rose while it was drawn: the pictures of content/textures/read-when-shown are left out until they are read.
  static inline unsigned picturesLeftOut = 0;
  /// If this has risen since: what was drawn went with the graphics device.
  static inline unsigned devicesLost = 0;
};

}  // namespace engine
