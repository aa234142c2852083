#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/Event.h"
#include "engine/object/Ref.h"
#include "engine/object/Routine.h"

namespace engine {

class Camera;
class Collider2D;
class RenderTexture;
class RunningRoutine;
class SceneObject;
class Transform;
struct Collision2D;
struct TypeInfo;

/// A behaviour of a scene object. Classes derive from it, override the callbacks that they need, and name
/// themselves in the type table with COMPONENT (TypeTable.h).
class Component : public Referable {
 public:
  /// The object and transform that this is part of.
  /// Set before any callback; valid as long as the component lives.
  SceneObject* object = nullptr;
  Transform* transform = nullptr;
  const TypeInfo* type = nullptr;

  bool IsEnabled() const { return enabled; }
  void SetEnabled(bool on);
  /// Enabled, on an object that is active with all above it, and not destroyed.
  bool IsActiveAndEnabled() const { return live; }
  bool IsDestroyed() const;
  /// After OnDisabled; for helpers of a component that must end with it.
  Event<> BecameDisabled;

  // Life. All run on the main thread; what they throw is logged and ends only the callback.
  virtual void OnCreated() {}
  virtual void OnEnabled() {}
  virtual void OnFirstFrame() {}
  virtual void OnPhysicsStep() {}
  virtual void OnFrame() {}
  virtual void OnLateFrame() {}
  virtual void OnDisabled() {}
  virtual void OnDestroyed() {}
  /// The object went inactive: after every OnDisabled of it.
  virtual void OnDeactivated() {}

  // Physics: reported to the components beside each collider and beside its body.
  virtual void OnTriggerEnter(Collider2D& /*own*/, Collider2D& /*other*/) {}
  virtual void OnTriggerStay(Collider2D& /*own*/, Collider2D& /*other*/) {}
  virtual void OnTriggerExit(Collider2D& /*own*/, Collider2D& /*other*/) {}
  virtual void OnCollisionEnter(const Collision2D&) {}
  virtual void OnCollisionStay(const Collision2D&) {}
  virtual void OnCollisionExit(const Collision2D&) {}

  // Drawing: to the components beside a renderer.
  virtual void OnBecameVisible() {}
  virtual void OnBecameInvisible() {}
  virtual void OnWillDraw(Camera&) {}
  // Drawing: to the components beside a camera.
  virtual void OnBeforeVisibility() {}
  virtual void OnBeforeDrawing() {}
  virtual void OnAfterDrawing() {}
  /// Works on the camera's picture: reads `from`, fills `to`.
  virtual void OnPicture(RenderTexture& /*from*/, RenderTexture& /*to*/) {}

  // The application.
  virtual void OnFocusChanged(bool /*hasFocus*/) {}
  virtual void OnQuit() {}

  /// Runs to the first wait inside this call. On an inactive object it logs and does nothing.
  RoutineHandle StartRoutine(Routine routine);
  /// Stops the routine of the handle, and starts this one in its place.
  RoutineHandle Restart(RoutineHandle& handle, Routine routine);
  void StopRoutine(RoutineHandle routine) { routine.Stop(); }
  void StopRoutine(std::string_view function);
  void StopAllRoutines();

  /// Calls later in scaled time. Only cancelling or destruction ends them.
  ///     CallLater(fadeTime, &CameraFader::FadeIn);
  template <class Class>
  void CallLater(float seconds, void (Class::*method)()) {
    Schedule(seconds, 0, AsMethod(method));
  }
  template <class Class>
  void CallRepeatedly(float firstAfter, float every, void (Class::*method)()) {
    Schedule(firstAfter, every > shortestInterval ? every : shortestInterval, AsMethod(method));
  }
  template <class Class>
  void CancelCalls(void (Class::*method)()) {
    CancelMethod(AsMethod(method));
  }
  template <class Class>
  bool IsCallPending(void (Class::*method)()) const {
    return IsMethodPending(AsMethod(method));
  }
  /// The same for any function, under a name.
  void CallLater(float seconds, std::string_view name, std::function<void()> call);
  void CallRepeatedly(float firstAfter, float every, std::string_view name, std::function<void()> call);
  void CancelCalls(std::string_view name);
  bool IsCallPending(std::string_view name) const;
  void CancelCalls();

  /// The first component of this type or interface on the object; none where there is none.
  template <class T>
  Ref<T> GetComponent() const;
  template <class T>
  std::vector<Ref<T>> GetComponents() const;
  /// On the object itself, then below it, in stored order.
  template <class T>
  Ref<T> GetComponentInChildren(bool includeInactive = false) const;
  template <class T>
  std::vector<Ref<T>> GetComponentsInChildren(bool includeInactive = false) const;
  /// On the object itself, then above it.
  template <class T>
  Ref<T> GetComponentInParent() const;

 protected:
  Component() = default;

 private:
  friend class SceneObject;
  friend class RunningRoutine;
  friend struct Lifecycle;

  using Method = void (Component::*)();
  static constexpr float shortestInterval = 0.001f;  ///< seconds between repeated calls

  template <class Class>
  static Method AsMethod(void (Class::*method)()) {
    return static_cast<Method>(method);
  }
  void Schedule(float seconds, float every, Method method);
  void CancelMethod(Method method);
  bool IsMethodPending(Method method) const;

  bool enabled = true;
  bool created = false;
  bool live = false;
  bool firstFrameDone = false;
  bool destroyed = false;
  int32_t places[3] = {-1, -1, -1};  ///< in the lists of physics steps, frames and late frames
  RunningRoutine* routines = nullptr;
};

}  // namespace engine

#include "engine/object/SceneObject.h"
