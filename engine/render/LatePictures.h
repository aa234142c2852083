#pragma once

namespace engine {

/// The pictures of content/textures/read-when-shown are left out until they are read. Whoever draws into a texture
/// only now and then must draw again when one was.
struct LatePictures {
  /// Rises each time that one is left out.
  static inline unsigned timesLeftOut = 0;
};

}  // namespace engine
