#pragma once

#include <string>
#include <vector>

#include "game/scripting/EventAction.h"

namespace VesperinYsra {

/// A word that is spelled on a telephone dial. It listens from its first activation on, and completes when the
/// final word was dialled. Only ResetPuzzle forgets what was dialled.
class TelephonePuzzle : public EventAction {
 public:
  struct PhoneDialPosition {
    std::string letters;               ///< capital or small
    Ref<EventAction> completingEvent;  ///< its own action, which completes each time that it is dialled
  };
  struct Solution {
    std::string word;
    Ref<EventAction> actionOnFoundWord;
  };

  Ref<EventAction> actionOnConfirmationRequest;  ///< after too many letters without a word
  int minLettersBeforeConfirmation = 3;
  int maxLettersBeforeConfirmation = 6;  ///< excluded
  std::vector<PhoneDialPosition> dialPositions;
  Solution finalSolution;
  std::vector<Solution> optionalSolutions;  ///< these do not complete it

  void Activate(Ref<PlayerBehaviour> caller = nullptr) override;
  void ResetPuzzle();
  void RandomizeConfirmationRequest();
  int DialledCount() const { return int(selectedPositions.size()); }

 private:
  void ProcessInput(GameAction& action);
  /// Also starts the word's action.
  bool FoundSolution(const Solution& solution);

  std::vector<PhoneDialPosition> selectedPositions;
  int numberOfLettersRequiredBeforeConfirmation = 0;
  int confirmationLetterCounter = 0;
  bool isActive = false;
};

}  // namespace VesperinYsra
