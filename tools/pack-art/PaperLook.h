#pragma once

#include "tools/pack-art/Drawing.h"

// What makes flat shapes look cut from paper, in the order in which it is applied. `detail` is the number of
// texels for one of the drawing's own numbers; the same seed gives the same paper.

/// Each shape darkens those below it along its lower edge, and its upper edge catches the light. `numbers` is
/// the same drawing with each shape in a colour that grows with its order.
void AddInnerShadows(Bitmap& picture, const Bitmap& numbers, double detail);
/// The border of the frame stays as it is, so that pictures that join still do.
Bitmap WithUnevenEdges(const Bitmap& picture, double detail, uint32_t seed);
/// Larger by ShadowReach on each side. None falls across a side at which the picture joins another.
Bitmap WithOuterShadow(const Bitmap& picture, double detail);
int ShadowReach(double detail);
void AddGrain(Bitmap& picture, double detail, uint32_t seed);
