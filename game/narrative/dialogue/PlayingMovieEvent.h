#pragma once

#include <string>

#include "game/narrative/dialogue/PlayingEvent.h"
#include "game/services/movies/MovieName.h"

namespace engine {
class RawImage;
}

namespace VesperinYsra {

/// A film within a level.
class PlayingMovieEvent : public PlayingEvent {
 public:
  bool loop = false;  ///< until it is stopped
  bool lockMovement = false;
  bool lockCamera = false;
  MovieName movieName;
  float volume = 1;
  Ref<SceneObject> targetImageObject;  ///< none: the whole screen

  /// What a film can be shown on; none unless that is the object's only graphic.
  static Ref<RawImage> MovieImageOf(const SceneObject& imageObject);

  void StartPlayEvent() override;
  void OnDestroyed() override;

 private:
  void MovieIsDone();
  void ReleaseLocks();

  bool isPlaying = false;
};

}  // namespace VesperinYsra
