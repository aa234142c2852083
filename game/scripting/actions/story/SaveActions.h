#pragma once

#include <string>

#include "game/scripting/EventAction.h"

// Actions on the save: of the play-through, the profile, the settings, and the starts of chapters.

namespace VesperinYsra {

/// The active profile begins the story anew.
class EventAction_ClearSaveFile : public EventAction {
 protected:
  void ActivationTime() override;
};

/// Keeps changed settings, whatever becomes of the play-through.
class EventAction_FlushGameSettings : public EventAction {
 protected:
  void ActivationTime() override;
};

/// Goes to the start of a chapter. Never done: its scene is replaced.
class EventAction_LoadChapter : public EventAction {
 public:
  std::string chapterSavefilePath;  ///< below content/ChapterSaveFiles

  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;
};

class EventAction_LoadDiaryAndCollectibles : public EventAction {
 protected:
  void ActivationTime() override;
};

/// The story ended for the active profile.
class EventAction_SaveProfileCompletion : public EventAction {
 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
