#include "game/frontend/settings/MenuChoices.h"

#include "engine/object/TypeTable.h"
#include "engine/ui/Text.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

COMPONENT(MainMenuItemSetLanguage, MainMenuItem) { FIELD(actionOnSelection); }
COMPONENT(MainMenuItemSetResolution, MainMenuItem) { FIELD(actionOnSelection); }
COMPONENT(MainMenuItemSetQuality, MainMenuItem) {
  FIELD(qualityLevel);
  FIELD(actionOnSelection);
}
COMPONENT(MainMenuItemSetMobileQuality, MainMenuItemSetQuality) {}
COMPONENT(MainMenuItemSetKeyboard, MainMenuItem) {
  FIELD(keyboardMapIndex);
  FIELD(actionOnSelection);
}

void MainMenuItemSetLanguage::OnFirstFrame() {
  MainMenuItem::OnFirstFrame();
  if (textComponent) textComponent->font = LocalizationManager::DefaultFont();
}

void MainMenuItemSetLanguage::Select() {
  if (SetLanguageDelegate) SetLanguageDelegate(language);
  if (actionOnSelection) GameAction::ActivateAllGameActions(actionOnSelection);
}

void MainMenuItemSetResolution::Select() {
  if (SetResolutionDelegate) SetResolutionDelegate(resolution);
  if (actionOnSelection) actionOnSelection->Activate();
}

void MainMenuItemSetQuality::Select() {
  if (SetQualityDelegate) SetQualityDelegate(qualityLevel);
  if (actionOnSelection) GameAction::ActivateAllGameActions(actionOnSelection);
}

void MainMenuItemSetKeyboard::OnFirstFrame() {
  MainMenuItem::OnFirstFrame();
  if (textComponent) textComponent->font = LocalizationManager::DefaultFont();
}

void MainMenuItemSetKeyboard::Select() {
  if (SetKeyboardDelegate) SetKeyboardDelegate(keyboardMapIndex);
  if (actionOnSelection) actionOnSelection->Activate();
}

}  // namespace VesperinYsra
