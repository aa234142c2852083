/*
 * Lays out a row of pictures, the current one in the centre and the others parked at its sides,
 * and steps through them. OnFirstFrame makes a copy of the template for each screenshot, and
 * ShowImage places them and switches the arrows. Pushes read in OnFrame and clicks on the arrows
 * meet in MoveBy. The base view's OnFrame has to run first, as it follows the pushes on which the
 * repeat delay depends.
 */
#include "game/frontend/extras/MainMenuMedia.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/ui/Graphic.h"
#include "game/common/InputNames.h"
#include "game/services/input/InputManager.h"
#include "game/services/sound/SoundManager.h"

namespace VesperinYsra {

COMPONENT(MainMenuMedia, MainMenuView) {
  FIELD(screenshots);
  FIELD(imageTemplate);
  FIELD(center);
  FIELD(leftSide);
  FIELD(rightSide);
  FIELD(leftButton);
  FIELD(rightButton);
  FIELD(imageScaleFactor);
  OPERATION(MoveLeft);
  OPERATION(MoveRight);
  STATE(index);
}

constexpr float pushThreshold = 0.5f;

void MainMenuMedia::OnFirstFrame() {
  MainMenuView::OnFirstFrame();
  for (const Ref<Sprite>& screenshot : screenshots) {
    Image& image = CopyOf(*imageTemplate, transform);
    image.sprite = screenshot;
    image.transform->SetLocalScale({imageScaleFactor, imageScaleFactor, imageScaleFactor});
    image.GetRect()->size = {1, 1};
    instancedImages.push_back(image);
  }
  ShowImage(0);
}

void MainMenuMedia::OnFrame() {
  MainMenuView::OnFrame();
  if (!IsActive()) return;
  const float push = InputManager::Instance->GetAxis(InputNames::horizontal, InputManager::InputType::Menu);
  if (push < -pushThreshold) MoveLeft();
  if (push > pushThreshold) MoveRight();
}

void MainMenuMedia::MoveBy(int step) {
  const int next = index + step;
  // Clicks get here without the check in OnFrame, so the page is tested again. The row does not
  // wrap at its ends.
  if (!IsActive() || IsWaitingForInput() || next < 0 || next >= int(instancedImages.size())) return;
  ShowImage(next);
  DelayInput();
  const Ref<ClipPlayer> arrow = step < 0 ? leftButton : rightButton;
  // ShowImage has already switched the arrows: a step from picture 1 to 2 of three turns the right
  // one off, so it does not play.
  if (arrow && arrow->object->IsActiveInHierarchy()) arrow->Play();
  SoundManager::Instance->PlayGlobalEvent("Play_MainMenu_UI_Move_Click");
}

void MainMenuMedia::ShowImage(int shown) {
  index = shown;
  const int count = int(instancedImages.size());
  if (count > 0) GetComponent<RectTransform>()->Settle();
  for (int i = 0; i < count; ++i) {
    // With three pictures and index 1, picture 0 goes left, 1 to the centre and 2 right.
    const Transform& place = i < index ? *leftSide : i > index ? *rightSide : *center;
    instancedImages[size_t(i)]->transform->SetPosition(place.Position());
  }
  if (leftButton) leftButton->object->SetActive(index > 0);
  if (rightButton) rightButton->object->SetActive(index < count - 1);
}

void MainMenuMedia::Hide(PostHideAction postHideAction) {
  MainMenuView::Hide(std::move(postHideAction));
  StartRoutine(CustomHide());
}

Routine MainMenuMedia::CustomHide() {
  // The first picture comes back only after the fade, or the row would be seen to jump.
  co_await Seconds(fadeDuration);
  ShowImage(0);
}

}  // namespace VesperinYsra
