/*
 * Works the entries of the settings pages by touch, by keys and by direct choice, and compares the
 * stored settings with the labels shown. MakeSetting builds an entry on a sleeping object, the
 * test fills in its fields, and only then wakes it. The tests on holding use the frame count as a
 * clock, at 60 frames a second unless they set the rate themselves.
 */
#include "engine/platform/Platform.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/core/saves/GameSettings.h"
#include "game/frontend/settings/MenuChoices.h"
#include "game/frontend/settings/OptionMenuItem.h"
#include "game/frontend/settings/PopupOptionMenuItem.h"
#include "game/frontend/settings/SliderMenuItem.h"
#include "tests/support/MenuWorld.h"

using namespace VesperinYsra;

class SettingsTest : public MenuWorld {
 protected:
  GameSettings& settings() { return GameManager::GameSettings(); }
  /// Asleep until its fields are set, as in a scene.
  template <class Item>
  Item& MakeSetting(MainMenuView& page, Ref<Text> Item::*value) {
    // The caller has to call SetActive(true) once the fields are set. The member pointer names the
    // label to fill, because the item types keep it in different fields.
    SceneObject& line = SceneObject::Create("Setting", page.transform);
    line.SetActive(false);
    line.AddComponent<RectTransform>();
    Item& item = line.AddComponent<Item>();
    item.*value = SceneObject::Create("Value", &line.GetTransform()).AddComponent<Text>();
    item.hideOnSelection = false;
    page.options.push_back(&item);
    return item;
  }
};

TEST_F(SettingsTest, TappingAVolumeShowsEachHundredth) {
  MainMenuView& page = MakePage("Page");
  SliderMenuItem& volume = MakeSetting(page, &SliderMenuItem::valueLabel);
  settings().SetMasterVolume(0);
  volume.object->SetActive(true);
  Frames();
  // The steps of 0.01 add up in floating point, yet no number may be shown twice or left out on
  // the way to 100.
  for (int wanted = 1; wanted <= 100; ++wanted) {
    volume.TouchButtonDown(true);
    volume.TouchButtonUp();
    ASSERT_EQ(volume.valueLabel->text, std::to_string(wanted));
  }
  // One tap more than fits: the volume stays at exactly 1.
  volume.TouchButtonDown(true);
  volume.TouchButtonUp();
  EXPECT_EQ(settings().MasterVolume(), 1);
}

TEST_F(SettingsTest, ADesktopHasListsForResolutionQualityAndKeyboard) {
  using Option = PopupOptionMenuItem::PopupOption;
  Platform::SetKind(PlatformKind::Linux);
  Game().resolutions = {{640, 360}, {1280, 720}};
  MainMenuView& templates = MakePage("Templates");
  // The templates get a text of their own, which the lines of the list need for their names.
  const auto labelled = [](auto& line) -> auto& {
    line.textComponent = Make<Text>("Label", line.transform);
    return line;
  };
  // Builds a popup with its list and templates, wakes it, chooses the last line of the list and
  // returns what the popup then shows.
  const auto chooseLast = [&](Option option) {
    PopupOptionMenuItem& popup = MakeSetting(MakePage("Page"), &PopupOptionMenuItem::valueLabel);
    popup.actionType = option;
    popup.optionsMenuView = MakePage("List");
    popup.setResolutionTemplate = labelled(AddLine<MainMenuItemSetResolution>(templates));
    popup.setQualityTemplate = labelled(AddLine<MainMenuItemSetQuality>(templates));
    popup.setKeyboardTemplate = labelled(AddLine<MainMenuItemSetKeyboard>(templates));
    popup.object->SetActive(true);
    // The test puts no lines into the list itself. They have to appear during these frames, or
    // back() would have nothing to return.
    Frames(3);
    popup.optionsMenuView->options.back()->Select();
    Frames(2);
    return popup.valueLabel->text;
  };
  // The system decides on the resolution.
  EXPECT_EQ(chooseLast(Option::Resolution),
            PopupOptionMenuItem::GetResolutionString(int(settings().Resolution().x),
                                                     int(settings().Resolution().y)));
  // Starts at the other end, so that level 2 can only come from the choice.
  settings().SetQualityLevel(0);
  chooseLast(Option::Quality);
  EXPECT_EQ(settings().QualityLevel(), 2);
  EXPECT_EQ(chooseLast(Option::Keyboard), PopupOptionMenuItem::GetKeyboardName(2));
  EXPECT_EQ(settings().KeyboardMapId(), 2);
}

TEST_F(SettingsTest, AHeldVolumeChangesFasterAndFaster) {
  MainMenuView& page = MakePage("Page");
  SliderMenuItem& volume = MakeSetting(page, &SliderMenuItem::valueLabel);
  volume.actionType = SliderMenuItem::SliderAction::MusicVolume;
  settings().SetMusicVolume(0.5f);
  volume.object->SetActive(true);
  page.Show();
  Frames(6);
  input.Push("Horizontal", 1);
  Frames(60);
  // The gain of the first second. Starting at 0.5 leaves room above, so the larger gain of the
  // next second is not cut off at 1.
  const float first = settings().MusicVolume() - 0.5f;
  Frames(60);
  const float second = settings().MusicVolume() - 0.5f - first;
  EXPECT_GT(first, 0.05f);
  EXPECT_GT(second, first * 1.5f);
  input.Push("Horizontal", -1);
  Frames(600);
  // Ten seconds are more than enough to reach the bottom, where the value must be exactly 0.
  EXPECT_EQ(settings().MusicVolume(), 0);
  input.Push("Horizontal", 1);
  Frames(1);
  input.LetGoOfAll();
  Frames(2);
  // One frame in the other direction is a single step of 0.01, so the speed of the long hold must
  // not carry over.
  EXPECT_NEAR(settings().MusicVolume(), 0.01f, 0.003f);
}

TEST_F(SettingsTest, APressTurnsASettingOnceAndAHoldGoesOn) {
  MainMenuView& page = MakePage("Page");
  OptionMenuItem& vibration = MakeSetting(page, &OptionMenuItem::toggleLabel);
  vibration.actionType = ToggleSettingAction::Vibration;
  vibration.object->SetActive(true);
  page.Show();
  Frames(6);
  ASSERT_TRUE(settings().Vibration());
  input.Push("Horizontal", 1);
  int changes = 0;
  // The 1 stands for the setting being on, as asserted above. Four changes in a second lead off,
  // on, off and on again.
  for (int frame = 0, was = 1; frame < 60; ++frame) {
    Frames();
    changes += settings().Vibration() != was;
    was = settings().Vibration();
  }
  EXPECT_EQ(changes, 4);
  input.LetGoOfAll();
  Frames(15);
  input.Push("Horizontal", 1);
  Frames(20);
  // The hold ended with the setting on, so a single change leaves it off, and a second one would
  // show here.
  EXPECT_FALSE(settings().Vibration()) << "one third of a second is one press";
}

TEST_F(SettingsTest, PhonesHaveNoSettingsOfADesktop) {
  struct {
    ToggleSettingAction action;
    bool stays;
  } cases[] = {{ToggleSettingAction::Fullscreen, false},
               {ToggleSettingAction::VSync, false},
               {ToggleSettingAction::SkipDialog, true},
               {ToggleSettingAction::JoystickMode, true}};
  ASSERT_TRUE(GamePlatform::IsMobilePlatform());
  for (const auto& c : cases) {
    MainMenuView& page = MakePage("Page");
    OptionMenuItem& item = MakeSetting(page, &OptionMenuItem::toggleLabel);
    // Set before waking, because the entry decides by its action whether it takes itself off the
    // page.
    item.actionType = c.action;
    item.object->SetActive(true);
    Frames();
    EXPECT_EQ(page.options.size(), c.stays ? 1u : 0u) << int(c.action);
  }
}

TEST_F(SettingsTest, APressIsOneStepAndAHoldGoesByTimeAtAnyFrameRate) {
  MainMenuView& page = MakePage("Page");
  SliderMenuItem& volume = MakeSetting(page, &SliderMenuItem::valueLabel);
  volume.object->SetActive(true);
  page.Show();
  Frames(6);
  for (const int rate : {10, 60}) {
    const auto hold = [&](float seconds) {
      input.Push("Horizontal", 1);
      // The loop includes its last frame, so 0.1 s are 2 frames at rate 10 and 7 at rate 60. Both
      // must count as one step.
      for (int frame = 0; frame <= seconds * float(rate); ++frame) FrameLoop::Run(1.0 / rate);
      input.LetGoOfAll();
      Frames(2);
    };
    settings().SetMasterVolume(0.5f);
    for (int press = 0; press < 3; ++press) hold(0.1f);
    EXPECT_EQ(volume.valueLabel->text, "53") << rate;
    hold(2);
    // Three presses led to 0.53, and two seconds of holding add about 0.225 more. The tolerance is
    // about one step, for the coarser frames at rate 10.
    EXPECT_NEAR(settings().MasterVolume(), 0.755f, 0.011f) << rate;
  }
}
