#include "game/narrative/dialogue/DialogAnswers.h"

#include "engine/input/Controller.h"
#include "engine/object/TypeTable.h"
#include "engine/ui/Text.h"
#include "game/common/Fading.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/frontend/touch/TouchControls.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/services/input/InputManager.h"
#include "game/services/sound/SoundManager.h"

namespace VesperinYsra {

COMPONENT(DialogAnswers, Component) {
  FIELD(scaleBody);
  FIELD(answerTextLeft);
  FIELD(answerTextRight);
  FIELD(answerButtonLeft);
  FIELD(answerButtonRight);
  FIELD(rotationSpeed);
  FIELD(rotationAngle);
  FIELD(highlightTime);
  FIELD(hightlightScale);
  FIELD(timerCrystalImages);
  FIELD(pickAnswerTime);
  STATE(Active);
  STATE(answerState);
}
COMPONENT(DialogAnswer, Component) { FIELD(targetPosition); }

namespace {

constexpr auto gameplay = InputManager::InputType::Gameplay;
constexpr float leanThreshold = 0.5f;  ///< of the stick
constexpr float otherAnswerAlpha = 0.5f;

bool UsesTouch() { return InputManager::Instance && InputManager::Instance->IsUsingTouchInput(); }

}  // namespace

void DialogAnswers::SetAnswerText(const std::string& textLeft, const std::string& textRight) {
  answerTextLeft->text = textLeft;
  answerTextRight->text = textRight;
  ResetTimerCrystalColor();
  Active = true;
}

void DialogAnswers::OnEnabled() {
  if (InputManager* input = InputManager::Instance.Get())
    input->ActiveControllerChanged.Add(this, &DialogAnswers::ControllerChanged);
}

void DialogAnswers::OnFrame() {
  // In menus, thoughts and anima vision the same buttons mean something else.
  if (!Active || !InputManager::Instance || GameManager::IsTimeFrozen() || DialogManager::IsHidden()) return;
  const InputManager& input = *InputManager::Instance;
  if (!UsesTouch()) StopTimer();
  const float stick = input.GetAxis(InputNames::horizontal, gameplay);
  const AnswerState side = stick < -leanThreshold  ? AnswerState::Left
                           : stick > leanThreshold ? AnswerState::Right
                                                   : AnswerState::Neutral;
  if (side != answerState) Lean(side);

  if (IsTilting()) {
    progress += Progress(Time::Delta(), rotationSpeed);
    scaleBody->transform->SetLocalRotation(Slerp(startRotation, targetRotation, SmoothStep(0, 1, progress)));
    return;
  }
  if ((UsesTouch() && timeIsUp) || input.GetButtonDown(InputNames::interact, gameplay)) PickAnswer();
  UsesTouch() ? HideAnswerButtons() : SetAnswerButtons();
}

void DialogAnswers::Lean(AnswerState side) {
  using enum AnswerState;
  answerState = side;
  startRotation = scaleBody->transform->LocalRotation();
  targetRotation = Quaternion::OfTurn(side == Left ? rotationAngle : side == Right ? -rotationAngle : 0);
  progress = 0;
  const auto highlight = [&](Ref<Text> text, AnswerState own) {
    return HighlightAnswers(text, side == own ? hightlightScale : 1,
                            side == own || side == Neutral ? 1 : otherAnswerAlpha);
  };
  Restart(leftAnswerHighlight, highlight(answerTextLeft, Left));
  Restart(rightAnswerHighlight, highlight(answerTextRight, Right));
  HideAnswerButtons();
  if (side == Neutral) return ResetTimer();
  if (UsesTouch()) StartTimer();
  SoundManager::Instance->PlayGlobalEvent("Play_UI_DialogChoice_Choose");
}

Routine DialogAnswers::HighlightAnswers(Ref<Text> text, float targetScale, float targetAlpha) {
  const float startScale = text->transform->LocalScale().x, startAlpha = text->color.a;
  co_await Tween(highlightTime, [&](float part) {
    const float scale = Lerp(startScale, targetScale, part);
    text->transform->SetLocalScale({scale, scale, scale});
    text->color.a = Lerp(startAlpha, targetAlpha, part);
  });
}

void DialogAnswers::PickAnswer() {
  if (answerState == AnswerState::Neutral) return;
  SoundManager::Instance->PlayGlobalEvent("Play_UI_Dialog_Click");
  ChoseAnswer(answerState);
  StopAllRoutines();
}

void DialogAnswers::SetAnswerButtons() {
  if (answerState == AnswerState::Neutral) return;
  answerButtonLeft->object->SetActive(answerState == AnswerState::Left);
  answerButtonRight->object->SetActive(answerState == AnswerState::Right);
}

void DialogAnswers::HideAnswerButtons() {
  answerButtonLeft->object->SetActive(false);
  answerButtonRight->object->SetActive(false);
}

void DialogAnswers::OnDisabled() {
  Active = false;
  answerState = AnswerState::Neutral;
  progress = 1;
  StopAllRoutines();
  scaleBody->transform->SetLocalRotation({});
  for (const Ref<Text>& label : {answerTextLeft, answerTextRight}) {
    label->transform->SetLocalScale({1, 1, 1});
    label->color = answerTextLeft->color.WithAlpha(1);
  }
  HideAnswerButtons();
  ResetTimer();
  InputManager* input = InputManager::Instance.Get();
  if (!input) return;
  input->ActiveControllerChanged.RemoveAll(this);
  if (!input->touchControls) return;
  for (const Ref<SceneObject>& button :
       {input->touchControls->dialogAnswerLeft, input->touchControls->dialogAnswerRight}) {
    if (button) button->SetActive(false);
  }
}

// --- Holding on

void DialogAnswers::StartTimer() {
  StopTimer();
  currentTimer = StartRoutine(Timer(pickAnswerTime));
}

void DialogAnswers::StopTimer() {
  if (currentTimer.IsRunning()) ResetTimer();
}

void DialogAnswers::ResetTimer() {
  currentTimer.Stop();
  timeIsUp = false;
  ResetTimerCrystalColor();
}

void DialogAnswers::ResetTimerCrystalColor() {
  for (const Ref<Image>& crystal : timerCrystalImages) crystal->color.a = UsesTouch() ? 0 : 1;
}

Routine DialogAnswers::Timer(float time) {
  co_await FadeInOneByOne(timerCrystalImages, time);
  timeIsUp = true;
}

void DialogAnswers::ControllerChanged(Controller&) {
  if (answerState == AnswerState::Neutral) ResetTimerCrystalColor();
}

void DialogAnswer::OnFrame() { transform->SetPosition(targetPosition->transform->Position()); }

}  // namespace VesperinYsra
