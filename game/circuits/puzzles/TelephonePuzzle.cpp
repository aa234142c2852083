/*
 * Compares what is dialled with a final word and optional ones, and asks for confirmation when too
 * many letters pass without a match. Activate subscribes to the dial's actions, and ProcessInput
 * then handles each completed one.
 */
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

void TelephonePuzzle::Activate(Ref<PlayerBehaviour> caller) {
  // A second activation must not subscribe again, or one dialled position would count twice.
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
  // The handler hangs only on the events of dialPositions, so the search finds its entry as long
  // as that list stays unchanged.
  selectedPositions.push_back(*std::ranges::find_if(dialPositions, [&](const PhoneDialPosition& position) {
    return position.completingEvent.Get() == &action;
  }));
  if (FoundSolution(finalSolution)) return ActionCompleted();
  if (std::ranges::any_of(optionalSolutions, [this](const Solution& each) { return FoundSolution(each); }))
    return;
  // With 3 required, three letters pass and the fourth runs the request. Only the counter restarts
  // then; the dialled positions stay.
  if (confirmationLetterCounter <= numberOfLettersRequiredBeforeConfirmation) return;
  ActivateAllGameActions(actionOnConfirmationRequest);
  RandomizeConfirmationRequest();
}

bool TelephonePuzzle::FoundSolution(const Solution& solution) {
  const auto bears = [](const PhoneDialPosition& position, char32_t character) {
    return DecodeUtf8(ToLower(position.letters)).find(character) != std::u32string::npos;
  };
  // Lengths must match, so the whole input since the last reset is compared. "bad" is met by
  // dialling "ABC", "ABC", "DEF". Decoding makes an accented letter count as one character.
  if (!std::ranges::equal(selectedPositions, DecodeUtf8(ToLower(solution.word)), bears)) return false;
  ActivateAllGameActions(solution.actionOnFoundWord);
  return true;
}

}  // namespace VesperinYsra
