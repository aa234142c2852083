#pragma once

#include <string>

#include "game/frontend/framework/MainMenuItem.h"

namespace engine {
class Image;
}

namespace VesperinYsra {

class SaveSlot;

/// The card of one profile: where its story stands, when and how long it was played, and whom its judgements
/// fell on.
class MainMenuSelectProfile : public MainMenuItem {
 public:
  Ref<Text> dateText;  ///< when it was saved
  Ref<Text> timeText;
  Ref<Image> thumbnail;  ///< of the level
  Ref<Image> completionOverlay;
  Ref<Transform> judgementIconParent;
  Ref<SceneObject> activeProfileHighlight;
  Ref<SceneObject> postCompletionUI, postCompletionUI2;
  // One icon of each kind, to make the others from. The first judgement is golden.
  Ref<SceneObject> goldenYsraJudgementIcon, ysraJudgementIcon;
  Ref<SceneObject> goldenZoradJudgementIcon, zoradJudgementIcon;
  Ref<SceneObject> goldenDezJudgementIcon, dezJudgementIcon;
  Ref<SceneObject> goldenCaretakerJudgementIcon, caretakerJudgementIcon;
  Ref<Button> animaBridgeButton, deleteSaveButton;
  Ref<SceneObject> enterBridgeIcon;  ///< on the selected card

  int profileIndex = 0;
  bool isCompleted = false;

  void Initialize(const SaveSlot& slot);
  /// Makes it the active profile.
  void ChooseSaveSlot();

  void Select() override;
  void ReflectSelection(bool isSelected) override;
  void OnFirstFrame() override;

  static std::string PlayTimeText(const SaveSlot& slot);  ///< "01:23:45"
  static std::string GetLocalizedDateTimeString(const std::string& date);

 private:
  void ShowLevel(const SaveSlot& slot);
  void InstantiateBranding(int judgement, bool isFirstCompletion);

  FontStyle originalTimeTextFontStyle = FontStyle::Normal;
};

}  // namespace VesperinYsra
