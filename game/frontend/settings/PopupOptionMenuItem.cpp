/*
 * Lets a menu entry show the present value of one setting and open a second view with one choice
 * for each value on offer. On the first frame the choices are copied from templates, and each gets
 * a delegate that calls back into this entry. A picked choice runs its setter here, and the label
 * is then read anew from the current state, not from the choice. The order in which BuildChoices
 * adds the choices must agree with the places that GetSettingIndex gives, since Select marks the
 * present value by its place.
 */
#include "game/frontend/settings/PopupOptionMenuItem.h"

#include <stdexcept>

#include "engine/input/InputMap.h"
#include "engine/object/TypeTable.h"
#include "engine/ui/Text.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/core/saves/GameSettings.h"
#include "game/frontend/framework/MainMenuView.h"
#include "game/frontend/settings/OptionMenuItem.h"
#include "game/services/input/InputManager.h"
#include "game/services/sound/SoundManager.h"

namespace VesperinYsra {

COMPONENT(PopupOptionMenuItem, MainMenuItem) {
  FIELD(valueLabel);
  FIELD(setLanguageTemplate);
  FIELD(setResolutionTemplate);
  FIELD(setQualityTemplate);
  FIELD(setKeyboardTemplate);
  FIELD(optionsMenuView);
  FIELD(actionType);
  FIELD(actionOnOptionSelection);
  STATE(GetValueLabel);
}

void PopupOptionMenuItem::OnCreated() {
  if (LocalizationManager* texts = LocalizationManager::Instance.Get()) {
    texts->ReloadText.Add(this, &PopupOptionMenuItem::ReloadText);
  }
}

void PopupOptionMenuItem::OnFirstFrame() {
  MainMenuItem::OnFirstFrame();
  // The style is read before SetLanguageFont gets the label, as ReloadText hands over this same
  // original each time it runs.
  originalValueLabelFontStyle = valueLabel->fontStyle;
  SetLanguageFont(valueLabel, originalValueLabelFontStyle);
  parentMenuView = GetComponentInParent<MainMenuView>();
  optionsMenuView->parentMenuView = parentMenuView;
  if (!BuildChoices()) {
    if (parentMenuView) parentMenuView->RemoveOption(this);
    return;
  }
  UpdateSelection();
  optionsMenuView->UpdateStyles();
}

// --- The list

bool PopupOptionMenuItem::BuildChoices() {
  const bool isDesktop = GamePlatform::IsWindowsLinuxOrMac();
  switch (actionType) {
    case PopupOption::Language:
      if (LocalizationManager::languages.size() < 2) return false;
      for (const LocalizationManager::Language& language : LocalizationManager::languages) {
        MainMenuItemSetLanguage& choice = AddChoice(setLanguageTemplate, GetLanguageName(language));
        // The style is worked out for the language that the choice names, not for the one in use.
        choice.textComponent->fontStyle =
            LocalizationManager::GetFontStyle(choice.textComponent->fontStyle, &language);
        choice.language = language;
        choice.SetLanguageDelegate = [this](const LocalizationManager::Language& chosen) {
          SetLanguage(chosen);
        };
      }
      return true;
    case PopupOption::Resolution:
      if (!isDesktop) return false;
      for (const GameManager::Resolution& resolution : GameManager::Instance->resolutions) {
        MainMenuItemSetResolution& choice =
            AddChoice(setResolutionTemplate, GetResolutionString(resolution.width, resolution.height));
        choice.resolution = resolution;
        choice.SetResolutionDelegate = [this](GameManager::Resolution chosen) { SetResolution(chosen); };
      }
      return true;
    case PopupOption::Quality:
      if (!isDesktop) return false;
      // Levels are added in rising order from 0, so that a level is also its place in the list.
      for (const int level : {0, 1, 2}) AddQualityChoice(level, &PopupOptionMenuItem::SetQuality);
      return true;
    case PopupOption::Keyboard:
      if (!isDesktop) return false;
      // GetSettingIndex takes the id less one as the place, which holds while the maps come in
      // order of id, starting at 1.
      for (const ControllerMap* map :
           InputManager::Instance->GetKeyboardMapsFromTag(KeyboardMapTags::Localization)) {
        MainMenuItemSetKeyboard& choice = AddChoice(setKeyboardTemplate, GetKeyboardName(map->id));
        choice.keyboardMapIndex = map->id;
        choice.SetKeyboardDelegate = [this](int chosen) { SetKeyboard(chosen); };
      }
      return true;
    case PopupOption::MobileQuality:
      if (!GamePlatform::IsMobilePlatform()) return false;
      // Only two levels are offered here, so level 2 stands at place 1.
      for (const int level : {0, 2}) AddQualityChoice(level, &PopupOptionMenuItem::SetMobileQuality);
      return true;
  }
  throw std::out_of_range("there is no list of values with the number " + std::to_string(int(actionType)));
}

// Does what all choices have in common, and returns the copy so that the caller can set its value
// and delegate. The copy joins the options in the order of the calls, which fixes its place.
template <class Choice>
Choice& PopupOptionMenuItem::AddChoice(const Ref<Choice>& choiceTemplate, const std::string& label) {
  Choice& choice = CopyOf(*choiceTemplate, optionsMenuView->transform);
  choice.object->name = label;
  choice.textComponent->text = label;
  choice.actionOnSelection = actionOnOptionSelection;
  optionsMenuView->options.push_back(&choice);
  return choice;
}

// Both quality settings use the same template, so the setter comes in as a member pointer and the
// delegate calls it on this entry.
void PopupOptionMenuItem::AddQualityChoice(int level, void (PopupOptionMenuItem::*set)(int)) {
  MainMenuItemSetQuality& choice =
      AddChoice(setQualityTemplate, OptionMenuItem::GetLocalizedQualityName(level));
  choice.qualityLevel = level;
  choice.SetQualityDelegate = [this, set](int chosen) { (this->*set)(chosen); };
}

void PopupOptionMenuItem::Select() {
  MainMenuItem::Select();
  optionsMenuView->Select();
  if (optionsMenuView->parentMenuView) optionsMenuView->parentMenuView->SetIsActive(false);
  // The place is looked up at each opening, since the setting may have changed after the last one.
  // It goes into the view before UpdateStyles, so that the styles are set for the present value.
  selectedItemIndex = GetSettingIndex();
  optionsMenuView->selectedItemIndex = selectedItemIndex;
  optionsMenuView->UpdateStyles();
}

void PopupOptionMenuItem::TouchSelect() {
  MainMenuItem::TouchSelect();
  if (SoundManager* sounds = SoundManager::Instance.Get()) sounds->PlayGlobalEvent("Play_MainMenu_UI_Select");
  Select();
}

// --- The value

int PopupOptionMenuItem::GetSettingIndex() const {
  const GameSettings& settings = GameManager::GameSettings();
  switch (actionType) {
    case PopupOption::Language:
      return LocalizationManager::GetIndexOfLanguage(LocalizationManager::Instance->currentLanguage);
    case PopupOption::Resolution: {
      const std::vector<GameManager::Resolution>& all = GameManager::Instance->resolutions;
      for (size_t i = 0; i < all.size(); ++i) {
        // Whole numbers of the size of a screen convert to float exactly, so plain equality is
        // enough.
        if (settings.Resolution() == Vector2(float(all[i].width), float(all[i].height))) return int(i);
      }
      // A resolution that is not in the list puts the mark on the first entry.
      return 0;
    }
    case PopupOption::Quality:
      return settings.QualityLevel();
    case PopupOption::Keyboard:
      // Ids begin at 1 and places at 0: AZERTY, id 2, is at place 1.
      return settings.KeyboardMapId() - 1;
    case PopupOption::MobileQuality:
      return settings.LowQuality() ? 0 : 1;
  }
  return 0;
}

std::string PopupOptionMenuItem::GetValueLabel() const {
  const GameSettings& settings = GameManager::GameSettings();
  switch (actionType) {
    case PopupOption::Language:
      return GetLanguageName(LocalizationManager::Instance->currentLanguage);
    case PopupOption::Resolution:
      return GetResolutionString(int(settings.Resolution().x), int(settings.Resolution().y));
    case PopupOption::Quality:
      return OptionMenuItem::GetLocalizedQualityName(settings.QualityLevel());
    case PopupOption::Keyboard:
      return GetKeyboardName(settings.KeyboardMapId());
    case PopupOption::MobileQuality:
      // Here the level is needed and not the place: without low quality it is 2, where
      // GetSettingIndex answers 1.
      return OptionMenuItem::GetLocalizedQualityName(settings.LowQuality() ? 0 : 2);
  }
  return "";
}

void PopupOptionMenuItem::SetLanguage(const LocalizationManager::Language& language) {
  GameManager::GameSettings().SetLanguage(language.ID);
  UpdateSelection();
}

void PopupOptionMenuItem::SetResolution(GameManager::Resolution) {
  // The system decides how large the picture is; the label tells what came of it.
  StartRoutine(DelayedUpdateSelection());
}

void PopupOptionMenuItem::SetQuality(int level) {
  GameManager::GameSettings().SetQualityLevel(level);
  UpdateSelection();
}

void PopupOptionMenuItem::SetMobileQuality(int level) {
  GameManager::GameSettings().SetLowQuality(level == 0);
  UpdateSelection();
}

void PopupOptionMenuItem::SetKeyboard(int mapId) {
  GameManager::GameSettings().SetKeyboardMapId(mapId);
  UpdateSelection();
}

void PopupOptionMenuItem::UpdateSelection() { valueLabel->text = GetValueLabel(); }

// Waits a frame before it reads the settings, so that a size that changes in the meantime shows in
// the label.
Routine PopupOptionMenuItem::DelayedUpdateSelection() {
  co_await NextFrame();
  UpdateSelection();
}

// --- What it shows

std::string PopupOptionMenuItem::GetLanguageName(const LocalizationManager::Language& language) {
  Culture culture = LocalizationManager::Instance->GetCultureInfo(language);
  // An override name wins. Otherwise a culture with a region gives way to its parent, so that
  // fr-FR, say, is shown without the country, unless the language asks to ignore the parent. The
  // first letter is raised because many languages write their own names in lower case.
  if (!language.overrideDisplayName.empty()) return culture.UpperFirst(language.overrideDisplayName);
  if (!culture.IsNeutral() && !language.ignoreParent) culture = culture.Parent();
  return culture.UpperFirst(culture.NativeName());
}

std::string PopupOptionMenuItem::GetResolutionString(int width, int height) {
  return std::to_string(width) + "x" + std::to_string(height);
}

// Only ids 1 and 2 have names. BuildChoices asks for the name of each map it finds, so another id
// among them would throw there; a new layout needs its name here first.
std::string PopupOptionMenuItem::GetKeyboardName(int mapId) {
  if (mapId == 1) return "QWERTY";
  if (mapId == 2) return "AZERTY";
  throw std::out_of_range("there is no keyboard layout with the number " + std::to_string(mapId));
}

void PopupOptionMenuItem::ReloadText() {
  SetLanguageFont(valueLabel, originalValueLabelFontStyle);
  // Names of languages and of layouts are written the same way in every language.
  if (actionType == PopupOption::Language || actionType == PopupOption::Keyboard) {
    valueLabel->font = LocalizationManager::DefaultFont();
  }
  // Only the quality names depend on the language, so the other kinds are done once the font is
  // set.
  if (actionType != PopupOption::Quality && actionType != PopupOption::MobileQuality) return;
  for (const Ref<MainMenuItem>& option : optionsMenuView->options) {
    const Ref<MainMenuItemSetQuality> choice = option.As<MainMenuItemSetQuality>();
    if (!choice) continue;
    choice->textComponent->font = LocalizationManager::currentFont;
    choice->textComponent->text = OptionMenuItem::GetLocalizedQualityName(choice->qualityLevel);
  }
  UpdateSelection();
}

// The setting may have been changed elsewhere while the entry was hidden, so the label is read
// again.
void PopupOptionMenuItem::BecameVisible() {
  MainMenuItem::BecameVisible();
  UpdateSelection();
}

void PopupOptionMenuItem::DisableLabels() {
  MainMenuItem::DisableLabels();
  valueLabel->object->SetActive(false);
}

}  // namespace VesperinYsra
