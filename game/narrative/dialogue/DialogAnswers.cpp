#include "game/narrative/dialogue/DialogAnswers.h"

#include "engine/ui/Text.h"

namespace VesperinYsra {

COMPONENT(DialogAnswers, Component) {
  FIELD(answerTextLeft);
  FIELD(answerTextRight);
  STATE(Active);
}

void DialogAnswers::SetAnswerText(const std::string& textLeft, const std::string& textRight) {
  answerTextLeft->text = textLeft;
  answerTextRight->text = textRight;
  Active = true;
}

}  // namespace VesperinYsra
