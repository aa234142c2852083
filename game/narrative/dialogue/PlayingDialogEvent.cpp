#include "game/narrative/dialogue/PlayingDialogEvent.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "game/common/TransformExtensions.h"
#include "game/common/YsraAnimator.h"
#include "game/core/GameManager.h"
#include "game/narrative/dialogue/AnimationGraph.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/progression/GameState.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/traversal/TraversalState.h"

// The tree of a conversation, and how a node starts and ends.

namespace VesperinYsra {

COMPONENT(PlayingDialogEvent, PlayingEvent) {
  FIELD(eventActionTracks);
  FIELD(groupID);
  FIELD(dialogs);
  FIELD(hasAnswerOptions);
  FIELD(answer1);
  FIELD(answer2);
  FIELD(lockMovement);
  FIELD(waitForYsraPlayingIdleAnimation);
  FIELD(faceSpecificDirection);
  FIELD(faceRight);
  FIELD(resetYsraToIdle);
  FIELD(isSkippable);
  FIELD(playAudioEvents);
  FIELD(lockSkipButton);
  FIELD(activateWhenConversationCompleted);
  FIELD(animationWhenConversationCompleted);
  FIELD(dialogueCopySource);
  FIELD(clones);
  FIELD(dialogueNodeType);
  FIELD(keyValueChecker);
  FIELD(conditionTrueOutcome);
  FIELD(conditionFalseOutcome);
  FIELD(keyValueSetters);
  OPERATION(StopDialog);
  OPERATION(StopDialogRecursively);
  OPERATION(ActivateWaitingDialogueLine);
  STATE(playing);
  STATE(isAsking);
}

// --- The tree

Ref<PlayingDialogEvent> PlayingDialogEvent::GetDialogueOnComplete() const {
  for (const Ref<GameAction>& action : activateWhenCompleted) {
    if (const Ref<PlayingDialogEvent> node = action.As<PlayingDialogEvent>()) return node;
  }
  return nullptr;
}

Ref<PlayingDialogEvent> PlayingDialogEvent::Parent() const {
  return transform->Parent() ? transform->Parent()->object->GetComponent<PlayingDialogEvent>() : nullptr;
}

PlayingDialogEvent& PlayingDialogEvent::Root() {
  const Ref<PlayingDialogEvent> parent = Parent();
  return parent ? parent->Root() : *this;
}

bool PlayingDialogEvent::IsRoot() const { return !Parent(); }

bool PlayingDialogEvent::IsLeaf() const {
  return !IsConditional() && !hasAnswerOptions && !GetDialogueOnComplete();
}

bool PlayingDialogEvent::HasActivatorConnection() const {
  return std::ranges::any_of(
      activator, [](const Ref<GameAction>& action) { return bool(action.As<PlayingDialogEvent>()); });
}

void PlayingDialogEvent::AddDialogOnComplete(Ref<SceneObject> onCompleteDialog) {
  const Ref<GameAction> action = onCompleteDialog->GetComponent<GameAction>();
  if (std::ranges::count(activateWhenCompleted, action) == 0) activateWhenCompleted.push_back(action);
}

Ref<PlayingDialogEvent> PlayingDialogEvent::Outcome() const {
  const bool holds = GameFlow::EventAction_CheckKeyValue::IsConditionTrue(keyValueChecker, *object);
  return holds ? conditionTrueOutcome : conditionFalseOutcome;
}

/// It speaks, asks, or waits for its turn.
bool PlayingDialogEvent::IsUnderWay() const {
  return playing || isAsking || idleWait.IsRunning() || IsCallPending(&PlayingEvent::StartPlayEvent);
}

bool PlayingDialogEvent::IsAnyUnderWay() {
  return std::ranges::any_of(Root().GetComponentsInChildren<PlayingDialogEvent>(true),
                             [](const Ref<PlayingDialogEvent>& node) { return node->IsUnderWay(); });
}

GameFlow::GameActions PlayingDialogEvent::AlsoStarts() const {
  GameFlow::GameActions all = PlayingEvent::AlsoStarts();
  for (const Ref<PlayingDialogEvent>& next :
       {answer1.answerDialog, answer2.answerDialog, conditionTrueOutcome, conditionFalseOutcome})
    all.push_back(next);
  for (const DialogObject& line : dialogs) {
    all.push_back(line.eventActionsObject);
    for (const TimedEventActionActivation& timed : line.eventActions) all.push_back(timed.eventAction);
  }
  const PlayingDialogEvent* root = this;
  while (!root->IsRoot()) root = root->Parent().Get();
  if (root != this) all = GameFlow::Joined(std::move(all), GameFlow::StartedByThoseWhoAwait(*root));
  return GameFlow::Joined(std::move(all), root->activateWhenConversationCompleted);
}

// --- Life

// Scenes name only the way forward.
void PlayingDialogEvent::OnCreated() {
  PlayingEvent::OnCreated();
  for (const Ref<PlayingDialogEvent>& next :
       {GetDialogueOnComplete(), answer1.answerDialog, answer2.answerDialog, conditionTrueOutcome,
        conditionFalseOutcome}) {
    if (next && !next->HasActivatorConnection()) next->activator.push_back(this);
  }
}

void PlayingDialogEvent::OnEnabled() {
  loadedLanguage.clear();
  LoadLanguageIfDue();
}

void PlayingDialogEvent::OnFirstFrame() { Prepare(); }

void PlayingDialogEvent::OnFrame() {
  PlayingEvent::OnFrame();
  LoadLanguageIfDue();
}

void PlayingDialogEvent::OnDestroyed() {
  if (!object->GetScene()->isUnloading) ConversationIsOver(*this);
}

/// At the first frame, or at a start before it.
void PlayingDialogEvent::Prepare() {
  if (std::exchange(isPrepared, true)) return;
  hadNext = bool(GetDialogueOnComplete());
  if (IsRoot()) ListenForEndOfConversation();
  using Policy = DialogManager::SkippableDialogueBehaviour;
  const Policy policy =
      DialogManager::Instance ? DialogManager::Instance->skipDialogueBehaviour : Policy::Normal;
  if (policy != Policy::Normal) isSkippable = policy == Policy::AllSkippable;
}

void PlayingDialogEvent::ListenForEndOfConversation() {
  std::vector<Transform*> leaves;
  TransformExtensions::GetLeafsRecursively(*transform, leaves);
  isAlone = leaves.empty();
  if (isAlone) DialogFinished.Add(this, &PlayingDialogEvent::ConversationFinishedEvent);
  for (const Transform* leaf : leaves) {
    const Ref<PlayingDialogEvent> node = leaf->object->GetComponent<PlayingDialogEvent>();
    if (node && node->IsLeaf())
      node->DialogFinished.Add(this, &PlayingDialogEvent::ConversationFinishedEvent);
  }
}

// --- The start

/// A question waits for her answer, or a talk holds her: also in the pause before its next node, and when an arrival
/// has freed her meanwhile.
static bool IsTalkWithPlayer() {
  const DialogManager& talks = *DialogManager::Instance;
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  const bool isSpokenToHer = talks.IsTalking() && talks.CurrentDialog && talks.CurrentDialog->lockMovement;
  return player && (talks.OpenQuestion || isSpokenToHer || player->IsHeldBy(talks));
}

void PlayingDialogEvent::StartPlayEvent() {
  if (!CanStart()) return AbandonConversation();
  const ActivationLink link(*this);
  if (!link.mayStart) return AbandonConversation();
  // A line in passing would cut that talk off, and what waits for its end would wait forever.
  const bool isPartOfTalk =
      IsBesideQuestion() ||
      (HasActivatorConnection() && !DialogManager::Instance->IsTalking() && !IsPlayerHeldByAnother());
  if (!lockMovement && !isPartOfTalk && IsTalkWithPlayer()) {
    Restart(idleWait, StartAfterTalk());
    return;
  }
  Prepare();
  LoadLanguageIfDue();
  // One that still waits for her to stand would begin in the middle of this one.
  if (const Ref<PlayingDialogEvent> last =
          GameManager::Instance->CurrentPlayingEvent.As<PlayingDialogEvent>();
      last && last != this && last->idleWait.IsRunning())
    last->Cancel();
  DialogManager::Instance->StopCurrentDialogIfAny();
  if (const Ref<PlayingDialogEvent> question = DialogManager::Instance->OpenQuestion;
      question && !IsBesideQuestion()) {
    question->WithdrawQuestion();
    question->CutConversation();
  }
  GameManager::Instance->CurrentPlayingEvent = this;
  if (!HasActivatorConnection()) DialogManager::Instance->BeginLog();

  if (IsConditional()) {
    const Ref<PlayingDialogEvent> outcome = Outcome();
    const bool goesOn = outcome && outcome->CanStart();
    return goesOn ? outcome->StartActivation(PlayerBehaviour::Instance) : EndConversationHere();
  }
  for (const GameFlow::KeyValueSetter& setter : keyValueSetters) {
    GameFlow::EventAction_SetKeyValue::SaveKeyValue(setter, *object);
  }
  if (lockMovement && PlayerBehaviour::Instance) {
    HoldPlayer();
    if (waitForYsraPlayingIdleAnimation) {
      Restart(idleWait, DelayedStartEvent());
      return;
    }
  }
  StartPlayingDialogEvent();
}

void PlayingDialogEvent::HoldPlayer() {
  PlayerBehaviour& player = *PlayerBehaviour::Instance;
  DialogManager::Instance->LastToHold = this;
  player.LockPlayingEventMovement(*DialogManager::Instance, true);
  if (faceSpecificDirection) {
    player.SetFlip(false);
    if (player.facingRight != faceRight) player.FlipCharacter();
  }
  EnableZuviView(false);
}

Routine PlayingDialogEvent::DelayedStartEvent() {
  const Ref<Animator> animator = PlayerBehaviour::Instance->characterAnimator;
  co_await Until([animator] {
    const AnimatorState state = animator ? animator->GetState() : AnimatorState();
    // In the wind, for instance, she stands in another way for as long as that blows; on a ladder or stairs always.
    const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
    const bool climbs = player && (player->currentState.As<TraversalState>() ||
                                   player->currentState == player->onSideStairsState);
    const bool staysSo =
        state.loops && state.normalizedTime > 1 && (climbs || state.HasTag(YsraAnimator::idleTag));
    return !animator || state.Is(YsraAnimator::idleAlert) || staysSo;
  });
  StartPlayingDialogEvent();
}

Routine PlayingDialogEvent::StartAfterTalk() {
  // What follows the talk, or another line that waited, may have begun.
  co_await Until([] {
    DialogManager::Instance->LineWaitedAt = Time::FrameCount();
    return !DialogManager::Instance->IsConversing();
  });
  StartPlayEvent();
}

void PlayingDialogEvent::StartPlayingDialogEvent() {
  StartedPlaying(*this);
  DialogManager::Instance->PlayDialogWithoutQueue(*this);
  PlayCutscene();
}

// --- The end

void PlayingDialogEvent::ReleasePlayer() {
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!player || IsBesideQuestion()) return;
  if (lockMovement && resetYsraToIdle) player->characterAnimator->SetTrigger(YsraAnimator::toIdle);
  player->UnlockPlayingEventMovement(*DialogManager::Instance);
}

void PlayingDialogEvent::ActionCompleted() {
  if (IsLeaf() && !IsBesideQuestion()) {
    ReleasePlayer();
    EnableZuviView(true);
    // The press that started an empty node does nothing else.
    if (dialogs.empty() && PlayerBehaviour::Instance) PlayerBehaviour::Instance->DelayFrame = true;
    EndFastForward();
  }
  PlayingEvent::ActionCompleted();
}

void PlayingDialogEvent::EnablePause() {
  if (!hasAnswerOptions) PlayingEvent::EnablePause();
}

void PlayingDialogEvent::ConversationFinishedEvent(PlayingDialogEvent& dialog) {
  if (dialog.IsBesideQuestion()) return;
  ConversationFinished(dialog);
  ConversationCompleted(dialog);
  // One that was stopped is over when that which stopped it speaks.
  if (!IsCallPending(&PlayingDialogEvent::EndIfSilent)) ConversationIsOver(dialog);
  ActivateAllGameActions(activateWhenConversationCompleted);
  if (!PlayerBehaviour::Instance) return;
  EnableZuviView(true);
  if (animationWhenConversationCompleted.activate && CanStart()) PlayEndAnimation();
}

void PlayingDialogEvent::PlayEndAnimation() {
  const PlayerBehaviour& player = *PlayerBehaviour::Instance;
  if (player.AutoMovingFromStairs() ||
      player.movementState == Character::CharacterMovementState::OnSideStairs)
    return;
  AnimationSequenceAction& sequence = animationWhenConversationCompleted.animationSequence;
  if (!animationWhenConversationCompleted.overrideDefault) {
    sequence = {
        {player.characterAnimator, true}, player.animationGraph, PlayerBehaviour::defaultIdleAnimationState};
  }
  if (!sequence.animationGraph) return;
  // She may run or climb when a talk in passing ends: there is nothing to lead back then.
  const bool onlyFromGraph = !animationWhenConversationCompleted.overrideDefault;
  Restart(sequence.routine, TriggerSequenceOfAnimations(sequence, onlyFromGraph));
}

}  // namespace VesperinYsra
