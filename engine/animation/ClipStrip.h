#pragma once

#include <string>

namespace engine {

class ClipBook;
struct Clip;
struct FigureParts;

/// How a strip of pictures is drawn.
struct StripOptions {
  int pictures = 8;
  int height = 260;          ///< of one picture, in pixels
  float unitsHigh = 2.7f;    ///< what it shows
  float groundAt = 0.25f;    ///< units below the pivot
  bool walksOn = false;      ///< the person moves along a ruled ground instead of staying in the middle
};

/// Draws a clip as a row of pictures, to look at a motion without playing it. `artFolder` is content/art.
bool DrawClipStrip(const Clip& clip, const FigureParts& figure, const std::string& artFolder,
                   const std::string& pngFile, const StripOptions& options = {});

}  // namespace engine
