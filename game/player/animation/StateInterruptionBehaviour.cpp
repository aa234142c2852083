/*
 * Lets input or elapsed time cut an animation short or choose what follows it. On each frame
 * CheckPeriods finds the periods around the current time and hands their listeners to TestTime or
 * TestInput. A listener that fires either plays its animation at once or is armed, which sets
 * animator parameters for a later transition. At most one listener is armed, and a lower index
 * goes before a higher one; Disarm takes its parameters back. After an instant change exitedState
 * stops further tests until the state is entered again.
 */
#include "game/player/animation/StateInterruptionBehaviour.h"

#include <cmath>

#include "engine/animation/Animator.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

RECORD(StateInputListener::StateInputListenerCondition) {
  FIELD(name);
  FIELD(value);
}
RECORD(StateInputListener) {
  FIELD(useInput);
  FIELD(inputName);
  FIELD(useSecondaryInput);
  FIELD(secondaryInputName);
  FIELD(stateTriggerTime);
  FIELD(useTime);
  FIELD(time);
  FIELD(animationName);
  FIELD(useFrame);
  FIELD(frame);
  FIELD(nextAnimationLength);
  FIELD(nextAnimationFrameTimes);
  FIELD(conditions);
  FIELD(playerOffsetX);
  FIELD(playerOffsetY);
  FIELD(InputDeadZone);
  FIELD(InputDeadZoneMobile);
  FIELD(invokeMethod);
  FIELD(methodToInvoke);
}
RECORD(StateInputPeriod) {
  FIELD(startTime);
  FIELD(endTime);
  FIELD(blockedInputs);
  FIELD(inputListeners);
}
RECORD(StateInterruptionData::InputListenerTemplate) {
  FIELD(templateName);
  FIELD(listeners);
}
RECORD(StateInterruptionData, Asset) { FIELD(templates); }
RECORD(StateInterruptionBehaviour, StateBehaviour) {
  FIELD(stateInputPeriods);
  FIELD(data);
}

namespace {

using Input = EnumUtil::InputActionName;

/// Held directions are truth values of the animator, everything else is a trigger.
bool IsParameterBool(Input input) {
  return input == Input::Back || input == Input::Forward || input == Input::Up || input == Input::Down;
}

// The value of the input is the index into its names, so names and values must keep the same
// order. The hashes are made once, and an index beyond the table throws.
int ParameterOf(Input input) {
  static const std::vector<int> hashes = [] {
    std::vector<int> all;
    for (const std::string& name : EnumUtil::GetStringRepresentation<Input>()) all.push_back(NameHash(name));
    return all;
  }();
  return hashes.at(size_t(input));
}

void SetParameter(Animator& animator, Input input) {
  if (IsParameterBool(input)) {
    animator.SetBool(ParameterOf(input), true);
  } else {
    animator.SetTrigger(ParameterOf(input));
  }
}

// Undoes SetParameter. A trigger left set would wait and be taken by some later transition.
void ResetParameter(Animator& animator, Input input) {
  if (IsParameterBool(input)) {
    animator.SetBool(ParameterOf(input), false);
  } else {
    animator.ResetTrigger(ParameterOf(input));
  }
}

}  // namespace

void StateInterruptionBehaviour::OnStateEnter(const AnimatorState& state) {
  if (!player) player = animator->GetComponent<PlayerBehaviour>();
  if (!player) return;
  exitedState = false;
  // Tested on entry too, so what is pressed in that very frame is not lost.
  CheckPeriods(state);
}

void StateInterruptionBehaviour::OnStateFrame(const AnimatorState& state) {
  if (GameManager::IsTimeFrozen() || Time::Scale() == 0 || exitedState || !player) return;
  // A lock withdraws what was armed, but the periods are still checked, since listeners that go by
  // time run on during a lock.
  if (player->PlayerLocked()) Disarm();
  CheckPeriods(state);
}

void StateInterruptionBehaviour::OnStateExit(const AnimatorState&) {
  Disarm();
  previousHorizontal = previousVertical = 0;
  // The blocked inputs belong to this state and would otherwise stay blocked in the next one.
  if (player && InputManager::Instance) InputManager::Instance->blockedInputsFromState.clear();
}

void StateInterruptionBehaviour::CheckPeriods(const AnimatorState& state) {
  const InputManager* input = InputManager::Instance.Get();
  if (!input) return;
  // normalizedTime counts loops in its whole part, so only the fraction is used. At 2.25 in a
  // state of 2 seconds this is 0.25 * 2 = 0.5 seconds.
  currentAnimationTime = std::fmod(state.normalizedTime, 1.0f) * state.length;
  horizontal = input->GetAxis(InputNames::horizontal, InputManager::InputType::Gameplay);
  vertical = input->GetAxis(InputNames::vertical, InputManager::InputType::Gameplay);
  bool hasTestedInput = false;
  for (const StateInputPeriod& period : stateInputPeriods) {
    // The start belongs to the period and the end does not. Of two periods 0 to 0.5 and 0.5 to 1,
    // only the second matches at 0.5.
    if (currentAnimationTime < period.startTime || currentAnimationTime >= period.endTime) continue;
    for (int i = 0; i < int(period.inputListeners.size()); ++i) {
      // Listeners by time need no free player; those by input wait until she is unlocked and out
      // of a movement transition.
      if (period.inputListeners[size_t(i)].useTime) {
        TestTime(state, period, i);
      } else if (!player->PlayerLocked() &&
                 player->movementState != Character::CharacterMovementState::MovementTransition) {
        TestInput(state, period, i);
        hasTestedInput = true;
      }
      // The next animation has been started, so neither further listeners nor this period's
      // blocked inputs apply.
      if (exitedState) return;
    }
    // Where periods overlap, the last one in the list decides.
    InputManager::Instance->blockedInputsFromState = period.blockedInputs;
  }
  // What is held when a period begins counts as pressed in it.
  if (!hasTestedInput) return;
  // Kept only on frames that tested input; the next test compares with these to tell a press from
  // a held direction.
  previousHorizontal = horizontal;
  previousVertical = vertical;
}

// Null when nothing is armed. queuedPeriod points into stateInputPeriods, so that list must stay
// unchanged meanwhile.
const StateInputListener* StateInterruptionBehaviour::Armed() const {
  return queuedPeriod ? &queuedPeriod->inputListeners[size_t(queuedIndex)] : nullptr;
}

// The parameters are reset first, since Armed needs queuedPeriod to find them. It does no harm
// when nothing is armed.
void StateInterruptionBehaviour::Disarm() {
  if (const StateInputListener* armed = Armed()) {
    if (armed->useInput) ResetParameter(*animator, armed->inputName);
    if (armed->useSecondaryInput) ResetParameter(*animator, armed->secondaryInputName);
  }
  queuedPeriod = nullptr;
  queuedIndex = 0;
}

// Takes the armed place from its first test on, before its time has come, and so holds off input
// listeners of a higher index. A lower index already armed keeps the place.
void StateInterruptionBehaviour::TestTime(const AnimatorState& state, const StateInputPeriod& period,
                                          int index) {
  if (queuedPeriod && queuedIndex < index) return;
  const StateInputListener& listener = period.inputListeners[size_t(index)];
  if (Armed() != &listener) Disarm();
  queuedPeriod = &period;
  queuedIndex = index;
  // Measured from the start of the period in time that does not wrap at a loop. With a start of
  // 0.5, a time of 0.3 and a length of 2 seconds, it plays once normalizedTime reaches 0.4.
  if (period.startTime + listener.time <= state.length * state.normalizedTime)
    animator->Play(listener.animationName);
}

void StateInterruptionBehaviour::TestInput(const AnimatorState& state, const StateInputPeriod& period,
                                           int index) {
  const StateInputListener& listener = period.inputListeners[size_t(index)];
  const float deadZone = listener.GetCurrentInputDeadZone();
  const bool primary = IsTriggered(listener.inputName, deadZone);
  const bool secondary = listener.useSecondaryInput && IsTriggered(listener.secondaryInputName, deadZone);
  // Without useInput the conditions alone decide. With a secondary input both must be triggered in
  // the same frame.
  bool fires = !listener.useInput || (primary && (!listener.useSecondaryInput || secondary));
  for (const auto& condition : listener.conditions) {
    fires = fires && animator->GetBool(condition.name) == condition.value;
  }

  // Only the armed listener can be withdrawn here, and only because a held direction was let go. A
  // button press lasts one frame, so its absence afterwards does not disarm.
  if (!fires) {
    if (Armed() != &listener) return;
    const bool letGo =
        (listener.useSecondaryInput && IsParameterBool(listener.secondaryInputName) && !secondary) ||
        (listener.useInput && IsParameterBool(listener.inputName) && !primary);
    if (letGo) Disarm();
    return;
  }
  if (queuedPeriod) {
    // With listener 2 armed, listener 1 replaces it, while 2 itself and 3 change nothing. Only the
    // index within the period is compared, even between two periods.
    if (index >= queuedIndex) return;
    Disarm();
  }
  if (listener.stateTriggerTime == StateInputListener::StateTriggerTime::Instant) {
    PlayNextAnimation(listener);
    player->CancelMoveByOffset();
    if (listener.invokeMethod && !listener.methodToInvoke.empty())
      player->object->Call(listener.methodToInvoke);
    return;
  }
  // Here nothing is played: the parameters are set, and the animator's own transitions decide when
  // to leave.
  if (listener.useInput) SetParameter(*animator, listener.inputName);
  if (listener.useSecondaryInput) SetParameter(*animator, listener.secondaryInputName);
  queuedPeriod = &period;
  queuedIndex = index;
  const bool atPeriodEnd = listener.stateTriggerTime == StateInputListener::StateTriggerTime::PeriodEnd;
  // The offset waits until the change is due. At 0.4 seconds, a period ending at 1 gives a delay
  // of 0.6; with a state of 1.5 seconds and no period end asked for, it is 1.1.
  player->MoveByOffsetTimeDelay(listener.PlayerOffset(),
                                (atPeriodEnd ? period.endTime : state.length) - currentAnimationTime);
}

void StateInterruptionBehaviour::PlayNextAnimation(const StateInputListener& listener) {
  player->DelayFrame = true;
  if (listener.useFrame) {
    // Play takes the start as a share of the length: a frame at 0.6 seconds in an animation of 2
    // seconds gives 0.3. The length must not be 0, and a frame beyond the list throws.
    animator->Play(listener.animationName, listener.nextAnimationFrameTimes.at(size_t(listener.frame)) /
                                               listener.nextAnimationLength);
  } else {
    animator->Play(listener.animationName);
  }
  player->MoveByOffsetFrameDelay(listener.PlayerOffset());
  Disarm();
  // Ends the loops in CheckPeriods and keeps OnStateFrame quiet until OnStateEnter clears it.
  exitedState = true;
}

bool StateInterruptionBehaviour::IsTriggered(Input input, float dz) const {
  // CheckPeriods has already returned if there is no input manager. It also read the axes used
  // below, so this must not be called ahead of it.
  const InputManager& manager = *InputManager::Instance;
  constexpr auto gameplay = InputManager::InputType::Gameplay;
  const float h = horizontal, h0 = previousHorizontal, v = vertical, v0 = previousVertical;
  // Held looks at this frame alone, while the other two compare with the last tested one. With a
  // dead zone of 0.5, going from 0.2 to 0.7 is both Pressed and Held; staying at 0.7 is only Held.
  enum Change { Held, Pressed, Released };
  auto rightward = [&](Change change) {
    constexpr float atRest = 0.1f;
    return change == Held ? h >= dz : change == Pressed ? h > dz && h0 < dz : h < dz && h0 > atRest;
  };
  auto leftward = [&](Change change) {
    return change == Held ? h <= -dz : change == Pressed ? h < -dz && h0 > -dz : h > -dz && h0 < -dz;
  };
  // Facing right with a turn under way counts as looking left, and facing left with one as looking
  // right.
  const bool looksRight = player->facingRight != player->Flip();  // a turn in progress counts
  // Forward and back have no axis of their own; they are right or left according to where she
  // looks.
  auto forward = [&](Change change) { return looksRight ? rightward(change) : leftward(change); };
  auto back = [&](Change change) { return looksRight ? leftward(change) : rightward(change); };
  switch (input) {
    case Input::InteractDown:
      return manager.GetButtonDown(InputNames::interact, gameplay);
    case Input::InteractUp:
      return manager.GetButtonUp(InputNames::interact, gameplay);
    case Input::JumpDown:
      return manager.GetButtonDown(InputNames::jump, gameplay);
    case Input::JumpUp:
      return manager.GetButtonUp(InputNames::jump, gameplay);
    case Input::ZuviDown:
      return manager.GetButtonDown(InputNames::zuvi, gameplay);
    case Input::ZuviUp:
      return manager.GetButtonUp(InputNames::zuvi, gameplay);
    case Input::MenuDown:
      return manager.GetButtonDown(InputNames::menu, gameplay);
    case Input::MenuUp:
      return manager.GetButtonUp(InputNames::menu, gameplay);
    case Input::WingsMode:
      return manager.GetButton(InputNames::wingsMode, gameplay);
    case Input::WingsModeDown:
      return manager.GetButtonDown(InputNames::wingsMode, gameplay);
    case Input::WingsModeUp:
      return manager.GetButtonUp(InputNames::wingsMode, gameplay);
    case Input::Sprint:
      return manager.GetButton(InputNames::sprint, gameplay);
    case Input::SprintDown:
      return manager.GetButtonDown(InputNames::sprint, gameplay);
    case Input::SprintUp:
      return manager.GetButtonUp(InputNames::sprint, gameplay);
    case Input::Up:
      return v >= dz;
    // In these names the first word is the direction and the second the change: UpDown is up being
    // pressed, DownUp is down being let go.
    case Input::UpDown:
      return v > dz && v0 < dz;
    case Input::UpUp:
      return v < dz && v0 > dz;
    case Input::Down:
      return v <= -dz;
    case Input::DownDown:
      return v < -dz && v0 > -dz;
    case Input::DownUp:
      return v > -dz && v0 < -dz;
    case Input::Forward:
      return forward(Held);
    case Input::ForwardDown:
      return forward(Pressed);
    case Input::ForwardUp:
      return forward(Released);
    case Input::Back:
      return back(Held);
    case Input::BackDown:
      return back(Pressed);
    case Input::BackUp:
      return back(Released);
  }
  // Reached by a value that has no case above; it counts as not triggered.
  return false;
}

}  // namespace VesperinYsra
