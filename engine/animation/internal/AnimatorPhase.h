#pragma once

namespace engine {

class Animator;
class ClipPlayer;

/// The place of animators and clip players in each frame.
struct AnimatorPhase {
  static void Add(Animator& animator);
  static void Remove(Animator& animator);
  static void Add(ClipPlayer& player);
  static void Remove(ClipPlayer& player);

  /// All go on by the time of this frame.
  static void Advance();
  /// What was played after its animator's turn shows in the same frame's picture.
  static void CatchUp();
};

}  // namespace engine
