#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct Clip;
struct Pose;

/// The poses and clips of a file content/animators/NAME.clips and of those it uses.
///
///     use people
///
///     pose reach up like stand              # what it doesn't name is as in `stand`
///       armR 160 10, head 20, hips 0 0.02
///
///     clip Ysra_pick_apple 1.2              # seconds; `loop` makes it go round
///       stand                               # a pose without a time takes its place between the others
///       0.5 reach up, head 30, stop         # small changes to the pose stand behind it
///       0.8 reach up
///       stand
///       on 0.5 PlaySound rustle             # calls an operation of the object; `on end` at its end
///       set Apple.active 0:true 0.8:false   # changes a field of the object or of a child
///       set Apple.position 0:1/2 0.8:3/0    # places, colours (lamp, #ff8000) and words, too
///
///     clip Ysra_pick_apple_back like Ysra_pick_apple back
///
/// Pose items: `hips x y`, `lean`, `chest`, `head`, `armR upper elbow hand`, `outR`, `footR x y turn`,
/// `legR thigh knee foot` (for legs in the air), `holdR x y` (the hand stays there), `coat`, `hair`, `width`,
/// `spin`, `shut 1` for the eyes, and `move x y` for the whole person; each R has its L. "step left" is "step right" with the sides
/// exchanged, and needs no writing. Between keys everything flows; behind a key `stop` lets it come to rest
/// there, `linear` goes on evenly and `hold` waits. `front`, `back`, `side` choose what the audience sees,
/// and `turned` faces the other way. `blend 0.3` behind a clip's length lets a body glide into it more
/// slowly; `reverse NAME` plays another clip backwards.
///
/// `speed` tells how fast the ground passes: `speed 1.7`, or `speed 0:0.5 0.3:1.7`. Feet on the ground then
/// move with it, whatever their poses say: a pose only has to say where a foot comes down.
class ClipBook {
 public:
  ClipBook();
  ~ClipBook();

  /// The file of content/animators with this name, shared by all who ask, on every thread.
  /// Faults are logged.
  static std::shared_ptr<const ClipBook> Named(const std::string& name);
  static std::string FileOf(const std::string& name) { return "animators/" + name + ".clips"; }

  /// Reads a text. Faults are told with file and line, and skipped.
  void Read(std::string text, const std::string& file, std::vector<std::string>& faults);

  const Clip* Find(std::string_view name) const;
  /// A pose as written, or the exchanged form of one.
  bool FindPose(const std::string& name, Pose& pose) const;
  const std::map<std::string, Clip, std::less<>>& Clips() const;
  static const std::string& NameOf(const Clip& clip);

 private:
  friend class ClipReader;
  struct Core;

  std::unique_ptr<Core> core;
};

}  // namespace engine
