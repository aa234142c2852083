// What follows the size of the words of a talk.

#include <algorithm>
#include <string>

#include "engine/object/TypeTable.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "game/common/Engine.h"
#include "game/narrative/dialogue/DialogManager.h"

namespace VesperinYsra {

/// The line below the speaker's name, as wide as the name.
class NameTagUnderline : public Component {
 public:
  Ref<RectTransform> nameTagRect;
  float padding = 0;

  void OnCreated() override {
    rectTransform = GetComponent<RectTransform>();
    nameTagText = nameTagRect->GetComponent<Text>();
  }
  void OnLateFrame() override {
    if (nameTagText->color.a > 0 && !nameTagText->text.empty())
      rectTransform->size.x = nameTagText->NaturalWidth().value_or(nameTagRect->Width()) + padding;
  }

 private:
  Ref<RectTransform> rectTransform;
  Ref<Text> nameTagText;
};

COMPONENT(NameTagUnderline, Component) {
  FIELD(nameTagRect);
  FIELD(padding);
}

/// The slip of paper behind a subtitle: there while the subtitle is, and as wide as its words. Where they take several
/// lines, these are about equally long, so that no word stands alone.
class SubtitleSlip : public Component {
 public:
  Ref<Text> subtitle;
  Ref<SceneObject> speaker;   ///< the name, which does not stand there without words
  Ref<RectTransform> column;  ///< whose width the words have
  float padding = 0;
  float leastWidth = 0;  ///< room for the name
  float mostWidth = 0;   ///< of the words

  void OnLateFrame() override {
    const bool isShown = !subtitle->text.empty() && subtitle->IsActiveAndEnabled();
    GetComponent<Image>()->SetEnabled(isShown);
    for (const Ref<Graphic>& graphic : speaker->GetComponentsInChildren<Graphic>(true))
      graphic->SetEnabled(isShown);
    if (!isShown) return;
    if (subtitle->text != measured) {
      measured = subtitle->text;
      const float natural = subtitle->NaturalWidth().value_or(0);
      column->size.x = natural > mostWidth ? BalancedWidth() : mostWidth;
      GetComponent<RectTransform>()->size.x =
          std::max(std::min(natural, column->size.x) + padding, leastWidth);
    }
  }

 private:
  /// The least in which the words take no more lines than they must.
  float BalancedWidth() const {
    constexpr float step = 20;
    const std::optional<float> height = subtitle->NaturalHeight(mostWidth);
    float least = mostWidth;
    while (least > mostWidth / 2 && subtitle->NaturalHeight(least - step) == height) least -= step;
    return least;
  }

  std::string measured;  ///< the words for which the widths were found
};

COMPONENT(SubtitleSlip, Component) {
  FIELD(subtitle);
  FIELD(speaker);
  FIELD(column);
  FIELD(padding);
  FIELD(leastWidth);
  FIELD(mostWidth);
}

/// Beside a CanvasGroup of the words of a talk, or of its question.
class HiddenWhileTalkWaits : public Component {
 public:
  void OnLateFrame() override {
    constexpr float fadeDuration = 0.15f;  // real seconds
    float& alpha = GetComponent<CanvasGroup>()->alpha;
    alpha = Clamp01(alpha + (DialogManager::IsHidden() ? -1 : 1) * Time::UnscaledDelta() / fadeDuration);
  }
};
COMPONENT(HiddenWhileTalkWaits, Component) {}

}  // namespace VesperinYsra
