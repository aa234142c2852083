#pragma once

#include "engine/render/Renderer.h"

namespace VesperinYsra {

/// For what is laid on a figure: it takes the figure's place in the order of drawing, its tints and its opacity.
inline void DrawWith(engine::Renderer& part, const engine::Renderer& whole) {
  part.sortingLayer = whole.sortingLayer;
  part.sortingOrder = whole.sortingOrder;
  part.SetPropertyBlock(whole.GetPropertyBlock());
}

}  // namespace VesperinYsra
