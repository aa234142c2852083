/*
 * Shows the slides for the controller in use and turns their pages. A change of controller reaches
 * UpdateSlideshow, which switches the set and matches the number of dots to it. OnFrame turns
 * input into a move of one page, and MoveObjects shifts the kept sets together, hidden ones
 * included, so the page survives a change of set. currentImage already names the target page while
 * a move runs. Pages turn only after OnFirstFrame has found the canvas and placed the slides.
 */
#include "game/frontend/extras/MainMenuHowToPlay.h"

#include "engine/base/Log.h"
#include "engine/ui/Controls.h"
#include "game/common/InputNames.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/frontend/extras/MainMenuMedia.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

RECORD(MainMenuHowToPlay::SlideshowPlatform) { FIELD(slideshowElements); }
COMPONENT(MainMenuHowToPlay, Component) {
  FIELD(standalone);
  FIELD(xboxOne);
  FIELD(ps4);
  FIELD(NSwitch);
  FIELD(mobile);
  FIELD(mfi);
  FIELD(inputThreshold);
  FIELD(moveTime);
  FIELD(navigationDotTemplate);
  FIELD(navigationBarRoot);
  FIELD(onPageSprite);
  FIELD(offPageSprite);
  FIELD(leftButton);
  FIELD(rightButton);
  OPERATION(TouchButtonDown);
  OPERATION(TouchButtonUp);
  STATE(currentImage);
  STATE(amountOfImages);
  STATE(IsMoving);
}

// --- One set

using Slides = MainMenuHowToPlay::SlideshowPlatform;

static Vector2& PlaceOf(const Ref<SceneObject>& slide) {
  return slide->GetComponent<RectTransform>()->anchoredPosition;
}

void Slides::DestroySlideshow() {
  if (slideshowElements.empty()) return;
  // Destroys the parent that the slides share, and the slides with it. The check above is needed
  // because front() of an empty vector is undefined.
  Destroy(Ref<SceneObject>(slideshowElements.front()->GetTransform().Parent()->object));
}

void Slides::SetObjectsStartPositions(float pageWidth) {
  for (const Ref<SceneObject>& slide : slideshowElements) {
    // startPos grows by one with each slide, so its size is the page number: with a width of 1920
    // the slides move by 0, 1920 and 3840. A second call would append again, so this runs once.
    startPos.push_back(PlaceOf(slide) + Vector2{pageWidth * float(startPos.size()), 0});
  }
}

void Slides::PlaceObjectsOnStartPositions() {
  // Goes by startPos, which is empty until the slides were placed; before that nothing moves.
  for (size_t i = 0; i < startPos.size(); ++i) PlaceOf(slideshowElements[i]) = startPos[i];
}

void Slides::SetCurrentAndTargetPositionsForObjects(float pageWidth, float direction) {
  currentXPos.clear();
  targetXPos.clear();
  for (const Ref<SceneObject>& slide : slideshowElements) {
    currentXPos.push_back(PlaceOf(slide).x);
    // Going forward moves the slides to the left: with a width of 1920, the next slide goes from
    // 1920 to 0.
    targetXPos.push_back(PlaceOf(slide).x - pageWidth * direction);
  }
}

void Slides::MoveObjectsTowardsTargetPosition(float progress) {
  for (size_t i = 0; i < currentXPos.size(); ++i) {
    PlaceOf(slideshowElements[i]).x = SmoothStep(currentXPos[i], targetXPos[i], progress);
  }
}

// --- Which set shows

void MainMenuHowToPlay::OnFirstFrame() {
  view = transform->Parent()->object->GetComponent<MainMenuMedia>();
  for (Slides* set : {&standalone, &NSwitch, &mfi}) set->DestroySlideshow();
  slideshows = {&xboxOne, &ps4, &mobile};
  InputManager& input = *InputManager::Instance;
  input.ActiveControllerChanged.Add(this, &MainMenuHowToPlay::ActiveControllerChanged);
  // The touch set is the default until a controller is known.
  UpdateSlideshow(mobile);
  if (Controller* controller = input.GetLastActiveController()) ActiveControllerChanged(*controller);

  mainCanvas = FindMainCanvas();
  // Without a canvas there is no page width; OnFrame then refuses to turn pages.
  if (!mainCanvas) return Log::Error("The main canvas couldn't be found!", this);
  pageWidth = mainCanvas->Width();
  for (Slides* set : slideshows) set->SetObjectsStartPositions(pageWidth);
  PlaceObjectsOnStartPositions();
}

Ref<RectTransform> MainMenuHowToPlay::FindMainCanvas() const {
  const std::string_view name = SceneLoadingManager::IsInMainMenu() ? "StartScreen Canvas" : "Canvas";
  // Starts at the component's own object and climbs to the first one with that name, or ends with
  // null at the top.
  for (const Transform* above = transform; above; above = above->Parent()) {
    if (above->object->name == name) return above->object->GetComponent<RectTransform>();
  }
  return nullptr;
}

// A controller of another kind leaves the current set showing.
void MainMenuHowToPlay::ActiveControllerChanged(Controller& controller) {
  if (controller.kind == ControllerKind::Touch) UpdateSlideshow(mobile);
  if (controller.kind == ControllerKind::Gamepad) {
    UpdateSlideshow(InputManager::IsPlayStationControllerName(controller.name) ? ps4 : xboxOne);
  }
}

void MainMenuHowToPlay::UpdateSlideshow(SlideshowPlatform& set) {
  for (const Slides* other : slideshows) {
    for (const Ref<SceneObject>& slide : other->slideshowElements) slide->SetActive(other == &set);
  }
  const size_t count = set.slideshowElements.size();
  amountOfImages = int(count);
  // The dots, the current page and the buttons still fit if the new set has as many pages.
  if (navigationImages.size() == count) return;
  for (; navigationImages.size() > count; navigationImages.pop_back()) {
    Destroy(Ref<SceneObject>(navigationImages.back()->object));
  }
  while (navigationImages.size() < count) {
    navigationImages.push_back(
        Copy(*navigationDotTemplate, navigationBarRoot->transform).GetComponent<Image>());
  }
  // The new set may be too short for the current page. On index 5 with 4 pages left, the steps are
  // 4 - 1 - 5 = -2, which ends on the last page, index 3.
  if (currentImage >= amountOfImages && count > 0 && object->IsActiveInHierarchy()) {
    Restart(catchingUp, MoveMultiple(amountOfImages - 1 - currentImage));
  } else {
    UpdateNavigationBarDisplay();
  }
}

void MainMenuHowToPlay::UpdateNavigationBarDisplay() {
  for (size_t i = 0; i < navigationImages.size(); ++i) {
    navigationImages[i]->sprite = int(i) == currentImage ? onPageSprite : offPageSprite;
  }
  if (leftButton) leftButton->interactable = currentImage > 0;
  // Off on the last page, as the left button is on the first.
  if (rightButton) rightButton->interactable = currentImage < amountOfImages - 1;
}

// --- Turning pages

void MainMenuHowToPlay::OnFrame() {
  if (!view->IsActive()) {
    // doOnce allows one reset for each closing; the line below the return arms it again while the
    // page is open.
    if (std::exchange(doOnce, false)) StartRoutine(ResetSlideshow());
    return;
  }
  doOnce = true;
  const int direction = GetInputValue();
  const int next = currentImage + direction;
  // No turn starts during another one, and none leads past the first or last page.
  if (direction == 0 || IsMoving() || !mainCanvas || next < 0 || next >= amountOfImages) return;
  currentImage = next;
  UpdateNavigationBarDisplay();
  activeMoveRoutine = StartRoutine(MoveObjects(direction));
}

// The push lasts until TouchButtonUp, so a button held down turns page after page, each as soon as
// the last move has ended.
void MainMenuHowToPlay::TouchButtonDown(bool countUpwards) {
  touchButtonPushed = true;
  touchCountUpwards = countUpwards;
}

int MainMenuHowToPlay::GetInputValue() const {
  // The mouse presses the buttons, too.
  if (touchButtonPushed) return touchCountUpwards ? 1 : -1;
  const InputManager& input = *InputManager::Instance;
  // With touch input only the buttons turn pages, not the stick or the menu keys.
  if (input.IsUsingTouchInput()) return 0;
  constexpr auto menu = InputManager::InputType::Menu;
  const float push = input.GetAxis(InputNames::horizontal, menu);
  if (push > inputThreshold || input.GetButton(InputNames::menuRight, menu)) return 1;
  if (push < -inputThreshold || input.GetButton(InputNames::menuLeft, menu)) return -1;
  return 0;
}

Routine MainMenuHowToPlay::MoveObjects(int direction) {
  // Both ends are taken once, before the tween, so each step is worked out from fixed positions
  // and errors don't add up.
  for (Slides* set : slideshows) set->SetCurrentAndTargetPositionsForObjects(pageWidth, float(direction));
  co_await Tween(moveTime, Time::UnscaledClock(), [this](float progress) {
    for (Slides* set : slideshows) set->MoveObjectsTowardsTargetPosition(progress);
  });
}

// Walks page by page to a page that exists, waiting for each move to end. For -2 steps the
// direction is -1, and the count goes from -2 to -1 to 0. The dots are refreshed after the last
// move.
Routine MainMenuHowToPlay::MoveMultiple(int steps) {
  const int direction = steps > 0 ? 1 : -1;
  // A move that began from between two pages would end between two pages.
  const auto hasArrived = [this] { return !activeMoveRoutine.IsRunning(); };
  if (!hasArrived()) co_await Until(hasArrived);
  for (; steps != 0; steps -= direction) {
    currentImage += direction;
    activeMoveRoutine = StartRoutine(MoveObjects(direction));
    co_await Until(hasArrived);
  }
  UpdateNavigationBarDisplay();
}

Routine MainMenuHowToPlay::ResetSlideshow() {
  // Waits for as long as the page takes to fade, so the jump back to the first slide isn't seen.
  co_await Seconds(view->fadeDuration, Time::RealClock());
  // Both routines must end before the slides are put back, or one of them would move them away
  // again.
  catchingUp.Stop();
  activeMoveRoutine.Stop();
  PlaceObjectsOnStartPositions();
}

void MainMenuHowToPlay::PlaceObjectsOnStartPositions() {
  for (Slides* set : slideshows) set->PlaceObjectsOnStartPositions();
  currentImage = 0;
  UpdateNavigationBarDisplay();
}

}  // namespace VesperinYsra
