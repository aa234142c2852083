// Whatever holds the player gives her back, whenever and however its use is cut short.

#include "engine/ui/Graphic.h"
#include "game/circuits/elements/AnimaCircuitElementPort.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/world/switches/HeldActuator.h"
#include "game/zuvi/device/Zuvi.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

namespace {

// The numbers are used as well: each kind of cut begins at the frame of its own value, so the four
// try slightly different moments.
enum class Cut { Walk, SwitchOff, Unload, LetGo };

// One row for each thing that can hold her. The lines are level text, in which indented lines
// belong to the object above them.
struct Holder {
  const char* name;
  const char* lines;           ///< of an object "Thing"
  const char* trigger;         ///< what she uses
  int frames;                  ///< that a whole use takes
  const char* axis = nullptr;  ///< of a handle
  bool steers = false;         ///< by a panel that needs a full Zuvi
};

// A new row needs frames of at least momentsPerUse, since the step between cuts is their quotient
// and must not become 0.
const Holder holders[] = {
    {"Lever", "Thing: props/lever", "Thing", 130, "Horizontal"},
    {"Switch", "Thing: props/switches/switch", "Thing", 130, "Vertical"},
    {"SpringLever", "Thing: props/switches/spring-lever", "Thing", 150, "Horizontal"},
    {"SpringSwitch", "Thing: props/switches/spring-switch", "Thing", 110, "Vertical"},
    {"Button", "Thing: props/switches/button", "Thing", 80},
    {"ThroughDoor", "Thing: props/doors/through-door at 0 0 0.6", "Thing/Outside", 170},
    {"FrontDoor",
     "Thing: props/doors/front-door at 0 0 0.6\n  Door_Front connectedDoor=Other\n"
     "  + Other: props/doors/front-door at 9 0",
     "Thing/Outside", 230},
    {"SideDoor", "Thing: props/doors/side-door", "Thing/Left", 110},
    {"SideDoorElsewhere",
     "Thing: props/doors/side-door\n  Door_Side doorType=Left connectedDoor=Other\n"
     "  + Other: props/doors/side-door at 9 0",
     "Thing/Left", 110},
    {"Archway", "Thing: props/doors/archway", "Thing/Front", 150},
    {"Tunnel",
     "Thing: props/doors/tunnel\n  Door_Port_Front connectedDoor=Other\n  + Other: props/doors/tunnel at 9 0",
     "Thing/Front", 180},
    {"SideDoorway",
     "Thing: props/doors/side-doorway\n  Door_Port_Side teleport=true connectedDoor=Other\n"
     "  + Other: props/doors/side-doorway at 9 0",
     "Thing/Front", 80},
    {"Elevator", "Thing: props/lifts/elevator with rise=0.5", "Thing/Cabin", 420},
    {"PlatformPanel", "Thing: props/machines/grid-platform", "Thing/Car/Panel", 200},
    {"SteeredPlatform", "Thing: props/machines/grid-platform", "Thing/Car/Panel", 250, nullptr, true},
};

// A lever's use of 130 frames gives steps of 26, so the walks cut it at 0, 26, 52, 78 and 104.
constexpr int momentsPerUse = 5;

class HoldersTest : public LevelWorld, public testing::WithParamInterface<Holder> {
 protected:
  // The overlay is needed because IsFree looks at the fade image of the GraphicsManager.
  void AddManagers(SceneObject& group) override {
    LevelWorld::AddManagers(group);
    Copy(Template::Named("overlay/Overlay"), &group.GetTransform());
  }

  // Handles and the button get a circuit, so that UseAndCut can also compare their power with
  // their position.
  bool HasCircuit() const { return GetParam().axis || std::string_view(GetParam().name) == "Button"; }

  void Begin() {
    std::string text = std::string(GetParam().lines) + "\n";
    // The indented port becomes a child of Thing, so it must follow Thing's line directly. Source
    // and Circuit start at the margin and are objects of their own.
    if (HasCircuit()) {
      text +=
          "  In: AnimaCircuitElementPort connectedPort=/Source/Out\n"
          "Source: props/anima-source at -8 0\nCircuit: CircuitManager circuitElements=/Source, /Thing\n";
    }
    Level(text);
    // The ground has to outlive the scene, or she would fall when the cut is an unload.
    Block(-20, 0, 40, 1).KeepAcrossScenes();
    Stand(-1.2f);
  }

  // Free means more than idle: her body is dynamic, no platform or cabin is her parent, no
  // actuator is in use, and the black image is either off or fully transparent.
  bool IsFree() const {
    const Image& black = *GraphicsManager::Instance->inGameFadeTexture;
    return ysra->IsActiveAndEnabled() && ysra->movementState == State::Idle && ysra->StateUpdateAllowed() &&
           !ysra->PlayerLocked() && ysra->rigidBody2D->IsDynamic() && !ysra->transform->Parent() &&
           Animation() == "Ysra_idle_alert" && (!black.IsEnabled() || black.color.a == 0) &&
           !Interactable_Actuator::isActivated;
  }

  void UseAndCut(Cut cut, int frame) {
    // Loads the scene afresh, as the cut before may have switched the thing off or unloaded it.
    Scenes::LoadNow("Test");
    ysra->transform->SetPosition(Vector3{-1.2f, 0, 0});
    Frames(3);
    // Held as references that can be tested later, since an unload destroys both objects during
    // this function.
    const Ref<SceneObject> thing = SceneObject::FindByPath("Thing");
    const Ref<Interactable> trigger = &The<Interactable>(GetParam().trigger);
    input.Hold("Interact");
    // The lever is pushed the positive way, the other handles the negative way.
    if (GetParam().axis) input.Push(GetParam().axis, GetParam().name == std::string("Lever") ? 1 : -1);
    if (GetParam().steers) {
      ysra->zuvi->animaAmount = Zuvi::AnimaAmount::Full;
      input.Push("Horizontal", 1);
    }
    trigger->Activate(ysra);
    Frames(frame);
    // Only the axes are let go here. Interact stays held through the other cuts, and LetGo alone
    // releases it.
    input.LetGo("Horizontal");
    input.LetGo("Vertical");
    if (cut == Cut::Walk) ysra->MoveToTarget({X() - 0.5f, 0, 0}, false);
    if (cut == Cut::SwitchOff) thing->SetActive(false);
    if (cut == Cut::Unload) Scenes::Unload("Test");
    if (cut == Cut::LetGo) input.LetGoOfAll();
    Frames(2);
    const Ref<PlayerBehaviour> survivor = PlayerBehaviour::Instance;
    // Leaves only this function; the loop in the test then stops because of HasFailure.
    ASSERT_TRUE(survivor);
    // Nobody walks off a platform that moves: it brings her to a stop first.
    Until([&] { return IsFree(); }, GetParam().steers ? 8 : 2);
    // After an unload there is no thing left to look at, and her own freedom was the whole check.
    if (!thing) return;
    EXPECT_FALSE(trigger->objectIsActive);
    if (HasCircuit()) {
      // Wherever the cut has left the handle, the outgoing port must agree with it: powered when
      // activated, and dead when not.
      EXPECT_EQ(The<AnimaCircuitElementPort>("Thing/Out").powered,
                trigger.As<Interactable_Actuator>()->activated);
    }
  }
};

TEST_P(HoldersTest, SheIsFreeWithinTwoSeconds) {
  Begin();
  // HOLDERS_EVERY_FRAME=1 tries all moments.
  const int stride = std::getenv("HOLDERS_EVERY_FRAME") ? 1 : GetParam().frames / momentsPerUse;
  for (const Cut cut : {Cut::Walk, Cut::SwitchOff, Cut::Unload, Cut::LetGo}) {
    // Letting go is tried on handles only, the rows that name an axis.
    if (cut == Cut::LetGo && !GetParam().axis) continue;
    for (int frame = int(cut); frame < GetParam().frames && !HasFailure(); frame += stride) {
      SCOPED_TRACE("cut " + std::to_string(int(cut)) + " at frame " + std::to_string(frame));
      UseAndCut(cut, frame);
      // Releases Interact, which most cuts leave held, so that the next use starts with no key
      // down.
      input.LetGoOfAll();
    }
  }
}

INSTANTIATE_TEST_SUITE_P(All, HoldersTest, testing::ValuesIn(holders),
                         [](const auto& row) { return row.param.name; });

}  // namespace
