/*
 * Keeps the active renderers in scene order and decides in each frame which of them are seen.
 * DecideVisibility asks the enabled cameras, notes the answers as bits in each renderer and tells
 * components what appeared or vanished; FindSeenBy reads those bits when such a camera draws. A
 * camera that is not enabled looks for itself, and what it saw counts in the next decision.
 * Components are told only after the loops over the list, since their callbacks may change it.
 */
#include "engine/render/Renderer.h"

#include <algorithm>
#include <sstream>

#include "engine/base/Log.h"
#include "engine/object/Event.h"
#include "engine/object/internal/Lifecycle.h"
#include "engine/render/Camera.h"
#include "engine/render/internal/AllRenderers.h"
#include "engine/scene/Content.h"
#include "engine/time/FrameLoop.h"

namespace engine {

COMPONENT(Renderer, Component) {
  FIELD(sortingLayer);
  FIELD(sortingOrder);
  FIELD(material);
  STATE(IsVisible);
}

// --- Sorting layers

static std::vector<std::string>& LayerNames() {
  // Read once, on first use. A layer's number is its position among the lines that are neither
  // empty nor start with #; without such a line there is only "Default".
  static std::vector<std::string> names = [] {
    std::vector<std::string> read;
    if (Content::Find("sorting-layers").empty()) return std::vector<std::string>{"Default"};
    std::istringstream file(Content::ReadFile("sorting-layers"));
    for (std::string line; std::getline(file, line);)
      if (!line.empty() && line[0] != '#') read.push_back(line);
    return read.empty() ? std::vector<std::string>{"Default"} : read;
  }();
  return names;
}

int SortingLayers::Number(std::string_view name) {
  const std::vector<std::string>& names = LayerNames();
  auto found = std::ranges::find(names, name);
  if (found != names.end()) return int(found - names.begin());
  // Ends the call below when no layer is named "Default": the first one then takes its part.
  if (name == "Default") return 0;
  Log::Error("there is no sorting layer named \"" + std::string(name) + "\"");
  return Number("Default");
}

std::span<const std::string> SortingLayers::Names() { return LayerNames(); }
void SortingLayers::Define(std::vector<std::string> names) { LayerNames() = std::move(names); }

// --- The list of all

static std::vector<Renderer*> all;
static bool isAllInOrder = true;
static uint32_t arrangementOfAll = 0;
// Holds Refs because a renderer may be destroyed before the next decision gets to it.
static std::vector<Ref<Renderer>> switchedOff;  ///< while they were seen

void AllRenderers::Changed() { isAllInOrder = false; }

static void Collect(const SceneObject& object) {
  // An inactive object hides everything below it, so its children are not visited. Otherwise an
  // object's own renderers come before those of its children.
  if (!object.IsActiveInHierarchy()) return;
  for (const auto& component : object.Components()) {
    auto* renderer = detail::Cast<Renderer>(component.get());
    if (renderer && renderer->IsActiveAndEnabled()) all.push_back(renderer);
  }
  for (const Transform* child : object.GetTransform().Children()) Collect(*child->object);
}

const std::vector<Renderer*>& AllRenderers::InOrder() {
  // Built anew only after a renderer was switched on or off or the arrangement number changed.
  // Callers get the list itself, so a later call can change it under a loop that still runs.
  if (!isAllInOrder || arrangementOfAll != Lifecycle::arrangement) {
    arrangementOfAll = Lifecycle::arrangement;
    all.clear();
    for (const SceneObject* root : detail::LoadedRoots()) Collect(*root);
    isAllInOrder = true;
  }
  return all;
}

int AllRenderers::LayerNumber(Renderer& renderer) {
  // The number is kept with the name it was found for, so a new sortingLayer is noticed by
  // comparison. Below 0 it has not been looked up.
  if (renderer.layerNumber < 0 || renderer.layerOfNumber != renderer.sortingLayer) {
    renderer.layerOfNumber = renderer.sortingLayer;
    renderer.layerNumber = SortingLayers::Number(renderer.sortingLayer);
  }
  return renderer.layerNumber;
}

static void TellVisibility(Renderer& renderer, bool isVisible) {
  if (isVisible) {
    NotifyComponents(*renderer.object, Callback::BecameVisible, "OnBecameVisible", false,
                     [](Component& component) { component.OnBecameVisible(); });
  } else {
    NotifyComponents(*renderer.object, Callback::BecameInvisible, "OnBecameInvisible", false,
                     [](Component& component) { component.OnBecameInvisible(); });
  }
}

void Renderer::OnEnabled() { AllRenderers::Changed(); }

void Renderer::OnDisabled() {
  AllRenderers::Changed();
  if (!isVisible) return;
  // A destroyed renderer is reported at once, as the next decision could no longer reach it. One
  // that is merely switched off waits: if it is on again and seen by then, nobody is told
  // anything.
  if (object->IsDestroyed() || IsDestroyed()) {
    isVisible = false;
    TellVisibility(*this, false);
  } else {
    switchedOff.push_back(this);
  }
}

Bounds Renderer::Around(std::span<const Vector3> points) {
  if (points.empty()) return {};
  Bounds bounds{points[0], points[0]};
  for (Vector3 p : points) {
    bounds.min = {std::min(bounds.min.x, p.x), std::min(bounds.min.y, p.y), std::min(bounds.min.z, p.z)};
    bounds.max = {std::max(bounds.max.x, p.x), std::max(bounds.max.y, p.y), std::max(bounds.max.z, p.z)};
  }
  return bounds;
}

Paint Renderer::OwnPaint(const Texture* texture) {
  // The paint points into this renderer, which must therefore live as long as the paint is used.
  return {.material = material.Get(), .block = &block, .texture = texture, .cache = &packed};
}

// --- Who sees what

bool AllRenderers::IsInSight(const Renderer& renderer, const Sight& sight) {
  try {
    // GetBounds may be overridden. If it throws, the error is reported and the renderer counts as
    // out of sight, while the others go on.
    return sight.Sees(renderer.GetBounds());
  } catch (...) {
    detail::ReportCallbackError(&renderer, "GetBounds");
    return false;
  }
}

static bool Sees(const Camera& camera, const Sight& sight, const Renderer& renderer) {
  // The bounds come last, so they are not asked of a renderer that is destroyed or on a layer the
  // camera leaves out.
  return camera.layers.Contains(renderer.object->Layer()) && !renderer.object->IsDestroyed() &&
         !renderer.IsDestroyed() && AllRenderers::IsInSight(renderer, sight);
}

void AllRenderers::DecideVisibility() {
  struct Watching {
    const Camera* camera;
    Sight sight;
  };
  std::vector<Watching> cameras;
  for (const Ref<Camera>& camera : Camera::AllEnabled()) {
    // seenInFrame has 32 bits. A camera beyond them gets -1 and looks for itself in FindSeenBy,
    // yet what it sees still counts as visible.
    camera->numberInFrame = cameras.size() < 32 ? int(cameras.size()) : -1;
    cameras.push_back({camera.Get(), camera->GetSight()});
  }
  std::vector<Ref<Renderer>> changed;
  ++lookNumber;
  for (Renderer* renderer : InOrder()) {
    // Starts from what a camera that is not enabled saw since the last decision, and clears that.
    // Something seen only by such a camera stays visible as long as it draws between decisions.
    bool isSeen = std::exchange(renderer->isSeen, false);
    renderer->seenInFrame = 0;
    for (size_t i = 0; i < cameras.size(); ++i) {
      if (!Sees(*cameras[i].camera, cameras[i].sight, *renderer)) continue;
      isSeen = true;
      // Seen by cameras 0 and 2, the renderer holds 1 + 4 = 5.
      if (i < 32) renderer->seenInFrame |= 1u << i;
    }
    if (isSeen != renderer->isVisible) changed.push_back(renderer);
  }
  // Renderers that are switched off are missing from InOrder, so the loop above cannot find that
  // they vanished.
  for (const Ref<Renderer>& renderer : std::exchange(switchedOff, {}))
    if (renderer && renderer->isVisible && !renderer->IsActiveAndEnabled()) changed.push_back(renderer);
  for (const Ref<Renderer>& renderer : changed) {
    if (!renderer) continue;
    // Changed before the components are told, so a callback already reads the new state.
    renderer->isVisible = !renderer->isVisible;
    TellVisibility(*renderer, renderer->isVisible);
  }
}

void AllRenderers::FindSeenBy(Camera& camera, std::vector<Ref<Renderer>>& seen) {
  std::vector<Ref<Renderer>> appeared;
  seen.clear();
  Sight sight = camera.GetSight();
  // The number serves for one draw only. A second draw in the same frame finds -1 and looks
  // afresh, as things may have moved since.
  int number = std::exchange(camera.numberInFrame, -1);
  if (number < 0) ++lookNumber;
  // An enabled camera takes part in each frame's decision; what another one sees is remembered for the next.
  bool mustRemember = !camera.IsActiveAndEnabled();
  for (Renderer* renderer : InOrder()) {
    // The shift comes before the &: with 5 noted, camera 2 gets 5 >> 2 & 1 = 1 and camera 1 gets
    // 0.
    if (number >= 0 ? !(renderer->seenInFrame >> number & 1) : !Sees(camera, sight, *renderer)) continue;
    seen.push_back(renderer);
    if (mustRemember) renderer->isSeen = true;
    if (!renderer->isVisible) appeared.push_back(renderer);
  }
  for (const Ref<Renderer>& renderer : appeared) {
    // Asked again because an earlier callback in this loop may have destroyed the renderer or made
    // it visible.
    if (!renderer || renderer->isVisible) continue;
    renderer->isVisible = true;
    TellVisibility(*renderer, true);
  }
}

bool Renderer::IsWatched() {
  const auto& components = object->Components();
  // The answer is kept while the same component stands last, which spares a search at each call.
  // The list has at least this renderer in it, so back() finds something.
  if (lastComponentKnown != components.back()->Number()) {
    lastComponentKnown = components.back()->Number();
    isWatched =
        std::ranges::any_of(components, [](const auto& c) { return Has(*c->type, Callback::WillDraw); });
  }
  return isWatched;
}

}  // namespace engine
