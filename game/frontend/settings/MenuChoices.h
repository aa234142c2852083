#pragma once

#include <functional>

#include "game/core/GameManager.h"
#include "game/frontend/framework/MainMenuItem.h"
#include "game/services/localization/LocalizationManager.h"

// The entries of the lists that a PopupOptionMenuItem opens: each sets one value.

namespace VesperinYsra {

class EventAction;

class MainMenuItemSetLanguage : public MainMenuItem {
 public:
  LocalizationManager::Language language;
  std::function<void(const LocalizationManager::Language&)> SetLanguageDelegate;
  Ref<EventAction> actionOnSelection;

  void OnFirstFrame() override;
  void Select() override;
};

class MainMenuItemSetResolution : public MainMenuItem {
 public:
  GameManager::Resolution resolution;
  std::function<void(GameManager::Resolution)> SetResolutionDelegate;
  Ref<EventAction> actionOnSelection;

  void Select() override;
};

class MainMenuItemSetQuality : public MainMenuItem {
 public:
  int qualityLevel = 0;
  std::function<void(int)> SetQualityDelegate;
  Ref<EventAction> actionOnSelection;

  void Select() override;
};

/// For phones, which know only low and high.
class MainMenuItemSetMobileQuality : public MainMenuItemSetQuality {};

class MainMenuItemSetKeyboard : public MainMenuItem {
 public:
  int keyboardMapIndex = 0;
  std::function<void(int)> SetKeyboardDelegate;
  Ref<EventAction> actionOnSelection;

  void OnFirstFrame() override;
  void Select() override;
};

}  // namespace VesperinYsra
