#include "game/narrative/reader/ReadingUI.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/math/Random.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/world/IndicatorAction.h"

namespace VesperinYsra {

RECORD(PageShiftSettings) {
  FIELD(pageDestination);
  FIELD(dequeueTime);
  FIELD(dequeueCurve);
  FIELD(enqueueTime);
  FIELD(enqueueCurve);
}

COMPONENT(ReadingUI, Component) {
  FIELD(rightPageShiftSettings);
  FIELD(leftPageShiftSettings);
  FIELD(joystickTresshold);
  FIELD(pagination);
  FIELD(leftArrow);
  FIELD(rightArrow);
  FIELD(minOffsetX);
  FIELD(maxOffsetX);
  FIELD(minOffsetY);
  FIELD(maxOffsetY);
  FIELD(minAngle);
  FIELD(maxAngle);
  STATE(IsReading);
  STATE(IsShifting);
}

namespace {

void ShowTouchButtons(bool isShown) {
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (overlay && overlay->mobileButtonLayout) overlay->mobileButtonLayout->SetActive(isShown);
}

/// Any of them may be gone already when a level ends with a document open.
void HoldGame(ReadingUI& reader, bool isHeld) {
  if (GameManager* game = GameManager::Instance.Get()) {
    game->IsReading = isHeld;
    game->UpdateTimeScale();
  }
  if (PlayerBehaviour* player = PlayerBehaviour::Instance.Get())
    isHeld ? player->LockMovement(false, reader) : player->UnlockMovement(false);
  // The subtitle of a line in passing stands still, and so does its voice.
  const DialogManager* talks = DialogManager::Instance.Get();
  if (PlayingDialogEvent* talk = talks ? talks->CurrentDialog.Get() : nullptr)
    isHeld ? talk->PauseVoiceOver() : talk->ResumeVoiceOver();
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (IndicatorAction* sign = overlay ? overlay->indicatorAction.Get() : nullptr)
    isHeld ? sign->DisableGraphics() : sign->EnableGraphics();
}

bool IsPaused() {
  return GameManager::Instance->GameplayPausedReasons != GameManager::GameplayPausedState::None;
}

}  // namespace

// --- Life

void ReadingUI::OnCreated() {
  Ref<ReadingUI>& registered = Instances[object->GetScene()->name];
  if (!registered) registered = this;
  canvas = GetComponent<Canvas>();
  readings = GetComponentsInChildren<Reading>(true);
}

void ReadingUI::OnEnabled() {
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (!overlay) return;
  canvas->camera = overlay->uICamera;
  canvas->sortingLayer = overlay->mainCanvas->sortingLayer;
  canvas->sortingOrder = overlay->mainCanvas->sortingOrder - 1;
}

void ReadingUI::OnDisabled() {
  pageShift.Stop();
  if (shift) EndShift();
  if (IsReading()) StopReading();
  canvas->camera = nullptr;
}

// --- Opening and closing

void ReadingUI::StartReading(Ref<Reading> reading) {
  if (!IsActiveAndEnabled() || !reading || !std::ranges::count(readings, reading))
    return Log::Error("The document to read must lie below an active ReadingUI", this);
  if (ActiveReading) ActiveReading->object->SetActive(false);
  canvas->SetEnabled(true);
  ActiveReading = reading;
  pageTurning.Begin(joystickTresshold);
  reading->object->SetActive(true);
  if (!shift) UpdateGUI();
  HoldGame(*this, true);
}

void ReadingUI::StopReading() {
  canvas->SetEnabled(false);
  if (ActiveReading) ActiveReading->object->SetActive(false);
  ActiveReading = nullptr;
  HoldGame(*this, false);
  ShowTouchButtons(false);
}

void ReadingUI::UpdateGUI() {
  const int index = ActiveReading->CurrentPageIndex, count = ActiveReading->PageCount();
  leftArrow->object->SetActive(index > 0);
  rightArrow->object->SetActive(index < count - 1);
  pagination->text = std::to_string(index + 1) + "/" + std::to_string(count);
  pagination->object->SetActive(count > 1);
}

bool ReadingUI::CanFlip() const { return !shift && !IsPaused(); }

void ReadingUI::OnLateFrame() {
  if (!IsReading()) return;
  InputManager& input = *InputManager::Instance;
  // The key that closes a menu is not for the document below it.
  const bool isCovered = std::exchange(wasPaused, IsPaused()) || IsPaused();
  if (!isCovered &&
      (input.GetButtonDown(InputNames::back, InputManager::InputType::Gameplay) || Input::BackPressed()))
    return StopReading();
  if (CanFlip()) {
    const int direction = pageTurning.Direction(joystickTresshold);
    const int wanted = ActiveReading->CurrentPageIndex + direction;
    if (direction != 0 && wanted >= 0 && wanted < ActiveReading->PageCount())
      pageShift = StartRoutine(PageShift(direction));
  }
  ShowTouchButtons(input.IsUsingTouchInput());
}

// --- Shifting a page

Vector2 ReadingUI::RandomOffset() const {
  const Vector2 size = GetComponent<RectTransform>()->Area().Size();
  const float unit = std::abs(transform->WorldScale().x);
  return Vector2{Random::Range(minOffsetX, maxOffsetX) * size.x / canvas->referenceSize.x,
                 Random::Range(minOffsetY, maxOffsetY) * size.y / canvas->referenceSize.y} *
         unit;
}

Routine ReadingUI::PageShift(int direction) {
  const PageShiftSettings& settings = direction > 0 ? rightPageShiftSettings : leftPageShiftSettings;
  canvas->Settle();
  const Vector3 destination = settings.pageDestination->transform->Position();
  const Ref<RectTransform> page =
      direction > 0 ? ActiveReading->DequeueTop() : ActiveReading->DequeueBottom();
  shift = Shift{ActiveReading, page, direction, page->transform->Position(), destination, {}};
  for (const Ref<RectTransform>& other : ActiveReading->PageList) {
    const Transform& place = *other->transform;
    const Vector2 offset = RandomOffset();
    shift->others.push_back(
        {other, place.Position(), place.Position() - Vector3{float(direction) * offset.x, offset.y, 0},
         place.Rotation(), place.Rotation() * Quaternion::OfTurn(Random::Range(minAngle, maxAngle))});
  }

  const Clock& clock = Time::UnscaledClock();
  co_await Tween(settings.dequeueTime, clock,
                 [&](float progress) { PlacePages(settings.dequeueCurve.At(progress), progress); });
  Restack();
  co_await Tween(settings.enqueueTime, clock,
                 [&](float progress) { PlacePages(1 - settings.enqueueCurve.At(progress), 1 - progress); });
  EndShift();
}

void ReadingUI::PlacePages(float shifted, float slipped) {
  shift->page->transform->SetPosition(Lerp(shift->start, shift->end, shifted));
  for (const Slip& slip : shift->others) {
    slip.page->transform->SetPosition(Lerp(slip.start, slip.target, slipped));
    slip.page->transform->SetRotation(Slerp(slip.startRotation, slip.targetRotation, slipped));
  }
}

void ReadingUI::Restack() {
  if (std::exchange(shift->isRestacked, true)) return;
  Transform& page = *shift->page->transform;
  page.SetSiblingIndex(shift->direction > 0 ? 0 : page.Parent()->ChildCount() - 1);
  shift->reading->CurrentPageIndex += shift->direction;
}

void ReadingUI::EndShift() {
  if (shift->reading && !shift->reading->IsDestroyed()) {
    Restack();
    PlacePages(0, 0);
    shift->direction > 0 ? shift->reading->EnqueueBottom(shift->page)
                         : shift->reading->EnqueueTop(shift->page);
  }
  shift.reset();
  if (IsReading()) UpdateGUI();
}

}  // namespace VesperinYsra
