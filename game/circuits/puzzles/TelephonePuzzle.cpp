#include "game/circuits/puzzles/TelephonePuzzle.h"

#include <algorithm>

#include "engine/base/Strings.h"
#include "engine/math/Random.h"
#include "engine/object/TypeTable.h"

namespace VesperinYsra {

RECORD(TelephonePuzzle::PhoneDialPosition) {
  FIELD(letters);
  FIELD(completingEvent);
}

RECORD(TelephonePuzzle::Solution) {
  FIELD(word);
  FIELD(actionOnFoundWord);
}

COMPONENT(TelephonePuzzle, EventAction) {
  FIELD(actionOnConfirmationRequest);
  FIELD(minLettersBeforeConfirmation);
  FIELD(maxLettersBeforeConfirmation);
  FIELD(dialPositions);
  FIELD(finalSolution);
  FIELD(optionalSolutions);
  OPERATION(ResetPuzzle);
  OPERATION(RandomizeConfirmationRequest);
  STATE(DialledCount);
}

/// Each with all its bytes of UTF-8.
static std::vector<std::string> Characters(const std::string& text) {
  std::vector<std::string> characters;
  for (const char byte : text) {
    const bool continues = (byte & 0xC0) == 0x80 && !characters.empty();
    if (!continues) characters.emplace_back();
    characters.back() += byte;
  }
  return characters;
}

void TelephonePuzzle::Activate(Ref<PlayerBehaviour> caller) {
  if (isActive) return;
  EventAction::Activate(caller);
  isActive = true;
  for (const PhoneDialPosition& position : dialPositions)
    position.completingEvent->ActionIsDone.Add(this, &TelephonePuzzle::ProcessInput);
  ResetPuzzle();
}

void TelephonePuzzle::ResetPuzzle() {
  selectedPositions.clear();
  RandomizeConfirmationRequest();
}

void TelephonePuzzle::RandomizeConfirmationRequest() {
  numberOfLettersRequiredBeforeConfirmation =
      Random::Range(minLettersBeforeConfirmation, maxLettersBeforeConfirmation);
  confirmationLetterCounter = 0;
}

void TelephonePuzzle::ProcessInput(GameAction& action) {
  ++confirmationLetterCounter;
  selectedPositions.push_back(*std::ranges::find_if(dialPositions, [&](const PhoneDialPosition& position) {
    return position.completingEvent.Get() == &action;
  }));
  if (FoundSolution(finalSolution)) return ActionCompleted();
  if (std::ranges::any_of(optionalSolutions, [this](const Solution& each) { return FoundSolution(each); }))
    return;
  if (confirmationLetterCounter <= numberOfLettersRequiredBeforeConfirmation) return;
  ActivateAllGameActions(actionOnConfirmationRequest);
  RandomizeConfirmationRequest();
}

bool TelephonePuzzle::FoundSolution(const Solution& solution) {
  const auto bears = [](const PhoneDialPosition& position, const std::string& character) {
    return ToLower(position.letters).find(character) != std::string::npos;
  };
  if (!std::ranges::equal(selectedPositions, Characters(ToLower(solution.word)), bears)) return false;
  ActivateAllGameActions(solution.actionOnFoundWord);
  return true;
}

}  // namespace VesperinYsra
