#pragma once

#include <vector>

#include "game/common/Engine.h"

namespace engine {
class Button;
class Controller;
class Image;
class RectTransform;
class Sprite;
}  // namespace engine

namespace VesperinYsra {

class MainMenuMedia;

/// Slides that explain the controls, on the media page above it. Each kind of controller has a set of its
/// own; all sets move together, a screen's width for a page.
class MainMenuHowToPlay : public Component {
 public:
  /// A set of slides.
  struct SlideshowPlatform {
    std::vector<Ref<SceneObject>> slideshowElements;  ///< in page order, below a parent of their own
    std::vector<Vector2> startPos;                    ///< while page 0 shows
    std::vector<float> currentXPos, targetXPos;       ///< at both ends of the running move

    void DestroySlideshow();
    void SetObjectsStartPositions(float pageWidth);
    void PlaceObjectsOnStartPositions();
    void SetCurrentAndTargetPositionsForObjects(float pageWidth, float direction);
    void MoveObjectsTowardsTargetPosition(float progress);
  };

  SlideshowPlatform standalone, xboxOne, ps4, NSwitch, mobile, mfi;
  float inputThreshold = 0.3f;  ///< of the stick
  float moveTime = 0.8f;        ///< real seconds for a page

  Ref<SceneObject> navigationDotTemplate;
  Ref<RectTransform> navigationBarRoot;
  Ref<Sprite> onPageSprite, offPageSprite;
  Ref<Button> leftButton, rightButton;  ///< optional; their press and release call the next two

  void TouchButtonDown(bool countUpwards);
  void TouchButtonUp() { touchButtonPushed = false; }

  int currentImage = 0, amountOfImages = 0;
  bool IsMoving() const { return activeMoveRoutine.IsRunning() || catchingUp.IsRunning(); }

  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  Ref<RectTransform> FindMainCanvas() const;
  void ActiveControllerChanged(Controller& controller);
  void UpdateSlideshow(SlideshowPlatform& set);
  void UpdateNavigationBarDisplay();
  int GetInputValue() const;
  Routine MoveObjects(int direction);
  Routine MoveMultiple(int steps);
  Routine ResetSlideshow();
  void PlaceObjectsOnStartPositions();

  Ref<MainMenuMedia> view;
  Ref<RectTransform> mainCanvas;
  float pageWidth = 0;                         ///< as it was when the slides were placed
  std::vector<SlideshowPlatform*> slideshows;  ///< those that this edition shows
  std::vector<Ref<Image>> navigationImages;
  RoutineHandle activeMoveRoutine, catchingUp;
  bool doOnce = true;  ///< a reset is due when the page closes
  bool touchButtonPushed = false, touchCountUpwards = false;
};

}  // namespace VesperinYsra
