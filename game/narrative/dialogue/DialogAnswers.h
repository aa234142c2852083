#pragma once

#include <string>
#include <vector>

#include "engine/math/Quaternion.h"
#include "game/common/Engine.h"

namespace engine {
class Controller;
class Image;
class RectTransform;
class Text;
}  // namespace engine

namespace VesperinYsra {

/// Two answers on a pair of scales. The player leans to one, and confirms it with "Interact" or, with touch
/// input, by holding on until the crystals are full.
class DialogAnswers : public Component {
 public:
  enum class AnswerState { Neutral = 0, Left = 1, Right = 2 };
  using DialogAnswersEvent = Event<AnswerState>;

  DialogAnswersEvent ChoseAnswer;  ///< never with Neutral

  void SetAnswerText(const std::string& textLeft, const std::string& textRight);
  void PickAnswer();
  bool IsTilting() const { return progress < 1; }

  Ref<RectTransform> scaleBody;
  Ref<Text> answerTextLeft, answerTextRight;
  Ref<RectTransform> answerButtonLeft, answerButtonRight;  ///< what to press
  float rotationSpeed = 1;                                 ///< seconds of a tilt
  float rotationAngle = 20;                                ///< degrees
  float highlightTime = 1;                                 ///< seconds
  float hightlightScale = 1.5f;
  std::vector<Ref<Image>> timerCrystalImages;
  float pickAnswerTime = 1;  ///< seconds that a finger holds on

  bool Active = false;  ///< it takes input
  AnswerState answerState = AnswerState::Neutral;

  void OnEnabled() override;
  void OnFrame() override;
  void OnDisabled() override;

 private:
  void Lean(AnswerState side);
  Routine HighlightAnswers(Ref<Text> text, float targetScale, float targetAlpha);
  void SetAnswerButtons();
  void HideAnswerButtons();
  void StartTimer();
  void StopTimer();
  void ResetTimer();
  void ResetTimerCrystalColor();
  Routine Timer(float time);
  void ControllerChanged(Controller& controller);

  Quaternion startRotation, targetRotation;
  float progress = 1;  ///< of the tilt
  bool timeIsUp = false;
  RoutineHandle leftAnswerHighlight, rightAnswerHighlight, currentTimer;
};

/// Keeps an answer upright on its end of the scales.
class DialogAnswer : public Component {
 public:
  Ref<RectTransform> targetPosition;

  void OnFrame() override;
};

}  // namespace VesperinYsra
