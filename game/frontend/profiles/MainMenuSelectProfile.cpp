#include "game/frontend/profiles/MainMenuSelectProfile.h"

#include <cstdio>
#include <ctime>
#include <iomanip>
#include <sstream>
#include <stdexcept>

#include "engine/object/TypeTable.h"
#include "engine/render/Sprite.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/core/GameManager.h"
#include "game/core/levels/LevelInfoResources.h"
#include "game/core/saves/SaveManager.h"
#include "game/frontend/profiles/MainMenuLoadProfileView.h"
#include "game/frontend/start/MainMenuCommands.h"
#include "game/services/localization/LocalizationManager.h"

namespace VesperinYsra {

COMPONENT(MainMenuSelectProfile, MainMenuItem) {
  FIELD(dateText);
  FIELD(timeText);
  FIELD(thumbnail);
  FIELD(completionOverlay);
  FIELD(judgementIconParent);
  FIELD(activeProfileHighlight);
  FIELD(postCompletionUI);
  FIELD(postCompletionUI2);
  FIELD(goldenYsraJudgementIcon);
  FIELD(ysraJudgementIcon);
  FIELD(goldenZoradJudgementIcon);
  FIELD(zoradJudgementIcon);
  FIELD(goldenDezJudgementIcon);
  FIELD(dezJudgementIcon);
  FIELD(goldenCaretakerJudgementIcon);
  FIELD(caretakerJudgementIcon);
  FIELD(animaBridgeButton);
  FIELD(deleteSaveButton);
  FIELD(enterBridgeIcon);
  STATE(profileIndex);
  STATE(isCompleted);
}

void MainMenuSelectProfile::OnFirstFrame() {
  MainMenuItem::OnFirstFrame();
  originalTimeTextFontStyle = timeText->fontStyle;
}

void MainMenuSelectProfile::Initialize(const SaveSlot& slot) {
  profileIndex = slot.index;
  SetLanguageFont(timeText, timeText->fontStyle);
  timeText->text = PlayTimeText(slot);
  ShowLevel(slot);
  isCompleted = slot.isCompleted;
  if (!isCompleted) return;
  if (completionOverlay) completionOverlay->SetEnabled(true);
  for (size_t i = 0; i < slot.unlockedBrandings.size(); ++i)
    InstantiateBranding(slot.unlockedBrandings[i], i == 0);
}

void MainMenuSelectProfile::ShowLevel(const SaveSlot& slot) {
  const Ref<LevelInfoResources> levels = LevelInfoResources::GetLevelInfoResources();
  const LevelInfoResources::LevelInfo* level = nullptr;
  if (SaveManager::Instance->FinishedPlaythroughOnSaveSlot(slot)) {
    // The next play begins the story anew.
    if (!levels->levelInfoList.empty()) level = &levels->levelInfoList.front();
  } else {
    level = levels->GetLevelInfo(slot.progressionScene());
  }
  if (!level) {
    textComponent->text = "Missing level info!";
    return;
  }
  SetLanguageFont(textComponent, textComponent->fontStyle);
  textComponent->text = level->GetFancyName();
  SetLanguageFont(dateText, dateText->fontStyle);
  dateText->text = GetLocalizedDateTimeString(slot.date);
  thumbnail->sprite = level->referenceImage;
  thumbnail->SetEnabled(bool(level->referenceImage));
}

std::string MainMenuSelectProfile::PlayTimeText(const SaveSlot& slot) {
  char time[32];
  std::snprintf(time, sizeof(time), "%02lld:%02lld:%02lld", (long long)(slot.timePlayed / 3600),
                (long long)(slot.timePlayed / 60 % 60), (long long)(slot.timePlayed % 60));
  return time;
}

std::string MainMenuSelectProfile::GetLocalizedDateTimeString(const std::string& date) {
  std::tm time{};
  std::istringstream text(date);
  text >> std::get_time(&time, "%m/%d/%Y %H:%M:%S");
  if (text.fail()) return "";
  return LocalizationManager::Instance->GetLocalizedDateTime(time);
}

void MainMenuSelectProfile::InstantiateBranding(int judgement, bool isFirstCompletion) {
  const auto pick = [&](const Ref<SceneObject>& golden, const Ref<SceneObject>& plain) {
    Copy(*(isFirstCompletion ? golden : plain), judgementIconParent.Get()).SetActive(true);
  };
  switch (GameManager::JudgementResult(judgement)) {
    case GameManager::JudgementResult::Ysra:
      return pick(goldenYsraJudgementIcon, ysraJudgementIcon);
    case GameManager::JudgementResult::Dez:
      return pick(goldenDezJudgementIcon, dezJudgementIcon);
    case GameManager::JudgementResult::Caretaker:
      return pick(goldenCaretakerJudgementIcon, caretakerJudgementIcon);
    case GameManager::JudgementResult::Zorad:
      return pick(goldenZoradJudgementIcon, zoradJudgementIcon);
  }
  throw std::out_of_range("there is no judgement with the number " + std::to_string(judgement));
}

void MainMenuSelectProfile::ChooseSaveSlot() {
  SaveManager::Instance->masterSaveData.activeSaveSlotIndex = profileIndex;
  SaveManager::Instance->SaveGameData();
}

void MainMenuSelectProfile::Select() {
  ChooseSaveSlot();
  MainMenuLoadProfileView::Instance->UpdateStyles();
  MainMenuContinue::Instance->Select();
}

void MainMenuSelectProfile::ReflectSelection(bool isSelected) {
  MainMenuItem::ReflectSelection(isSelected);
  const bool isActiveProfile = profileIndex == SaveManager::Instance->masterSaveData.activeSaveSlotIndex;
  if (activeProfileHighlight) activeProfileHighlight->SetActive(isActiveProfile);
  if (postCompletionUI) postCompletionUI->SetActive(isCompleted);
  if (postCompletionUI2) postCompletionUI2->SetActive(isCompleted);
}

}  // namespace VesperinYsra
