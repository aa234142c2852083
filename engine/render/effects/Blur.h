#pragma once

#include "engine/render/Texture.h"

namespace engine {

/// Softens a texture in place. The radius is in its own texels.
void Blur(RenderTexture& texture, float radius, int rounds = 1);

}  // namespace engine
