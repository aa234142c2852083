#pragma once

#include <string>
#include <vector>

#include "engine/scene/Scene.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

class PlayingDialogEvent;

/// Begins a new game: two films play while the first level loads behind them. It lives on when the start
/// screen goes, until Ysra can walk.
class EventAction_BeginStory : public EventAction {
 public:
  static inline Ref<EventAction_BeginStory> Instance;
  static constexpr const char* ysrasHouseScene = "Level_1_1_YsrasHouse";

  /// A line that is spoken over the first film, which has no words of its own.
  struct TimedDialogue {
    Ref<PlayingDialogEvent> dialogEvent;
    float startTime = 0;  ///< seconds of the film
    bool hasPlayed = false;
  };

  std::string part1NoSubtitles, part2;  ///< the films
  std::vector<TimedDialogue> timedDialogues;

  /// Whoever skips the film does not want to hear its lines.
  void StopTimedDialogues();
  /// Gives the new game up for a fresh start screen.
  void InterruptFlowAndReturnToMenu();

  /// The sequence of desktops and consoles, which this edition does not start:
  /// the level is activated between the films.
  Routine StartNewGame();

  void OnCreated() override;

 protected:
  void ActivationTime() override;

 private:
  Routine StartNewGameOnMobile();
  void BeginIntro();
  Routine PlayTimedDialogues();
  Routine PlaySecondMovie();
  Routine ReplaceStartScreen();
  void EndIntro();
  Routine LoadBeginStoryScenes();
  Routine ActivateBeginStoryScenes();
  Routine InterruptFlow();
  static void PlayMovie(const std::string& movieName);

  static inline Ref<SceneOperation> ysrasHouseAsync;  ///< the level, held until the films are over
  bool hasBegun = false, isLoadingScenes = false;
};

}  // namespace VesperinYsra
