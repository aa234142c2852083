// What follows the size of the words of a talk.

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "game/common/Engine.h"
#include "game/core/GameManager.h"
#include "game/zuvi/device/Zuvi.h"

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
  Ref<SceneObject> speaker;  ///< the name, which does not stand there without words
  float padding = 0;
  float leastWidth = 0;  ///< room for the name

  void OnLateFrame() override {
    const bool isShown = !subtitle->text.empty() && subtitle->IsActiveAndEnabled();
    GetComponent<Image>()->SetEnabled(isShown);
    for (const Ref<Graphic>& graphic : speaker->GetComponentsInChildren<Graphic>(true))
      graphic->SetEnabled(isShown);
    if (!isShown) return;
    const float words = std::min(subtitle->NaturalWidth().value_or(0), subtitle->GetRect()->Width());
    GetComponent<RectTransform>()->size.x = std::max(words + padding, leastWidth);
  }
};

COMPONENT(SubtitleSlip, Component) {
  FIELD(subtitle);
  FIELD(speaker);
  FIELD(padding);
  FIELD(leastWidth);
}

/// Beside a CanvasGroup: hides the words of a talk while it waits, for they would cover what the player reads or aims
/// at then.
class HiddenWhileTalkWaits : public Component {
 public:
  void OnLateFrame() override {
    constexpr float fadeDuration = 0.15f;  // real seconds
    const GameManager* game = GameManager::Instance.Get();
    const bool waits =
        (game && (game->InPauseMenu || game->IsReading)) || GameManager::InDiary() || Zuvi::IsWorldWaiting();
    float& alpha = GetComponent<CanvasGroup>()->alpha;
    alpha = Clamp01(alpha + (waits ? -1 : 1) * Time::UnscaledDelta() / fadeDuration);
  }
};
COMPONENT(HiddenWhileTalkWaits, Component) {}

}  // namespace VesperinYsra
