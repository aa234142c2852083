#pragma once

#include "game/common/Engine.h"

namespace engine {
class CanvasGroup;
}

namespace VesperinYsra {

class MainMenuLoadProfileView;

/// The offer to delete the selected profile, and the question that comes first.
class DeleteSelectedProfileButton : public Component {
 public:
  Ref<CanvasGroup> confirmationDialog;
  float fadeDuration = 1;  ///< real seconds
  bool IsActive = false;   ///< the offer shows

  bool ShowingConfirmationDialog() const;
  void Show();
  void Hide();
  void ThouchShowConfirmationDialog();
  void ThouchHideConfirmationDialog(bool deleteSaveSlot);

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  void UserDisengaged();
  void ShowConfirmationDialog();
  Routine HideConfirmationDialog(bool deleteSaveSlot);

  Ref<MainMenuLoadProfileView> profilesView;
  Ref<CanvasGroup> canvasGroup;
};

}  // namespace VesperinYsra
