/*
 * Keeps lists of the living animators and clip players and moves them at two stages of the frame.
 * Advance lets the animators go first and the players after them; CatchUp visits the animators
 * once more at the drawing stage.
 */
#include "engine/animation/internal/AnimatorPhase.h"

#include <algorithm>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/time/FrameLoop.h"
#include "engine/time/Time.h"

namespace engine {
namespace {

/// Members may come and go while the list is walked through.
template <class T>
struct Members {
  std::vector<T*> list;

  void Add(T& member) { list.push_back(&member); }
  // Leaves a gap instead of erasing, since a visit may remove members and the indices in Each must
  // not shift.
  void Remove(T& member) { std::replace(list.begin(), list.end(), &member, static_cast<T*>(nullptr)); }
  template <class Visit>
  void Each(Visit visit) {
    std::erase(list, nullptr);
    // Gaps are closed only before the walk. The count is fixed here, so a member added during a
    // visit waits for the next walk.
    const size_t count = list.size();
    for (size_t i = 0; i < count; ++i) {
      if (list[i]) visit(*list[i]);
    }
  }
};

Members<Animator> animators;
Members<ClipPlayer> players;

const AtStage animate(Stage::Animate, AnimatorPhase::Advance);
const AtStage catchUp(Stage::Draw, AnimatorPhase::CatchUp, -1000);

}  // namespace

void AnimatorPhase::Add(Animator& animator) { animators.Add(animator); }
void AnimatorPhase::Remove(Animator& animator) { animators.Remove(animator); }
void AnimatorPhase::Add(ClipPlayer& player) { players.Add(player); }
void AnimatorPhase::Remove(ClipPlayer& player) { players.Remove(player); }

void AnimatorPhase::Advance() {
  animators.Each([](Animator& animator) { animator.UpdateInFrame(); });
  players.Each([](ClipPlayer& player) { player.Advance(Time::Delta()); });
}

void AnimatorPhase::CatchUp() {
  animators.Each([](Animator& animator) { animator.BeforeDrawing(); });
}

}  // namespace engine
