#include <string>

#include "engine/input/Input.h"
#include "engine/object/TypeTable.h"
#include "engine/platform/NativeDialog.h"
#include "engine/time/Time.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"

namespace engine {

/// Shows the questions of NativeDialog, with one to three buttons.
/// While one is open, no action and no key reaches the game.
class DialogView : public Component {
 public:
  Ref<SceneObject> contents;  ///< covers the screen
  Ref<Text> title, text;
  Ref<Button> firstButton, middleButton, lastButton;
  InputActionName firstAction, middleAction, lastAction;  ///< input actions that press them
  float inputDelay = 0.7f;  ///< real seconds without a press, before one is taken as meant for the question

  void OnCreated() override {
    firstButton->Clicked.Add(this, [this] { Press(Choice::First); });
    middleButton->Clicked.Add(this, [this] { Press(Choice::Middle); });
    lastButton->Clicked.Add(this, [this] { Press(Choice::Last); });
  }

  void OnFrame() override {
    const NativeDialog::Question* question = NativeDialog::Waiting();
    contents->SetActive(question != nullptr);
    if (!question) return;
    Input::Capture();
    if (!isShown) Show(*question);
    const auto isPressed = [](const InputActionName& action) {
      return Input::Player().PressedThoughCaptured(action);
    };
    if (isPressed(firstAction)) {
      Press(Choice::First);
    } else if (question->buttons.size() > 2 && isPressed(middleAction)) {
      Press(Choice::Middle);
    } else if (isPressed(lastAction)) {
      Press(Choice::Last);
    }
  }

 private:
  enum class Choice { First, Middle, Last };

  void Show(const NativeDialog::Question& question) {
    isShown = true;
    readsInputFrom = Time::RealNow() + double(inputDelay);
    title->text = question.title;
    text->text = question.text;
    firstButton->GetComponentInChildren<Text>(true)->text = question.buttons.front();
    lastButton->GetComponentInChildren<Text>(true)->text = question.buttons.back();
    lastButton->object->SetActive(question.buttons.size() > 1);
    middleButton->object->SetActive(question.buttons.size() > 2);
    if (question.buttons.size() > 2)
      middleButton->GetComponentInChildren<Text>(true)->text = question.buttons[1];
  }

  void Press(Choice choice) {
    const NativeDialog::Question* question = NativeDialog::Waiting();
    if (!question || !isShown) return;
    // Whoever was pressing keys or tapping when the question came has not read it.
    const double now = Time::RealNow();
    if (now < readsInputFrom) {
      readsInputFrom = now + double(inputDelay);
      return;
    }
    isShown = false;
    NativeDialog::Press(choice == Choice::First    ? 0
                        : choice == Choice::Middle ? 1
                                                   : question->buttons.size() - 1);
  }

  bool isShown = false;
  double readsInputFrom = 0;
};

COMPONENT(DialogView, Component) {
  FIELD(contents);
  FIELD(title);
  FIELD(text);
  FIELD(firstButton);
  FIELD(middleButton);
  FIELD(lastButton);
  FIELD(firstAction);
  FIELD(middleAction);
  FIELD(lastAction);
  FIELD(inputDelay);
}

}  // namespace engine
