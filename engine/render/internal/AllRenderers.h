#pragma once

#include <vector>

#include "engine/object/Event.h"
#include "engine/render/Renderer.h"

namespace engine {

struct Sight;

/// The renderers that are switched on, in the order of the scene. For the drawing itself.
struct AllRenderers {
  static const std::vector<Renderer*>& InOrder();
  /// One came or went.
  static void Changed();
  static int LayerNumber(Renderer& renderer);
  static bool IsInSight(const Renderer& renderer, const Sight& sight);
  /// Of the present look at all of them, for what several of them need done once.
  static inline uint64_t lookNumber = 0;

  /// Finds out which are seen by an enabled camera, and tells the components beside those for which that
  /// changed.
  static void DecideVisibility();
  /// What a camera sees now, in the order of the scene. Those that come into view only here are told at once.
  static void FindSeenBy(Camera& camera, std::vector<Ref<Renderer>>& seen);
};

/// Calls the components of an object that override a callback; what they throw is logged.
template <class Call>
void NotifyComponents(SceneObject& object, Callback callback, const char* name, bool onlyEnabled, Call call) {
  // What a component does may add others.
  for (size_t i = 0; i < object.Components().size(); ++i) {
    Component& component = *object.Components()[i];
    if (!Has(*component.type, callback) || (onlyEnabled && !component.IsActiveAndEnabled())) continue;
    try {
      call(component);
    } catch (...) {
      detail::ReportCallbackError(&component, name);
    }
  }
}

}  // namespace engine
