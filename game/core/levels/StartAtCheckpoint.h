#pragma once

#include <string>

namespace VesperinYsra {

/// For those who write levels: begins a level as "Continue" would at one of its checkpoints, named by its object
/// or by the story step that records it. The story is done up to that step; machines and keys are as the save
/// has them. In a scene that is no level of the game, the player is only put there, and any object will do.
///
/// Throws for a mistake in the scene, and when it has no such place.
void StartAtCheckpoint(const std::string& sceneName, const std::string& place);

}  // namespace VesperinYsra
