// Entries of the debug menu for the components beside the camera.

#include "engine/object/TypeTable.h"
#include "engine/render/effects/DepthOfField.h"
#include "engine/render/effects/MotionBlur.h"
#include "game/common/EnumUtil.h"
#include "game/debug/DebugText.h"
#include "game/debug/ShownCamera.h"
#include "game/debug/menu/DebugViewItemSubmenu.h"
#include "game/debug/menu/DebugViewList.h"

namespace VesperinYsra {

// Switches one component of the shown camera, found by its type name. It is looked up at every
// use, so the entry follows a change of camera; if nothing is found, neither the component nor the
// label is touched.
class DebugViewItemToggleCameraComponent : public DebugToggle {
 public:
  std::string componentName;

  // Takes the first component whose type name matches exactly, or null if there is none or no
  // camera is shown.
  static Ref<Component> GetComponentFromCamera(std::string_view name) {
    const Ref<SceneObject> camera = ShownCamera();
    if (!camera) return nullptr;
    for (const auto& component : camera->Components()) {
      if (component->type->name == name) return *component;
    }
    return nullptr;
  }

 private:
  void Toggle() override {
    if (const auto component = GetComponentFromCamera(componentName))
      component->SetEnabled(!component->IsEnabled());
  }
  void ShowState() override {
    if (const auto component = GetComponentFromCamera(componentName))
      SetLabel(componentName + " : " + TrueOrFalse(component->IsEnabled()));
  }
};
COMPONENT(DebugViewItemToggleCameraComponent, DebugToggle) { FIELD(componentName); }

class DebugViewItemSubmenuToggleCameraComponents : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItemToggleCameraComponent> itemTemplate;

  // Lists the components anew at each expansion, as another camera may be shown by then. The old
  // entries are gone before the camera is asked for, so without a camera the list opens empty.
  void Expand() override {
    ExpandWith([this] {
      const Ref<SceneObject> camera = ShownCamera();
      if (!camera) return;
      for (const auto& component : camera->Components()) {
        const std::string& name = component->type->name;
        if (name != "SetCameraAspectRatio" && name != "CameraInGame")
          Add(itemTemplate, name).componentName = name;
      }
    });
  }
};
COMPONENT(DebugViewItemSubmenuToggleCameraComponents, DebugViewItemSubmenu) { FIELD(itemTemplate); }

class DebugViewItemToggleDepthOfFieldQuality : public DebugToggle {
 public:
  // Looks the effect up once per showing and keeps it for Toggle and ShowState. The cast passes
  // null on, and both then do nothing.
  void OnInitialized() override {
    dof = dynamic_cast<DepthOfField*>(
        DebugViewItemToggleCameraComponent::GetComponentFromCamera("DepthOfField").Get());
    ShowState();
  }

 private:
  static constexpr int lowSampleCount = 0, highSampleCount = 2;

  void Toggle() override {
    if (!dof) return;
    // Assigns from the right: highResolution flips first and nearBlur takes the new value, so the
    // two agree afterwards even if they differed before. The sample count below reads the new
    // value too: leaving high quality sets both to false and the count to 0.
    dof->nearBlur = dof->highResolution = !dof->highResolution;
    dof->blurSampleCount = dof->highResolution ? highSampleCount : lowSampleCount;
  }
  void ShowState() override {
    if (dof) SetLabel(std::string("DOF Quality: ") + (dof->highResolution ? "High" : "Low"));
  }

  Ref<DepthOfField> dof;
};
COMPONENT(DebugViewItemToggleDepthOfFieldQuality, DebugToggle) {}

// Steps through the filter types of the in-game camera's blur, which need not belong to the shown
// camera that the entries above use.
class DebugViewItemToggleMotionBlur : public DebugToggle {
  static Ref<MotionBlur> Blur() {
    return CameraInGame::Instance ? CameraInGame::Instance->GetComponent<MotionBlur>() : nullptr;
  }
  void Toggle() override {
    if (const Ref<MotionBlur> blur = Blur()) blur->filterType = EnumUtil::Next(blur->filterType);
  }
  void ShowState() override {
    const Ref<MotionBlur> blur = Blur();
    Value filter;
    // Read through the type table to get a value that can be turned into text. If there is no blur
    // or the read fails, the label stays as it was.
    if (blur && blur->type->Read(blur.Get(), "filterType", filter))
      SetLabel("Motion blur: " + filter.ToText());
  }
};
COMPONENT(DebugViewItemToggleMotionBlur, DebugToggle) {}

}  // namespace VesperinYsra
