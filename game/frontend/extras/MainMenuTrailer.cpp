/*
 * Plays a film on a page, with a texture that fades over each cut. Show starts PlayMovie and a
 * repeating call that plays the film anew; Hide cancels both and lets StopMovie cover the film,
 * stop it and bring the menu back. isMusicStopped pairs the two music actions across both
 * routines.
 */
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
  // Without a parent the canvas would not go away together with the page.
  if (canvasOverFilm) Destroy(canvasOverFilm);
}

void MainMenuTrailer::Show() {
  // Both come before the base Show, whose own routines would otherwise be stopped as well.
  CancelCalls();
  StopAllRoutines();
  MainMenuView::Show();
  playing = StartRoutine(PlayMovie());
  // The fade before the film is added once: with a fadeTime of 1 the film starts after about 1
  // second and again at 111 and 221.
  CallRepeatedly(fadeTime + restartPeriod, restartPeriod, &MainMenuTrailer::PlayMovieLooping);
}

void MainMenuTrailer::Hide(PostHideAction postHideAction) {
  MainMenuView::Hide(std::move(postHideAction));
  CancelCalls();
  playing.Stop();  // or a film would flash up behind a page that is left at once
  StartRoutine(StopMovie());
}

Routine MainMenuTrailer::PlayMovie() {
  if (fadeTexture->color.a < 1) co_await FadeTexture(1);
  moviePlayer->StopMovie();  // one from before, when the page was left and opened again at once
  moviePlayer->PlayMovie(trailerName);
  // Only the first film since the music last played triggers the action, not the repetitions.
  if (!std::exchange(isMusicStopped, true)) GameAction::ActivateAllGameActions(stopMusic);
  co_await FadeTexture(0);
}

void MainMenuTrailer::PlayMovieLooping() {
  // With the cover opaque at once, PlayMovie skips its first fade and the restart stays on time.
  fadeTexture->color.a = 1;
  playing = StartRoutine(PlayMovie());
}

Routine MainMenuTrailer::StopMovie() {
  co_await FadeTexture(1);
  moviePlayer->StopMovie();
  if (std::exchange(isMusicStopped, false)) GameAction::ActivateAllGameActions(startMusic);
  co_await FadeTexture(0);
}

Routine MainMenuTrailer::FadeTexture(float targetA) {
  return FadeGUIElement(Ref<Graphic>(fadeTexture), targetA, fadeTime);
}

}  // namespace VesperinYsra
