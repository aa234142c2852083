// Fails a play when Ysra pops: when her hips move, against whatever carries her, much farther than in the frame before.
// Where a play asks for it, the same holds for the picture.

#include <algorithm>
#include <optional>
#include <stdexcept>
#include <utility>

#include "engine/animation/Animator.h"
#include "engine/animation/Figure.h"
#include "engine/render/Camera.h"
#include "engine/time/FrameLoop.h"
#include "engine/ui/Graphic.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/world/platforms/Platform_PressurePlate.h"
#include "tools/play/Command.h"

namespace play {
namespace {

using namespace engine;
using namespace VesperinYsra;
using State = Character::CharacterMovementState;

constexpr float largestGain = 0.15f;     ///< units more than in the frame before, if both are ordinary
constexpr float opaque = 0.9f;           ///< a fader from this opacity on hides her
constexpr float smallestTakeOff = 1.0f;  ///< units a second that her body gains upward in a frame

/// The same change of speed leads farther in a long frame.
float LargestGain(float seconds = Time::UnscaledDelta()) {
  const float length = std::max(float(seconds / Play::frameSeconds), 1.f);
  return largestGain * length * length;
}

bool IsInAir(State state) {
  return state == State::Jumping || state == State::Falling || state == State::SoftFall;
}

bool HoldsOn(State state) {
  return state == State::Hanging || state == State::OnLedge || state == State::Climbing ||
         state == State::OnFence || state == State::OnSideStairs || state == State::MovementTransition;
}

bool IsScreenCovered() {
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (!overlay) return false;
  const auto covers = [](const Ref<Image>& fader) { return fader->IsEnabled() && fader->color.a >= opaque; };
  return covers(overlay->inGameFadeTexture) || covers(overlay->loadingFadeTexture) ||
         overlay->moviePlayer->isPlayingFullScreen();
}

/// Ysra in one picture.
struct Sample {
  Ref<PlayerBehaviour> player;
  Vector2 hips;
  Ref<Transform> carrier;
  Vector2 carrierPosition;
  State state = State::Idle;
  float risingSpeed = 0;
  bool gotPush = false;  ///< that of a take-off, which moves her body in the next physics step
  std::string animation;
  std::optional<float> speed;  ///< of her hips, in units a second; unknown in her first picture
};

/// None while she cannot be seen.
std::optional<Sample> Look() {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  const Ref<Figure> figure = player ? player->GetComponent<Figure>() : nullptr;
  if (!figure || !figure->IsActiveAndEnabled() || IsScreenCovered()) return {};
  Transform* carrier = player->transform->Parent();
  if (!carrier && player->currentPlatform) carrier = player->currentPlatform->transform;
  return Sample{.player = player,
                .hips = figure->Hips(),
                .carrier = carrier,
                .carrierPosition = carrier ? Vector2(carrier->Position()) : Vector2{},
                .state = player->movementState,
                .risingSpeed = player->rigidBody2D->velocity.y,
                .animation = player->characterAnimator->StateName()};
}

std::optional<Sample> previous;
std::string pop;  ///< the first one that no play has been told of
bool popsAreAllowed = false;

void Compare(const Sample& before, Sample& now) {
  Vector2 way = now.hips - before.hips;
  if (before.carrier) way = way - (Vector2(before.carrier->Position()) - before.carrierPosition);
  const float step = way.Length(), seconds = Time::Delta();
  now.speed = seconds > 0 ? step / seconds : before.speed;
  now.gotPush = IsInAir(now.state) && now.risingSpeed > std::max(before.risingSpeed, 0.f) + smallestTakeOff;
  const bool takesOff = now.gotPush || before.gotPush;
  const bool catches = IsInAir(before.state) && HoldsOn(now.state);
  if (!before.speed || takesOff || catches || popsAreAllowed || !pop.empty()) return;
  // In the frame in which a pause begins she has moved, though no time seems to have passed.
  const float stepBefore = *before.speed * (seconds > 0 ? seconds : Time::UnscaledDelta());
  if (step <= stepBefore + LargestGain() * std::max(Time::Scale(), 1.f)) return;
  pop = "Ysra pops: her hips move by " + Value(way).ToText() + " after a step of " +
        Value(stepBefore).ToText() + ", to " + Value(now.hips).ToText() + ", from " + before.animation +
        " to " + now.animation;
}

// At the drawing, because routines may still move her after it.
const AtStage sample(Stage::Draw, [] {
  if (Time::UnscaledDelta() == 0) return;  // nothing moves in a frame without a step
  std::optional<Sample> now = Look();
  if (now && previous && now->player == previous->player) Compare(*previous, *now);
  previous = std::move(now);
});

bool pictureIsWatched = false;

/// The middle of the picture on the plane z = 0, and its height as z. None behind a fade.
std::optional<Vector3> Framing() {
  const Ref<Camera> camera = Camera::Main();
  if (!camera || IsScreenCovered()) return {};
  const float distance = -camera->transform->Position().z;
  return Vector3(Vector2(camera->ViewportToWorld({0.5f, 0.5f, distance})), camera->ViewSize(distance).y);
}

const AtStage samplePicture(Stage::Draw, [] {
  static std::optional<Vector3> last, lastStep;
  static float lastSeconds = 0, secondsBefore = 0, secondsSinceLast = 0;
  secondsSinceLast += Time::RealClock().Delta();
  if (!pictureIsWatched || Time::UnscaledDelta() == 0) return;
  const std::optional<Vector3> now = Framing();
  const std::optional<Vector3> step = now && last ? std::optional(*now - *last) : std::nullopt;
  // The camera also follows her in frames without a step.
  const float seconds = std::max(Time::UnscaledDelta(), std::min(std::exchange(secondsSinceLast, 0.f), 0.1f));
  // The camera damps single short frames away. Scripted, it shows the time of the frame before.
  const float longest = std::max(seconds, lastSeconds), shortest = std::min(lastSeconds, secondsBefore);
  const float longer = shortest > 0 ? std::max(longest / shortest, 1.f) : 1;
  if (step && lastStep && step->Length() > lastStep->Length() * longer + LargestGain(longest) &&
      pop.empty()) {
    pop = "the picture jumps by " + Value(*step).ToText() + " after a step of " + Value(*lastStep).ToText();
  }
  last = now;
  lastStep = step;
  secondsBefore = std::exchange(lastSeconds, seconds);
});

const FrameWatch watch([](Play&) {
  if (!pop.empty()) throw std::runtime_error(std::exchange(pop, {}));
});

const Command announce("allow pops", [](Play&, const Line&) { popsAreAllowed = true; });
const Command watchPicture("watch the picture", [](Play&, const Line&) { pictureIsWatched = true; });
const Command forbid("forbid pops", [](Play&, const Line&) { popsAreAllowed = false; });

}  // namespace
}  // namespace play
