#pragma once

namespace engine {

class Scene;

/// A static of this type is called for each scene that has been loaded in the background, while its objects still
/// sleep. What it does there is not left for the frame that brings them to life.
struct WhenSceneIsReady {
  explicit WhenSceneIsReady(void (*call)(Scene& scene));
};

}  // namespace engine
