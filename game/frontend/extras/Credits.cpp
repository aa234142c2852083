/*
 * Credits move in two parts. CreditsManager picks the blocks to show and measures the way once;
 * CreditsRoll then places the column on that way by the fraction "rolled" while its group is
 * visible. They meet in rollAction, whose height the first writes and the second reads.
 */
#include "game/frontend/extras/Credits.h"

#include "engine/animation/AnimatorNeeds.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/localization/LocalizedText.h"

namespace VesperinYsra {

COMPONENT(CreditsManager, Component) {
  FIELD(rollAction);
  FIELD(endPointTarget);
  FIELD(movieCredits);
  FIELD(publisherCredits);
  FIELD(portingCredits);
  FIELD(testingCredits);
  FIELD(soundStudioCredits);
  FIELD(japLocCredits);
  FIELD(showPublisher);
  FIELD(showPorting);
  FIELD(showTesting);
  FIELD(showSoundStudio);
  FIELD(showJapLoc);
}
COMPONENT(CreditsRoll, Component) {
  FIELD(column);
  FIELD(rolled);
  OPERATION(Roll);
  STATE(HasEnded);
}

namespace {
AnimatorNeeds<CreditsRoll> animator;
const AnimatorName rollState = animator.State("Roll");
}  // namespace

void CreditsManager::OnCreated() {
  // The blocks are chosen before the measuring, because hidden blocks change the length of the
  // column.
  SetCredits();
  StartRoutine(SetHeightForRollAction());
}

void CreditsManager::OnFirstFrame() {
  // Headings follow the language by themselves.
  for (const Ref<Text>& text : GetComponentsInChildren<Text>()) {
    // Texts without a LocalizedTextComponent get the current font here, once.
    if (!text->GetComponent<LocalizedTextComponent>()) text->font = LocalizationManager::currentFont;
  }
}

void CreditsManager::SetCredits() {
  const auto show = [](const Ref<SceneObject>& block, bool isShown) {
    if (block) block->SetActive(isShown);
  };
  show(movieCredits, false);
  show(publisherCredits, showPublisher);
  show(portingCredits, showPorting);
  show(testingCredits, showTesting);
  show(soundStudioCredits, showSoundStudio);
  show(japLocCredits, showJapLoc);
}

Routine CreditsManager::SetHeightForRollAction() {
  co_await EndOfFrame();
  const RectTransform& column = *GetComponent<RectTransform>();
  // Brings the layout up to date, so that the end point is read at its final place.
  column.Settle();
  // With the column at 0 and its end point at -3000, the target is 3000: moved there, the column
  // has its end point where it began.
  rollAction->anchoredPosition.y = column.anchoredPosition.y - endPointTarget->anchoredPosition.y;
}

void CreditsRoll::OnCreated() { group = GetComponent<CanvasGroup>(); }

void CreditsRoll::Roll() {
  // Reset at once, so HasEnded is false even before the clip has set its first values.
  rolled = 0;
  GetComponent<Animator>()->Play(rollState, 0.0f);
}

// Both are needed: the group is also invisible before the roll, and still visible when the way is
// done but not yet faded.
bool CreditsRoll::HasEnded() const { return rolled >= 1 && group->alpha <= 0; }

void CreditsRoll::OnLateFrame() {
  // The column must not be the object of this component, or switching it off would also stop the
  // code that switches it on.
  column->object->SetActive(group->alpha > 0);
  if (group->alpha <= 0) return;
  // With a target of 3000 and rolled at 0.5, the column stands at 1500.
  column->GetComponent<RectTransform>()->anchoredPosition.y = column->rollAction->anchoredPosition.y * rolled;
}

}  // namespace VesperinYsra
