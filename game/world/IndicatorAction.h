#pragma once

#include <vector>

#include "game/scripting/Interactable.h"

namespace engine {
class Animator;
class CanvasGroup;
class Image;
class RectTransform;
class Sprite;
}  // namespace engine

namespace VesperinYsra {

/// The sign over what can be used. There is one, on the overlay; it goes to whatever is in reach and shows
/// what can be done there, for fingers or for buttons.
class IndicatorAction : public Component {
 public:
  struct InteractionSignMapping {
    Interactable::InteractionType interactionType = Interactable::InteractionType::Examine;
    Ref<Sprite> icon;
  };

  bool showing = false;
  Ref<Image> background, icon, button;
  Ref<Sprite> backgroundNormal, backgroundMobile;
  std::vector<InteractionSignMapping> interactionSignMappings;        ///< for keys and buttons
  std::vector<InteractionSignMapping> interactionSignMappingsMobile;  ///< for fingers
  Ref<Image> touchInteractionImage;  ///< for fingers: the icon that others see

  /// At the end of this frame, unless it is hidden before.
  void Show(Interactable& interactableTarget, Interactable::InteractionType type);
  /// It stays over its target while it fades.
  void Hide(bool playSound);
  void ShowIndicator(Interactable& interactableTarget, Interactable::InteractionType type);
  void SetInteractionType(Interactable::InteractionType type);
  /// Unscaled: it keeps its pace while the game is slow.
  void SetAnimatorUpdateMode(bool unscaledTime);
  void DisableGraphics();
  void EnableGraphics();
  void ChangeAlpha(float targetAlpha);

  Ref<Interactable> interactableTarget;
  Interactable::InteractionType currentInteractionType = Interactable::InteractionType::Examine;

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnFrame() override;
  void OnLateFrame() override;

 private:
  Routine ShowFrameDelayed(Ref<Interactable> target, Interactable::InteractionType type);
  Routine ChangeIndicatorAlpha(float targetAlpha);
  void SetGraphics(bool on);

  Ref<Animator> animator;
  Ref<CanvasGroup> canvasGroup;
  Ref<RectTransform> rectTransform;
  bool previousWasTouch = false;
  RoutineHandle showFrameDelayed;
};

}  // namespace VesperinYsra
