/*
 * Exercises characters that follow grids or waypoints, ride platforms, carry the player or simply
 * stand and talk. Walker builds the level that most grid tests share: Bob at the first of four
 * points one unit apart, in a state that the test writes as text. A test then runs frames, changes
 * states or switches objects off and on. It reads the outcome from Bob's position and state, from
 * heard, which gathers the marks in the order they complete, and from longestStep, which reveals
 * leaps. Later tests build levels of their own.
 */
#include "game/core/levels/LevelArea.h"
#include "game/npc/characters/DezController.h"
#include "game/npc/characters/Hollowkin.h"
#include "game/npc/characters/Person.h"
#include "game/npc/grid/GridObjectStates.h"
#include "game/npc/states/NPCStateGoTo.h"
#include "game/npc/states/NPCStateHangingGrab.h"
#include "game/npc/states/NPCStateHold.h"
#include "game/npc/waypoints/NPCBehaviour.h"
#include "game/player/states/PlayerStateAttachedToDez.h"
#include "game/scripting/actions/npc/NPCActions.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

namespace {

class NPCTest : public LevelWorld {
 public:
  std::string heard;  ///< the names of the actions below Marks, as they complete
  // The largest distance along x that Bob covered in one frame of Run. At speed 3 and 60 frames a
  // second a step is 0.05, so a limit of 0.06 exposes a leap. Calls to Frames outside Run are not
  // measured.
  float longestStep = 0;

  /// Bob on the first of four points in a row, without a player. He starts in the state First.
  void Walker(const std::string& states) {
    // AB is written as a connection of its own, unlike the line through B, C and D, so that tests
    // can block it or give it a module by its path. The Ubereact in React starts mark c, so a c in
    // heard may also stem from that.
    Level(R"(
Area: LevelArea
Marks:
  a: EventAction_SelfComplete
  b: EventAction_SelfComplete
  c: EventAction_SelfComplete
React: BoxCollider2D isTrigger=true
  Ubereact sequenceBlocks=(actions=[(action=/Marks/c)])
Way: GridNetwork lines=(through=[B, C, D])
  A: at 0 0 GridPoint
  B: at 1 0 GridPoint
  C: at 2 0 GridPoint
  D: at 3 0 GridPoint
  AB: GridConnection start=(point=../A) end=(point=../B)
Bob: people/Walker
  GridNPC grid=/Way activeLevelArea=/Area activeState=First defaultSpeed=3
)" + states);
    // One test may build several levels, and the record of the last must not run into the next.
    heard.clear();
    longestStep = 0;
    for (const Ref<EventAction>& mark :
         SceneObject::FindByPath("Marks")->GetComponentsInChildren<EventAction>()) {
      mark->ActionIsDone.Add(mark.Get(), [this](GameAction& done) { heard += done.object->name; });
    }
  }
  /// A checkpoint that starts the mark of its point's name.
  static std::string Stop(char point, const std::string& more = "") {
    // Stop('B', "hold=true") becomes (point=/Way/B trigger=true
    // eventData=(triggerActionOnEnter=true actionsOnEnter=/Marks/b hold=true)).
    return std::string("(point=/Way/") + point +
           " trigger=true eventData=(triggerActionOnEnter=true actionsOnEnter=/Marks/" +
           char(std::tolower(point)) + " " + more + "))";
  }
  static std::string Patrol(const std::string& fields) {
    // The object is named First because Walker's activeState names it, and the two spaces make it
    // a child of Bob.
    return "  + First: NPCStatePatrol grid=/Way " + fields + "\n";
  }

  GridNPC& Bob() { return The<GridNPC>("Bob"); }
  float BobX() { return Bob().transform->Position().x; }
  // A state is identified by the name of the object that carries it.
  std::string BobsState() { return Bob().activeState->object->name; }
  void Run(float seconds) {
    // Advances frame by frame so that a leap cannot hide between two measurements; Run(0.5f) makes
    // 30 frames.
    for (int frame = 0; frame < seconds * 60; ++frame) {
      const float before = BobX();
      Frames();
      longestStep = std::max(longestStep, std::abs(BobX() - before));
    }
  }
  int TimesLogged(std::string_view text) {
    // Walker does not clear the log, so counts add up over several levels unless a test clears it
    // first.
    return int(
        std::ranges::count_if(log, [&](const std::string& line) { return line.find(text) != line.npos; }));
  }
};

TEST_F(NPCTest, APatrolRunsTheEventOfEachCheckpointInItsOrder) {
  const std::string a = Stop('A'), b = Stop('B'), c = Stop('C');
  // A loop goes from C straight back to A, giving abcabca, whereas loop=false turns round at the
  // ends, giving abcbabc. The same point twice in a row fires twice without a walk, a lone
  // checkpoint fires once, and newStateChance=0 lets the patrol carry on.
  const std::pair<std::string, const char*> rows[] = {
      {"checkpoints=" + a + ", " + b + ", " + c, "abcabca"},
      {"loop=false checkpoints=" + a + ", " + b + ", " + c, "abcbabc"},
      {"checkpoints=" + b + ", " + b + ", " + a, "bbabbab"},
      {"checkpoints=" + b, "b"},
      {"loop=false checkpoints=" + a, "a"},
      {"checkpoints=" + a + ", " + Stop('B', "hold=true") + ", " + c, "ab"},
      {"checkpoints=" + Stop('B', "changeState=true newState=../Wait newStateChance=0") + ", " + c,
       "bcbcbcb"},
      {"checkpoints=" + Stop('B', "changeState=true newState=../Wait") + ", " + c, "b"},
      {"checkpoints=(point=/Way/B trigger=true eventData=(triggerUbereact=true ubereact=/React))", "c"},
  };
  for (const auto& [fields, expected] : rows) {
    Walker(Patrol(fields));
    // At speed 3 this covers 9.6 units, and the longest of these routes, abcabca, needs 8 for its
    // seven events. Longer records are cut to seven.
    Run(3.2f);
    EXPECT_EQ(heard.substr(0, 7), expected) << fields;
    EXPECT_LT(longestStep, 0.06f) << fields;
  }
}

TEST_F(NPCTest, APatrolThatHandsHimOnAtOnceLeavesTheNextStateActive) {
  // Round's first checkpoint is where Bob already stands, so it hands him on to Go while Round is
  // still being entered. Go must remain the active state afterwards; the c comes from the Ubereact
  // of Go.
  Walker(
      "  + First: NPCStateHold holdType=Exact holdTime=0.1 exitStateOptions=Specific "
      "exitStates=(state=../Round)\n"
      "  + Round: NPCStatePatrol grid=/Way checkpoints=" +
      Stop('A', "changeState=true newState=../Go") +
      "\n"
      "  + Go: NPCStateGoTo destination=/Way/C nextState=../Wait ubereact=/React\n");
  Run(1.5f);
  EXPECT_EQ(BobsState(), "Wait");
  EXPECT_EQ(heard, "ac");
  EXPECT_NEAR(BobX(), 2, 0.11f);

  // One that restarts itself on the spot does so frame by frame.
  Walker(Patrol("checkpoints=" + Stop('A', "changeState=true newState=.")));
  Run(0.2f);
  // 0.2 seconds are 12 frames, so 40 leaves room for a few events a frame but not for a patrol
  // that restarts itself endlessly within one.
  EXPECT_LT(heard.size(), 40u);
}

TEST_F(NPCTest, AnActionThatChangesHisStateAtACheckpointEndsThePatrol) {
  // The state changes from inside the checkpoint's own action, so the patrol must notice on
  // returning from it and not set out for D.
  Walker(Patrol("checkpoints=(point=/Way/B trigger=true eventData=(triggerActionOnEnter=true "
                "actionsOnEnter=../Halt)), "
                "(point=/Way/D)") +
         "  + Halt: EventAction_NPCStateChange npc=.. probabilityStates=(state=../Wait)\n");
  Run(1.5f);
  EXPECT_EQ(BobsState(), "Wait");
  // The comparison is exact: a single further step towards D would fail it.
  EXPECT_EQ(BobX(), 1);
}

TEST_F(NPCTest, HeLeavesWhenEachConditionHasCompleted) {
  // The same two conditions are tried on a patrol checkpoint and on a hold, and both must keep him
  // at A until a and b are done.
  for (const std::string& states :
       {Patrol("checkpoints=(point=/Way/A trigger=true eventData=(conditions=[/Marks/a, /Marks/b])), "
               "(point=/Way/D)"),
        std::string(
            "  + First: NPCStateHold holdType=Conditioned conditions=/Marks/a, /Marks/b "
            "exitStateOptions=Specific "
            "exitStates=(state=../Go)\n  + Go: NPCStateGoTo destination=/Way/D nextState=../Wait\n")}) {
    Walker(states);
    // Mark a completes twice, so counting completions instead of distinct conditions would let him
    // go before b.
    for (const char* mark : {"Marks/a", "Marks/a", "Marks/b"}) {
      Run(0.3f);
      EXPECT_EQ(BobX(), 0) << states;
      // Entering the state again must keep what has completed: a is not activated after the last
      // entry, yet b alone has to release him there.
      Bob().activeState->OnEnter();
      The<EventAction>(mark).Activate();
    }
    Run(0.3f);
    EXPECT_GT(BobX(), 0.5f) << states;
  }
}

TEST_F(NPCTest, OnABlockedRouteHeStaysAndTriesAgain) {
  for (const std::string& states :
       {Patrol("checkpoints=(point=/Way/D)"),
        std::string("  + First: NPCStateGoTo destination=/Way/D nextState=../Wait\n"),
        std::string("  + First: NPCStateWander\n")}) {
    Walker(states);
    log.clear();
    // AB is the one connection that leaves A, so blocking it cuts him off from D and from anywhere
    // a wander could lead.
    The<GridConnection>("Way/AB").SetTraversable(false);
    Run(1.5f);
    EXPECT_EQ(longestStep, 0) << states;
    // He goes on trying for 1.5 seconds but reports the blocked way a single time.
    EXPECT_EQ(TimesLogged("is blocked"), 1) << states;
    The<GridConnection>("Way/AB").SetTraversable(true);
    // Nobody gives him the order again; his own retry must find the reopened way, and he must walk
    // it without making up for lost time in a leap.
    Run(0.8f);
    EXPECT_GT(BobX(), 0.5f) << states;
    EXPECT_LT(longestStep, 0.06f) << states;
  }
}

TEST_F(NPCTest, ATeleportWaitsAndIsNotRepeatedOnTheNextConnection) {
  // Bob's own table says Walk for AB while the patrol's override says teleport, and the override
  // must win.
  Walker(Patrol("checkpoints=(point=/Way/D) overrideMovetable=(connection=/Way/AB module=/Hole)") +
         "  GridNPC movetable=(connection=/Way/AB module=Walk)\n"
         "Hole: at 0.5 0 NPCTraverseModule type=Teleport speed=0.5 pivotOffset=0.4 0 0\n");
  // He still stands at 0 after 0.45 seconds and is across after 0.55, in keeping with the 0.5
  // given as the module's speed.
  Run(0.45f);
  EXPECT_EQ(BobX(), 0);
  Run(0.1f);
  EXPECT_GE(BobX(), 0.9f);
  // The teleport itself is a long step, so the measure starts afresh; from here on he has to walk.
  longestStep = 0;
  Run(1.5f);
  EXPECT_EQ(BobX(), 3);
  EXPECT_LT(longestStep, 0.06f);
}

TEST_F(NPCTest, AJumpBeginsAsSoonAsHeHasCrouched) {
  for (const bool isInTransition : {false, true}) {
    Walker(
        "  GridNPC movetable=(connection=/Way/AB module=Leap)\n"
        "  + First: NPCStateHold\n"
        "  + Round: NPCStatePatrol grid=/Way checkpoints=(point=/Way/B)\n");
    Frames(5);
    // The trigger leaves his animator in the middle of a transition, and the check below confirms
    // that before the jump is asked for.
    if (isInTransition) Bob().m_animator->SetTrigger("Stand");
    Frames(2);
    EXPECT_EQ(Bob().m_animator->IsInTransition(), isInTransition);
    Bob().ChangeState(The<NPCStatePatrol>("Bob/Round"), false);
    Run(2);
    // Both starts must end exactly on B; a jump that waited for a crouch it had missed would leave
    // him at 0.
    EXPECT_EQ(BobX(), 1);
  }
}

TEST_F(NPCTest, WithoutAStateToChangeToHeSaysSoOnceAndStays) {
  // The expected message is announced before the level runs, since the states log it as they end.
  ExpectError("has no state to change to");
  Walker("  + First: NPCStateHold holdType=Exact holdTime=0.1 onEndUbereact=/React\n");
  Run(1);
  // The hold has nowhere to go, so its closing Ubereact does not run either. The walk below has
  // arrived, and there the Ubereact does run.
  EXPECT_EQ(heard, "");
  Walker("  + First: NPCStateGoTo destination=/Way/B ubereact=/React\n");
  Run(1);
  EXPECT_EQ(heard, "c");
  EXPECT_NEAR(BobX(), 1, 0.06f);
  // One message for each of the two levels, although he goes on standing there for the rest of the
  // second.
  EXPECT_EQ(TimesLogged("has no state to change to"), 2);
}

TEST_F(NPCTest, RandomHoldsDoNotGrowAndWeightsCount) {
  Walker(
      "  + First:\n    NPCStateHold holdType=InRange holdTime=0 holdMax=0.2 exitStateOptions=Probability\n"
      "      exitStates = (state=../Wait probability=0), (state=../Emptied probability=30), (state=../Other "
      "probability=70)\n"
      "  + Other: NPCStateHold\n");
  int frames = 0;
  std::map<std::string, int> exits;
  for (int round = 0; round < 200; ++round) {
    // The same hold is entered 200 times, so a duration that built up from one entry to the next
    // would raise the average.
    Bob().ChangeState(The<NPCStateHold>("Bob/First"), false);
    frames += Until([&] { return BobsState() != "First"; });
    ++exits[BobsState()];
  }
  // Durations between 0 and 0.2 seconds average 0.1, which is 6 frames; ending on a whole frame
  // adds about half of one.
  EXPECT_NEAR(frames / 200.0, 6.5, 1);
  EXPECT_EQ(exits["Wait"], 0);
  // 30 parts of 100 in 200 rounds make 60. One standard deviation is about 6.5, so the margin of
  // 20 is some three of them.
  EXPECT_NEAR(exits["Emptied"], 60, 20);
}

TEST_F(NPCTest, APatrolGoesOnWhenHeOrItIsSwitchedOnAgain) {
  Walker(Patrol("checkpoints=(point=/Way/D)"));
  // First Bob himself goes off and on, then just the object of his patrol; both must lead him back
  // to his route.
  for (const char* path : {"Bob", "Bob/First"}) {
    Run(0.3f);
    SceneObject::FindByPath(path)->SetActive(false);
    Run(0.1f);
    SceneObject::FindByPath(path)->SetActive(true);
  }
  // Two runs of 0.3 seconds bring him to 1.8 at most, so he is still on his way and the last run
  // really tests that he goes on.
  EXPECT_LT(BobX(), 2.5f);
  Run(1.5f);
  EXPECT_EQ(BobX(), 3);
}

TEST_F(NPCTest, WhoIsPutElsewhereWhileHeIsOffGoesFromThere) {
  Walker("  + First: NPCStateHold\n  + Go: NPCStateGoTo destination=/Way/D nextState=../Wait\n");
  Frames(2);
  Bob().object->SetActive(false);
  // The order comes while he is off and before he is moved. His walk must start from -1, where he
  // is put afterwards, and not from the point where he was switched off.
  Bob().ChangeState(The<NPCStateBase>("Bob/Go"), false);
  Bob().transform->SetPosition({-1, 0, 0});
  Bob().object->SetActive(true);
  // From -1 to D are 4 units, or about 1.3 seconds at speed 3.
  Run(2);
  EXPECT_EQ(BobsState(), "Wait");
  EXPECT_NEAR(BobX(), 3, 0.11f);
}

TEST_F(NPCTest, APatrolThatWasCutOffInAHoldNoLongerFacesWhatItFacedThere) {
  Walker(
      Patrol("checkpoints=(point=/Way/A), (point=/Way/B trigger=true eventData=(hold=true holdTime=5 "
             "forceLookDirection=Object lookTarget=/Way/A))"));
  // He reaches B after a third of a second and is now in the hold of 5 seconds, looking back at A.
  Run(0.6f);
  EXPECT_FALSE(Bob().FacingRight());
  Bob().object->SetActive(false);
  Bob().object->SetActive(true);
  // Switched on again, he first returns to A and then sets out to the right. Were A still his look
  // target, he would walk with his back to the way.
  Until([&] { return BobX() == 0; });
  Run(0.1f);
  EXPECT_GT(BobX(), 0);
  EXPECT_TRUE(Bob().FacingRight());
}

TEST_F(NPCTest, APatrolChosenWhileHeIsSwitchedOffBeginsWhenHeIsSwitchedOn) {
  Walker("  + First: NPCStateHold\n  + Round: NPCStatePatrol grid=/Way checkpoints=(point=/Way/D)\n");
  Frames(2);
  Bob().object->SetActive(false);
  // The patrol is chosen while he is off, so what it does on entering must still happen, or happen
  // again, once he is on.
  Bob().ChangeState(The<NPCStatePatrol>("Bob/Round"), false);
  Frames(2);
  SceneObject::FindByPath("Bob")->SetActive(true);
  Run(1.5f);
  EXPECT_EQ(BobX(), 3);
}

TEST_F(NPCTest, AHoldForAnAnimationLastsAsLongAsThat) {
  Walker(
      "  + First: NPCStateHold\n"
      "  + Act: NPCStateHold holdType=AnimationBased animationTriggerHash=Wave exitStateOptions=Specific "
      "exitStates=(state=../Wait)\n");
  Run(30);  // his idle animation has come round
  // The idle animation has already gone round, so a hold that took its progress from there would
  // end at once instead of lasting as long as Wave.
  Bob().ChangeState(The<NPCStateHold>("Bob/Act"), false);
  Run(0.5f);
  EXPECT_EQ(BobsState(), "Act");
  Until([&] { return BobsState() == "Wait"; });
}

TEST_F(NPCTest, WhoCannotBeRevivedIsLockedOnceHeIsEmptied) {
  Walker(
      "  + First: NPCStateHold\n"
      "  GridNPC revivable=false onStartTransferState=/Marks/a onCompleteTransferState=/Marks/b "
      "actionsOnTargetLocked=/Marks/c\n"
      "Allow: EventAction_NPCBehaviourController npc=/Bob actions=Targetable|ChangeTransferTime "
      "targetableState=true transferTime=3\n");
  Frames();
  // With revivable=false he starts as no target at all, until Allow makes him one and sets his
  // transfer time.
  EXPECT_FALSE(Bob().zuviTargetCollider->IsEnabled());
  The<EventAction>("Allow").Activate();
  EXPECT_TRUE(Bob().zuviTargetCollider->IsEnabled());
  EXPECT_EQ(Bob().GetTransferTime(), 3);

  // The player appears only now, in another area than his.
  Block(-5, 0, 10, 1);
  Stand(-3);
  ysra->ActiveAreaChanged(Make<LevelArea>());
  // The areas differ, so his target collider must ignore her legs even though she appeared long
  // after him.
  EXPECT_TRUE(Physics2D::IsCollisionIgnored(Bob().zuviTargetCollider, ysra->legsCollider));
  // The second transfer must add nothing: start, completion and lock are heard once each, as abc.
  for (int transfer = 0; transfer < 2; ++transfer) {
    Bob().TransferStarted(*Zuvi::Instance);
    Bob().TransferCompleted(*Zuvi::Instance);
  }
  EXPECT_EQ(heard, "abc");
  EXPECT_EQ(Bob().zuviTargetState, Zuvi::ZuviTargetState::Locked);
}

TEST_F(NPCTest, ACreatureThatTurnsMirrorsTheDepthOfItsLayers) {
  Level(R"(
Creature: BoxCollider2D
  StaticNPC
  Rig: Hollowkin
    RuntimeSpriteSorter depthSettings=depths
    AnimatableZOffsetGroup renderers=Arm zOffset=0.5
    Arm: at 0 0 -0.1 SpriteRenderer sprite=things/cog
      RuntimeSpriteSorter depthSettings=depths
    Spike: at 0 0 0.2 SpriteRenderer sprite=things/cog
)");
  const auto depth = [](const char* path) {
    return SceneObject::FindByPath(path)->GetTransform().LocalPosition().z;
  };
  Frames();
  The<StaticNPC>("Creature").Flip();
  EXPECT_FALSE(The<StaticNPC>("Creature").FacingRight());
  // Turning changes the sign of the Arm's depth, -0.1 to 0.1. The Spike has no RuntimeSpriteSorter
  // and keeps its 0.2.
  EXPECT_EQ(depth("Creature/Rig/Arm"), 0.1f);
  EXPECT_EQ(depth("Creature/Rig/Spike"), 0.2f);
  The<Hollowkin>("Creature/Rig").applyZOffsets = true;
  Frames();
  // The offset is mirrored as well: 0.1 - 0.5 gives -0.4.
  EXPECT_FLOAT_EQ(depth("Creature/Rig/Arm"), -0.4f);
}

TEST_F(NPCTest, WhoSitsStaysSeatedThroughATalkAndWhileHeIsEmptied) {
  Level("Vadod: people/Vadod\n  Body: Person restState=Sit\n");
  Animator& animator = The<Animator>("Vadod/Body");
  const auto become = [](Zuvi::ZuviTargetState state) { The<StaticNPC>("Vadod").zuviTargetState = state; };
  // The steps build on one another in a single level. The Stand trigger ends the talk but must
  // bring him back to his seat, and being emptied must lead to the seated form of grey.
  const std::pair<std::function<void()>, const char*> steps[] = {
      {[] {}, "Sit"},
      {[&] { animator.SetTrigger("Talk"); }, "Talk_seated"},
      {[&] { animator.SetTrigger("Stand"); }, "Sit"},
      {[&] { become(Zuvi::ZuviTargetState::Instillable); }, "Grey_seated"},
      {[&] { become(Zuvi::ZuviTargetState::Distillable); }, "Sit"},
  };
  for (const auto& [step, state] : steps) {
    step();
    // Long enough for the transition to finish before the state's name is read.
    Frames(100);
    EXPECT_EQ(animator.StateName(), state);
  }
}

TEST_F(NPCTest, WhoeverIsGreyDoesNotTakePartInATalk) {
  Level("Vadod: people/Vadod\n");
  Animator& animator = The<Animator>("Vadod/Body");
  The<StaticNPC>("Vadod").zuviTargetState = Zuvi::ZuviTargetState::Instillable;
  // Triggers sent while he is grey must not be saved up, or he would begin to talk when he is
  // filled again.
  for (const char* trigger : {"Talk", "Stand"}) {
    Frames(2);
    animator.SetTrigger(trigger);
  }
  Frames(2);
  The<StaticNPC>("Vadod").zuviTargetState = Zuvi::ZuviTargetState::Distillable;
  Frames(150);
  EXPECT_EQ(animator.StateName(), "Stand");
}

TEST_F(NPCTest, AChangeByChanceCompletesAlsoWhenNothingChanges) {
  // In the single form a probability of 100 leaves him in First and -1 sends him to Wait. In the
  // multiple form the entry with a weight of 5 wins over the one that names none.
  const std::pair<const char*, const char*> rows[] = {
      {"changeType=SingleProbability probabilityStates=(state=../Wait probability=100)", "First"},
      {"changeType=SingleProbability probabilityStates=(state=../Wait probability=-1)", "Wait"},
      {"changeType=MultiProbability probabilityStates=(state=../Emptied), (state=../Wait probability=5)",
       "Wait"},
  };
  for (const auto& [fields, state] : rows) {
    Walker(std::string("  + First: NPCStateHold\n  + Change: EventAction_NPCStateChange npc=.. ") +
           "activateWhenCompleted=[/Marks/a] " + fields + "\n");
    Frames();
    The<EventAction>("Bob/Change").Activate();
    EXPECT_EQ(BobsState(), state) << fields;
    // The action completes in the first row too, where his state stays the same; otherwise a chain
    // behind it would get stuck.
    EXPECT_EQ(heard, "a");
  }
}

// --- Grey people

TEST_F(NPCTest, SomebodyGreyStaysAsHeIsAndThenGoesOnWithWhatHeDid) {
  const struct {
    const char* errand;
    bool isGivenAgain;  ///< by the level, as he is filled
  } rows[] = {
      {"  + Errand: NPCStateHold holdType=Exact holdTime=0.5\n", false},
      {"  + Errand: NPCStateHold holdType=Exact holdTime=0.5\n", true},
      {"  + Errand: NPCStateGoTo destination=/Way/D changeToPreviousState=true\n", false},
  };
  for (const auto& [errand, isGivenAgain] : rows) {
    SCOPED_TRACE(errand);
    Restart();
    Walker(Patrol("checkpoints=(point=/Way/A), (point=/Way/D)") + errand +
           "  + Away: NPCStateGoTo destination=/Way/A nextState=../Wait\n"
           "Ground: at 0 -1 BoxCollider2D size=40 2\n");
    Stand(-5);
    Bob().alwaysFaceYsra = true;
    Run(0.2f);
    // First is the state he comes from, and he has to find his way back to it at the end.
    Bob().ChangeState(The<NPCStateBase>("Bob/Errand"), false);
    Run(0.2f);
    Bob().zuviTargetState = Zuvi::ZuviTargetState::Instillable;
    Frames(2);
    EXPECT_FALSE(Bob().FacingRight());
    const float x = BobX();
    ysra->transform->SetPosition({8, 0, 0});
    // She moves to his other side and he is sent away, but while grey he neither turns to her nor
    // leaves his place.
    Bob().ChangeState(The<NPCStateBase>("Bob/Away"), false);
    Run(1);
    EXPECT_EQ(BobX(), x);
    EXPECT_FALSE(Bob().FacingRight());
    Bob().zuviTargetState = Zuvi::ZuviTargetState::Distillable;
    // Some levels give the order again just as he is filled. That must not replace First as the
    // state he returns to.
    if (isGivenAgain) Bob().ChangeState(The<NPCStateBase>("Bob/Errand"), false);
    Frames(2);
    // He takes up the errand he had when he was emptied, not the Away he was given in the
    // meantime.
    EXPECT_EQ(BobsState(), "Errand");
    Until([&] { return BobsState() == "First"; });
  }
}

TEST_F(NPCTest, OnlyWhoWasEmptiedIsGrey) {
  using enum Zuvi::ZuviTargetState;
  Level("Ground: at 0 -1 BoxCollider2D size=40 2\nVadod: people/Vadod\n  StaticNPC revivable=false\n");
  StaticNPC& vadod = The<StaticNPC>("Vadod");
  const Person& person = The<Person>("Vadod/Body");
  Frames(40);
  // Locked is set by hand here, with no transfer before it, so it must not turn him grey, nor may
  // switching him off and on.
  vadod.zuviTargetState = Locked;
  Frames(2);
  EXPECT_FALSE(person.IsEmptied());
  vadod.object->SetActive(false);
  vadod.object->SetActive(true);
  Frames(2);
  EXPECT_FALSE(person.IsEmptied());
  vadod.zuviTargetState = Distillable;
  Stand(-5);
  // This ends in the same Locked state, but now through a transfer, and so he is grey; the target
  // state by itself does not tell the two cases apart.
  vadod.TransferCompleted(*Zuvi::Instance);
  Frames(2);
  EXPECT_EQ(vadod.zuviTargetState, Locked);
  EXPECT_TRUE(person.IsEmptied());
}

TEST_F(NPCTest, WhoStandsOnSomethingTiltedTurnsOnce) {
  // The tilts include small and negative angles as well as turns about other axes, which could
  // upset a test of direction that compares angles exactly.
  for (const char* tilt : {"0 0 0", "0 0 3", "0 0 -20", "2 10 0"}) {
    SCOPED_TRACE(tilt);
    Restart();
    Level(std::string("Ground: at 0 -1 BoxCollider2D size=40 2\nArea: LevelArea\nWay: GridNetwork\n"
                      "  A: at 0 0 GridPoint\nBoat: turned ") +
          tilt +
          "\n  Vadod: people/Vadod\n    StaticNPC alwaysFaceYsra=true\n"
          "  Bob: people/Walker\n    GridNPC grid=/Way activeLevelArea=/Area activeState=First\n"
          "    + First: NPCStateHold lookDirection=Left\n");
    Stand(0);
    for (const float x : {-5.0f, 5.0f}) {
      ysra->transform->SetPosition({x, 0, 0});
      Frames(2);
      // Looking at four frames in a row catches somebody who turns to and fro instead of once.
      for (int frame = 0; frame < 4; ++frame, Frames())
        EXPECT_EQ(The<StaticNPC>("Boat/Vadod").transform->Right().x > 0, x > 0);
      // Bob was told to look left and has no interest in her, so the boat's tilt must not turn him
      // whichever side she is on.
      EXPECT_LT(The<GridNPC>("Boat/Bob").transform->Right().x, 0);
    }
  }
}

TEST_F(NPCTest, HeBoardsAPlatformThatStandsThereAndLeavesItWhenHeWalksOff) {
  for (const bool isThere : {true, false}) {
    SCOPED_TRACE(isThere);
    Walker(std::string("  + First: NPCStateWaitPlatform pickupPoint=/Rail/Low grabbablePlatforms=/Lift "
                       "nextState=../Wait\n"
                       "  + Off: NPCStateGoTo destination=/Upstairs/F nextState=../Wait\n"
                       "People:\n"
                       "Rail: GridNetwork lines=(through=[Low, High])\n"
                       "  Low: at 0 0 GridPoint\n  High: at 0 3 GridPoint\n"
                       "Upstairs: GridNetwork lines=(through=[E, F])\n"
                       "  E: at 0 3 GridPoint\n  F: at 2 3 GridPoint\n"
                       "Lift: GridObject grid=/Rail startOnPoint=true startState=Stay startPoint=/Rail/") +
           (isThere ? "Low" : "High") + "\n  Stay: GridObjectHold\n" +
           "  Up: GridObjectPatrol moveSpeed=6 checkpoints=(point=/Rail/High changeState=true "
           "newState=../Stay)\n"
           "  Down: GridObjectPatrol moveSpeed=6 checkpoints=(point=/Rail/Low changeState=true "
           "newState=../Stay)\n");
    GridObject& lift = The<GridObject>("Lift");
    // Kept as a reference because his path changes with his parent, after which Bob() would no
    // longer find him.
    const Ref<GridNPC> bob = Bob();
    Transform& people = SceneObject::FindByPath("People")->GetTransform();
    const auto drive = [&](const char* way) { lift.ChangeState(The<GridObjectPatrol>(way)); };
    const auto height = [&] { return bob->transform->Position().y; };
    const auto isAboard = [&] { return bob->activeState->object->name == "Wait"; };
    lift.transform->SetPosition({0, isThere ? 0.0f : 3.0f, 0});
    // A parent of his own makes it possible to check below that he is given back to it and not
    // just detached.
    bob->transform->SetParent(&people);
    Frames(5);
    // If the lift already stands at Low he boards by himself; otherwise he waits until it has come
    // down.
    EXPECT_EQ(isAboard(), isThere);
    if (!isThere) drive("Lift/Down");
    Until(isAboard);
    drive("Lift/Up");
    Until([&] { return height() == 3; });
    // His destination lies on the other network, so he has to change grids before he can be sent
    // there.
    bob->grid = The<GridNetwork>("Upstairs");
    // The state is fetched through him, since the path to it depends on whose child he is at the
    // moment.
    bob->ChangeState(bob->GetComponentsInChildren<NPCStateGoTo>().front(), false);
    Until([&] { return bob->transform->Position().x > 1.9f; });
    drive("Lift/Down");
    Frames(60);
    // The lift has gone down without him. Had he remained its child, he would have sunk with it.
    EXPECT_EQ(height(), 3);
    EXPECT_EQ(bob->transform->Parent(), &people);
  }
}

// --- Dez on his carrier

const char* const dezOnHisCarrier = R"(
Area: LevelArea
Ground: at 0 -1 BoxCollider2D size=40 2
Cable: GridNetwork lines=(through=[Start, End])
  Start: at 3 1 GridPoint
  End: at -9 4 GridPoint
Carrier: props/people/carrier at 3 1
  GridObject grid=/Cable startPoint=/Cable/Start
  Travel: GridObjectPatrol checkpoints=(point=/Cable/End)
  + Dez: people/DezHanging turned 0 180 0
    GridNPC grid=/Cable activeLevelArea=/Area activeState=Hang lastReachedGP=/Cable/Start
    Hang: NPCStateHangingGrab grabPoints=(point=/Cable/Start releasePoints=[/Cable/End] detachedState=../Alight)
)";

TEST_F(NPCTest, DezGoesOnOnHisCarrierAfterHeWasSwitchedOff) {
  // Switching off the carrier takes Dez along with it, whereas the second path leaves the carrier
  // running without him.
  for (const char* path : {"Carrier", "Carrier/Dez"}) {
    for (const bool throwsHer : {false, true}) {
      SCOPED_TRACE(path + std::string(throwsHer ? " in a throw" : ""));
      Restart();
      Level(dezOnHisCarrier);
      auto& hang = The<NPCStateHangingGrab>("Carrier/Dez/Hang");
      hang.onAcceptHelpState = The<NPCStateHold>("Carrier/Dez/Wait");
      hang.grabPoints.front().canPullPlayer = true;
      Stand(0.5f);
      Until([&] { return ysra->attachedToDezState->IsCarried(); });
      if (throwsHer) {
        Frames(60);
        input.Press("Jump");
        Frames(5);
      }
      // Both references are taken before the switch, so the test does not depend on a lookup
      // afterwards.
      const Ref<SceneObject> switched = SceneObject::FindByPath(path);
      const Ref<GridNPC> dez = The<GridNPC>("Carrier/Dez");
      switched->SetActive(false);
      Until([&] { return ysra->movementState == State::Idle && ysra->grounded; });
      // She is moved out of his reach first, so the state read below is what he resumed and not
      // the start of a new ride.
      ysra->transform->SetPosition({15, 0, 0});
      switched->SetActive(true);
      Frames(10);
      // A throw that was cut short counts as over and leaves him in Wait; an interrupted ride puts
      // him back to hanging, ready for her.
      EXPECT_EQ(dez->activeState->object->name, throwsHer ? "Wait" : "Hang");
      if (throwsHer) continue;
      EXPECT_EQ(dez->m_animator->StateName(), "Hang");
      // Placed just below him she must be caught again, and this second ride has to run through to
      // its end.
      ysra->transform->SetPosition(Vector2(dez->transform->Position()) + Vector2(0, -1));
      Until([&] { return ysra->attachedToDezState->IsCarried(); });
      Until([&] { return dez->activeState->object->name == "Wait"; });
    }
  }
}

TEST_F(NPCTest, WhateverEndsTheRideSheComesDownAndIsFree) {
  // Reports the release point to the carrier directly, so he lets go at a chosen moment and not
  // when the journey gets there.
  const auto letGo = [] { The<GridObject>("Carrier").OnReachedPoint(The<GridPoint>("Cable/End")); };
  // The number is how many frames after he has caught her the ride ends: 5 falls into the reach
  // for her, 60 into the ride itself.
  const std::tuple<const char*, int, std::function<void()>> rows[] = {
      {"he lets go while she reaches for him", 5, letGo},
      {"he lets go", 60, letGo},
      {"a script changes his state", 60,
       [] { The<GridNPC>("Carrier/Dez").ChangeState(The<NPCStateHold>("Carrier/Dez/Wait"), false); }},
      {"he is switched off", 5, [] { SceneObject::FindByPath("Carrier/Dez")->SetActive(false); }},
      {"his carrier is destroyed", 60, [] { Destroy(SceneObject::FindByPath("Carrier")); }},
      {"she is reset", 60, [] { PlayerBehaviour::Instance->ResetMovementToDefault(); }},
      {"a script walks her away", 60,
       [] {
         PlayerBehaviour::Instance->MoveToTarget({-5, 0, 0}, false);
       }},
  };
  for (const auto& [what, frames, end] : rows) {
    SCOPED_TRACE(what);
    Restart();
    Level(dezOnHisCarrier);
    Stand(0.5f);
    Until([&] { return ysra->attachedToDezState->IsCarried(); });
    Frames(frames);
    EXPECT_FALSE(ysra->grounded);
    input.Press("Jump");  // he cannot throw her from this ride
    Frames(2);
    EXPECT_TRUE(ysra->attachedToDezState->IsCarried());
    // Moves the whole carrier up, with her on it, so that she has a real drop and ground below her
    // however the ride ends.
    ysra->transform->Parent()->Root().SetPosition(Vector2(-2, 4));
    end();
    Until([&] {
      return ysra->movementState == State::Idle && ysra->grounded && Animation() == "Ysra_idle_alert";
    });
    // Nothing of the ride may stay on her: no parent, a dynamic body again and no leftover tilt
    // from hanging.
    EXPECT_EQ(ysra->transform->Parent(), nullptr);
    EXPECT_TRUE(ysra->rigidBody2D->IsDynamic());
    EXPECT_EQ(ysra->transform->Angles(), Vector3());
  }
}

TEST_F(NPCTest, AChainThatIsCutShortGivesDezBackToThePlayer) {
  // Wait is the middle link between Lock and Free. Switched off, cancelled or destroyed, it will
  // not complete by itself, and yet Dez must not stay locked.
  const std::function<void()> cuts[] = {
      [] { SceneObject::FindByPath("Wait")->SetActive(false); },
      [] { The<EventAction>("Wait").CancelEventAction(); },
      [] { Destroy(SceneObject::FindByPath("Wait")); },
  };
  for (const auto& cut : cuts) {
    Level(R"(
Ground: at 0 -1 BoxCollider2D size=40 2
Dez: people/DezSteered at 3 0
Lock: EventAction_EnableDisableCharacterMovement character=Dez activateWhenCompleted=/Wait
Wait: EventAction_SelfComplete startAfter=1 activateWhenCompleted=/Free
Free: EventAction_EnableDisableCharacterMovement character=Dez enableControl=true
)");
    The<EventAction>("Lock").Activate();
    // Five frames are well within Wait's delay of one second, so the cut comes while the chain is
    // pending.
    Frames(5);
    EXPECT_TRUE(DezController::Instance->MovementLocked());
    cut();
    Frames(3);
    EXPECT_FALSE(DezController::Instance->MovementLocked());
  }
}

// --- Waypoints

TEST_F(NPCTest, AWaypointCharacterWithoutAWayStandsStill) {
  ExpectError("has no route");
  ExpectError("No route to waypoint 1");
  // In turn: no states, a state without points, a point with no connection, the same point twice,
  // and a point just 0.1 away.
  for (const char* states :
       {"[]", "(name=Empty)", "(waypoints=[(waypoint=/A), (waypoint=/Island)])",
        "(waypoints=[(waypoint=/A), (waypoint=/A)])", "(waypoints=[(waypoint=/A), (waypoint=/Near)])"}) {
    Level(std::string(R"(
Finder: PathFinder
A: Waypoint connectedWaypoints=/Near
Near: at 0.1 0 Waypoint
Island: at 5 0 Waypoint
Old: CircleCollider2D
  Rigidbody2D gravityScale=0
  NPCBehaviour states=)") +
          states + "\n");
    Frames(20);
    // Gravity is off for him and the comparison is exact, so even a tiny drift towards a point
    // would show.
    EXPECT_EQ(The<NPCBehaviour>("Old").transform->Position(), Vector3()) << states;
  }
}

TEST_F(NPCTest, AWaypointCharacterWaitsAtAPointThatAMovingObjectHasLinked) {
  Level(R"(
Finder: PathFinder
A: Waypoint connectedWaypoints=/B
B: at 1 0 tag Node layer Node Waypoint
  CircleCollider2D isTrigger=true radius=0.1
Cart: at 4 0 Waypoint
  PathConnecter
Go: EventAction_SelfComplete
Old: off layer NPC CircleCollider2D
  Rigidbody2D
  NPCBehaviour states=(defaultSpeed=4 waypoints=[(waypoint=/A), (waypoint=/Cart speedToPoint=4 wait=true continueWhenCompleted=/Go)])
)");
  // The text links nothing to Cart, so the way there exists only once the running level has linked
  // it. Old stays off until that has had time to happen.
  Frames(2);
  NPCBehaviour& old = The<NPCBehaviour>("Old");
  old.object->SetActive(true);
  const auto switchOffAndOn = [&] {
    old.object->SetActive(false);
    old.object->SetActive(true);
  };
  Frames(20);
  // The first interruption falls on his way, the second on his wait at Cart; neither may lose his
  // route or count as leave to go on.
  switchOffAndOn();
  Frames(100);
  switchOffAndOn();
  Frames(20);
  EXPECT_NEAR(old.transform->Position().x, 4, 0.1f);
  The<EventAction>("Go").Activate();
  Frames(30);
  // At speed 4 he covers 2 units in 30 frames, so from Cart at 4 he is back near 2.
  EXPECT_LT(old.transform->Position().x, 2.5f);
  EXPECT_FALSE(old.facingRight);
}

TEST_F(NPCTest, AWaypointCharacterThatChangesStateNoLongerWaits) {
  Level(R"(
Finder: PathFinder
A: Waypoint connectedWaypoints=/B
B: at 1 0 Waypoint connectedWaypoints=/C
C: at 2 0 Waypoint
Go: EventAction_SelfComplete
GoOn: EventAction_SelfComplete
Old: CircleCollider2D
  Rigidbody2D
  NPCBehaviour
    states =
      - name=One waypoints=[(waypoint=/A), (waypoint=/B speedToPoint=4 wait=true continueWhenCompleted=/Go)]
      - name=Two waypoints=[(waypoint=/B), (waypoint=/C speedToPoint=4 wait=true continueWhenCompleted=/GoOn)]
)");
  const auto x = [] { return The<NPCBehaviour>("Old").transform->Position().x; };
  Frames(40);
  EXPECT_NEAR(x(), 1, 0.1f);
  // He is waiting at B for Go when he is given the second state, which must drop that wait.
  The<NPCBehaviour>("Old").ChangeState("Two", false);
  Frames(40);
  // Go belongs to the state he has left, so it must not send him away from C, where he now waits
  // for GoOn.
  The<EventAction>("Go").Activate();
  Frames(40);
  EXPECT_NEAR(x(), 2, 0.1f);
  The<EventAction>("GoOn").Activate();
  Frames(20);
  EXPECT_LT(x(), 1.8f);
}

}  // namespace
