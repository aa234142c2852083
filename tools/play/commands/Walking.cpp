// Going somewhere and using what is there, with the stick and the buttons of the play's device.

#include <algorithm>
#include <cmath>

#include "game/core/GameManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/IPlayerState.h"
#include "game/scripting/Interactable.h"
#include "tools/play/Command.h"

namespace play {

namespace {

using namespace VesperinYsra;

constexpr const char* stick = "Horizontal";
constexpr double longestWalk = 90;    ///< seconds
constexpr double longestStop = 1.5;   ///< seconds that she is given to come to rest
constexpr double pushAgainAfter = 1;  ///< seconds without a step: a finger may have lost the joystick
constexpr double blockedAfter = 4;    ///< seconds without a step
constexpr float step = 0.02f;         ///< less is no movement
constexpr float touchRun = 0.8f;      ///< a finger that pushes further makes her sprint
constexpr float nearEnough = 0.15f;
constexpr float armsLength = 0.8f;  ///< what she stands before, where she cannot get nearer
constexpr float storeyHeight = 4;   ///< what lies further above or below her is on another floor

// Asked anew at nearly each use, since her instance can come and go with the scenes while a
// command runs.
PlayerBehaviour& NeedPlayer() {
  if (!PlayerBehaviour::Instance) throw std::runtime_error("Ysra is not there");
  return *PlayerBehaviour::Instance;
}

float PlayerX() { return NeedPlayer().transform->Position().x; }

// A missing player gives false and no exception, so that a wait for this can last through a load.
bool CanBeSteered() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  return player && !player->PlayerLocked() && !GameManager::IsTimeFrozen() &&
         !SceneLoadingManager::IsLoadingOrFading &&
         player->movementState != Character::CharacterMovementState::MovementTransition;
}

bool IsFree() {
  // CanBeSteered stands first because it is false without a player, where NeedPlayer would throw.
  return CanBeSteered() && NeedPlayer().grounded && NeedPlayer().currentState == NeedPlayer().groundState;
}

/// Pushes the stick towards a place until she is there or `isDone`. It rests while a scene has her.
void Walk(Play& play, const std::function<float()>& targetX, double seconds,
          const std::function<bool()>& isDone) {
  // Counted from before the wait for control, so that wait and any scene on the way use up the
  // same time.
  const double end = play.progress.seconds + seconds;
  play.Until(CanBeSteered, seconds, "she cannot be steered");
  // Set once for the whole walk. Having gone past the place therefore ends the loop too: from 2 to
  // 10 the direction is 1, and both 9.9 (0.1 left) and 10.3 (-0.3 left) are no longer above 0.15.
  const float direction = targetX() < PlayerX() ? -1 : 1;
  float lastX = PlayerX();
  double lastStep = play.progress.seconds, lastPush = 0;
  bool isPushing = false;
  while (!isDone() && (targetX() - PlayerX()) * direction > nearEnough) {
    const double now = play.progress.seconds;
    if (now > end) throw std::runtime_error("she does not get there in time");
    // Time in which she cannot be steered does not count as standing still. Otherwise lastX stays
    // until she is more than 0.02 away from it, so slow movement adds up over frames and still
    // counts as a step.
    if (!CanBeSteered() || std::abs(PlayerX() - lastX) > step) lastX = PlayerX(), lastStep = now;
    // Something may keep her from the exact place. After a second without a step, 0.6 away counts
    // as arrived, while at 2 away she is pushed again and the walk fails after four seconds.
    if (now - lastStep > pushAgainAfter && std::abs(targetX() - PlayerX()) < armsLength) break;
    if (now - lastStep > blockedAfter) throw std::runtime_error("she gets no further");
    if (!CanBeSteered()) {
      play.LetGo(stick);
      isPushing = false;
    } else if (!isPushing || now - std::max(lastStep, lastPush) > pushAgainAfter) {
      isPushing = play.TryPush(stick, direction * (play.Device() == TestDevices::Kind::Touch ? touchRun : 1));
      lastPush = now;
    }
    play.Frame();
  }
  play.LetGo(stick);
  play.Frame();
}

// Waits until two looks in a row find her at exactly the same x. The infinite start value makes
// sure of at least one wait while she can be steered. Running out of time is no error here, as she
// may be on something that moves.
void ComeToRest(Play& play) {
  const double end = play.progress.seconds + longestStop;
  for (float before = INFINITY; CanBeSteered() && PlayerX() != before && play.progress.seconds < end;
       play.Wait(Play::frameSeconds))
    before = PlayerX();
}

void WalkToObject(Play& play, const Line& line) {
  play.NeedGame();
  const Ref<SceneObject> target = NeedObject(line["PATH"]);
  // What is used up or unloaded on the way has its last place.
  Vector3 place = target->GetTransform().Position();
  // While the target exists, its position is noted in "place" at each call, so a moving target is
  // followed. Once it is gone, the last noted position is used.
  const auto targetX = [&] { return (target ? place = target->GetTransform().Position() : place).x; };
  Walk(play, targetX, line.Number("SECONDS", longestWalk), [] { return false; });
  const float above = place.y - NeedPlayer().transform->Position().y;
  // Walk looks at x alone, so she can arrive right under the target. An object 3 units above her
  // passes, and one 5 above fails with "below it", which is where she is.
  if (std::abs(above) > storeyHeight)
    throw std::runtime_error(std::string("she is on a floor ") + (above > 0 ? "below it" : "above it"));
  ComeToRest(play);
}

// Has no height to compare, so unlike WalkToObject it accepts any floor.
void WalkToX(Play& play, const Line& line) {
  play.NeedGame();
  const auto targetX = [&] { return float(line.Number("NUMBER")); };
  Walk(play, targetX, line.Number("SECONDS", longestWalk), [] { return false; });
  ComeToRest(play);
}

void Use(Play& play, const Line& line) {
  play.NeedGame();
  const Ref<SceneObject> object = NeedObject(line["PATH"]);
  const Ref<Interactable> usable = object->GetComponentInChildren<Interactable>();
  if (!usable) throw std::runtime_error("there is no active Interactable on it or below it");
  if (usable->isTrigger) throw std::runtime_error("it is used by walking into it: walk to it");
  if (usable->used) throw std::runtime_error("it is used up");
  const auto isInReach = [&] { return std::ranges::count(NeedPlayer().interactableHits, usable) > 0; };
  const auto targetX = [&] { return usable->boxCollider->Bounds().Center().x; };
  // Must come before Walk, which calls targetX, and that reads the collider.
  if (!usable->boxCollider) throw std::runtime_error("it has no BoxCollider2D");
  // Ends as soon as the object is among her hits, which may be well before its middle. Walk can
  // also end by distance alone, without a hit, so the wait below asks for the reach again.
  Walk(play, targetX, longestWalk, isInReach);
  play.Until(
      [&] {
        const PlayerBehaviour& player = NeedPlayer();
        return CanBeSteered() && isInReach() && player.canInteract && player.currentState &&
               player.currentState->AllowsInteraction() && !usable->objectIsActive;
      },
      blockedAfter, "it is not in her reach, or she cannot use it now");

  using enum Interactable::InteractionButton;
  // VerticalDown pushes the vertical axis to -1. The other vertical button, like Interact, gives
  // 1.
  const char* action = usable->interactionButton == Interact ? "Interact" : "Vertical";
  const float value = usable->interactionButton == VerticalDown ? -1 : 1;
  // Things to push and pull are held even if the line does not say so. The push lasts beyond this
  // command, until something lets go of it. The frame after it lets the game see the push before
  // the next line.
  if (line.Has("hold") || usable->interactionType == Interactable::InteractionType::PushPull) {
    play.Push(action, value);
    play.Frame();
  } else {
    play.Press(action, value);
  }
}

const Command walkTo("walk to PATH [within SECONDS]", WalkToObject);
const Command walkToX("walk to x NUMBER [within SECONDS]", WalkToX);
const Command use("use PATH [and hold]", Use);

const NamedFact isFree(
    "free", [](const std::string&) -> Value { return IsFree(); }, &ValueTypeOf<bool>());
// Measured along x only, so an object straight above her has the distance 0.
const NamedFact distance(
    "distance(PATH)",
    [](const std::string& path) -> Value {
      const float x = NeedObject(path)->GetTransform().Position().x;
      return std::abs(x - NeedObject("Ysra")->GetTransform().Position().x);
    },
    &ValueTypeOf<float>());

}  // namespace

}  // namespace play
