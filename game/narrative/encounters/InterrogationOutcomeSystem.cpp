#include "game/narrative/encounters/InterrogationOutcomeSystem.h"

#include "engine/scene/Scene.h"
#include "engine/ui/Graphic.h"
#include "game/core/GameManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

RECORD(CommittedAction, Asset) {
  FIELD(key);
  FIELD(goodValue);
  FIELD(goodMovieName);
  FIELD(goodMovieVolume);
  FIELD(goodMovieDialog);
  FIELD(badMovieName);
  FIELD(badMovieVolume);
  FIELD(badMovieDialog);
}

RECORD(InterrogationOutcomeSystem::QuestionOutcome) {
  FIELD(goodAnswer);
  FIELD(badAnswer);
  FIELD(goodAnswerContext);
  FIELD(badAnswerContext);
  FIELD(actionsBefore);
  FIELD(actionsOnContextualization);
  FIELD(actionsOnHonestGood);
  FIELD(actionsOnHonestBad);
  FIELD(actionsOnHypercrite);
  FIELD(actionsAfter);
  FIELD(committedActions);
}

COMPONENT(InterrogationOutcomeSystem, Component) {
  FIELD(blackTexture);
  FIELD(questionOutcomeList);
  FIELD(maxAllowedHypocritical);
  FIELD(honestDialog);
  FIELD(hypocriticalDialog);
  STATE(hypocriticalAmount);
}

namespace {

constexpr auto provisional = KeyValueData::KeyType::Provisional;

MoviePlayer& Films() { return *GraphicsManager::Instance->moviePlayer; }

bool CanBeShown(const CommittedAction& deed) {
  return SaveManager::Instance->HasValue(deed.key->variableName, provisional) && !deed.picked &&
         !(deed.IsGood() ? deed.goodMovieName : deed.badMovieName).empty();
}

}  // namespace

bool CommittedAction::IsGood() const {
  return (SaveManager::Instance->GetValue(key->variableName, provisional) != 0) == goodValue;
}

// --- The questions

void InterrogationOutcomeSystem::OnFirstFrame() {
  GameManager::Instance->OnHardLoadReset.Add(this, &InterrogationOutcomeSystem::ForgetPickedDeeds);
  for (size_t index = 0; index < questionOutcomeList.size(); ++index) {
    QuestionOutcome& question = questionOutcomeList[index];
    const auto resolveAs = [this, index](bool good) {
      return [this, index, good](PlayingDialogEvent&) { questionOutcomeList.at(index).FindAction(good); };
    };
    question.goodAnswer->StartedPlaying.Add(this, resolveAs(true));
    question.badAnswer->StartedPlaying.Add(this, resolveAs(false));
    question.FoundMovie.Add(this, &InterrogationOutcomeSystem::FoundMovie);
  }
}

void InterrogationOutcomeSystem::QuestionOutcome::FindAction(bool findGood) {
  contextAnswer = findGood ? goodAnswerContext : badAnswerContext;
  Ref<CommittedAction> found;
  for (const Ref<CommittedAction>& deed : committedActions) {
    if (!CanBeShown(*deed)) continue;
    const bool contradicts = deed->IsGood() != findGood;
    if (contradicts || !found) found = deed;
    if (contradicts) break;
  }
  if (!found) return;

  using enum SelectedMovie::Outcome;
  const bool good = found->IsGood(), honest = good == findGood;
  FoundMovie({
      .outcome = !honest ? Hypercrite : (good ? HonestGood : HonestBad),
      .movieName = good ? found->goodMovieName : found->badMovieName,
      .movieVolume = good ? found->goodMovieVolume : found->badMovieVolume,
      .movieDialog = good ? found->goodMovieDialog : found->badMovieDialog,
      .actionsBefore = actionsBefore,
      .actionsOnComment = !honest ? actionsOnHypercrite : (good ? actionsOnHonestGood : actionsOnHonestBad),
      .actionsOnContextualization = actionsOnContextualization,
      .actionsAfter = actionsAfter,
      .contextAnswer = contextAnswer,
  });
  found->picked = true;
}

void InterrogationOutcomeSystem::FoundMovie(const SelectedMovie& selectedMovie) {
  selectedMovies.push_back(selectedMovie);
  if (selectedMovie.outcome == SelectedMovie::Outcome::Hypercrite) ++hypocriticalAmount;
}

/// Deeds are shared records, which outlive the play-through.
void InterrogationOutcomeSystem::ForgetPickedDeeds() {
  for (const QuestionOutcome& question : questionOutcomeList) {
    for (const Ref<CommittedAction>& deed : question.committedActions) {
      if (deed) deed->picked = false;
    }
  }
}

// --- The films

void InterrogationOutcomeSystem::PlayMovies(Ref<RawImage> movieImage) {
  StartRoutine(ShowMovies(movieImage ? movieImage : Films().FullscreenImage()));
}

Routine InterrogationOutcomeSystem::ShowMovies(Ref<RawImage> movieImage) {
  isShowingMovies = true;
  if (blackTexture) blackTexture->SetEnabled(true);
  for (size_t index = 0; index < selectedMovies.size(); ++index)
    co_await ShowMovie(selectedMovies[index], movieImage);
  Films().StopMovie();
  if (blackTexture) blackTexture->SetEnabled(false);
  movieImage->SetEnabled(false);
  isShowingMovies = false;
  FinishedPlayingMovies();
  const Ref<PlayingDialogEvent> ending =
      hypocriticalAmount > maxAllowedHypocritical ? hypocriticalDialog : honestDialog;
  if (ending) ending->Activate();
}

Routine InterrogationOutcomeSystem::ShowMovie(SelectedMovie movie, Ref<RawImage> movieImage) {
  GameAction::ActivateAllGameActions(movie.actionsBefore);
  co_await ActivateAndWaitForAction(movie.actionsOnContextualization);
  co_await ActivateAndWaitForAction(movie.contextAnswer);
  co_await ActivateAndWaitForAction(movie.actionsOnComment);
  GameAction::ActivateAllGameActions(movie.actionsAfter);

  movieImage->SetEnabled(false);
  Films().shouldLoop = false;
  Films().PlayMovie(movie.movieName, movieImage, movie.movieVolume);
  isShowingMovie = true;
  // One that cannot be played ends without a picture.
  co_await Until([movieImage] { return movieImage->IsEnabled() || !Films().isPlaying; });
  if (movie.movieDialog && Films().isPlaying) {
    const bool isTemplate = !movie.movieDialog->object->IsActiveInHierarchy();
    (isTemplate ? CopyOf(*movie.movieDialog, transform) : *movie.movieDialog).Activate();
  }
  co_await Until([] { return !Films().isPlaying; });
  isShowingMovie = false;
  movieImage->SetEnabled(false);
}

Routine InterrogationOutcomeSystem::ActivateAndWaitForAction(Ref<GameAction> gameAction) {
  if (!gameAction) co_return;
  actionIsCompleted = false;
  gameAction->ActionIsDone.Add(this, &InterrogationOutcomeSystem::ActionIsDone);
  // A talk that another one cuts off is over without that.
  gameAction->CompletionOfWhole().Add(this, &InterrogationOutcomeSystem::ActionIsDone);
  GameAction::ActivateAllGameActions(gameAction);
  co_await Until([this, gameAction] {
    return actionIsCompleted || !gameAction || !gameAction->object->IsActiveInHierarchy();
  });
  if (!gameAction) co_return;
  gameAction->ActionIsDone.RemoveAll(this);
  gameAction->CompletionOfWhole().RemoveAll(this);
}

void InterrogationOutcomeSystem::OnDisabled() {
  if (std::exchange(isShowingMovie, false) && GraphicsManager::Instance)
    GraphicsManager::Instance->StopMovie();
  if (std::exchange(isShowingMovies, false) && !object->GetScene()->isUnloading) FinishedPlayingMovies();
}

}  // namespace VesperinYsra
