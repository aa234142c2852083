#include "engine/input/Controller.h"
#include "engine/object/TypeTable.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ContentCheck.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Text.h"
#include "game/core/GameManager.h"
#include "game/core/saves/GameSettings.h"
#include "game/services/input/InputManager.h"
#include "game/services/localization/LocalizationManager.h"

// Small components of the interface that follow the controller in use. Keyboard and mouse are one.

namespace VesperinYsra {

/// A drawing for each key, button and touch control, by its name in content/input/controls.
class InputActionImageMapping : public Asset {
 public:
  struct ElementIdSprite {
    std::string elementId;
    Ref<Sprite> sprite;
  };
  std::vector<ElementIdSprite> keyboardSprites, xboxOneSprites, ps4Sprites, touchSprites;

  const std::vector<ElementIdSprite>& For(const Controller& controller) const {
    if (controller.kind == ControllerKind::Touch) return touchSprites;
    if (controller.kind != ControllerKind::Gamepad) return keyboardSprites;
    return InputManager::IsPlayStationControllerName(controller.name) ? ps4Sprites : xboxOneSprites;
  }
};

RECORD(InputActionImageMapping::ElementIdSprite) {
  FIELD(elementId);
  FIELD(sprite);
}
RECORD(InputActionImageMapping, Asset) {
  FIELD(keyboardSprites);
  FIELD(xboxOneSprites);
  FIELD(ps4Sprites);
  FIELD(touchSprites);
}

/// Updates itself at its first frame and whenever the controller in use, or the language, changes.
class ControllerFollower : public Component {
 public:
  void OnFirstFrame() override {
    InputManager* input = InputManager::Instance.Get();
    if (!input) return;
    input->ActiveControllerChanged.Add(this, [this](Controller&) { Update(); });
    input->ControllerMapsUpdated.Add(this, [this] { Update(); });
    input->ControlSchemeChanged.Add(this, [this](int) { Update(); });
    if (LocalizationManager* texts = LocalizationManager::Instance.Get())
      texts->ReloadText.Add(this, [this] { Update(); });
    Update();
  }

 protected:
  virtual void Follow(const Controller& controller) = 0;

 private:
  // Another layout for the keyboard is news of the keyboard, also while a gamepad is in use.
  void Update() {
    if (const Controller* controller = InputManager::Instance->GetLastActiveController()) Follow(*controller);
  }
};
COMPONENT(ControllerFollower, Component) {}

/// Beside an image: what to press for an action. What has no drawing leaves the last one.
class MultiPlatformInputImage : public ControllerFollower {
 public:
  std::string inputActionId;  ///< its name in content/input/controls
  Ref<InputActionImageMapping> actionImageMapping;
  bool useForMobile = true;  ///< off: never shown in this edition

  void OnCreated() override {
    image = GetComponent<Image>();
    if (useForMobile) return;
    image->SetEnabled(false);
    SetEnabled(false);
  }

 private:
  void Follow(const Controller& controller) override {
    const std::string element = InputManager::Instance->GetInputElementIdentifier(controller, inputActionId);
    for (const auto& sign : actionImageMapping->For(controller)) {
      if (sign.elementId != element) continue;
      // "Ctrl" is "Strg" on a German keyboard.
      const Ref<Sprite> translated = LocalizationManager::GetPicture(element);
      image->sprite = translated ? translated : sign.sprite;
      return;
    }
  }

  Ref<Image> image;
};

COMPONENT(MultiPlatformInputImage, ControllerFollower) {
  FIELD(inputActionId);
  FIELD(actionImageMapping);
  FIELD(useForMobile);
}

static const ContentRule<MultiPlatformInputImage> hasDrawings([](const MultiPlatformInputImage&,
                                                                 ContentReport& report) {
  report.Need("actionImageMapping");
});

/// Beside the letter of a key that lies elsewhere on an AZERTY keyboard.
class KeyboardLayoutText : public Component {
 public:
  std::string azerty;

  void OnFirstFrame() override {
    text = GetComponent<Text>();
    qwerty = text->text;
    if (InputManager* input = InputManager::Instance.Get())
      input->ActiveControllerChanged.Add(this, [this](Controller&) { Update(); });
    Update();
  }

 private:
  void Update() { text->text = GameManager::GameSettings().KeyboardMapId() == 2 ? azerty : qwerty; }

  Ref<Text> text;
  std::string qwerty;
};

COMPONENT(KeyboardLayoutText, Component) { FIELD(azerty); }

/// Beside an image that has a drawing of its own for each make of gamepad. Fingers see none.
class MultiPlatformImage : public ControllerFollower {
 public:
  /// A desktop's drawing, which may depend on the language. No component of this edition has one.
  struct StandalonePlatformImage {
    Ref<Sprite> sprite;
    bool useLocalization = false;
    std::string spriteId;

    Ref<Sprite> GetSprite() const {
      return useLocalization ? LocalizationManager::GetPicture(spriteId) : sprite;
    }
  };

  Ref<Sprite> xboxOne, ps4;
  Ref<Sprite> imageSprite;  ///< for keyboards, and until another is known

  void OnCreated() override {
    image = GetComponent<Image>();
    image->sprite = imageSprite;
  }

 private:
  void Follow(const Controller& controller) override {
    image->SetEnabled(controller.kind != ControllerKind::Touch);
    if (controller.kind == ControllerKind::Keyboard || controller.kind == ControllerKind::Mouse) {
      image->sprite = imageSprite;
    } else if (InputManager::IsPlayStationControllerName(controller.name)) {
      image->sprite = ps4;
    } else if (InputManager::IsXboxControllerName(controller.name)) {
      image->sprite = xboxOne;
    }
  }

  Ref<Image> image;
};

RECORD(MultiPlatformImage::StandalonePlatformImage) {
  FIELD(sprite);
  FIELD(useLocalization);
  FIELD(spriteId);
}
COMPONENT(MultiPlatformImage, ControllerFollower) {
  FIELD(xboxOne);
  FIELD(ps4);
  FIELD(imageSprite);
}

/// Has an object for each kind of controller and shows the one for that in use.
/// One object can stand for several.
class MultiPlatformObject : public ControllerFollower {
 public:
  Ref<SceneObject> standalone;  ///< for keyboard and mouse
  Ref<SceneObject> xboxOne, ps4, NSwitch;
  Ref<SceneObject> mobile;  ///< for touch, and until another controller is known
  Ref<SceneObject> mfi;

  void OnFirstFrame() override {
    EnableObject(mobile);
    ControllerFollower::OnFirstFrame();
  }

 private:
  void Follow(const Controller& controller) override {
    if (controller.kind == ControllerKind::Touch) return EnableObject(mobile);
    if (controller.kind != ControllerKind::Gamepad) return EnableObject(standalone);
    EnableObject(InputManager::IsPlayStationControllerName(controller.name) ? ps4 : xboxOne);
  }
  void EnableObject(const Ref<SceneObject>& target) {
    for (const Ref<SceneObject>& each : {standalone, xboxOne, ps4, NSwitch, mobile, mfi}) {
      if (each) each->SetActive(each == target);
    }
  }
};

COMPONENT(MultiPlatformObject, ControllerFollower) {
  FIELD(standalone);
  FIELD(xboxOne);
  FIELD(ps4);
  FIELD(NSwitch);
  FIELD(mobile);
  FIELD(mfi);
}

/// Shows the pictures and words on its object and below only with touch input, or only without it.
class MobileTouchControlObject : public Component {
 public:
  bool showWhenTouchControlEnabled = false;

  void OnFirstFrame() override {
    if (!InputManager::Instance) return;
    InputManager::Instance->OnTouchInputChanged.Add(this, &MobileTouchControlObject::Update);
    Update();
  }

 private:
  void Update() {
    const bool shown = showWhenTouchControlEnabled == InputManager::Instance->IsUsingTouchInput();
    for (const Ref<Image>& image : object->GetComponentsInChildren<Image>(true)) image->SetEnabled(shown);
    for (const Ref<Text>& text : object->GetComponentsInChildren<Text>(true)) text->SetEnabled(shown);
  }
};

COMPONENT(MobileTouchControlObject, Component) { FIELD(showWhenTouchControlEnabled); }

/// Another place and size for a part of the interface on some platforms.
class MultiPlatformRectTransform : public Component {
 public:
  struct RectTranformOverrides {
    PlatformKind platform = PlatformKind::Android;
    bool overridePosition = false;
    Vector2 anchoredPosition;
    bool overrideScale = false;
    Vector3 localScale{1, 1, 1};
  };
  std::vector<RectTranformOverrides> transformOverrides;  ///< the first one for a platform counts

  void OnFirstFrame() override {
    for (const RectTranformOverrides& each : transformOverrides) {
      if (each.platform != Platform::Kind()) continue;
      if (each.overridePosition) GetComponent<RectTransform>()->anchoredPosition = each.anchoredPosition;
      if (each.overrideScale) transform->SetLocalScale(each.localScale);
      return;
    }
  }
};

RECORD(MultiPlatformRectTransform::RectTranformOverrides) {
  FIELD(platform);
  FIELD(overridePosition);
  FIELD(anchoredPosition);
  FIELD(overrideScale);
  FIELD(localScale);
}
COMPONENT(MultiPlatformRectTransform, Component) { FIELD(transformOverrides); }

}  // namespace VesperinYsra
