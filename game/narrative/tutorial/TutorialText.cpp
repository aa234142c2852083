#include "engine/ui/Text.h"
#include "game/services/localization/LocalizationManager.h"

namespace VesperinYsra {

/// Puts the words of a tip between the signs that lie below its object. In the text, "[]" marks the place of a
/// sign; "-" before the first one puts that at the beginning, and "-" or "." stand for no words.
class TutorialText : public Component {
 public:
  Ref<Text> tutorialTextTemplate;
  TextId id;
  std::vector<std::string> textSegments;

  void ReloadText();

  void OnCreated() override {
    if (LocalizationManager::Instance)
      LocalizationManager::Instance->ReloadText.Add(this, &TutorialText::ReloadText);
  }
  void OnEnabled() override { ReloadText(); }

 private:
  Routine BuildPieces(std::vector<std::string> pieces);

  RoutineHandle building;
};

COMPONENT(TutorialText, Component) {
  FIELD(tutorialTextTemplate);
  FIELD(id);
  STATE(textSegments);
}

static std::vector<std::string> SplitAtSigns(std::string_view text) {
  constexpr std::string_view mark = "[]";
  std::vector<std::string> pieces;
  for (size_t end; (end = text.find(mark)) != text.npos; text.remove_prefix(end + mark.size()))
    pieces.emplace_back(text.substr(0, end));
  pieces.emplace_back(text);
  return pieces;
}

void TutorialText::ReloadText() {
  const LocalizationManager* texts = LocalizationManager::Instance.Get();
  if (!texts || !texts->loadUIText || !object->IsActiveInHierarchy()) return;
  const std::string text = LocalizationManager::GetInGameText(LocalizationManager::tutorialTag, id);
  if (text.empty()) return;
  for (Transform* child : transform->Children()) {
    if (child->object->GetComponent<Text>()) Destroy(Ref<SceneObject>(child->object));
  }
  Restart(building, BuildPieces(SplitAtSigns(text)));
}

Routine TutorialText::BuildPieces(std::vector<std::string> pieces) {
  co_await NextFrame();  // the old pieces are gone then, and only the signs count as siblings
  if (!tutorialTextTemplate) co_return;
  size_t position = pieces.front() == "-" ? 1 : 0;
  textSegments = std::move(pieces);
  std::erase_if(textSegments,
                [](const std::string& piece) { return piece.empty() || piece == "." || piece == "-"; });
  for (size_t i = 0; i < textSegments.size(); ++i, position += 2) {
    Text& text = CopyOf(*tutorialTextTemplate, transform);
    text.font = LocalizationManager::currentFont;
    text.fontStyle = LocalizationManager::GetFontStyle(tutorialTextTemplate->fontStyle);
    text.text = textSegments[i];
    text.object->name = "Text" + std::to_string(i);
    text.transform->SetSiblingIndex(position);
  }
}

}  // namespace VesperinYsra
