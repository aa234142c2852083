#pragma once

#include "engine/render/Texture.h"

namespace engine {

/// A texture whose texels are made on another thread, so that no frame allocates or copies them.
class PreparedTexture : public Texture {
 public:
  /// Takes these texels, and leaves its former ones in their place.
  void Exchange(int newWidth, int newHeight, std::vector<Color32>& other) {
    width = newWidth, height = newHeight;
    texels.swap(other);
    isChanged = isWritten = true;
  }
};

}  // namespace engine
