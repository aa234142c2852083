/*
 * Shows the saved profiles as cards, from which the player can enter the bridge, delete a profile
 * or, while there is room, create one. Show rebuilds the cards from the save slots, and options
 * holds them in the same order, so selectedItemIndex points at the card that keys and deletion act
 * on. DeleteSelectedProfileButton sets BlockInteraction during its question and calls
 * DeleteSelectedProfile after a yes. Changes to the slots go through SaveManager and are then
 * saved.
 */
#include "game/frontend/profiles/MainMenuLoadProfileView.h"

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Layout.h"
#include "game/common/InputNames.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/frontend/profiles/DeleteSelectedProfileButton.h"
#include "game/frontend/profiles/MainMenuSelectProfile.h"
#include "game/frontend/start/MainMenuCommands.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

COMPONENT(MainMenuLoadProfileView, MainMenuView) {
  FIELD(loadProfileTemplate);
  FIELD(createProfileTemplate);
  FIELD(activeSelectionScaleMultiplier);
  FIELD(layoutGroup);
  FIELD(bridgeNotificationUI);
  OPERATION(ShowParentAndRemoveItself);
  STATE(BlockInteraction);
}

static constexpr const char* k_enteredBridgeKey = "HasEnteredBridge";
using KeyType = KeyValueData::KeyType;

void MainMenuLoadProfileView::OnFirstFrame() {
  MainMenuView::OnFirstFrame();
  Instance = this;
  const SaveManager& saves = *SaveManager::Instance;
  const std::vector<SaveSlot>& slots = saves.masterSaveData.saveSlots;
  const bool isAnyCompleted = std::ranges::any_of(slots, &SaveSlot::isCompleted);
  // One completed profile or one checkpoint is enough to keep the page. With two slots that have
  // neither, or with no slots, the parent loses its entry.
  if (!isAnyCompleted && std::ranges::none_of(slots, &SaveSlot::HasCheckpoint)) {
    if (parentMenuView) parentMenuView->RemoveOption(this);
    layoutGroup->object->SetActive(false);
  }
  if (isAnyCompleted && bridgeNotificationUI &&
      saves.GetValue(k_enteredBridgeKey, KeyType::Persistent) == 0) {
    bridgeNotificationUI->SetActive(true);
  }
}

// --- The cards

void MainMenuLoadProfileView::Show() {
  MainMenuView::Show();
  canvasGroup->interactable = canvasGroup->blocksTouches = true;
  BuildCards();
  StartScreenManager::Instance->FadeBlackTexture(1);
}

void MainMenuLoadProfileView::Hide(PostHideAction postHideAction) {
  MainMenuView::Hide(std::move(postHideAction));
  StartScreenManager::Instance->FadeBlackTexture(0);
}

void MainMenuLoadProfileView::BuildCards() {
  // Walks a copy of the child list, so destroying cards cannot disturb the loop.
  for (Transform* child : std::vector(layoutGroup->transform->Children()))
    Destroy(Ref<SceneObject>(child->object));
  options.clear();
  const std::vector<SaveSlot>& slots = SaveManager::Instance->masterSaveData.saveSlots;
  for (const SaveSlot& slot : slots) {
    MainMenuSelectProfile& card = CopyOf(*loadProfileTemplate, layoutGroup->transform);
    card.object->name = "Profile" + std::to_string(slot.index);
    card.Initialize(slot);
    Add(card);
    // The handlers run long after this loop, so each keeps its own handle to its card.
    const Ref<MainMenuSelectProfile> self = card;
    if (card.animaBridgeButton)
      card.animaBridgeButton->Clicked.Add(this, [this, self] { TouchEnterBridge(self); });
    if (card.deleteSaveButton) {
      card.deleteSaveButton->Clicked.Add(this, [this, self] {
        // Selection comes first, because a confirmed deletion takes the selected card, not the one
        // whose button was pressed.
        TouchSelectProfileToDelete(self);
        SceneObject::FindFirst<DeleteSelectedProfileButton>()->ThouchShowConfirmationDialog();
      });
    }
  }
  // With one slot fewer than k_maxSaveSlots the create card still appears; at the maximum it is
  // left out.
  if (slots.size() < size_t(MasterSaveData::k_maxSaveSlots)) {
    Add(CopyOf(*createProfileTemplate, layoutGroup->transform));
  }
  // If no card belongs to the active slot, the search gives -1 and the first card is selected.
  selectedItemIndex = std::max(0, GetOptionIndexOfActiveSaveSlot());
  UpdateStyles();
}

void MainMenuLoadProfileView::Add(MainMenuItem& card) {
  options.push_back(card);
  // Ahead of the card itself, which leads out of here.
  if (card.buttonLabel) card.buttonLabel->Clicked.Add(this, &MainMenuLoadProfileView::DisableAllButtons);
}

// Returns a place in options, not a slot number: for cards with profileIndex 0, 2 and 3 and active
// slot 2 it returns 1.
int MainMenuLoadProfileView::GetOptionIndexOfActiveSaveSlot() const {
  const int active = SaveManager::Instance->masterSaveData.activeSaveSlotIndex;
  for (size_t i = 0; i < options.size(); ++i) {
    const Ref<MainMenuSelectProfile> card = options[i].As<MainMenuSelectProfile>();
    if (card && card->profileIndex == active) return int(i);
  }
  return -1;
}

Ref<MainMenuSelectProfile> MainMenuLoadProfileView::SelectedCard() const {
  return SelectedItem().As<MainMenuSelectProfile>();
}

void MainMenuLoadProfileView::UpdateStyles() {
  for (size_t i = 0; i < options.size(); ++i) {
    if (!options[i]) continue;
    const bool isSelected = int(i) == selectedItemIndex;
    const float scale = isSelected ? activeSelectionScaleMultiplier : 1;
    // The scale is set outright, not multiplied onto the old one, so repeated calls do not make a
    // card grow further.
    options[i]->transform->SetLocalScale({scale, scale, scale});
    options[i]->ReflectSelection(isSelected);
    const Ref<MainMenuSelectProfile> card = options[i].As<MainMenuSelectProfile>();
    if (card && card->enterBridgeIcon) card->enterBridgeIcon->SetActive(isSelected);
  }
}

// Keeps further clicks from the cards once one has been chosen. Show turns both flags on again.
void MainMenuLoadProfileView::DisableAllButtons() {
  canvasGroup->interactable = canvasGroup->blocksTouches = false;
}

// --- What can be done with them

void MainMenuLoadProfileView::OnFrame() {
  // Returning ahead of the base class stops its input handling too, so the selection cannot move
  // under an open question.
  if (BlockInteraction) return;
  MainMenuView::OnFrame();
  const InputManager* input = InputManager::Instance.Get();
  if (input && input->GetButtonDown(InputNames::zuvi, InputManager::InputType::Menu))
    TouchEnterBridge(SelectedCard());
}

void MainMenuLoadProfileView::TouchEnterBridge(Ref<MainMenuSelectProfile> card) {
  // Serves button and key alike. The key passes null when the selected entry is no profile card.
  if (!card || !card->isCompleted || !IsInteractable()) return;
  DisableAllButtons();
  card->ChooseSaveSlot();
  SaveManager::Instance->SetKeyValue(k_enteredBridgeKey, 1, KeyType::Persistent);
  SaveManager::Instance->SaveGameData();
  StartScreenManager::Instance->FadeOutMenu();
  SceneLoadingManager::Instance->LoadScene(SceneLoadingManager::chapterSelectSceneName);
}

void MainMenuLoadProfileView::TouchSelectProfileToDelete(Ref<MainMenuItem> item) {
  // An item that is not in options leaves the selection unchanged.
  const auto place = std::ranges::find(options, item);
  if (place != options.end()) selectedItemIndex = int(place - options.begin());
}

void MainMenuLoadProfileView::DeleteSelectedProfile() {
  const Ref<MainMenuSelectProfile> card = SelectedCard();
  if (!card) return;
  MasterSaveData& data = SaveManager::Instance->masterSaveData;
  // Compared before the deletion, which may change the active index. The |= keeps an earlier true
  // when another, inactive profile is deleted later.
  isParentOutdated |= card->profileIndex == data.activeSaveSlotIndex;
  data.DeleteSaveSlot(card->profileIndex);
  // At least one slot is kept: deleting the last creates a fresh one and leaves this page.
  if (data.saveSlots.empty()) {
    data.CreateNewSaveSlot();
    // A new player has another menu.
    ReturnToParent([] { StartScreenManager::Instance->SetupMainMenu(); });
    StartScreenManager::Instance->FadeBlackTexture(0);
  } else {
    Show();
  }
  // Comes after both branches, so the file also receives a newly created slot.
  SaveManager::Instance->SaveGameData();
}

void MainMenuLoadProfileView::ShowPreviousView() {
  // Once the active profile has been deleted, the parent menu no longer fits and is set up anew
  // instead of just shown.
  if (isParentOutdated) return StartScreenManager::Instance->SetupMainMenu();
  MainMenuView::ShowPreviousView();
}

// Needs a parent. Its entry for this page is removed before it shows, so it no longer leads back
// here.
void MainMenuLoadProfileView::ShowParentAndRemoveItself() {
  const Ref<MainMenuView> parent = parentMenuView;
  parent->RemoveOption(this);
  parent->Show();
}

}  // namespace VesperinYsra
