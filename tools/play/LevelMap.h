#pragma once

#include <filesystem>
#include <string>

namespace play {

/// Draws a level as it begins, in rows from left to right: its art, and over that its colliders, triggers, camera
/// zones and checkpoints, with rulers in the coordinates of its file. Throws for a mistake in the scene.
void DrawLevelMap(const std::string& sceneName, const std::filesystem::path& pngFile);

}  // namespace play
