/*
 * Puts signs for input actions on a canvas, brings one controller after another into use and
 * checks which picture each sign shows. Use() plugs a controller in and presses a button, after
 * which Shown() and ShownOfEach() read the result back from the canvas. Further tests change the
 * keyboard layout and the language, and go through the configured actions in search of one without
 * a sign.
 */
#include "engine/ui/Graphic.h"
#include "engine/ui/Text.h"
#include "game/services/input/InputManager.h"
#include "game/services/localization/LocalizationManager.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

class ControllerSignsTest : public LevelWorld {
 public:
  void SetUp() override {
    LevelWorld::SetUp();
    // Besides signs from the template, the canvas holds a picture with a sprite per platform
    // (Make), a parent that shows one of three children (Each) and a label that goes away for
    // touch (Hint). Make names no sprite for mobile, so it is expected to be blank there.
    Level(R"(
Canvas:
  RectTransform
  Canvas
  Use: ui/action-sign with action=Interact
  Zuvi: ui/action-sign with action=Zuvi
  Transfer: ui/action-sign with action=InstillDistill
  Code: ui/action-sign with action=DebugCode1
  Never: ui/action-sign with action=Jump
    MultiPlatformInputImage useForMobile=false
  Make:
    RectTransform
    Image
    MultiPlatformImage imageSprite=ui/off xboxOne=ui/on ps4=ui/dot
  Each:
    RectTransform
    MultiPlatformObject standalone=Key xboxOne=Pad ps4=Pad mobile=Finger
    Key:
      RectTransform
    Pad:
      RectTransform
    Finger:
      RectTransform
  Hint:
    RectTransform
    MobileTouchControlObject
    Words: ui/label off
)");
    Frames();
  }
  /// Presses the first button of a controller: from now on it is in use.
  static Controller& Use(ControllerKind kind, const char* name) {
    Controller& controller = Input::Plug(kind, name);
    // The press and the release each get a frame of their own, so the press is noticed and no
    // button is still held when the next controller takes over.
    controller.Feed(1, 1);
    Frames();
    controller.Feed(1, 0);
    Frames();
    return controller;
  }
  // An empty answer means that the image is switched off, and its sprite is not looked at then.
  static std::string Shown(const std::string& sign) {
    const Image& image = The<Image>("Canvas/" + sign);
    return image.IsEnabled() ? image.sprite->path : "";
  }
  // Joins the names of the children that are on. Two at once would give something like "KeyPad"
  // and fail the comparison.
  static std::string ShownOfEach() {
    std::string shown;
    for (const char* name : {"Key", "Pad", "Finger"})
      shown += IsOn(std::string("Canvas/Each/") + name) ? name : "";
    return shown;
  }
};

TEST_F(ControllerSignsTest, TheyFollowTheHandsAtOnce) {
  // The rows run in one world, so each also tests the change from the controller before it. A pad
  // of unknown make gets the letter signs, but the ps4 sprite where a picture is chosen by
  // platform.
  const struct {
    ControllerKind kind;
    const char* name;
    const char *use, *zuvi, *make, *each;
    bool hint;
  } cases[] = {
      {ControllerKind::Gamepad, "Xbox Pad", "ui/pad-letters/South", "ui/pad-letters/North", "ui/on", "Pad",
       true},
      {ControllerKind::Keyboard, "Keyboard", "ui/keys/E", "ui/keys/Q", "ui/off", "Key", true},
      {ControllerKind::Gamepad, "DualShock 4", "ui/pad-shapes/South", "ui/pad-shapes/North", "ui/dot", "Pad",
       true},
      {ControllerKind::Touch, "Touch", "ui/touch/Interact", "ui/touch/Zuvi", "", "Finger", false},
      {ControllerKind::Gamepad, "Home-made", "ui/pad-letters/South", "ui/pad-letters/North", "ui/dot", "Pad",
       true},
      {ControllerKind::Mouse, "Mouse", "ui/keys/E", "ui/keys/Q", "ui/off", "Key", true},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    Use(each.kind, each.name);
    EXPECT_EQ(Shown("Use"), each.use);
    EXPECT_EQ(Shown("Zuvi"), each.zuvi);
    EXPECT_EQ(Shown("Make"), each.make);
    EXPECT_EQ(Shown("Never"), "");
    EXPECT_EQ(ShownOfEach(), each.each);
    EXPECT_EQ(The<Text>("Canvas/Hint/Words").IsEnabled(), each.hint);
  }
}

TEST_F(ControllerSignsTest, AnotherKeyboardLayoutChangesTheKeysOnly) {
  InputManager& input = *InputManager::Instance;
  Use(ControllerKind::Keyboard, "Keyboard");
  input.SwitchKeyboardMap(2, KeyboardMapTags::Localization);
  EXPECT_EQ(Shown("Zuvi"), "ui/keys/A");
  Use(ControllerKind::Gamepad, "Xbox Pad");
  // The layout goes back to 1 while the pad is in use, and the sign must stay that of the pad
  // instead of turning into a key.
  input.SwitchKeyboardMap(1, KeyboardMapTags::Localization);
  EXPECT_EQ(Shown("Zuvi"), "ui/pad-letters/North");
}

TEST_F(ControllerSignsTest, KeysAreNamedAsOnTheKeyboardsOfTheLanguage) {
  Level(
      "Texts: LocalizationManager\nCanvas:\n  RectTransform\n  Canvas\n  Walk: ui/action-sign with "
      "action=Walk\n");
  Use(ControllerKind::Keyboard, "Keyboard");
  EXPECT_EQ(Shown("Walk"), "ui/keys/Control");
  // No frame passes before the check, so the sign has to change within this call.
  LocalizationManager::Instance->ChooseLanguage("German");
  EXPECT_TRUE(Shown("Walk").ends_with("LeftControl_German"));
}

TEST_F(ControllerSignsTest, WhateverAPlayerCanDoHasItsSign) {
  std::string signs = "Canvas:\n  RectTransform\n  Canvas\n";
  std::vector<std::string> actions;
  for (const InputAction& action : Input::Configuration().actions) {
    if (action.name.starts_with("Debug")) continue;
    actions.push_back(action.name);
    signs += "  " + action.name + ": ui/action-sign with action=" + action.name + "\n";
  }
  Level(signs);
  const struct {
    ControllerKind kind;
    const char *name, *folder;
  } cases[] = {{ControllerKind::Keyboard, "Keyboard", "ui/keys/"},
               {ControllerKind::Gamepad, "Xbox Pad", "ui/pad"},
               {ControllerKind::Gamepad, "DualShock 4", "ui/pad"},
               {ControllerKind::Touch, "Touch", "ui/touch/"}};
  for (const auto& each : cases) {
    const Controller& controller = Use(each.kind, each.name);
    for (const std::string& action : actions) {
      // An action that this controller has no element for needs no sign.
      if (InputManager::Instance->GetInputElementIdentifier(controller, action).empty()) continue;
      const Ref<Sprite> sign = The<Image>("Canvas/" + action).sprite;
      // A missing sprite fails here too, since it is tested before its path is read. The prefix
      // "ui/pad" fits both pad-letters and pad-shapes.
      EXPECT_TRUE(sign && sign->path.starts_with(each.folder)) << action << " on " << each.name;
    }
  }
}
