#pragma once

#include <string>
#include <vector>

#include "engine/math/Vector.h"
#include "game/common/Engine.h"

namespace engine {
class Animator;
class Graphic;
class Image;
class RectTransform;
class Text;
}  // namespace engine

namespace VesperinYsra {

/// The box with what Ysra thinks: her portrait and a few pages, which the player turns. It runs in real time.
class ThoughtText : public Component {
 public:
  using ThoughtTextEvent = Event<ThoughtText&>;
  using ThoughtTextLineEvent = Event<int>;

  ThoughtTextEvent TextStarted;
  ThoughtTextEvent TextIsFinished;    ///< when the box has gone
  ThoughtTextLineEvent LineSwitched;  ///< with the page that is put up, from 0

  /// While another thought shows, these pages take the place of its remaining ones.
  void StartShowingText(const std::vector<std::string>& thoughts);
  /// With the same ones in another language.
  void ReplacePages(const std::vector<std::string>& thoughts);
  /// A box that is on its way out is gone now, and reports that.
  void FinishClosing();
  /// At once, without events.
  void HideThought();
  /// That of the overlay, until it begins to close.
  static bool IsOpen();

  float thoughtSpeed = 0.2f;  ///< seconds of a page's fade
  Ref<Text> currentTextObject;
  Ref<RectTransform> portrait;
  Ref<Image> background;
  Ref<Animator> indicatorAction;  ///< the prompt to turn the page

  bool ShowingText = false;        ///< it takes input
  bool displayingThought = false;  ///< until it has gone
  bool changingText = false;       ///< input is ignored
  int currentLine = 0;             ///< the next page

  void OnCreated() override;
  void OnFrame() override;

 private:
  void FitBackground();
  Routine ShowThoughtBox();
  Routine ChangeText();
  bool NextText();
  Routine DoneShowingText();
  Routine MovePortrait(bool moveIn);
  Routine ChangeAlpha(Ref<Graphic> graphic, float targetValue, float speed);
  void ShowPrompt(bool shown);

  Vector2 portraitStartPos;
  float mostHeight = 0;  ///< of a page, whose letters get smaller otherwise
  std::vector<std::string> currentThoughts;
};

}  // namespace VesperinYsra
