// What follows the size of the words of a talk.

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "engine/ui/Text.h"
#include "game/common/Engine.h"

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

/// The slip of paper behind a subtitle: there while the subtitle is, and as wide as its words.
class SubtitleSlip : public Component {
 public:
  Ref<Text> subtitle;
  float padding = 0;
  float leastWidth = 0;  ///< room for the name

  void OnLateFrame() override {
    const bool isShown = !subtitle->text.empty() && subtitle->IsActiveAndEnabled();
    GetComponent<Image>()->SetEnabled(isShown);
    if (!isShown) return;
    const float words = std::min(subtitle->NaturalWidth().value_or(0), subtitle->GetRect()->Width());
    GetComponent<RectTransform>()->size.x = std::max(words + padding, leastWidth);
  }
};

COMPONENT(SubtitleSlip, Component) {
  FIELD(subtitle);
  FIELD(padding);
  FIELD(leastWidth);
}

}  // namespace VesperinYsra
