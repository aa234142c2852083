#pragma once

#include <vector>

#include "game/frontend/framework/MainMenuView.h"

namespace engine {
class ClipPlayer;
class Sprite;
}  // namespace engine

namespace VesperinYsra {

/// A page with a row of pictures, of which one shows. Without pictures it carries the slides of how to play.
class MainMenuMedia : public MainMenuView {
 public:
  std::vector<Ref<Sprite>> screenshots;
  Ref<Image> imageTemplate;
  Ref<Transform> center, leftSide, rightSide;  ///< of the picture that shows, and of those that wait
  Ref<ClipPlayer> leftButton, rightButton;     ///< arrows, each there while it leads somewhere
  float imageScaleFactor = 0.6f;
  int index = 0;

  // Also for the arrows' buttons.
  void MoveLeft() { MoveBy(-1); }
  void MoveRight() { MoveBy(1); }

  void Hide(PostHideAction postHideAction = {}) override;
  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  void MoveBy(int step);
  void ShowImage(int shown);
  Routine CustomHide();

  std::vector<Ref<Image>> instancedImages;
};

}  // namespace VesperinYsra
