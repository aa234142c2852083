#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/Component.h"
#include "engine/object/Transform.h"

namespace engine {

class Scene;

/// A thing in a scene: a name, a place, and the components that make it what it is.
class SceneObject final : public Referable {
 public:
  std::string name;

  /// A new object in the active scene, or below a parent.
  static SceneObject& Create(std::string_view name, Transform* parent = nullptr);

  Transform& GetTransform() { return transform; }
  const Transform& GetTransform() const { return transform; }
  Scene* GetScene() const { return scene; }
  /// "Yard/House/Door", for logs and plays.
  std::string Path() const;

  const std::string& Tag() const { return tag; }
  void SetTag(std::string_view newTag);
  bool HasTag(std::string_view which) const { return tag == which; }
  int Layer() const { return layer; }
  void SetLayer(int newLayer);

  bool IsActiveSelf() const { return activeSelf; }
  bool IsActiveInHierarchy() const { return active; }
  void SetActive(bool on);
  bool IsDestroyed() const { return destroyed; }

  template <class T>
  T& AddComponent() {
    return static_cast<T&>(AddComponent(TypeOfComponent<T>()));
  }
  Component& AddComponent(const TypeInfo& type);
  const std::vector<std::unique_ptr<Component>>& Components() const { return components; }

  template <class T>
  Ref<T> GetComponent() const;
  template <class T>
  std::vector<Ref<T>> GetComponents() const;
  template <class T>
  Ref<T> GetComponentInChildren(bool includeInactive = false) const;
  template <class T>
  std::vector<Ref<T>> GetComponentsInChildren(bool includeInactive = false) const;
  template <class T>
  Ref<T> GetComponentInParent() const;

  /// Below this object: a child's name, or a path of names.
  Ref<SceneObject> Find(std::string_view path) const;
  /// The first active object with this tag, and all of them, in all loaded scenes.
  static Ref<SceneObject> FindByTag(std::string_view tag);
  static std::vector<Ref<SceneObject>> FindAllByTag(std::string_view tag);
  /// The first object that a path from a scene's root leads to, in all loaded scenes, active or not.
  static Ref<SceneObject> FindByPath(std::string_view path);
  /// All components of a type in all loaded scenes, in stored order.
  template <class T>
  static std::vector<Ref<T>> FindAll(bool includeInactive = false);
  template <class T>
  static Ref<T> FindFirst(bool includeInactive = false);
  /// Also for types that are known only by name.
  static std::vector<Ref<Component>> FindAll(const TypeInfo& type, bool includeInactive = false);

  /// Calls an operation on every component here that has it. Where none has it, nothing happens.
  bool Call(std::string_view operation, const struct Value& argument);
  bool Call(std::string_view operation);

  /// Keeps this root object across scene loads.
  void KeepAcrossScenes();
  void MoveToScene(Scene& scene);

  ~SceneObject() override;

 private:
  friend class Component;
  friend class Scene;
  friend class Transform;
  friend struct Lifecycle;

  explicit SceneObject(std::string_view name);
  template <class T>
  static const TypeInfo& TypeOfComponent();
  template <class T, class Visit>
  bool VisitChildren(bool includeInactive, Visit&& visit) const;

  Transform transform;
  std::vector<std::unique_ptr<Component>> components;
  Scene* scene = nullptr;
  std::string tag;
  int layer = 0;
  bool activeSelf = true;
  bool active = false;
  bool destroyed = false;
};

/// Ends an object or component at the end of this frame; until then it works. Twice, or none, is harmless.
void Destroy(Ref<SceneObject> object);
void Destroy(Ref<Component> component);
void Destroy(Ref<SceneObject> object, float afterSeconds);

/// A copy of an object with all that lies below it. References inside it point inside the copy.
/// Runs the callbacks of the copy unless the original, or the new parent, is inactive.
SceneObject& Copy(const SceneObject& original, Transform* parent = nullptr);
SceneObject& Copy(const SceneObject& original, Vector3 position, const Quaternion& rotation = {},
                  Transform* parent = nullptr);

/// A copy of the whole object that this component is on; answers the same component of the copy.
template <class T>
T& CopyOf(const T& component, Transform* parent = nullptr);

}  // namespace engine

#include "engine/object/Lookup.h"
