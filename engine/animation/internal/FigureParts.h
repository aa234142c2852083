#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/animation/internal/Rig.h"
#include "engine/math/Rect.h"

namespace engine {

class TextFile;

/// How a sheet is cut into the parts of a person, and which bone each one hangs on. Beside the drawing
/// content/art/figures/ysra.svg stands ysra.figure:
///
///     side                                    # from the back to the front
///       forearm left   at 340 60  box 320 50 40 50
///     front
///       …
///     back
///       …
///
/// `at` is the place of the joint on the sheet, `box` what is cut out: left, top, width and height.
/// `like figures/ysra` takes the places of another person's parts; lines below it change single ones.
/// `coat 0.8` tells how long a coat or skirt is, and `hat` that the hair is part of a hat: it turns with the head.
///
/// Three kinds of part are shown only at times, and are not taken over by `like`:
///
///       head when blinking         at …       # the eyelid, laid over the head
///       hand right when gripping   at …       # in place of the open hand, while the pose holds on
///       forearm right when plain   at …       # in place of the usual part, while the Figure `isPlain`
struct FigureParts {
  static constexpr float pointsPerUnit = 100;

  enum class When { Usually, Blinking, Gripping, Plain };

  struct Part {
    Bone bone = Bone::Hips;
    When when = When::Usually;
    When unless = When::Usually;  ///< of a usual part: when another takes its place
    Vector2 joint;
    Rect box;  ///< of the sheet, y down
  };

  std::vector<Part> parts[3];  ///< by FigureView
  Rig rig;

  /// Those of the sheet with this name, shared by all who ask. A fault is logged.
  static std::shared_ptr<const FigureParts> Named(const std::string& name);
  /// Throws a ContentError for what it cannot read.
  static FigureParts Read(const TextFile& file);
};

}  // namespace engine
