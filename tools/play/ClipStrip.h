#pragma once

#include <string>

namespace engine {

/// How a strip of pictures is drawn.
struct StripOptions {
  std::string person = "figures/ysra";
  int pictures = 8;
  int height = 260;        ///< of one picture, in pixels
  float unitsHigh = 2.7f;  ///< what it shows
  float groundAt = 0.25f;  ///< units between the lower edge and the ground
};

/// Draws a clip, or a single pose, of content/animators/BOOK.clips as a row of pictures: to look at a motion
/// without playing it. The marks on the ground pass as fast as it does. False when there is no such clip, or
/// the picture cannot be written.
bool DrawClipStrip(const std::string& book, const std::string& clip, const std::string& pngFile,
                   const StripOptions& options = {});

}  // namespace engine
