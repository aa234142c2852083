/*
 * Runs a box of thought pages from opening to closing. StartShowingText stores the pages and
 * starts the opening routine; from then on OnFrame looks for a tap or button press and starts
 * ChangeText, which fades the old page out, has NextText put up the next one and fades it in. When
 * no page is left, DoneShowingText slides everything out, and FinishClosing resets the box and
 * raises TextIsFinished. ShowingText, displayingThought and changingText tell these steps apart,
 * and the fades and waits run on the unscaled clock, so they go on while game time is frozen.
 */
#include "game/narrative/thoughts/ThoughtText.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/AnimatorNeeds.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/frontend/touch/TouchControls.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

namespace {

constexpr float slideTime = 0.2f;  ///< seconds, like the next two
constexpr float lastPageFadeTime = 0.1f;
constexpr float openAndCloseTime = 0.5f;
constexpr float backgroundAlpha = 0.7f;

// Must stand before the two names below, which are made from it: objects at this level are
// initialized from top to bottom.
AnimatorNeeds<ThoughtText> prompt(&ThoughtText::indicatorAction);
const AnimatorName showParameter = prompt.Parameter("Show");
const AnimatorName pressedTrigger = prompt.Parameter("Pressed");

/// Another thumb may still lie on the stick. Who taps the pause button has not read the page.
bool IsTap(const Touch& touch) {
  if (touch.phase != Touch::Phase::Began) return false;
  const TouchControls* controls = InputManager::Instance->touchControls.Get();
  const Ref<RectTransform> part = Canvas::PartUnder(touch.position);
  // Without touch controls, or with nothing under the finger, a new touch counts. Otherwise it
  // must not land on the settings object or what lies below it.
  return !controls || !controls->settings || !part ||
         !part->transform->IsBelow(controls->settings->GetTransform());
}

bool PageIsTurned() {
  // In the pause menu the same buttons mean something else.
  if (GameManager::IsTimeFrozen() && !GameManager::InDiary()) return false;
  return std::ranges::any_of(Input::Touches(), IsTap) ||
         InputManager::Instance->GetButtonDown(InputNames::interact, InputManager::InputType::Gameplay);
}

}  // namespace

COMPONENT(ThoughtText, Component) {
  FIELD(thoughtSpeed);
  FIELD(currentTextObject);
  FIELD(portrait);
  FIELD(background);
  FIELD(indicatorAction);
  STATE(ShowingText);
  STATE(displayingThought);
  STATE(changingText);
  STATE(currentLine);
}

// Both measures are taken before anything moves or resizes: MovePortrait adds to the first, and
// FitBackground caps the height with the second.
void ThoughtText::OnCreated() {
  indicatorAction->object->SetActive(false);
  portraitStartPos = portrait->anchoredPosition;
  mostHeight = currentTextObject->GetComponent<RectTransform>()->size.y;
}

void ThoughtText::StartShowingText(const std::vector<std::string>& thoughts) {
  // A former thought may still be sliding out. Ending it here stops its routines, which would
  // fight the new ones over the same alphas, and puts its TextIsFinished before the new
  // TextStarted.
  FinishClosing();
  currentThoughts = thoughts;
  FitBackground();
  if (ShowingText) return;
  ShowingText = true;
  // ChangeText skips the fade-out of a transparent text, so the first page comes without that
  // wait.
  currentTextObject->color.a = 0;
  StartRoutine(ShowThoughtBox());
  displayingThought = true;
  TextStarted(*this);
}

void ThoughtText::ReplacePages(const std::vector<std::string>& thoughts) {
  if (!ShowingText) return;
  currentThoughts = thoughts;
  FitBackground();
  // currentLine is the next page, so the visible one is one lower: 1 means page 0 is up. With 0 no
  // page is up yet, and the text is left alone, as it is when the new list is too short.
  const int shown = currentLine - 1;
  if (shown >= 0 && size_t(shown) < thoughts.size()) currentTextObject->text = thoughts[size_t(shown)];
}

/// As high as the longest page needs, and no higher: Ysra's feet stand just above it.
void ThoughtText::FitBackground() {
  // Each page is measured by putting it into the real text object, so the visible words are kept
  // aside and put back afterwards.
  Text& words = *currentTextObject;
  RectTransform& room = *words.GetComponent<RectTransform>();
  RectTransform& sheet = *background->GetComponent<RectTransform>();
  const std::string shown = words.text;
  float height = 0;
  for (const std::string& page : currentThoughts) {
    words.text = page;
    height = std::max(height, std::ceil(words.NaturalHeight(room.size.x).value_or(0)));
  }
  words.text = shown;
  // The gap between the two positions serves as the margin on both sides: with the words at 30 and
  // the sheet at 10 it is 20, and words 80 high give a sheet of 120.
  const float margin = room.anchoredPosition.y - sheet.anchoredPosition.y;
  room.size.y = std::min(height, mostHeight);
  sheet.size.y = room.size.y + 2 * margin;
}

Routine ThoughtText::ShowThoughtBox() {
  GraphicsManager::Instance->DeactivateSubtitles();
  changingText = true;
  StartRoutine(MovePortrait(true));
  StartRoutine(ChangeAlpha(background, backgroundAlpha, slideTime));
  // The slides take 0.2 of these 0.5 seconds. changingText is already set, so input is ignored
  // until the first page has faded in.
  co_await Seconds(openAndCloseTime, Time::UnscaledClock());
  currentLine = 0;
  co_await ChangeText();
}

void ThoughtText::OnFrame() {
  // The signs of the pause menu stand in the same place.
  const GameManager* game = GameManager::Instance.Get();
  GetComponent<CanvasGroup>()->alpha = game && game->InPauseMenu ? 0 : 1;
  if (!ShowingText) return;
  if (!changingText && PageIsTurned()) StartRoutine(ChangeText());
  // Asked again because a page turn can end in DoneShowingText, which has hidden the prompt.
  if (ShowingText) ShowPrompt(!InputManager::Instance->IsUsingTouchInput());
}

void ThoughtText::ShowPrompt(bool shown) {
  if (indicatorAction->object->IsActiveSelf() == shown) return;
  indicatorAction->object->SetActive(shown);
  indicatorAction->SetBool(showParameter, shown);
}

// After the last page changingText stays true until HideThought clears it, so a closing box cannot
// be turned again.
Routine ThoughtText::ChangeText() {
  changingText = true;
  if (currentTextObject->color.a > 0) co_await ChangeAlpha(currentTextObject, 0, thoughtSpeed);
  if (!NextText()) co_return;
  co_await ChangeAlpha(currentTextObject, 1, thoughtSpeed);
  changingText = false;
}

bool ThoughtText::NextText() {
  // With two pages, 0 and 1 are shown and the third call closes the box. An empty list closes at
  // the first call.
  if (size_t(currentLine) >= currentThoughts.size()) {
    StartRoutine(DoneShowingText());
    currentThoughts.clear();
    return false;
  }
  if (indicatorAction->IsActiveAndEnabled()) indicatorAction->SetTrigger(pressedTrigger);
  currentTextObject->text = currentThoughts[size_t(currentLine)];
  // Raised before the increment, so listeners get the index of the page just put up.
  LineSwitched(currentLine);
  ++currentLine;
  return true;
}

Routine ThoughtText::DoneShowingText() {
  ShowingText = false;
  GraphicsManager::Instance->ActivateSubtitles();
  ShowPrompt(false);
  StartRoutine(MovePortrait(false));
  StartRoutine(ChangeAlpha(background, 0, slideTime));
  StartRoutine(ChangeAlpha(currentTextObject, 0, lastPageFadeTime));
  co_await Seconds(openAndCloseTime, Time::UnscaledClock());
  FinishClosing();
}

// Acts only between the start of closing and its end. Whether the wait runs out or a new thought
// comes first, the event is raised once, and after the reset, so that a listener finds the box
// ready for use.
void ThoughtText::FinishClosing() {
  if (ShowingText || !displayingThought) return;
  HideThought();
  TextIsFinished(*this);
}

void ThoughtText::HideThought() {
  // First of all, or a running tween would overwrite the values set below.
  StopAllRoutines();
  ShowPrompt(false);
  portrait->anchoredPosition = portraitStartPos;
  if (const Ref<Image> picture = portrait->GetComponent<Image>()) picture->color.a = 0;
  background->color.a = currentTextObject->color.a = 0;
  ShowingText = changingText = displayingThought = false;
  GraphicsManager::Instance->ActivateSubtitles();
}

bool ThoughtText::IsOpen() {
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  return overlay && overlay->thoughtText && overlay->thoughtText->ShowingText;
}

// The rest position is one end of the way and one portrait width to its right the other: from -300
// with a width of 300 it moves in to 0, and back again.
Routine ThoughtText::MovePortrait(bool moveIn) {
  const float way = portrait->Width();
  const Ref<Image> picture = portrait->GetComponent<Image>();
  co_await Tween(slideTime, Time::UnscaledClock(), [&](float progress) {
    const float shown = moveIn ? progress : 1 - progress;
    portrait->anchoredPosition.x = portraitStartPos.x + way * shown;
    if (picture) picture->color.a = shown;
  });
}

// Here speed is a duration in seconds. The fade begins at the present alpha, so it can take over
// from an unfinished one without a jump.
Routine ThoughtText::ChangeAlpha(Ref<Graphic> graphic, float targetValue, float speed) {
  const float start = graphic->color.a;
  co_await Tween(speed, Time::UnscaledClock(),
                 [&](float progress) { graphic->color.a = Lerp(start, targetValue, progress); });
}

}  // namespace VesperinYsra
