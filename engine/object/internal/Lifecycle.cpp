/*
 * Carries scene objects and their components from creation to deletion and calls their callbacks
 * in a settled order. NewObject and CopyAsleep build objects that are still asleep; BringToLife
 * then runs OnCreated through the whole group before it enables the components one by one. Live
 * components sit in call lists that the physics, frame and late passes walk, and delayed calls
 * wait in a list beside them. Destroy merely marks and queues, and FreeDestroyed later runs the
 * last callbacks and deletes. These lists are plain globals without a lock, so all of this has to
 * run on one thread.
 */
#include "engine/object/internal/Lifecycle.h"

#include <unordered_map>
#include <unordered_set>

#include "engine/base/Log.h"
#include "engine/object/Event.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"

namespace engine {

namespace {

using ComponentCallback = void (Component::*)();

// An exception ends just the one callback and is logged, so the loops of the callers go on with
// the next component. The report must be made inside the catch block, because it rethrows the
// current exception to read its text.
void Guarded(Component& component, ComponentCallback callback, const char* name) {
  try {
    (component.*callback)();
  } catch (...) {
    detail::ReportCallbackError(&component, name);
  }
}

/// The components that one phase of the frame calls, in the order in which they joined.
struct CallList {
  Callback callback;
  ComponentCallback function;
  const char* name;
  // Null where a component has left; the gaps are closed at the start of the next pass.
  std::vector<Component*> members;
  size_t holes = 0;
};

// The position in this array is the phase number given to RunCallList and also the index into
// Component::places, so a new order here needs the same change in both.
CallList callLists[3] = {
    {Callback::PhysicsStep, &Component::OnPhysicsStep, "OnPhysicsStep", {}, 0},
    {Callback::Frame, &Component::OnFrame, "OnFrame", {}, 0},
    {Callback::LateFrame, &Component::OnLateFrame, "OnLateFrame", {}, 0},
};
// May name a component twice, or one that has gone or been disabled since; RunFirstFrames sorts
// that out.
std::vector<Ref<Component>> dueFirstFrames;

struct DelayedCall {
  Ref<Referable> owner;
  std::string name;
  std::function<void()> call;
  // Seconds left. Falls below zero when a frame is longer than the wait, and a repeated call
  // carries that rest into its next interval.
  double remaining;
  float every;  ///< 0 for once
  // The frame in which the call was asked for. It is passed over during that frame, so even a wait
  // of 0 seconds runs in a later one.
  uint64_t began;
  void (Component::*method)() = nullptr;  ///< null for a call that goes by its name
  // Cancelling sets this mark instead of erasing, as RunDelayedCalls may be walking the list by
  // index at that moment.
  bool cancelled = false;
};
// Held by pointer so that a running call keeps its address when it adds further calls and the
// vector grows.
std::vector<std::unique_ptr<DelayedCall>> delayedCalls;

// Holds what was itself handed to Destroy, not the children marked along with it. UndoDestruction
// relies on that difference.
std::vector<Ref<SceneObject>> dyingObjects;
std::vector<Ref<Component>> dyingComponents;

/// Whose components are getting their OnCreated, in each call of BringToLife that is under way.
std::vector<const std::vector<SceneObject*>*> creationSweeps;

/// What is added or switched on there gets its OnEnabled with the others, after the last OnCreated.
void EnableInTurn(Component& component) {
  // A sweep that holds the object will walk its components again after the last OnCreated and
  // enable them there, so leaving this one out now loses nothing. Nested sweeps are all searched,
  // since the object may belong to an outer one.
  const bool isBeingCreated = std::ranges::any_of(creationSweeps, [&](const auto* awakened) {
    return std::ranges::find(*awakened, component.object) != awakened->end();
  });
  if (!isBeingCreated) Lifecycle::Enable(component);
}

// Visits a parent before its children, and these from first to last. Deactivate and End take their
// order of callbacks from this.
template <class Visit>
void EachBelow(SceneObject& root, Visit&& visit) {
  visit(root);
  const auto& children = root.GetTransform().Children();
  for (size_t i = 0; i < children.size(); ++i) EachBelow(*children[i]->object, visit);
}

void CollectAwakened(SceneObject& object, std::vector<SceneObject*>& awakened) {
  // An object that is switched off or destroyed keeps its whole branch asleep, whatever the
  // children's own flags say.
  if (!object.IsActiveSelf() || object.IsDestroyed()) return;
  awakened.push_back(&object);
  for (Transform* child : object.GetTransform().Children()) CollectAwakened(*child->object, awakened);
}

}  // namespace

// The new object belongs to its parent's child list, or to the roots of the scene when it has no
// parent. With a parent, the parent's scene counts and the argument is ignored. No callback runs
// before BringToLife.
SceneObject& Lifecycle::NewObject(std::string_view name, Scene& scene, Transform* parent) {
  auto* object = new SceneObject(name);
  if (parent) {
    object->scene = parent->object->scene;
    object->transform.parent = parent;
    parent->children.push_back(&object->transform);
  } else {
    object->scene = &scene;
    scene.roots.push_back(object);
  }
  return *object;
}

Component& Lifecycle::NewComponent(SceneObject& object, const TypeInfo& type) {
  Types::All();
  // Abstract classes, records and interfaces have no factory. They are refused before the object
  // is touched.
  if (!type.createComponent) throw std::invalid_argument(type.name + " cannot be a component of an object");
  std::unique_ptr<Component> component(type.createComponent());
  // Set after the constructor has run, so a component's constructor cannot reach its object,
  // transform or type yet; OnCreated is the first callback that can.
  component->object = &object;
  component->transform = &object.transform;
  component->type = &type;
  object.components.push_back(std::move(component));
  return *object.components.back();
}

void Lifecycle::BringToLife(std::span<SceneObject* const> roots) {
  std::vector<SceneObject*> awakened;
  for (SceneObject* root : roots) {
    Transform* parent = root->transform.Parent();
    // Under an inactive parent nothing wakes; the branch is collected when that parent is brought
    // to life itself.
    if (!parent || parent->object->active) CollectAwakened(*root, awakened);
  }
  // All flags are set before the first callback, so an OnCreated already finds the rest of its
  // group active.
  for (SceneObject* object : awakened) object->active = true;
  creationSweeps.push_back(&awakened);
  // A callback may add, destroy or switch off anything here; destroyed objects stay until the frame ends.
  std::vector<Component*> components;
  // A list of its own, because callbacks may add to an object's components while the loop below
  // runs. Those added meanwhile to an active object get their OnCreated from AddComponent.
  for (SceneObject* object : awakened) {
    for (auto& component : object->components) components.push_back(component.get());
  }
  for (Component* component : components) {
    // An object that is switched on for a second time has components that are created already;
    // they go straight on to OnEnabled.
    if (component->created || component->destroyed || !component->object->active) continue;
    component->created = true;
    if (Has(*component->type, Callback::Created)) Guarded(*component, &Component::OnCreated, "OnCreated");
  }
  // Taken off before the enabling starts, so that whatever an OnEnabled adds or switches on in
  // this group is enabled at once and not left waiting for a sweep that has passed.
  creationSweeps.pop_back();
  for (SceneObject* object : awakened) {
    // Goes by index over the present list, which also reaches components that were added during
    // the sweep.
    for (size_t i = 0; i < object->components.size(); ++i) Enable(*object->components[i]);
  }
}

void Lifecycle::Enable(Component& component) {
  // Every condition must hold, and a live component is turned away, so callers may ask freely
  // without causing a second OnEnabled.
  if (component.live || !component.created || !component.enabled || component.destroyed ||
      !component.object->active) {
    return;
  }
  // Live and in the lists before the callback: if OnEnabled switches the component off again,
  // Disable finds it live and takes it out.
  component.live = true;
  JoinFrames(component);
  if (Has(*component.type, Callback::Enabled)) Guarded(component, &Component::OnEnabled, "OnEnabled");
}

void Lifecycle::JoinFrames(Component& component) {
  for (CallList& list : callLists) {
    int32_t& place = component.places[&list - callLists];
    // A place of 0 or more means that it is in this list already, which happens when
    // UndoDestruction joins a component that never left.
    if (place >= 0 || !Has(*component.type, list.callback)) continue;
    place = int32_t(list.members.size());
    list.members.push_back(&component);
  }
  if (!component.firstFrameDone) dueFirstFrames.push_back(component);
}

void Lifecycle::LeaveFrames(Component& component) {
  for (CallList& list : callLists) {
    int32_t& place = component.places[&list - callLists];
    if (place < 0) continue;
    // The slot is emptied, not erased, because a pass may be walking this list and the places of
    // the others must stay true.
    list.members[size_t(place)] = nullptr;
    ++list.holes;
    place = -1;
  }
}

void Lifecycle::Disable(Component& component) {
  if (!component.live) return;
  // Cleared first, so that an OnDisabled that leads back here returns at once.
  component.live = false;
  LeaveFrames(component);
  if (Has(*component.type, Callback::Disabled)) Guarded(component, &Component::OnDisabled, "OnDisabled");
  component.BecameDisabled();
}

// Clears the active flag of the whole branch first and runs callbacks afterwards. The children's
// own activeSelf stays as it was, so switching the root on again wakes just those that were on
// before.
void Lifecycle::Deactivate(SceneObject& root) {
  std::vector<SceneObject*> falling;
  EachBelow(root, [&](SceneObject& object) {
    if (object.active) falling.push_back(&object);
  });
  for (SceneObject* object : falling) object->active = false;
  for (SceneObject* object : falling) {
    if (object->active) continue;  // a callback of one above it has taken it away from there
    // Stops as soon as a callback has switched the object on again, since the remaining components
    // are then meant to stay live.
    for (size_t i = 0; i < object->components.size() && !object->active; ++i) Disable(*object->components[i]);
    if (object->active) continue;  // a callback switched it on again
    for (size_t i = 0; i < object->components.size(); ++i) {
      RunningRoutine::StopAll(*object->components[i]);
      // There is no Callback bit for OnDeactivated, so it goes to each component here, also to
      // those that were not enabled.
      Guarded(*object->components[i], &Component::OnDeactivated, "OnDeactivated");
    }
  }
}

void Lifecycle::RunFirstFrames() {
  // By index with the size read anew, because an OnFirstFrame may enable components that join the
  // end of this list and get their turn in the same run.
  for (size_t i = 0; i < dueFirstFrames.size(); ++i) {
    Component* component = dueFirstFrames[i].Get();
    // One that was disabled in the meantime is dropped here without harm: firstFrameDone is still
    // false, so JoinFrames lists it again when it is enabled.
    if (!component || component->firstFrameDone || !component->live || component->destroyed) continue;
    // Set before the callback, so a second entry for the same component is skipped.
    component->firstFrameDone = true;
    if (Has(*component->type, Callback::FirstFrame)) {
      Guarded(*component, &Component::OnFirstFrame, "OnFirstFrame");
    }
  }
  dueFirstFrames.clear();
}

void Lifecycle::RunCallList(int phase) {
  RunFirstFrames();
  CallList& list = callLists[phase];
  if (list.holes > 0) {
    // Closing the gaps moves members forward, so their places are numbered anew: from A, null, C
    // the list becomes A, C, and the place of C goes from 2 to 1. This happens before the walk and
    // not during it.
    std::erase(list.members, nullptr);
    list.holes = 0;
    for (size_t i = 0; i < list.members.size(); ++i) list.members[i]->places[phase] = int32_t(i);
  }
  // Who joins during this pass is called in the next one.
  const size_t count = list.members.size();
  const ComponentCallback function = list.function;
  Component* current = nullptr;
  for (size_t i = 0; i < count;) {
    // The try stands around the inner loop. When a callback throws, i has already moved on, so the
    // outer loop resumes with the next member.
    try {
      while (i < count) {
        current = list.members[i++];
        // Null when the component left during this pass or an earlier callback of it.
        if (current) (current->*function)();
      }
    } catch (...) {
      detail::ReportCallbackError(current, list.name);
    }
  }
}

void Lifecycle::RunPhysicsSteps() { RunCallList(0); }
void Lifecycle::RunFrames() { RunCallList(1); }
void Lifecycle::RunLateFrames() { RunCallList(2); }

void Lifecycle::RunDelayedCalls() {
  const size_t count = delayedCalls.size();
  for (size_t i = 0; i < count; ++i) {
    DelayedCall& call = *delayedCalls[i];
    if (call.cancelled || call.began == Time::FrameCount()) continue;
    Referable* owner = call.owner.Get();
    if (!owner) {
      call.cancelled = true;
      continue;
    }
    call.remaining -= Time::Delta();
    // The small tolerance keeps a rounding rest from putting a call off by a whole frame. A long
    // frame makes up for missed intervals: with 0.1 left, an interval of 0.1 and a frame of 0.25,
    // remaining goes from -0.15 to -0.05 to 0.05, which makes two calls.
    while (!call.cancelled && call.remaining <= 1e-5) {
      if (call.every > 0) {
        call.remaining += call.every;
      } else {
        // Marked before it runs, so the call no longer counts as pending inside itself and may ask
        // for a new one of the same name.
        call.cancelled = true;
      }
      try {
        call.call();
      } catch (...) {
        detail::ReportCallbackError(owner, call.name.c_str());
      }
    }
  }
  std::erase_if(delayedCalls, [](const auto& call) { return call->cancelled; });
}

// Marks the object and its branch but runs no OnDisabled or OnDestroyed; those wait for
// FreeDestroyed.
void Lifecycle::MarkDestroyed(SceneObject& root) {
  root.destroyed = true;
  for (auto& component : root.components) MarkDestroyed(*component);
  // Helpers end before the children are marked, so that they can still take away what the object carries.
  for (size_t i = 0; i < root.components.size(); ++i) root.components[i]->BecameDisabled();
  if (!root.destroyed) return;  // one of them has taken it away itself
  // Walks a copy, as BecameDisabled may move children elsewhere; the check of the parent spares
  // those that have left.
  for (Transform* child : std::vector(root.transform.children)) {
    if (child->Parent() == &root.transform) MarkDestroyed(*child->object);
  }
}

// A component that has had its first frame stays in the call lists, and is still called, until End
// disables it.
void Lifecycle::MarkDestroyed(Component& component) {
  component.destroyed = true;
  if (!component.firstFrameDone) LeaveFrames(component);  // it never had a frame and gets none
}

void Lifecycle::UndoDestruction(SceneObject& root) {
  const auto isDying = [](const auto& list, const auto& member) {
    return std::ranges::any_of(list, [&](const auto& dying) { return dying.Get() == &member; });
  };
  // What was handed to Destroy by itself stays destroyed, along with everything below it. The rest
  // was marked only because of an object above.
  if (isDying(dyingObjects, root)) return;
  root.destroyed = false;
  for (auto& component : root.components) {
    if (isDying(dyingComponents, *component)) continue;
    component->destroyed = false;
    // Gives back the places that MarkDestroyed took from components without a first frame.
    if (component->live) JoinFrames(*component);
  }
  for (Transform* child : root.transform.children) UndoDestruction(*child->object);
}

void Lifecycle::End(Component& component) {
  Disable(component);
  component.destroyed = true;
  if (component.created && Has(*component.type, Callback::Destroyed)) {
    Guarded(component, &Component::OnDestroyed, "OnDestroyed");
  }
  // From here on StartRoutine refuses the component, and a second End runs no OnDestroyed.
  // Stopping the routines comes last to catch any that OnDestroyed started.
  component.created = false;
  RunningRoutine::StopAll(component);
}

void Lifecycle::End(SceneObject& root) {
  // Collected before any callback runs, because callbacks may rearrange the tree.
  std::vector<SceneObject*> objects;
  EachBelow(root, [&](SceneObject& object) { objects.push_back(&object); });
  for (SceneObject* object : objects) {
    if (!object->transform.IsBelow(root.transform)) continue;  // a callback has taken it away
    for (size_t i = 0; i < object->components.size(); ++i) End(*object->components[i]);
  }
}

void Lifecycle::FreeDestroyed() {
  // Last callbacks may destroy more.
  while (!dyingComponents.empty() || !dyingObjects.empty()) {
    // Emptying the list first lets callbacks queue more without disturbing this loop; the outer
    // loop picks the new ones up.
    auto components = std::exchange(dyingComponents, {});
    for (Ref<Component>& dying : components) {
      Component* component = dying.Get();
      // Listed twice, or freed along with its object.
      if (!component) continue;
      End(*component);
      std::erase_if(component->object->components, [&](const auto& held) { return held.get() == component; });
    }
    auto objects = std::exchange(dyingObjects, {});
    for (Ref<SceneObject>& dying : objects) {
      SceneObject* object = dying.Get();
      if (!object) continue;
      // Marks once more to include children that were attached after Destroy.
      MarkDestroyed(*object);
      // OnDisabled thus runs through the whole branch before the first OnDestroyed.
      Deactivate(*object);
      End(*object);
      delete object;
    }
  }
}

void Lifecycle::DestroyScenes(std::span<const Ref<Scene>> scenes) {
  for (const Ref<Scene>& scene : scenes) {
    if (scene) scene->isUnloading = true;
  }
  // Remembers the roots that have had their last callbacks, so each round takes just new ones. If
  // an OnDestroyed of root B makes C, the next round handles C alone, and the one after finds
  // nothing and stops.
  std::unordered_set<const SceneObject*> ended;
  // Last callbacks may make new objects there; a pair that always makes another is cut off.
  for (int round = 0; round < 100; ++round) {
    std::vector<Ref<SceneObject>> roots;
    for (const Ref<Scene>& scene : scenes) {
      if (!scene) continue;
      for (SceneObject* root : scene->roots) {
        if (ended.insert(root).second) roots.push_back(root);
      }
    }
    if (roots.empty()) break;
    const auto each = [&](void (*step)(SceneObject&)) {
      for (const auto& root : roots) {
        // A callback has deleted the root or moved it to a scene that stays.
        const bool isTakenAway = !root || !root->scene->isUnloading;
        if (!isTakenAway) step(*root);
      }
    };
    // Each step runs over all roots before the next begins, so everything is marked before the
    // first OnDisabled, and disabled before the first OnDestroyed.
    each(MarkDestroyed);
    each(Deactivate);
    each(End);
  }
  // Only now: up to here, all could still refer to one another.
  for (const Ref<Scene>& scene : scenes) {
    while (scene && !scene->roots.empty()) delete scene->roots.back();
  }
}

void Lifecycle::Reset() {
  // Comes first, because last callbacks may still leave first frames and delayed calls behind,
  // which are then dropped.
  FreeDestroyed();
  dueFirstFrames.clear();
  delayedCalls.clear();
}

// Copies the tree without a single callback, so that the caller can still place it before
// BringToLife. References are handled in a second pass, because a field may point at a part that
// is copied later.
SceneObject& Lifecycle::CopyAsleep(const SceneObject& original, Scene& scene, Transform* parent) {
  std::unordered_map<const Referable*, Referable*> copies;
  std::vector<std::pair<const Component*, Component*>> components;
  SceneObject* root = nullptr;
  auto copyTree = [&](auto& self, const SceneObject& from, Transform* under) -> SceneObject& {
    SceneObject& to = NewObject(from.name, scene, under);
    if (!root) root = &to;
    // SetTag returns early when the tag is unchanged. Starting from an empty one makes sure that
    // the copy is entered in the tag table.
    to.tag.clear();
    to.SetTag(from.tag);
    to.layer = from.layer;
    to.activeSelf = from.activeSelf;
    to.transform.localPosition = from.transform.localPosition;
    to.transform.localRotation = from.transform.localRotation;
    to.transform.localScale = from.transform.localScale;
    copies[&from] = &to;
    copies[&from.transform] = &to.transform;
    for (const auto& component : from.components) {
      if (component->destroyed) continue;
      Component& copy = NewComponent(to, *component->type);
      copy.enabled = component->enabled;
      component->type->CopyFields(&copy, component.get());
      copies[component.get()] = &copy;
      components.emplace_back(component.get(), &copy);
    }
    for (Transform* child : from.transform.Children()) {
      const bool isCopy = child->object == root;  // its parent can lie inside the original
      if (!child->object->destroyed && !isCopy) self(self, *child->object, &to.transform);
    }
    return to;
  };
  SceneObject& copy = copyTree(copyTree, original, parent);
  for (auto& [from, to] : components) {
    to->type->EachReference(to, [&](void* reference, const ValueType& type) {
      // A reference to something inside the original turns to its copy: if a component of A names
      // the child B, the copied component names the copy of B. References to anything outside stay
      // as they are.
      auto inside = copies.find(type.GetReference(reference));
      if (inside != copies.end()) type.SetReference(reference, inside->second);
    });
  }
  return copy;
}

// --- Component

void Component::SetEnabled(bool on) {
  if (enabled == on) return;
  // Set before the call, as Lifecycle::Enable reads it.
  enabled = on;
  if (on) {
    EnableInTurn(*this);
  } else {
    Lifecycle::Disable(*this);
  }
}

bool Component::IsDestroyed() const { return destroyed; }

void Component::StopRoutine(std::string_view function) { RunningRoutine::StopNamed(*this, function); }
void Component::StopAllRoutines() { RunningRoutine::StopAll(*this); }

RoutineHandle Component::StartRoutine(Routine routine) {
  // During OnDestroyed a component is destroyed but still created, so it does not count as gone
  // yet.
  const bool isGone = destroyed && !created;
  if (!object || !object->IsActiveInHierarchy() || isGone) {
    Log::Warning("a routine was started on an inactive object and does not run", this);
    return {};
  }
  return RunningRoutine::Start(*this, std::move(routine));
}

RoutineHandle Component::Restart(RoutineHandle& handle, Routine routine) {
  // The old routine stops before the new one starts. If the start is refused, the handle ends up
  // empty.
  handle.Stop();
  return handle = StartRoutine(std::move(routine));
}

void Component::CallLater(float seconds, std::string_view name, std::function<void()> call) {
  delayedCalls.push_back(std::make_unique<DelayedCall>(
      DelayedCall{this, std::string(name), std::move(call), seconds, 0, Time::FrameCount()}));
}

// With an interval of 0 or less the method runs once. The method pointer is kept beside the call,
// so that CancelMethod and IsMethodPending can recognise it; the name is the same for all such
// calls.
void Component::Schedule(float seconds, float every, Method method) {
  delayedCalls.push_back(
      std::make_unique<DelayedCall>(DelayedCall{this, "a delayed call", [this, method] { (this->*method)(); },
                                                seconds, every, Time::FrameCount(), method}));
}

void Component::CancelMethod(Method method) {
  for (auto& call : delayedCalls) call->cancelled |= call->owner.Get() == this && call->method == method;
}

bool Component::IsMethodPending(Method method) const {
  for (auto& call : delayedCalls) {
    if (!call->cancelled && call->owner.Get() == this && call->method == method) return true;
  }
  return false;
}

// Intervals below shortestInterval are raised to it, since RunDelayedCalls runs a call as often as
// its interval fits into the frame.
void Component::CallRepeatedly(float firstAfter, float every, std::string_view name,
                               std::function<void()> call) {
  delayedCalls.push_back(
      std::make_unique<DelayedCall>(DelayedCall{this, std::string(name), std::move(call), firstAfter,
                                                std::max(every, shortestInterval), Time::FrameCount()}));
}

void Component::CancelCalls(std::string_view name) {
  for (auto& call : delayedCalls) call->cancelled |= call->owner.Get() == this && call->name == name;
}

void Component::CancelCalls() {
  for (auto& call : delayedCalls) call->cancelled |= call->owner.Get() == this;
}

bool Component::IsCallPending(std::string_view name) const {
  for (auto& call : delayedCalls) {
    if (!call->cancelled && call->owner.Get() == this && call->name == name) return true;
  }
  return false;
}

// --- SceneObject

namespace {
// Never freed, so that objects destroyed while the program's statics are torn down can still take
// themselves out.
std::unordered_map<std::string, std::vector<SceneObject*>>& Tagged() {
  static auto* tagged = new std::unordered_map<std::string, std::vector<SceneObject*>>();
  return *tagged;
}
}  // namespace

SceneObject::SceneObject(std::string_view name) : name(name), transform(this) {}

SceneObject::~SceneObject() {
  SetTag("");
  // The object's own components go before its children do.
  components.clear();
  while (!transform.children.empty()) delete transform.children.back()->object;
  auto leave = [](auto& list, auto* member) {
    // Searches from the back, because the loops that delete children and roots take the last one
    // each time and so find it at once.
    for (size_t i = list.size(); i-- > 0;) {
      if (list[i] == member) {
        list.erase(list.begin() + ptrdiff_t(i));
        return;
      }
    }
  };
  if (transform.parent) {
    leave(transform.parent->children, &transform);
  } else if (scene) {
    leave(scene->roots, this);
  }
}

SceneObject& SceneObject::Create(std::string_view name, Transform* parent) {
  SceneObject& object = Lifecycle::NewObject(name, Scenes::Active(), parent);
  SceneObject* root = &object;
  Lifecycle::BringToLife({&root, 1});
  return object;
}

std::string SceneObject::Path() const {
  std::string path = name;
  for (const Transform* above = transform.Parent(); above; above = above->Parent()) {
    path = above->object->name + "/" + path;
  }
  return path;
}

void SceneObject::SetTag(std::string_view newTag) {
  // Keeps an object from being entered twice under one tag.
  if (tag == newTag) return;
  if (!tag.empty()) std::erase(Tagged()[tag], this);
  tag = newTag;
  if (!tag.empty()) Tagged()[tag].push_back(this);
}

void SceneObject::SetLayer(int newLayer) {
  if (layer == newLayer) return;
  layer = newLayer;
  transform.Notify(TransformWatcher::LayerChanged);
}

void SceneObject::SetActive(bool on) {
  if (activeSelf == on) return;
  activeSelf = on;
  if (!on) {
    // Below an inactive parent the object is not active anyway, and changing its own flag is
    // enough.
    if (active) Lifecycle::Deactivate(*this);
    return;
  }
  // Objects that are still being built wait for the scene or template that they belong to.
  Transform* parent = transform.Parent();
  if (parent ? parent->object->active : scene && scene->isLoaded) {
    SceneObject* self = this;
    Lifecycle::BringToLife({&self, 1});
  }
}

// On an active object OnCreated runs before this returns, so the caller can set fields only after
// it. On an inactive one the component waits for BringToLife.
Component& SceneObject::AddComponent(const TypeInfo& type) {
  Component& component = Lifecycle::NewComponent(*this, type);
  if (active && !destroyed) {
    component.created = true;
    Guarded(component, &Component::OnCreated, "OnCreated");
    EnableInTurn(component);
  }
  return component;
}

Ref<SceneObject> SceneObject::Find(std::string_view path) const {
  Transform* found = transform.Find(path);
  return found ? found->object : nullptr;
}

Ref<SceneObject> SceneObject::FindByTag(std::string_view tag) {
  auto all = FindAllByTag(tag);
  return all.empty() ? nullptr : all.front();
}

std::vector<Ref<SceneObject>> SceneObject::FindAllByTag(std::string_view tag) {
  auto tagged = Tagged().find(std::string(tag));
  // A tag that was never used is not added to the table by asking for it.
  if (tagged == Tagged().end()) return {};
  std::vector<SceneObject*> found;
  for (SceneObject* object : tagged->second) {
    if (object->active) found.push_back(object);
  }
  if (found.size() > 1) {
    // In stored order: which root, which child of it, and so on.
    const std::vector<SceneObject*> roots = detail::LoadedRoots();
    std::vector<std::pair<std::vector<size_t>, SceneObject*>> places;
    for (SceneObject* object : found) {
      std::vector<size_t> place;
      const Transform* at = &object->transform;
      // Gathered from the object upwards and turned round below, so that the root counts first.
      // Child 2 of root 0 becomes 0, 2 and comes before root 1; a parent comes before its
      // children, being the shorter list.
      for (; at->Parent(); at = at->Parent()) place.push_back(at->SiblingIndex());
      place.push_back(size_t(std::ranges::find(roots, at->object) - roots.begin()));
      places.emplace_back(std::vector(place.rbegin(), place.rend()), object);
    }
    std::ranges::sort(places);
    for (size_t i = 0; i < places.size(); ++i) found[i] = places[i].second;
  }
  return {found.begin(), found.end()};
}

Ref<SceneObject> SceneObject::FindByPath(std::string_view path) {
  size_t slash = path.find('/');
  std::string_view first = path.substr(0, slash);
  for (SceneObject* root : detail::LoadedRoots()) {
    // Roots may share a name. When the rest of the path is not found below one, the search goes on
    // with the next.
    if (root->name != first) continue;
    if (slash == path.npos) return root;
    if (Ref<SceneObject> found = root->Find(path.substr(slash + 1))) return found;
  }
  return nullptr;
}

std::vector<Ref<Component>> SceneObject::FindAll(const TypeInfo& type, bool includeInactive) {
  std::vector<Ref<Component>> found;
  for (SceneObject* root : detail::LoadedRoots()) {
    root->VisitChildren<Component>(includeInactive, [&](Component& component) {
      if (component.type->Is(type)) found.push_back(component);
      return false;
    });
  }
  return found;
}

// Calls the operation on every component that has it, not just the first. The answer is true even
// if the operation threw, since it tells whether one was found.
bool SceneObject::Call(std::string_view operation, const Value& argument) {
  bool called = false;
  for (size_t i = 0; i < components.size(); ++i) {
    Component& component = *components[i];
    const Operation* found = component.type->FindOperation(operation);
    if (!found) continue;
    called = true;
    try {
      found->call(component, found->method, argument);
    } catch (...) {
      detail::ReportCallbackError(&component, found->name);
    }
  }
  return called;
}
bool SceneObject::Call(std::string_view operation) { return Call(operation, Value()); }

void SceneObject::MoveToScene(Scene& target) {
  if (transform.Parent()) throw std::logic_error("only root objects can change their scene: " + Path());
  if (scene == &target) return;
  ++Lifecycle::arrangement;
  std::erase(scene->roots, this);
  target.roots.push_back(this);
  // Every object holds its own scene pointer, so the whole branch has to be changed.
  EachBelow(*this, [&](SceneObject& object) { object.scene = &target; });
}

void Destroy(Ref<SceneObject> object) {
  if (!object) return;
  if (!object->IsDestroyed()) Lifecycle::MarkDestroyed(*object);
  // Queued even if it was already marked with its parent, so that undoing the parent's destruction
  // does not bring this one back.
  dyingObjects.push_back(object);
}

void Destroy(Ref<Component> component) {
  if (!component) return;
  if (!component->IsDestroyed()) Lifecycle::MarkDestroyed(*component);
  dyingComponents.push_back(component);
}

void Destroy(Ref<SceneObject> object, float afterSeconds) {
  if (!object) return;
  // The object itself is the owner, so the call lapses if the object is gone before the time is
  // up.
  delayedCalls.push_back(std::make_unique<DelayedCall>(
      DelayedCall{object, "Destroy", [object] { Destroy(object); }, afterSeconds, 0, Time::FrameCount()}));
}

SceneObject& Copy(const SceneObject& original, Transform* parent) {
  SceneObject* copy = &Lifecycle::CopyAsleep(original, Scenes::Active(), parent);
  Lifecycle::BringToLife({&copy, 1});
  return *copy;
}

SceneObject& Copy(const SceneObject& original, Vector3 position, const Quaternion& rotation,
                  Transform* parent) {
  SceneObject* copy = &Lifecycle::CopyAsleep(original, Scenes::Active(), parent);
  // Placed while still asleep, so OnCreated already sees the final position and rotation.
  copy->GetTransform().SetPosition(position);
  copy->GetTransform().SetRotation(rotation);
  Lifecycle::BringToLife({&copy, 1});
  return *copy;
}

namespace detail {

void ReportCallbackError(const Referable* owner, const char* callback) noexcept {
  std::string what = "unknown error";
  try {
    // Rethrows the exception being handled, to learn its type. This works only while a catch block
    // is active; without one the program would be terminated.
    throw;
  } catch (const std::exception& error) {
    what = error.what();
  } catch (...) {
  }
  Log::Error(std::string(callback) + " ended early: " + what, owner);
}

void CastTable::Learn(uint32_t typeIndex, int32_t offset) {
  // Grows to the full number of types in one step; the entries not learned yet are filled with
  // unknown.
  if (typeIndex >= offsets.size()) offsets.resize(Types::All().size(), unknown);
  offsets[typeIndex] = offset;
}

uint32_t TypeIndex(const TypeInfo& type) { return type.index; }

void ThrowNotInTable(const char* typeName) {
  throw std::logic_error(std::string("this class has no COMPONENT row in the type table: ") + typeName);
}

}  // namespace detail

}  // namespace engine
