/*
 * Draws a panel on each frame with two sliders and the buttons for two bundles, one for running
 * and one for walking. The sliders change numbers that are merely kept, while the buttons call the
 * actions directly. A bundle without an action gets no buttons.
 */
#include "engine/object/TypeTable.h"
#include "engine/ui/DebugWindow.h"
#include "game/scripting/actions/animation/EventAction_LoadUnloadAnimationResources.h"

namespace VesperinYsra {

/// A panel for test scenes that loads and unloads bundles of animations.
class ResourcesLoadingTester : public Component {
 public:
  Ref<EventAction_LoadUnloadAnimationResources> runAnim, walkAnim;

  // Only stored: the engine has no such settings.
  int asyncUploadTimeSlice = 2;   ///< milliseconds a frame
  int asyncUploadBufferSize = 4;  ///< megabytes

  void OnFrame() override {
    constexpr int shortestSlice = 1, longestSlice = 33, smallestBuffer = 2, largestBuffer = 512;
    DebugWindow window("Resources");
    SliderRow(window, "Async upload time slice", asyncUploadTimeSlice, shortestSlice, longestSlice);
    SliderRow(window, "Async upload buffer size", asyncUploadBufferSize, smallestBuffer, largestBuffer);
    // The reference is tested before the button is drawn. Load returns a routine that has to be
    // started, whereas Unload is a plain call.
    if (runAnim && window.Button("Load Run")) StartRoutine(runAnim->Load());
    if (runAnim && window.Button("Unload Run")) runAnim->Unload();
    if (walkAnim && window.Button("Load Walk")) StartRoutine(walkAnim->Load());
    if (walkAnim && window.Button("Unload walk")) walkAnim->Unload();
    // One call through runAnim, but the button appears only when both actions are set.
    if (runAnim && walkAnim && window.Button("Unload All")) runAnim->UnloadAll();
  }

 private:
  static void SliderRow(DebugWindow& window, std::string_view label, int& setting, int least, int most) {
    constexpr float sliderWidth = 512;  ///< pixels
    float value = float(setting);
    window.Slider(label, value, float(least), float(most), sliderWidth);
    // The slider works on a float, and the cast drops the fraction: 3.9 becomes 3. The result
    // stays within the limits as long as the slider does.
    setting = int(value);
    window.SameRow();
    window.Text(std::to_string(setting));
  }
};
COMPONENT(ResourcesLoadingTester, Component) {
  FIELD(runAnim);
  FIELD(walkAnim);
  STATE(asyncUploadTimeSlice);
  STATE(asyncUploadBufferSize);
}

}  // namespace VesperinYsra
