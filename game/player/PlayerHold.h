#pragma once

#include <functional>
#include <vector>

#include "engine/math/Vector.h"
#include "game/common/Engine.h"
#include "game/common/YsraAnimator.h"

namespace VesperinYsra {

class PlayerBehaviour;
struct WalkManner;

/// Holds the player for a lever, a door or a lift. It remembers what it did to her and undoes that at its
/// end, however the end comes, so that nothing can leave her stuck.
///
///     PlayerHold hold(*this, player);
///     if (!co_await hold.WalkTo(place->Position())) co_return;
///     hold.BeginTransition();
///     co_await player->PlayAnimation(pushButton, false);
///     hold.Release();
///
/// It is interrupted when it goes out of scope without Release, when its owner is disabled or destroyed, when
/// its walk is stopped or replaced, and when somebody else walks, resets or takes her during its transition.
/// A hold that only locks or carries her survives the walks of others.
class PlayerHold {
 public:
  /// As a member, for a hold across several routines: see Take.
  PlayerHold() = default;
  /// As a variable of a routine. An interruption stops that routine, unless it waits for the hold's own walk:
  /// then it hears that she did not arrive.
  PlayerHold(Component& owner, Ref<PlayerBehaviour> player);
  PlayerHold(const PlayerHold&) = delete;
  PlayerHold& operator=(const PlayerHold&) = delete;
  ~PlayerHold();

  /// Begins the hold, and does nothing to her yet. An earlier one is interrupted.
  void Take(Component& owner, Ref<PlayerBehaviour> player);
  bool IsHeld() const { return isHeld; }

  // --- What the end undoes. After the end, these do nothing.
  /// Await it: false when she did not arrive.
  RoutineHandle WalkTo(Vector3 target);
  RoutineHandle WalkTo(Vector3 target, const WalkManner& manner);
  /// No movement state acts, and the holder plays her animations. After an interruption, the trigger leads
  /// her animator back.
  void BeginTransition(AnimatorName interruptTrigger = YsraAnimator::toIdle);
  void EndTransition();
  void Lock(bool showVignette = false);
  void Unlock();
  void Hide();
  void Show();
  void DisablePhysics();
  void EnablePhysics();
  void SetParent(Transform* parent);
  void UnParent();

  /// Turns her at once if she looks the other way.
  void Face(bool right);

  // --- The end. The holder's steps run after she was given back, the last one first.
  void OnEnd(std::function<void()> step);
  void OnInterrupted(std::function<void()> step);
  void Release() { End(Ending::Released); }
  /// Like Release, but she stays as she is, for somebody else to free.
  void HandOver() { End(Ending::HandedOver); }
  void Interrupt() { End(Ending::Interrupted); }

 private:
  friend class PlayerBehaviour;
  enum class Ending { Released, HandedOver, Interrupted };
  struct Step {
    std::function<void()> run;
    bool onlyIfInterrupted;
  };

  /// Somebody other than `taker` is about to move her.
  static void InterruptTransitions(PlayerBehaviour& player, const PlayerHold* taker = nullptr);
  static void WalkEnded(PlayerBehaviour& player, bool arrived);
  bool IsInTransition() const;
  void End(Ending ending);
  void GiveBack(bool interrupted);

  Ref<Component> owner;
  Ref<PlayerBehaviour> player;  ///< none outside a hold
  RoutineHandle routine;        ///< that has this hold as a variable
  uint64_t ownerSubscription = 0;
  std::vector<Step> steps;
  AnimatorName interruptTrigger;
  bool isHeld = false;
  bool isStartingWalk = false;
  struct Changes {
    bool walk = false, transition = false, lock = false, hidden = false, physicsOff = false, parent = false;
  } changes;
};

}  // namespace VesperinYsra
