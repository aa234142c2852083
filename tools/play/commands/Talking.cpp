// Answering in talks and reading thoughts, with the buttons of the play's device.

#include "engine/ui/Text.h"
#include "game/core/GameManager.h"
#include "game/core/saves/GameSettings.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/narrative/thoughts/ThoughtText.h"
#include "game/services/overlay/GraphicsManager.h"
#include "tools/play/Command.h"

namespace play {

namespace {

using namespace VesperinYsra;

constexpr const char* stick = "Horizontal";
// The default for "answer" when the line names no seconds, and the limit for a thought to appear.
constexpr double longestTalk = 90;  ///< seconds, like the next
constexpr double longestStep = 5;

// Waits for the question, tilts the scales with the stick, confirms where the device has a button
// for it, and waits for the event that reports the choice. The stick stays pushed until the answer
// is taken, and LetGoOfAll releases everything at the end.
void Answer(Play& play, const Line& line) {
  play.NeedGame();
  const Ref<DialogAnswers> answers = GraphicsManager::Instance->dialogAnswers;
  play.Until([&] { return answers->Active; }, line.Number("SECONDS", longestTalk), "nobody asks");
  // Shared with the subscriber, because a wait below may throw before the subscription is removed.
  // The flag then lives on as long as the subscriber that writes to it.
  const auto hasChosen = std::make_shared<bool>();
  // Subscribed before the stick moves, so that the choice cannot be reported unheard.
  const uint64_t subscription =
      answers->ChoseAnswer.Add(answers.Get(), [hasChosen](DialogAnswers::AnswerState) { *hasChosen = true; });
  play.Frame();  // the buttons for a finger appear
  play.Push(stick, line.Has("left") ? -1 : 1);
  play.Until(
      [&] { return answers->answerState != DialogAnswers::AnswerState::Neutral && !answers->IsTilting(); },
      longestStep, "the scales do not tilt");
  // With touch there is no button to confirm: the stick held to one side is the whole input.
  if (play.Device() != Device::Touch) play.Push("Interact", 1);
  play.Until([&] { return *hasChosen; }, longestStep, "the answer is not taken");
  answers->ChoseAnswer.Remove(subscription);
  play.LetGoOfAll();
  play.Frame();
}

// Begins only when a thought is shown and its page is at rest, so that the input does not fall
// into the turning of the page before. A finger taps the middle of the picture, and other devices
// press Interact.
void TurnPage(Play& play, const Line&) {
  play.NeedGame();
  const Ref<ThoughtText> box = GraphicsManager::Instance->thoughtText;
  play.Until([&] { return box->ShowingText && !box->changingText; }, longestTalk, "she thinks nothing");
  if (play.Device() == Device::Touch) {
    play.input.Tap({float(play.progress.width) / 2, float(play.progress.height) / 2});
  } else {
    play.Press("Interact");
  }
  // The start of the change is awaited before its end. The box is at rest when the input is given,
  // so the second wait alone could be met at once, with no page turned.
  play.Until([&] { return box->changingText; }, longestStep, "the page is not turned");
  play.Until([&] { return !box->changingText; }, longestStep, "the page does not come to rest");
}

// Turns at least one page, so it also waits for a thought that has not appeared yet. After each
// turn it looks whether text is still showing, and the turn that closes the box ends it.
void ReadThought(Play& play, const Line& line) {
  do TurnPage(play, line);
  while (GraphicsManager::Instance->thoughtText->ShowingText);
}

void AllowFastForward(Play& play, const Line&) {
  play.NeedGame();
  GameManager::GameSettings().SetSkipDialog(true);
}

const Command answer("answer left|right [within SECONDS]", Answer);
const Command turnPage("turn page", TurnPage);
const Command readThought("read thought", ReadThought);
const Command allowFastForward("allow fast-forward", AllowFastForward);

// Reads the text of the element, without asking whether the element can be seen at the moment.
const NamedFact subtitle(
    "subtitle", [](const std::string&) -> Value { return GraphicsManager::Instance->subtitles->text; },
    &ValueTypeOf<std::string>());
const NamedFact speaker(
    "speaker", [](const std::string&) -> Value { return GraphicsManager::Instance->dialogSpeakerName->text; },
    &ValueTypeOf<std::string>());
// Names the group of the current dialogue node, and is an empty text when no talk is going on.
const NamedFact talk(
    "talk",
    [](const std::string&) -> Value {
      const Ref<PlayingDialogEvent> node = DialogManager::Instance->CurrentDialog;
      return node ? node->groupID : std::string();
    },
    &ValueTypeOf<std::string>());

}  // namespace

}  // namespace play
