#include <string>

#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "engine/platform/NativeDialog.h"
#include "engine/time/Time.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"

namespace engine {

/// Shows the questions of NativeDialog, with one or two buttons.
/// While one is open, no action and no key reaches the game.
class DialogView : public Component {
 public:
  Ref<SceneObject> contents;  ///< covers the screen
  Ref<Text> title, text;
  Ref<Button> firstButton, lastButton;
  InputActionName firstAction, lastAction;  ///< input actions that press them
  float inputDelay = 0.7f;                  ///< real seconds in which a press is taken as meant for the game

  void OnCreated() override {
    firstButton->Clicked.Add(this, [this] { Press(true); });
    lastButton->Clicked.Add(this, [this] { Press(false); });
  }

  void OnFrame() override {
    const NativeDialog::Question* question = NativeDialog::Waiting();
    contents->SetActive(question != nullptr);
    if (!question) return;
    Input::Capture();
    if (!isShown) Show(*question);
    if (Time::RealNow() < readsInputFrom) return;
    if (Input::Player().PressedThoughCaptured(firstAction)) {
      Press(true);
    } else if (Input::Player().PressedThoughCaptured(lastAction)) {
      Press(false);
    }
  }

 private:
  void Show(const NativeDialog::Question& question) {
    isShown = true;
    readsInputFrom = Time::RealNow() + double(inputDelay);
    title->text = question.title;
    text->text = question.text;
    firstButton->GetComponentInChildren<Text>(true)->text = question.buttons.front();
    lastButton->GetComponentInChildren<Text>(true)->text = question.buttons.back();
    lastButton->object->SetActive(question.buttons.size() > 1);
  }

  void Press(bool first) {
    const NativeDialog::Question* question = NativeDialog::Waiting();
    if (!question || !std::exchange(isShown, false)) return;
    NativeDialog::Press(first ? 0 : question->buttons.size() - 1);
  }

  bool isShown = false;
  double readsInputFrom = 0;
};

COMPONENT(DialogView, Component) {
  FIELD(contents);
  FIELD(title);
  FIELD(text);
  FIELD(firstButton);
  FIELD(lastButton);
  FIELD(firstAction);
  FIELD(lastAction);
  FIELD(inputDelay);
}

}  // namespace engine
