#pragma once

#include <string>
#include <vector>

#include "game/common/Engine.h"

namespace engine {
class CanvasGroup;
class Controller;
}  // namespace engine

namespace VesperinYsra {

class Tutorial_Tip;

/// Shows one hint at a time: a copy of the template of that name, from the list for the controller in use.
class TutorialView : public Component {
 public:
  using Templates = std::vector<Ref<SceneObject>>;

  /// The view that was created last; the tips keep their record there.
  static inline Ref<TutorialView> Instance;
  Ref<Tutorial_Tip> currentTutorialTip;
  /// Those that a newer one took off the screen, and that have neither been hidden nor done since.
  std::vector<Ref<Tutorial_Tip>> replacedTips;

  void ShowTip(const std::string& tutorialObjectName);
  void HideCurrentTip();
  /// Destroys what it shows.
  void StopTransitions();

  Ref<Transform> tutorialUIParent;
  float tipTransitionTime = 1;  ///< seconds of a fade
  Templates xboxOneTutorials;   ///< also for keys and mouse
  Templates ps4Tutorials, mobileTutorials;

  std::string currentTutorialName;  ///< asked for last; empty once it is hidden
  Ref<SceneObject> currentTutorialUI;

  void OnCreated() override;
  void OnFirstFrame() override;

 private:
  const Templates& TemplatesFor(const Controller* controller) const;
  void OnControllerChanged(Controller& controller);
  bool Instantiate();
  Routine TipTransition(float targetValue);
  Routine FadeAndDestroy();

  const Templates* tutorialObjects = &mobileTutorials;
  Ref<CanvasGroup> canvasGroup;
  RoutineHandle fade;
};

}  // namespace VesperinYsra
