/*
 * Lets the stick look around a rectangle. Each late frame the deflection is turned into a place
 * for the target, measured from where the camera is now, and TrackTarget then takes the camera
 * part of the way there. As the camera advances, the target is worked out anew from its new place.
 * A derived camera may place the target in its own way and call TrackTarget alone.
 */
#include "game/camera/scripted/PanoramaCamera.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/camera/scripted/Borders.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/narrative/dialogue/PlayingEvent.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

COMPONENT(PanoramaCamera, Component) {
  FIELD(CanBeNavigated);
  FIELD(controlTarget);
  FIELD(targetBounds);
  FIELD(cameraBounds);
  FIELD(centerCameraOnEnabled);
  FIELD(xSmooth);
  FIELD(ySmooth);
  FIELD(deadZone);
  OPERATION(ResetCameraPosition);
}

// Both references are followed below without a null check, whereas cameraBounds may stay empty.
static const ContentRule<PanoramaCamera> hasParts(+[](const PanoramaCamera& self, ContentReport& report) {
  if (!self.controlTarget) report.Add("it has nothing to follow", "controlTarget");
  if (!self.targetBounds) report.Add("it has no rectangle", "targetBounds");
});

bool PanoramaCamera::CanMove() const { return CanBeNavigated && !GameManager::Instance->CurrentPlayingEvent; }

Vector2 PanoramaCamera::Stick() const {
  if (!CanMove()) return {};
  constexpr auto gameplay = InputManager::InputType::Gameplay;
  const InputManager& input = *InputManager::Instance;
  return {input.GetAxis(InputNames::horizontal, gameplay), input.GetAxis(InputNames::vertical, gameplay)};
}

void PanoramaCamera::ResetCameraPosition() {
  const Vector2 center = targetBounds->transform->Position();
  controlTarget->SetPosition(center);
  transform->SetPosition(center);
}

void PanoramaCamera::OnEnabled() {
  // Without centring, CanBeNavigated is left as it was too, so navigation must be allowed from
  // elsewhere.
  if (!centerCameraOnEnabled) return;
  ResetCameraPosition();
  CanBeNavigated = true;
}

void PanoramaCamera::OnLateFrame() {
  if (GameManager::IsTimeFrozen()) return;
  const Vector2 stick = Stick(), place = transform->Position();
  const Vector2 min = targetBounds->min(), max = targetBounds->max();
  controlTarget->SetPosition(Vector2{Deflected(stick.x, deadZone, min.x, place.x, max.x),
                                     Deflected(stick.y, deadZone, min.y, place.y, max.y)});
  TrackTarget();
}

void PanoramaCamera::TrackTarget() {
  Vector2 goal = controlTarget->Position();
  if (cameraBounds) {
    const Vector2 way = goal - targetBounds->min(), size = targetBounds->areaSize;
    const Vector2 min = cameraBounds->min(), max = cameraBounds->max();
    // The target's share of its own rectangle is carried over to the camera's. If the first runs
    // from 0 to 10 and the second from 2 to 8, a target at 7.5 has a share of 0.75 and sends the
    // camera to 6.5.
    goal = {Lerp(min.x, max.x, Progress(way.x, size.x)), Lerp(min.y, max.y, Progress(way.y, size.y))};
  }
  const Vector2 place = transform->Position();
  transform->SetPosition(targetBounds->Clamped({SmoothStep(place.x, goal.x, Time::Delta() * xSmooth),
                                                SmoothStep(place.y, goal.y, Time::Delta() * ySmooth)}));
}

}  // namespace VesperinYsra
