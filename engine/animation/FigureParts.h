#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/animation/Rig.h"
#include "engine/math/Rect.h"

namespace engine {

class TextFile;

/// What a person is cut out of: a sheet of parts, and which bone each one hangs on. Written in `.figure`
/// files:
///
///     sheet figures/ysra                      # content/art/figures/ysra.svg; 100 of its points are a unit
///     side                                    # then from the back to the front
///       forearm left   at 340 60  box 320 50 40 50
///     front
///       …
///     back
///       …
///
/// `like figures/ysra` takes the places of another person's parts; lines below it change single ones. `coat
/// 0.8` tells how long a coat or skirt is. `at` is the place of the joint on the sheet, `box` what is cut
/// out: left, top, width and height.
struct FigureParts {
  static constexpr float pointsPerUnit = 100;

  struct Part {
    Bone bone = Bone::Hips;
    Vector2 joint;
    Rect box;  ///< of the sheet, y down
  };

  std::string sheet;
  std::vector<Part> parts[3];  ///< by FigureView
  Rig rig;

  /// content/art/NAME.figure, shared by all who ask. A fault is logged.
  static std::shared_ptr<const FigureParts> Named(const std::string& name);
  /// Throws a ContentError for what it cannot read.
  static FigureParts Read(const TextFile& file);
};

}  // namespace engine
