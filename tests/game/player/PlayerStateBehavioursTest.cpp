// What her animation states do while they run: inputs cut them short, and she has small habits.
#include "game/player/animation/IdleStateBehaviour.h"
#include "game/player/animation/StateInterruptionBehaviour.h"
#include "game/zuvi/device/Zuvi.h"
#include "tests/support/PlayerWorld.h"

using namespace VesperinYsra;

class PlayerStateBehavioursTest : public PlayerWorld {
 public:
  /// Ysra with more states than she has.
  void StandWith(const std::string& moreStates) {
    machine = std::make_unique<AnimatorMachine>();
    std::vector<std::string> faults;
    machine->Read(Content::ReadFile("animators/Ysra.animator") + moreStates, "test", faults);
    EXPECT_TRUE(faults.empty()) << faults.front();
    Ref<Animator> original = Template::Named("people/Ysra").GetComponent<Animator>();
    const Ref<AnimatorMachine> usual = std::exchange(original->machine, machine.get());
    Block(-50, 0, 100, 1);
    Stand(0);
    original->machine = usual;
  }
  void TearDown() override {
    PlayerWorld::TearDown();
    machine.reset();
  }
  std::unique_ptr<AnimatorMachine> machine;
};

TEST_F(PlayerStateBehavioursTest, InputsCutAnAnimationShort) {
  StandWith(R"(
state act clip Ysra_idle_shade_eyes
  -> later at 0.667 when Forward
  behaviour StateInterruptionBehaviour
    stateInputPeriods =
      - startTime=1 endTime=2
        blockedInputs = Zuvi
        inputListeners =
          - inputName=JumpDown animationName=at_once
          - inputName=Forward stateTriggerTime=PeriodEnd
state late clip Ysra_idle_shade_eyes
  behaviour StateInterruptionBehaviour
    stateInputPeriods =
      - startTime=1 endTime=2
        inputListeners = (inputName=ForwardDown animationName=at_once)
state at_once, later clip Ysra_idle_hands_on_hips
)");
  auto act = [&](float seconds) {
    input.LetGoOfAll();
    ysra->characterAnimator->Play("act", 0.0f);
    Frames(int(seconds * 60));
  };
  const auto& blocked = InputManager::Instance->blockedInputsFromState;

  act(0.5f);
  EXPECT_TRUE(blocked.empty());
  input.Press("Jump");
  Frames(3);
  EXPECT_EQ(Animation(), "act") << "too early";

  act(1.3f);
  EXPECT_EQ(blocked.size(), 1u);
  input.Press("Jump");
  Frames(2);
  EXPECT_EQ(Animation(), "at_once");
  EXPECT_TRUE(blocked.empty());

  act(1.3f);
  input.Push("Horizontal", 1);
  Frames(6);
  EXPECT_EQ(Animation(), "act") << "it waits for the end of the period";
  Frames(50);
  EXPECT_EQ(Animation(), "later");
  EXPECT_FALSE(ysra->characterAnimator->GetBool("Forward"));

  act(1.3f);
  input.Push("Horizontal", 1);
  Frames(6);
  input.LetGoOfAll();
  Frames(50);
  EXPECT_EQ(Animation(), "act") << "she changed her mind";

  ysra->characterAnimator->Play("late", 0.0f);
  Frames(10);
  input.Push("Horizontal", 1);
  Frames(40);
  EXPECT_EQ(Animation(), "late");
  Frames(20);
  EXPECT_EQ(Animation(), "at_once") << "what she holds when the period begins counts";

  act(1.1f);
  input.Push("Horizontal", 1);
  Frames(6);
  ysra->LockMovement(false);
  Frames(60);
  EXPECT_EQ(Animation(), "act") << "locked, she goes nowhere";
}

TEST_F(PlayerStateBehavioursTest, WhileSheWaitsSheHasHabits) {
  StandWith(R"(
state wait clip Ysra_idle_alert
  behaviour IdleStateBehaviour
    probabilityCheckTimer = 1
    idleWaitSchemes =
      - schemeName=Calm
        idleAnimations =
          - stateName=never probability=0
          - stateName=yawn probability=1 minTime=1 maxTime=1
        triggerableAnimations =
          - stateName=shrug probability=1
      - schemeName=Weak isDefault=true
    idleStates =
      - previousMovementState=Running
        idleAnimations =
          - stateName=breathe probability=1 minTime=0.5 maxTime=0.5
state never, yawn, shrug, breathe clip Ysra_idle_fix_hair
)");
  const Ref<IdleStateBehaviour> idle = ysra->characterAnimator->GetBehaviours<IdleStateBehaviour>().back();
  EXPECT_EQ(idle->GetCurrentIdleSchemeName(), "Calm")
      << "a default scheme anywhere makes the first one current";
  auto wait = [&] {
    ysra->characterAnimator->Play("wait", 0.0f);
    Frames();
  };

  ysra->previousMovementState = State::Running;
  ysra->groundState->playedUniqueIdleAnimation = false;
  wait();
  EXPECT_NEAR(Until([&] { return Animation() == "breathe"; }, 2), 30, 3);
  wait();
  EXPECT_NEAR(Until([&] { return Animation() == "yawn"; }, 2), 60, 3);

  wait();
  input.Press("Interact");
  Frames(2);
  EXPECT_EQ(Animation(), "shrug");

  wait();
  idle->ChangeCurrentIdleScheme("Unknown");
  EXPECT_EQ(idle->GetCurrentIdleSchemeName(), "Calm");
  Frames(30);
  ysra->LockMovement(false);
  Frames(90);
  EXPECT_EQ(Animation(), "wait");
  ysra->UnlockMovement();
  idle->RemoveCurrentIdleScheme();
  input.Press("Interact");
  Frames(150);
  EXPECT_EQ(Animation(), "wait");
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(PlayerStateBehavioursTest, StatesForbidAndAllowWhatSheUses) {
  StandWith(R"(
state busy clip Ysra_nod
  behaviour DisablePlayerInteractionBehaviour
state halted clip Ysra_nod
  behaviour StateMachinePauseAnimaTransfer
state flowing clip Ysra_nod
  behaviour StateMachineResumeAnimaTransfer
  behaviour EnablePlayerInteractionBehaviour
)");
  const auto show = [&](const char* state) {
    ysra->characterAnimator->Play(state);
    Frames();
  };
  Zuvi& zuvi = *ysra->zuvi;
  zuvi.active = true;
  show("busy");
  EXPECT_FALSE(ysra->canInteract || zuvi.active);
  show("halted");
  EXPECT_TRUE(ysra->canInteract && zuvi.active);
  EXPECT_TRUE(zuvi.pauseTransfer);
  ysra->canInteract = false;
  show("flowing");
  EXPECT_TRUE(ysra->canInteract);
  EXPECT_FALSE(zuvi.pauseTransfer);
}
