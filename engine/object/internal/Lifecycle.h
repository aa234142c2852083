#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "engine/object/Ref.h"

namespace engine {

class Component;
class Scene;
class SceneObject;
class Transform;
struct TypeInfo;

/// How objects are started, called in each frame, and destroyed. For the engine's own use.
struct Lifecycle {
  // Building: objects that sleep, with no callback until BringToLife.
  static SceneObject& NewObject(std::string_view name, Scene& scene, Transform* parent = nullptr);
  static Component& NewComponent(SceneObject& object, const TypeInfo& type);
  static SceneObject& CopyAsleep(const SceneObject& original, Scene& scene, Transform* parent = nullptr);
  /// Two sweeps, each depth first: OnCreated of all, then OnEnabled of all. What lies under an inactive
  /// object sleeps on.
  static void BringToLife(std::span<SceneObject* const> roots);

  static void RunFirstFrames();
  static void RunPhysicsSteps();
  static void RunFrames();
  static void RunLateFrames();
  static void RunDelayedCalls();

  /// What was destroyed goes away, with its last callbacks.
  static void FreeDestroyed();
  /// All objects of these scenes go, with their last callbacks, and whatever these made there.
  static void DestroyScenes(std::span<const Ref<Scene>> scenes);
  static void Reset();
  /// Another number after every change of parents or of places among siblings.
  static inline uint32_t arrangement = 0;

  // Single steps, used by Component and SceneObject.
  static void Enable(Component& component);
  static void Disable(Component& component);
  static void JoinFrames(Component& component);
  static void LeaveFrames(Component& component);
  static void Deactivate(SceneObject& root);
  static void MarkDestroyed(SceneObject& root);
  static void MarkDestroyed(Component& component);
  /// What is taken out of a destroyed object before that goes away lives on,
  /// unless it was destroyed itself.
  static void UndoDestruction(SceneObject& root);
  /// The last callback of all that lies there. Others can still refer to it until it is deleted.
  static void End(SceneObject& root);
  static void End(Component& component);
  static void RunCallList(int phase);
};

}  // namespace engine
