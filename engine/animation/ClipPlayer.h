#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/object/TypeTable.h"

namespace engine {

class ClipTarget;
struct Clip;

/// Plays clips by name, without a state machine: a sign that swings, a bird that flies past.
class ClipPlayer : public Component {
 public:
  /// One of its clips and how it plays. Everything can be changed while it does.
  struct Motion {
    std::shared_ptr<const Clip> clip;
    float time = 0;    ///< seconds into the clip
    float speed = 1;   ///< below 0 it plays backwards
    float weight = 1;  ///< how much it counts against others that play
    bool enabled = false;
    float Length() const;  ///< seconds
    bool Loops() const;
  };

  std::string clips;  ///< a file of content/animators, without its ending
  std::string clip;   ///< the one that Play takes without a name
  bool playsAtStart = true;

  /// Null when the file has no such clip.
  Motion* Find(std::string_view name);
  /// From where its time stands; one that has ended starts anew.
  /// False, with an error in the log, without the clip.
  bool Play(std::string_view name = {});
  /// For calls by name.
  void PlayClip() { Play(); }
  void Stop();
  bool IsPlaying() const;
  /// Shows all enabled clips at their times, at once.
  void Sample();

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

  ClipPlayer();
  ~ClipPlayer() override;

 private:
  friend struct AnimatorPhase;
  void Advance(float seconds);
  void LoadClips();

  std::map<std::string, Motion, std::less<>> motions;
  std::unique_ptr<ClipTarget> target;
  bool isLoaded = false;
};

}  // namespace engine
