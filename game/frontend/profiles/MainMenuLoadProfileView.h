#pragma once

#include "game/frontend/framework/MainMenuView.h"

namespace engine {
class RowLayout;
}

namespace VesperinYsra {

class MainMenuCreateNewProfile;
class MainMenuSelectProfile;

/// A card for each profile, and one that makes another as long as there is room.
class MainMenuLoadProfileView : public MainMenuView {
 public:
  static inline Ref<MainMenuLoadProfileView> Instance;

  Ref<MainMenuSelectProfile> loadProfileTemplate;
  Ref<MainMenuCreateNewProfile> createProfileTemplate;
  float activeSelectionScaleMultiplier = 1.2f;
  Ref<RowLayout> layoutGroup;             ///< holds the cards, and nothing else
  Ref<SceneObject> bridgeNotificationUI;  ///< "The bridge is open"

  bool BlockInteraction = false;  ///< while a question stands before it

  void DeleteSelectedProfile();
  void TouchEnterBridge(Ref<MainMenuSelectProfile> card);
  void TouchSelectProfileToDelete(Ref<MainMenuItem> item);
  void DisableAllButtons();
  void ShowParentAndRemoveItself();
  int GetOptionIndexOfActiveSaveSlot() const;
  /// The selected card; none on the one that makes a profile.
  Ref<MainMenuSelectProfile> SelectedCard() const;

  void Show() override;
  void ShowPreviousView() override;
  void Hide(PostHideAction postHideAction = {}) override;
  void UpdateStyles() override;
  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  void BuildCards();
  void Add(MainMenuItem& card);

  bool isParentOutdated = false;  ///< its entries were chosen for a profile that is deleted now
};

}  // namespace VesperinYsra
