// Entries of the debug menu for what is drawn, and how.

#include <algorithm>

#include "engine/app/Window.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Light.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "game/debug/DebugText.h"
#include "game/debug/hud/DebugHUDText.h"
#include "game/debug/menu/DebugViewItem.h"
#include "game/rendering/shading/GlobalShadeManager.h"
#include "game/rendering/sprites/SpriteBase.h"

namespace VesperinYsra {

// Collects the lights of one scene when the entry is initialized, then switches them all to one
// common state. Lights that appear later are not in the list until OnInitialized runs again.
class DebugViewItemToggleAllLights : public DebugToggle, public IDebugMenuSceneDependent {
 public:
  bool lightsAreOn = true;
  std::vector<Ref<Light>> lights;

  void OnInitialized() override {
    if (const Ref<Scene> scene = Scenes::Find(sceneName); scene && scene->isLoaded)
      lights = scene->FindAll<Light>();
    // One lit light is enough for "on". With three lights of which one is lit, the first
    // activation puts that one out and the second lights all three. An empty list counts as "off".
    lightsAreOn =
        std::ranges::any_of(lights, [](const Ref<Light>& light) { return light && light->IsEnabled(); });
    ShowState();
  }

 private:
  void Toggle() override {
    lightsAreOn = !lightsAreOn;
    for (const Ref<Light>& light : lights) {
      // A light can be gone by now, since the list was filled earlier.
      if (light) light->SetEnabled(lightsAreOn);
    }
  }
  void ShowState() override { SetLabel("Lights On: " + TrueOrFalse(lightsAreOn)); }
};
COMPONENT(DebugViewItemToggleAllLights, DebugToggle) {}

class DebugViewItemToggleLightCount : public DebugToggle {
 public:
  int maxCount = 5;
  int count = 5;

  void OnFirstFrame() override {
    DebugToggle::OnFirstFrame();
    // maxCount is a registered field and may differ from its default, so the cycle starts from its
    // actual value.
    count = maxCount;
  }

 private:
  // The divisor is maxCount + 1 so that maxCount itself is reached. With 5 the count goes 5, 0, 1,
  // 2, 3, 4 and 5 again.
  void Toggle() override { count = (count + 1) % (maxCount + 1); }
  void ShowState() override {
    // The limit takes effect here and not in Toggle, so showing the state also applies it.
    Light::mostInPicture = count;
    SetLabel("Pixel Light Count: " + std::to_string(count));
  }
};
COMPONENT(DebugViewItemToggleLightCount, DebugToggle) { FIELD(maxCount); }

class DebugViewItemToggleGlobalFog : public DebugToggle {
  void Toggle() override {
    // Without a manager the activation changes nothing, and ShowState leaves the label as it was.
    if (GlobalShadeManager::HasInstance()) GlobalShadeManager::Instance->ToggleGlobalFog();
  }
  void ShowState() override {
    if (GlobalShadeManager::HasInstance())
      SetLabel("Global Fog: " + OnOrOff(GlobalShadeManager::Instance->useGlobalFog));
  }
};
COMPONENT(DebugViewItemToggleGlobalFog, DebugToggle) {}

class DebugViewItemToggleShaderKeyword : public DebugToggle {
 public:
  std::string shaderKeyword;
  bool isKeywordEnabled = false;

 private:
  // Flips the value that ShowState last read. ShowState then asks GlobalShading again, so the
  // label tells what is really set.
  void Toggle() override { GlobalShading::SetKeyword(shaderKeyword, !isKeywordEnabled); }
  void ShowState() override {
    isKeywordEnabled = GlobalShading::HasKeyword(shaderKeyword);
    SetLabel("Shader: " + shaderKeyword + " - " + TrueOrFalse(isKeywordEnabled));
  }
};
COMPONENT(DebugViewItemToggleShaderKeyword, DebugToggle) { FIELD(shaderKeyword); }

class DebugViewItemToggleDisablingOpacityZero : public DebugToggle {
 public:
  bool disabledOpacityZeroSprites = true;

 private:
  void Toggle() override {
    disabledOpacityZeroSprites = !disabledOpacityZeroSprites;
    for (const Ref<SpriteBase>& sprite : SceneObject::FindAll<SpriteBase>()) {
      SpriteRenderer* renderer = sprite->GetRenderer();
      // Touches the sprites whose opacity is exactly 0 at this moment; the others keep their
      // renderer's state. The flag starts as true, so the first activation enables these renderers
      // and the second disables them.
      if (renderer && sprite->opacity.value == 0) renderer->SetEnabled(!disabledOpacityZeroSprites);
    }
  }
  void ShowState() override {
    SetLabel("Disable Opacity 0 Sprites: " + TrueOrFalse(disabledOpacityZeroSprites));
  }
};
COMPONENT(DebugViewItemToggleDisablingOpacityZero, DebugToggle) {}

class DebugViewItemToggleHUD : public DebugToggle {
 public:
  Ref<CanvasGroup> root;

 private:
  void Toggle() override {
    // Swaps 0 and 1. A value in between, such as 0.5 during a fade, is left alone so that the fade
    // is not disturbed.
    if (root->alpha == 0 || root->alpha == 1) root->alpha = 1 - root->alpha;
  }
  // The label names what an activation would do, not the present state.
  void ShowState() override { SetLabel(root->alpha == 1 ? "Deactivate HUD/UI" : "Activate HUD/UI"); }
};
COMPONENT(DebugViewItemToggleHUD, DebugToggle) { FIELD(root); }

/// Switches all counters below one object.
class DebugViewItemToggleHUDText : public DebugToggle {
 public:
  std::string label;
  Ref<SceneObject> hudItemsParent;
  bool isActive = false;

 private:
  void Toggle() override {
    isActive = !isActive;
    // Every counter is flipped from its own state, so a mixed group stays mixed. isActive does not
    // steer them; it serves the label.
    for (const Ref<DebugHUDText>& counter : hudItemsParent->GetComponentsInChildren<DebugHUDText>(true))
      counter->SetIsRunning(!counter->IsRunning());
  }
  void ShowState() override { SetLabel(label + ": " + TrueOrFalse(isActive)); }
};
COMPONENT(DebugViewItemToggleHUDText, DebugToggle) {
  FIELD(label);
  FIELD(hudItemsParent);
}

class DebugViewItemToggleVSync : public DebugToggle {
 public:
  int maxVsync = 2;
  int vSync = 1;

 private:
  // Steps up to maxVsync and then back to 0: with 2, the intervals run 1, 2, 0, 1. The step starts
  // from the interval that ShowState last read from the window.
  void Toggle() override { Window::SetSwapInterval(vSync < maxVsync ? vSync + 1 : 0); }
  void ShowState() override {
    vSync = Window::SwapInterval();
    SetLabel("V Sync: " + std::to_string(vSync));
  }
};
COMPONENT(DebugViewItemToggleVSync, DebugToggle) { FIELD(maxVsync); }

// Keeps no state of its own: both methods ask the window, so a change made elsewhere is taken into
// account.
class DebugViewItemToggleCursor : public DebugToggle {
  void Toggle() override { Window::ShowCursor(!Window::ShowsCursor()); }
  void ShowState() override { SetLabel("Cursor: " + OnOrOff(Window::ShowsCursor())); }
};
COMPONENT(DebugViewItemToggleCursor, DebugToggle) {}

}  // namespace VesperinYsra
