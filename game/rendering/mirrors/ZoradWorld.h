#pragma once

#include <map>

#include "game/rendering/mirrors/RenderBuffer.h"

namespace VesperinYsra {

/// The other world of a scene: a place of its own, seen in special mirrors. Its camera moves with that of the
/// game, and draws only while somebody looks in.
class ZoradWorld : public RenderBuffer {
 public:
  /// By scene name.
  static inline Global<std::map<std::string, Ref<ZoradWorld>>> Instances;

  Ref<SceneObject> ActiveEnvironment;
  bool fixedZposition = true;
  Vector2 lowerLeftBoundary, upperRightBoundary;  ///< what can be seen at most, relative to the object
  float smoothTime = 0;
  Ref<Transform> zoradSprite;  ///< at its depth the boundaries hold
  int mirrorCount = 0;         ///< of those that are seen

  void RegisterMirror();
  void UnregisterMirror();
  void StartRendering();
  void StopRendering();
  void StartRenderingEnvironment(Ref<SceneObject> environment);
  void StopRenderingEnvironment();

  void OnFirstFrame() override;
  void OnLateFrame() override;
  void OnDestroyed() override;

 private:
  std::string sceneName;
  Vector3 offsetBuffer;  ///< from the gameplay camera
  Vector3 velocity;
};

}  // namespace VesperinYsra
