#pragma once

#include <string>

#include "game/common/Engine.h"

namespace engine {
class Text;
}

namespace VesperinYsra {

/// Two answers to choose from.
class DialogAnswers : public Component {
 public:
  Ref<Text> answerTextLeft, answerTextRight;
  bool Active = false;  ///< it takes input

  void SetAnswerText(const std::string& textLeft, const std::string& textRight);
  void OnDisabled() override { Active = false; }
};

}  // namespace VesperinYsra
