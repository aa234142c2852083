#pragma once

#include <string>

#include "game/frontend/framework/MainMenuView.h"
#include "game/services/movies/MovieName.h"

namespace VesperinYsra {

class MoviePlayer;

/// A page that plays the trailer over the whole screen, again and again, in place of the menu's music.
class MainMenuTrailer : public MainMenuView {
 public:
  Ref<MoviePlayer> moviePlayer;  ///< the overlay's where none is given
  MovieName trailerName;
  Ref<Image> fadeTexture;  ///< covers the beginning and the end of the film
  Ref<EventAction> startMusic, stopMusic;
  float fadeTime = 1;  ///< real seconds
  /// A film switches the menu's camera off. This canvas, with the cover, is taken out of the menu to stay in sight.
  Ref<SceneObject> canvasOverFilm;

  void Show() override;
  void Hide(PostHideAction postHideAction = {}) override;
  void OnFirstFrame() override;
  void OnDestroyed() override;

 private:
  Routine PlayMovie();
  void PlayMovieLooping();
  Routine StopMovie();
  Routine FadeTexture(float targetA);

  RoutineHandle playing;
  bool isMusicStopped = false;
};

}  // namespace VesperinYsra
