// Choosing a target of the Zuvi: with the mouse, the stick or a finger.

#include "engine/physics/Collider2D.h"
#include "engine/render/Camera.h"
#include "game/camera/CameraInGame.h"
#include "game/zuvi/targets/IZuviTarget.h"
#include "tools/play/Command.h"

namespace play {

namespace {

using namespace VesperinYsra;

constexpr const char* transfer = "InstillDistill";
constexpr double longestAim = 10;      ///< seconds
constexpr double longestOpening = 3;   ///< seconds until time stands still
constexpr float correctionAngle = 10;  ///< degrees by which the stick may point off
constexpr float pixelsPerFrame = 10;   ///< of the mouse

/// Enters anima vision, unless she is in it, and waits until targets can be chosen.
Zuvi& NeedAnimaVision(Play& play) {
  play.NeedGame();
  if (!Zuvi::Instance || !Zuvi::Instance->active) throw std::runtime_error("she has no Zuvi that is active");
  const Ref<Zuvi> zuvi = Zuvi::Instance;
  if (!zuvi->InAnimaVision) play.Press("Zuvi");
  play.Until([&] { return zuvi->InAnimaVision && !zuvi->IsTransitioning; }, longestOpening,
             "anima vision does not begin");
  return *zuvi;
}

/// Of several targets below the object, the one nearest to her hand.
Ref<Collider2D> NeedTargetCollider(const std::string& path, const Zuvi& zuvi) {
  const auto distanceOf = [&](const Collider2D& collider) {
    return Distance(collider.Bounds().Center(), Vector2(zuvi.zuviPosition->Position()));
  };
  Ref<Collider2D> nearest;
  for (const Ref<IZuviTarget>& target : NeedObject(path)->GetComponentsInChildren<IZuviTarget>()) {
    const Ref<Collider2D> collider = target->TargetComponent().GetComponent<Collider2D>();
    if (collider && (!nearest || distanceOf(*collider) < distanceOf(*nearest))) nearest = collider;
  }
  if (!nearest) throw std::runtime_error("there is no target with a collider on it or below it");
  return nearest;
}

void PointFinger(Play& play, const Collider2D& target) {
  const Vector3 middle(target.Bounds().Center(), target.transform->Position().z);
  play.input.PlaceFinger(transfer, CameraInGame::Instance->cameraRef->WorldToScreen(middle));
}

/// Moves the finder toward a target until `isDone`; false when the time is up before.
bool Steer(Play& play, const Zuvi& zuvi, const Collider2D& target, double seconds,
           const std::function<bool()>& isDone) {
  Vector2 pushed;
  for (const double end = play.progress.seconds + seconds; !isDone() && play.progress.seconds < end;) {
    const Vector2 way = (target.Bounds().Center() - Vector2(zuvi.zuviTargetFinder->Position())).Normalized();
    if (play.Device() == Device::Keyboard) {
      play.input.MoveMouse(way * pixelsPerFrame);
    } else if (pushed == Vector2() || Angle(way, pushed) > correctionAngle) {
      pushed = way;
      play.Push("Horizontal", way.x);
      play.Push("Vertical", way.y);
    }
    play.Frame();
  }
  play.LetGo("Horizontal");
  play.LetGo("Vertical");
  play.Frame();
  return isDone();
}

/// Afterwards "InstillDistill" acts on it. A finger only finds its place: it comes down with that action.
void AimAt(Play& play, const Line& line) {
  const Zuvi& zuvi = NeedAnimaVision(play);
  const Ref<Collider2D> target = NeedTargetCollider(line["PATH"], zuvi);
  if (Distance(target->Bounds().Center(), Vector2(zuvi.RangeMiddle())) > zuvi.zuviRange)
    throw std::runtime_error("it is beyond the Zuvi's range");
  if (play.Device() == Device::Touch) return PointFinger(play, *target);
  const auto isSelected = [&] { return zuvi.zuviTarget == target->GetComponent<IZuviTarget>(); };
  if (!Steer(play, zuvi, *target, line.Number("SECONDS", longestAim), isSelected))
    throw std::runtime_error("the finder does not snap to it: is it in the picture, and in her level area?");
}

/// Tries for so long, whether or not it can be reached.
void AimToward(Play& play, const Line& line) {
  const Zuvi& zuvi = NeedAnimaVision(play);
  const Ref<Collider2D> target = NeedTargetCollider(line["PATH"], zuvi);
  const double seconds = line.Number("SECONDS");
  if (play.Device() != Device::Touch) {
    Steer(play, zuvi, *target, seconds, [] { return false; });
    return;
  }
  PointFinger(play, *target);
  play.Push(transfer, 1, seconds);
  play.Wait(seconds);
}

const Command aimAt("aim at PATH [within SECONDS]", AimAt);
const Command aimToward("aim toward PATH for SECONDS", AimToward);

}  // namespace

}  // namespace play
