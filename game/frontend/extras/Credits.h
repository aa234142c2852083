#pragma once

#include "game/common/Engine.h"

namespace engine {
class CanvasGroup;
class RectTransform;
}  // namespace engine

namespace VesperinYsra {

/// On the column of credits: chooses its optional blocks, and measures how far it has to roll.
class CreditsManager : public Component {
 public:
  Ref<RectTransform> rollAction;      ///< is put where the column ends its way
  Ref<RectTransform> endPointTarget;  ///< in the column; it ends where the column began

  // Optional blocks. That of the desktop's video technology is never shown on a phone.
  Ref<SceneObject> movieCredits;
  Ref<SceneObject> publisherCredits, portingCredits, testingCredits, soundStudioCredits, japLocCredits;
  bool showPublisher = false, showPorting = false, showTesting = false, showSoundStudio = false;
  bool showJapLoc = false;

  void SetCredits();
  Routine SetHeightForRollAction();

  void OnCreated() override;
  void OnFirstFrame() override;
};

/// Moves a column of credits as its clip says. The clip also fades the group beside it.
class CreditsRoll : public Component {
 public:
  Ref<CreditsManager> column;  ///< switched off while it cannot be seen
  float rolled = 0;            ///< the part of its way

  void Roll();  ///< from the beginning
  bool HasEnded() const;

  void OnCreated() override;
  void OnLateFrame() override;

 private:
  Ref<CanvasGroup> group;
};

}  // namespace VesperinYsra
