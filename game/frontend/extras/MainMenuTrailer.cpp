#include "game/frontend/extras/MainMenuTrailer.h"

#include "engine/ui/Graphic.h"
#include "game/scripting/EventAction.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(MainMenuTrailer, MainMenuView) {
  FIELD(moviePlayer);
  FIELD(trailerName);
  FIELD(fadeTexture);
  FIELD(startMusic);
  FIELD(stopMusic);
  FIELD(fadeTime);
  FIELD(canvasOverFilm);
}

constexpr float restartPeriod = 110;  ///< seconds

void MainMenuTrailer::OnFirstFrame() {
  MainMenuView::OnFirstFrame();
  if (!moviePlayer) moviePlayer = GraphicsManager::Instance->moviePlayer;
  if (canvasOverFilm) canvasOverFilm->GetTransform().SetParent(nullptr);
}

void MainMenuTrailer::OnDestroyed() {
  if (canvasOverFilm) Destroy(canvasOverFilm);
}

void MainMenuTrailer::Show() {
  CancelCalls();
  StopAllRoutines();
  MainMenuView::Show();
  StartRoutine(PlayMovie());
  CallRepeatedly(fadeTime + restartPeriod, restartPeriod, &MainMenuTrailer::PlayMovieLooping);
}

void MainMenuTrailer::Hide(PostHideAction postHideAction) {
  MainMenuView::Hide(std::move(postHideAction));
  CancelCalls();
  StartRoutine(StopMovie());
}

Routine MainMenuTrailer::PlayMovie() {
  if (fadeTexture->color.a < 1) co_await FadeTexture(0, 1, fadeTime);
  moviePlayer->StopMovie();  // one from before, when the page was left and opened again at once
  moviePlayer->PlayMovie(trailerName);
  GameAction::ActivateAllGameActions(stopMusic);
  co_await FadeTexture(1, 0, fadeTime);
}

void MainMenuTrailer::PlayMovieLooping() {
  fadeTexture->color.a = 1;
  StartRoutine(PlayMovie());
}

Routine MainMenuTrailer::StopMovie() {
  co_await FadeTexture(0, 1, fadeTime);
  moviePlayer->StopMovie();
  GameAction::ActivateAllGameActions(startMusic);
  co_await FadeTexture(1, 0, fadeTime);
}

Routine MainMenuTrailer::FadeTexture(float startA, float targetA, float time) {
  return Tween(time, Time::UnscaledClock(),
               [=, this](float progress) { fadeTexture->color.a = Lerp(startA, targetA, progress); });
}

}  // namespace VesperinYsra
