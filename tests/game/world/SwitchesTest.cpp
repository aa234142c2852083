/*
 * Checks switches, buttons, levers and other machines when power goes, when they are saved and
 * when scripts interfere, mostly by running the same steps over a table of machines. Begin builds
 * the machine as Thing behind a source and notes in heard which of the actions On and Off ran. The
 * save tests write a saver into a container and read it back, either into a rebuilt level or on
 * the spot. Each round destroys or replaces what it built before the next one starts.
 */
#include "game/circuits/elements/CircuitElement_Diverter.h"
#include "game/circuits/elements/CircuitElement_Power.h"
#include "game/scripting/EventAction.h"
#include "game/world/switches/ButtonActuator.h"
#include "game/world/switches/Lever.h"
#include "game/world/switches/SavedObject_Lever.h"
#include "game/world/switches/SavedObject_Switch.h"
#include "game/world/switches/Switch.h"
#include "game/zuvi/targets/ZuviCylinder.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

namespace {

class SwitchesTest : public LevelWorld {
 protected:
  std::string heard;  ///< the names of the actions that ran

  // The machine text continues the line of Thing, so its further lines need two spaces of indent
  // to belong to it. The port to the source is added behind it.
  void Begin(const std::string& machine, const std::string& others = "") {
    Level(others + R"(
Ground: at 0 -0.5 BoxCollider2D size=40 1
Source: props/anima-source at -8 0
Circuit: CircuitManager circuitElements=/Source, /Thing
On: EventAction_SelfComplete
Off: EventAction_SelfComplete
Thing: )" +
          machine + "\n  In: AnimaCircuitElementPort connectedPort=/Source/Out\n");
    Stand(1.5f);
    for (const char* name : {"On", "Off"}) {
      GameAction& action = The<GameAction>(name);
      action.ActionIsActivated.Add(&action, [this, name](GameAction&) { heard += std::string(name) + " "; });
    }
  }
  static void SetPower(bool on) {
    auto& source = The<CircuitElement_Power>("Source");
    on ? source.PowerOn() : source.PowerOff();
    // Carries the change through the circuit within this call, so a test can look at the result
    // without running a frame.
    source.UpdateCircuit();
  }
};

TEST_F(SwitchesTest, WhatIsOnActsWhenItsPowerGoesAndComes) {
  // Every machine starts in its on state, which for a switch means down: switchIsUp=false.
  const std::pair<const char*, const char*> machines[] = {
      {"props/switches/switch\n  Switch switchIsUp=false triggerWhenReceivingPower=true "
       "triggerWhenLosingPower=true actionsOnPulledDown=/On actionsOnPulledUp=/Off",
       "Off On "},
      {"props/switches/button\n  ButtonActuator isOn=true onStateEventAction=/On offStateEventAction=/Off",
       "Off On "},
      {"props/lever\n  Lever leverIsRight=true poweredOnActions=(triggerWhenReceivingPower=true "
       "triggerWhenLosingPower=true actionsOnPullRight=/On) poweredOffActions=(actionsOnPullRight=/Off)",
       "On "},  // only a lever that is held tells of its loss
  };
  for (const auto& [machine, expected] : machines) {
    SCOPED_TRACE(machine);
    Begin(machine);
    Frames(2);
    // Forgets what ran while the level was starting. Then a switch or button runs its off action
    // at the loss and its on action at the return, which gives "Off On ".
    heard.clear();
    SetPower(false);
    SetPower(true);
    EXPECT_EQ(heard, expected);
    Destroy(Ref<SceneObject>(ysra->object));
    Frames(2);
  }
}

TEST_F(SwitchesTest, ADestroyedMachineKeepsItsPlaceInTheSave) {
  // Each row names a machine, its saver with the list to fill, a way to use the second machine and
  // a way to tell that it was used. The list is completed below with "=/First, /Last".
  struct {
    const char *machine, *saver;
    std::function<void()> use;
    std::function<bool()> isUsed;
  } const machines[] = {
      {"props/switches/switch", "SavedObject_Switch switches", [] { The<Switch>("Last").Put(true); },
       [] { return The<Switch>("Last").IsOn(); }},
      {"props/switches/button", "SavedObject_Button buttons",
       [] { The<ButtonActuator>("Last").SetButtonState(true); },
       [] { return The<ButtonActuator>("Last").isOn; }},
      {"props/lever", "SavedObject_Lever levers", [] { The<Lever>("Last").ActivateLever(true, true); },
       [] { return The<Lever>("Last").IsOn(); }},
      {"props/anima-source", "SavedObject_Power powerElements",
       [] { The<CircuitElement_Power>("Last").PowerOff(); },
       [] { return !The<CircuitElement_Power>("Last").Powered(); }},
      {"props/machines/diverter", "SavedObject_Diverter diverters",
       [] {
         The<CircuitElement_Diverter>("Last").RotateDiverter(CircuitElement_Diverter::DiverterRotation::Top,
                                                             true);
       },
       [] { return The<CircuitElement_Diverter>("Last").port2.blocked(); }},
      {"props/zuvi/cylinder", "SavedObject_Cylinder cylinders",
       [] { The<ZuviCylinder>("Last").Deactivate(); }, [] { return !The<ZuviCylinder>("Last").IsFull(); }},
  };
  for (const auto& [machine, saver, use, isUsed] : machines) {
    SCOPED_TRACE(machine);
    const std::string level = std::string("First: ") + machine + "\nLast: " + machine +
                              " at 4 0\nSaved: " + saver + "=/First, /Last\n";
    Level(level);
    Frames(2);
    // Makes sure that the used state is not the one a fresh machine has, or the check after
    // loading would prove nothing.
    EXPECT_FALSE(isUsed());
    use();
    Frames(60);
    EXPECT_TRUE(isUsed());
    // First is gone when the save is written but exists again in the rebuilt level. If the saver
    // skipped its empty entry, the state of Last would move up one place and be read into First.
    Destroy(SceneObject::FindByPath("First"));
    Frames(2);
    SerializedDataContainer container;
    container.WriteMode();
    // Serialize serves both directions: the mode of the container decides whether this call writes
    // the state or, further down, reads it back.
    SceneObject::FindByPath("Saved")->GetComponent<SerializableBehaviour>()->Serialize(container);
    Level(level);
    Frames(2);
    container.ReadMode();
    SceneObject::FindByPath("Saved")->GetComponent<SerializableBehaviour>()->Serialize(container);
    Frames(60);
    EXPECT_TRUE(isUsed());
  }
}

TEST_F(SwitchesTest, WhatAMachineStartsSavesItsFriendsAsTheyWillBe) {
  struct {
    const char *machine, *fields, *others;
    std::function<void()> use;
    std::function<SerializableBehaviour&()> saver;
  } const machines[] = {
      {"props/switches/switch", "Switch switchIsUp=true connectedSwitches=/Friend actionsOnPulledDown=/On",
       "", [] { The<Switch>("Thing").UpdateSwitchState(false); },
       []() -> SerializableBehaviour& { return The<SavedObject_Switch>("Friend"); }},
      {"props/switches/button", "ButtonActuator connectedButtons=/Friend onStateEventAction=/On", "",
       [] { The<ButtonActuator>("Thing").SetButtonState(true); },
       []() -> SerializableBehaviour& { return The<SavedObject_Button>("Friend"); }},
      {"props/lever", "Lever connectedLevers=/Friend poweredOnActions=(actionsOnPullRight=/On)",
       "Saved: SavedObject_Lever levers=/Friend\n", [] { The<Lever>("Thing").ActivateLever(true, true); },
       []() -> SerializableBehaviour& { return The<SavedObject_Lever>("Saved"); }},
  };
  for (const auto& [machine, fields, others, use, saver] : machines) {
    SCOPED_TRACE(machine);
    Begin(std::string(machine) + "\n  " + fields, "Friend: " + std::string(machine) + " at 9 0\n" + others);
    bool friendIsOn = false;
    GameAction& action = The<GameAction>("On");
    // The save is made inside the action that the machine starts, while its friend may not have
    // moved yet. It must already hold the state in which the friend will end.
    action.ActionIsActivated.Add(&action, [&](GameAction&) {
      SerializedDataContainer container;
      container.WriteMode();
      saver().Serialize(container);
      container.ReadMode();
      // The friend is the first entry of its saver, so the first value read back is its on state.
      container.Serialize(friendIsOn);
    });
    // No frame runs before the check, so the action must start within this call; otherwise
    // friendIsOn would keep its false.
    use();
    EXPECT_TRUE(friendIsOn);
    Destroy(Ref<SceneObject>(ysra->object));
    Frames(2);
  }
}

TEST_F(SwitchesTest, WhatItsOwnActionsSwitchOffIsNotTaken) {
  for (const char* machine : {"props/switches/switch\n  Switch", "props/lever\n  Lever"}) {
    SCOPED_TRACE(machine);
    Begin(std::string(machine) + " triggerEventActionsWhenTriggered=/On");
    const Ref<SceneObject> thing = SceneObject::FindByPath("Thing");
    GameAction& action = The<GameAction>("On");
    // Thing is switched off from within its own Activate. After its actions have run, that call
    // must notice this and neither mark the handle as taken nor send her walking to it.
    action.ActionIsActivated.Add(&action, [&](GameAction&) { thing->SetActive(false); });
    const Ref<HeldActuator> handle = thing->GetComponent<HeldActuator>();
    handle->Activate(ysra);
    EXPECT_FALSE(Interactable_Actuator::isActivated) << "the touch button for it would stay";
    EXPECT_FALSE(handle->objectIsActive || handle->movingToPosition);
    Destroy(Ref<SceneObject>(ysra->object));
    Frames(2);
  }
}

TEST_F(SwitchesTest, AScriptThatSwitchesOffMakesHerLetGoAtAnyMoment) {
  Begin("props/switches/switch");
  Switch& handle = The<Switch>("Thing");
  // The waits spread the script's call over her approach, her grip and her pull, and 0 lets it
  // come only the five shared frames after she starts.
  for (const int frame : {0, 15, 45, 70, 100, 115, 130, 150}) {
    SCOPED_TRACE(frame);
    ysra->transform->SetPosition({1.5f, 0, 0});
    // A script puts the switch on first, so that there is something to switch off while she is
    // busy with the handle.
    handle.SimulateActivateSwitch();
    Frames(30);
    input.Hold("Interact");
    handle.Activate(ysra);
    Frames(frame);
    // She pushes only if the handle can be moved at this moment; in the other rounds the script
    // meets her before or between moves.
    if (handle.canMoveHandle) input.Push("Vertical", 1);
    Frames(5);
    EXPECT_TRUE(handle.IsOn());
    // Interact stays down until the end of the round, so the waits below pass only if the script
    // itself makes her let go, not the key.
    handle.SimulateDeactiateSwitch();
    input.LetGo("Vertical");
    Until([&] { return !handle.objectIsActive && ysra->movementState == State::Idle; }, 2);
    Until([&] { return Animation() == "Ysra_idle_alert"; }, 1);
    Until([&] { return handle.switchAnimator->StateName() == "Switch_up"; }, 1);
    EXPECT_FALSE(handle.IsOn());
    input.LetGoOfAll();
  }
}

}  // namespace
