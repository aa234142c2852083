#pragma once

#include <functional>
#include <string>
#include <vector>

#include "game/narrative/dialogue/PlayingDialogEvent.h"
#include "game/services/movies/MovieName.h"

namespace engine {
class RawImage;
}

namespace VesperinYsra {

/// Something that Ysra did in one of two ways, with a film for each. Its talks are templates: `@talks/NAME`.
class CommittedAction : public Asset {
 public:
  Ref<GameFlow::KeyVariable> key;
  bool goodValue = true;  ///< whether it was good when the key is set
  MovieName goodMovieName, badMovieName;
  float goodMovieVolume = 1, badMovieVolume = 1;
  Ref<PlayingDialogEvent> goodMovieDialog, badMovieDialog;  ///< spoken over the film
  bool picked = false;                                      ///< a question has taken it

  bool IsGood() const;
};

/// Holds Ysra's answers in court against what she really did, shows the films of her deeds, and then starts
/// the ending for the honest or for the hypocrite.
class InterrogationOutcomeSystem : public Component {
 public:
  struct SelectedMovie {
    enum class Outcome { HonestGood = 0, HonestBad = 1, Hypercrite = 2 };

    Outcome outcome = Outcome::HonestGood;
    std::string movieName;
    float movieVolume = 1;
    Ref<PlayingDialogEvent> movieDialog;
    Ref<GameAction> actionsBefore, actionsOnComment, actionsOnContextualization, actionsAfter, contextAnswer;
  };

  struct QuestionOutcome {
    using QuestionOutcomeResolved = Event<const SelectedMovie&>;
    QuestionOutcomeResolved FoundMovie;

    Ref<PlayingDialogEvent> goodAnswer, badAnswer;
    // Before the film, in this order. All but the first and the last are waited for.
    Ref<GameAction> actionsBefore, actionsOnContextualization;
    Ref<GameAction> goodAnswerContext, badAnswerContext;
    Ref<GameAction> actionsOnHonestGood, actionsOnHonestBad, actionsOnHypercrite;
    Ref<GameAction> actionsAfter;
    std::vector<Ref<CommittedAction>> committedActions;
    Ref<GameAction> contextAnswer;  ///< of the answer that she gave

    /// Takes the first deed that contradicts the answer, or else the first that agrees with it.
    void FindAction(bool findGood);
  };

  Ref<RawImage> blackTexture;  ///< behind the films
  std::vector<QuestionOutcome> questionOutcomeList;
  int maxAllowedHypocritical = 1;
  Ref<PlayingDialogEvent> honestDialog, hypocriticalDialog;

  std::vector<SelectedMovie> selectedMovies;
  int hypocriticalAmount = 0;
  Event<> FinishedPlayingMovies;  ///< also when it is switched off meanwhile

  /// Without an image, on the whole screen.
  void PlayMovies(Ref<RawImage> movieImage);

  void OnFirstFrame() override;
  void OnDisabled() override;
  void OnDestroyed() override { ForgetPickedDeeds(); }

 private:
  void FoundMovie(const SelectedMovie& selectedMovie);
  void ForgetPickedDeeds();
  Routine ShowMovies(Ref<RawImage> movieImage);
  Routine ShowMovie(SelectedMovie movie, Ref<RawImage> movieImage);
  Routine ActivateAndWaitForAction(Ref<GameAction> gameAction);
  void ActionIsDone(GameAction&) { actionIsCompleted = true; }

  bool actionIsCompleted = false;
  bool isShowingMovies = false, isShowingMovie = false;
};

}  // namespace VesperinYsra
