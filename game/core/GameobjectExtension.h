#pragma once

#include <string>

#include "engine/audio/Sound.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

struct GameobjectExtension {
  /// Everything a designer wired on this object; nothing where there is no action.
  static void ActivateAllGameActions(const Ref<SceneObject>& object);
  /// Posts a sound event on the object's emitter.
  static void PlayAudioEvent(SceneObject& object, const std::string& eventName);
  /// Stops, pauses or resumes what such an event started.
  static void ExecuteActionOnAudioEvent(SceneObject& object, const std::string& eventName,
                                        Sound::Action action);
  static std::string GetHierarchyPath(const SceneObject& object) { return object.Path(); }
};

}  // namespace VesperinYsra
