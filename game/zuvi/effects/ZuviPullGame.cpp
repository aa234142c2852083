/*
 * Moves a point between a source and a target by blending two pulls according to the stick's
 * angle. OnFrame computes the velocity, lets StartOrEndHopping react to its direction, then moves
 * the point. Hop runs beside it as a routine and sets wait while it owns the height, which
 * suspends steering.
 */
#include "game/zuvi/effects/ZuviPullGame.h"

#include "engine/math/Random.h"
#include "engine/object/TypeTable.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/SpriteRenderer.h"
#include "game/common/Helper.h"
#include "game/common/InputNames.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

COMPONENT(ZuviPullGame, Component) {
  FIELD(thresholdAngle);
  FIELD(randomYInterval);
  FIELD(targetSpeed);
  FIELD(sourceSpeed);
  FIELD(target);
  FIELD(source);
  FIELD(point);
  STATE(wait);
  STATE(randomMovement);
  STATE(movingTowardsTarget);
  STATE(currentProgress);
  STATE(currentVelocity);
}

namespace {
constexpr float reach = 1;        // so near, the point counts as there
constexpr float hopDistance = 2;  // from the source, beyond which it hops
constexpr int lowestHop = 2, highestHop = 3;
constexpr float hopTime = 0.4f;
constexpr float homeSpeedFactor = 2;
constexpr Color good(0, 1, 0), bad(1, 0, 0);
}  // namespace

void ZuviPullGame::OnFirstFrame() {
  StartChangingPosition();
  previousPos = point->Position();
}

void ZuviPullGame::ShowState() {
  const Vector3 place = point->Position();
  target->object->GetComponent<SpriteRenderer>()->color =
      Distance(place, target->Position()) < reach ? good : bad;
  source->object->GetComponent<SpriteRenderer>()->color =
      Distance(place, source->Position()) < reach ? bad : good;
  point->object->GetComponent<LineRenderer>()->points = {target->Position(), place, source->Position()};
}

void ZuviPullGame::OnFrame() {
  // Comes before the wait check, so the line and colours follow the point during a hop too.
  ShowState();
  if (wait) return;
  const Vector3 place = point->Position();
  currentVelocity = place - previousPos;
  const Vector3 toTarget = (target->Position() - place).Normalized();
  const Vector3 toSource = (source->Position() - place).Normalized();

  const InputManager& input = *InputManager::Instance;
  constexpr auto gameplay = InputManager::InputType::Gameplay;
  const Vector2 stick(input.GetAxis(InputNames::horizontal, gameplay),
                      input.GetAxis(InputNames::vertical, gameplay));
  const bool isPushed = stick != Vector2();
  if (isPushed) point->Child(0).SetRotation(Quaternion::Looking({0, 0, 1}, stick.Normalized()));
  // A centred stick has no angle and counts as 0, the full drift home. With the default speeds and
  // the point midway on a straight line, the pulls balance at a progress of 1/3: 1 * 1/3 against
  // 0.5 * 2/3.
  currentProgress = isPushed ? Helper::ValueMapping(Angle(stick, toTarget), 0, thresholdAngle, 1, 0) : 0;
  Vector3 velocity = Lerp(toSource * sourceSpeed, toTarget * targetSpeed, currentProgress);
  // Only the horizontal sign counts, so height gained by hopping does not affect it.
  movingTowardsTarget = velocity.x * toTarget.x > 0;

  StartOrEndHopping();
  if (!movingTowardsTarget) {
    if (std::abs(place.x - source->Position().x) > reach) {
      // Holding the height each frame undoes the vertical part of the last step, so the retreat
      // stays level until the point is within reach of the source horizontally.
      SetHeight(randomYValue);
    } else {
      velocity *= homeSpeedFactor;
    }
  }
  // Reads the position again, since SetHeight may have changed it after place was taken.
  point->SetPosition(point->Position() + velocity * Time::Delta());
}

// --- Hops

void ZuviPullGame::StartOrEndHopping() {
  // OnFrame gets here only while wait is false, so this cancels a pause or a pending call and not
  // a hop halfway, which would leave wait set.
  if (randomMovement && !movingTowardsTarget) {
    randomMovement = false;
    StopAllRoutines();
    CancelCalls();
    randomYValue = point->Position().y;
  } else if (!randomMovement && movingTowardsTarget &&
             Distance(point->Position(), source->Position()) > hopDistance) {
    StartChangingPosition();
  }
}

void ZuviPullGame::StartChangingPosition() {
  randomMovement = true;
  Log::Info("NEWPOS!!!!", this);
  StartRoutine(Hop());
}

Routine ZuviPullGame::Hop() {
  co_await Seconds(randomYInterval);
  wait = true;
  const int side = Random::Range(0, 2) == 1 ? 1 : -1;
  // An absolute height of -3, -2, 2 or 3, not an offset from the present one.
  randomYValue = float(side * Random::Range(lowestHop, highestHop + 1));
  const float start = point->Position().y;
  co_await Tween(hopTime, [&](float progress) { SetHeight(SmoothStep(start, randomYValue, progress)); });
  wait = false;
  // With the defaults a full cycle takes 1 + 0.4 + 1 = 2.4 seconds.
  CallLater(randomYInterval, &ZuviPullGame::StartChangingPosition);
}

void ZuviPullGame::SetHeight(float y) { point->SetPosition(Vector2(point->Position().x, y)); }

}  // namespace VesperinYsra
