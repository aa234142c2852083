#pragma once

namespace engine {

/// A scene is being read or built, which takes its share of each frame.
bool AreScenesLoading();

}  // namespace engine
