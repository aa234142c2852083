#pragma once

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

/// A line of a talk, a thought or a film, told while the game runs on. It starts like anything usable.
class PlayingEvent : public Interactable {
 public:
  using PlayingEventEvent = Event<PlayingEvent&>;
  PlayingEventEvent playingEventStarted;
  PlayingEventEvent playingEventFinished;  ///< before the completion lists run

  float startAfter = 0;  ///< seconds

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void ActionCompleted() override;
  bool EverCompletes() const override { return true; }
  /// Reads its texts; again at each change of the language.
  virtual void LoadLanguage() {}
  /// Makes it the game's current event, and busy.
  virtual void StartPlayEvent();
  virtual void EnablePause() {}
  void EventStarted() { playingEventStarted(*this); }

  void OnFrame() override;

 protected:
  void StopBeingCurrentEvent();
  /// For thoughts and films; a talk holds her as a whole.
  void LockPlayer();
  void UnlockPlayer();
  /// Slides the Zuvi into or out of the picture, if she has it.
  static void EnableZuviView(bool enabled);

 private:
  bool subscribedToLanguageLoading = false;
};

}  // namespace VesperinYsra
