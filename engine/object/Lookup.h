/*
 * Finds components by class or by interface. The searches go through Cast, which remembers for
 * each wanted type where it begins in each type of component, so that dynamic_cast is needed only
 * while a pair is still unknown. An object is searched alone, downwards with its children or
 * upwards through its parents, and the global searches go down from the roots of the loaded
 * scenes. The Component versions pass the question on to the object that they are on.
 */
#pragma once

#include "engine/object/SceneObject.h"

// How components and interfaces are found. Included by SceneObject.h.

namespace engine {

template <class T>
struct TypeOf;

namespace detail {

/// Where T begins in each type of component, so that a lookup is one comparison a component.
/// Filled on first use.
struct CastTable {
  // Both markers lie far from any real offset. A failed cast is remembered as none, so that it is
  // not tried again, while unknown asks for the first try.
  static constexpr int32_t unknown = INT32_MIN, none = INT32_MIN + 1;
  std::vector<int32_t> offsets;

  int32_t Offset(uint32_t typeIndex) const {
    // The table can be shorter than the number of types; an index past its end counts as not yet
    // learned.
    return typeIndex < offsets.size() ? offsets[typeIndex] : unknown;
  }
  void Learn(uint32_t typeIndex, int32_t offset);
};
// One table for each T, shared by all source files. It is constant-initialized, so lookups work
// even while other globals are still being constructed.
template <class T>
inline constinit CastTable castTable;

uint32_t TypeIndex(const TypeInfo& type);

// Relies on T lying at the same distance from the Component in all objects of one concrete type.
// If an interface begins 48 bytes further on, the first lookup learns 48 and later ones just add
// it. The component must not be null, and its type must name its concrete class, or the offset of
// another class would be used.
template <class T>
T* Cast(Component* component) {
  if constexpr (std::is_same_v<T, Component>) return component;
  uint32_t index = TypeIndex(*component->type);
  int32_t offset = castTable<T>.Offset(index);
  if (offset == CastTable::unknown) [[unlikely]] {
    T* result = dynamic_cast<T*>(component);
    offset = result ? int32_t(reinterpret_cast<char*>(result) - reinterpret_cast<char*>(component))
                    : CastTable::none;
    castTable<T>.Learn(index, offset);
  }
  return offset == CastTable::none ? nullptr
                                   : reinterpret_cast<T*>(reinterpret_cast<char*>(component) + offset);
}

[[noreturn]] void ThrowNotInTable(const char* typeName);
/// The root objects of all loaded scenes, in order.
std::vector<SceneObject*> LoadedRoots();

}  // namespace detail

template <class T>
const TypeInfo& SceneObject::TypeOfComponent() {
  // Stops before a null info is dereferenced. __PRETTY_FUNCTION__ contains the name of T, which
  // the error can then show.
  if (!TypeOf<T>::info) detail::ThrowNotInTable(__PRETTY_FUNCTION__);
  return *TypeOf<T>::info;
}

template <class T>
Ref<T> SceneObject::GetComponent() const {
  // The transform is a member of the object, so it is answered without a search. The const_cast is
  // needed because the lookup is const but hands out a changeable target.
  if constexpr (std::is_same_v<T, Transform>) {
    return const_cast<Transform*>(&transform);
  } else {
    for (const auto& component : components) {
      if (T* found = detail::Cast<T>(component.get())) return found;
    }
    return nullptr;
  }
}

template <class T>
std::vector<Ref<T>> SceneObject::GetComponents() const {
  std::vector<Ref<T>> found;
  for (const auto& component : components) {
    if (T* match = detail::Cast<T>(component.get())) found.push_back(match);
  }
  return found;
}

/// Visits the components of a type here and below until one is accepted.
template <class T, class Visit>
bool SceneObject::VisitChildren(bool includeInactive, Visit&& visit) const {
  // Tested again at each level, so an inactive object hides itself and everything below it, even
  // children that are active themselves.
  if (!includeInactive && !active) return false;
  for (const auto& component : components) {
    T* match = detail::Cast<T>(component.get());
    if (match && visit(*match)) return true;
  }
  // Own components come first, then each child with its whole subtree. An accepted match is passed
  // up through all levels and ends the search.
  for (Transform* child : transform.Children()) {
    if (child->object->template VisitChildren<T>(includeInactive, visit)) return true;
  }
  return false;
}

template <class T>
Ref<T> SceneObject::GetComponentInChildren(bool includeInactive) const {
  Ref<T> found;
  // The comma expression stores the match and answers true, which ends the search at the first
  // one.
  VisitChildren<T>(includeInactive, [&](T& match) { return found = match, true; });
  return found;
}

template <class T>
std::vector<Ref<T>> SceneObject::GetComponentsInChildren(bool includeInactive) const {
  std::vector<Ref<T>> found;
  // Answering false keeps the search going, so that all matches are collected.
  VisitChildren<T>(includeInactive, [&](T& match) { return found.push_back(match), false; });
  return found;
}

template <class T>
Ref<T> SceneObject::GetComponentInParent() const {
  // Begins at the object itself, so its own component wins over one of a parent. Whether the
  // objects are active plays no part.
  for (const Transform* at = &transform; at; at = at->Parent()) {
    if (Ref<T> found = at->object->template GetComponent<T>()) return found;
  }
  return nullptr;
}

template <class T>
std::vector<Ref<T>> SceneObject::FindAll(bool includeInactive) {
  std::vector<Ref<T>> found;
  for (SceneObject* root : detail::LoadedRoots()) {
    root->template VisitChildren<T>(includeInactive, [&](T& match) { return found.push_back(match), false; });
  }
  return found;
}

template <class T>
Ref<T> SceneObject::FindFirst(bool includeInactive) {
  Ref<T> found;
  for (SceneObject* root : detail::LoadedRoots()) {
    if (root->template VisitChildren<T>(includeInactive, [&](T& match) { return found = match, true; }))
      break;
  }
  return found;
}

template <class T>
Ref<T> Component::GetComponent() const {
  return object->GetComponent<T>();
}
template <class T>
std::vector<Ref<T>> Component::GetComponents() const {
  return object->GetComponents<T>();
}
template <class T>
Ref<T> Component::GetComponentInChildren(bool includeInactive) const {
  return object->GetComponentInChildren<T>(includeInactive);
}
template <class T>
std::vector<Ref<T>> Component::GetComponentsInChildren(bool includeInactive) const {
  return object->GetComponentsInChildren<T>(includeInactive);
}
template <class T>
Ref<T> Component::GetComponentInParent() const {
  return object->GetComponentInParent<T>();
}

template <class T>
T& CopyOf(const T& component, Transform* parent) {
  const auto& originals = component.object->Components();
  // The place in the list identifies the counterpart: the third component of the original is the
  // third of the copy. The component must be in the list of its own object, as the search has no
  // other end.
  size_t index = 0;
  while (originals[index].get() != static_cast<const Component*>(&component)) ++index;
  return static_cast<T&>(*Copy(*component.object, parent).Components()[index]);
}

}  // namespace engine
