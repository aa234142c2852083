// Whatever action is cut short, the game can be played afterwards. Each one that takes time stands in the middle of a
// chain that locks her and darkens the screen before it, and gives both back behind it.

#include "engine/render/Camera.h"
#include "engine/ui/Graphic.h"
#include "game/camera/CameraInGame.h"
#include "game/camera/scripted/InteractionCamera.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/scripting/EventActionChainTrigger.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/services/sound/SoundManager.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

namespace {

enum class Cut {
  None,
  StartAgain,
  Pause,
  Replace,  ///< another action does the same with the same things
  Cancel,
  SwitchOff,
  SwitchOffAll,
  Destroy,
  DestroyMachine,
  Unload
};

struct Row {
  const char* name;
  const char* action;       ///< in the middle of the chain
  const char* things = "";  ///< that it needs; what it waits for is called "Machine"
  bool hasEnd = true;       ///< without anything from the player
  const char* whole = "";   ///< instead: all of an object "Thing", which is used
};

const char* const stage = R"(
Street: LevelArea
  Colliders: layer EnvironmentLayer
    Ground: at 0 -1 BoxCollider2D size=80 2
  Zone: at 0 6 CameraZone_Bounds sizeX=100 sizeY=24 transitionTime=0.1
  CameraZoneManager:
    CameraZoneManager
    CameraZoneTriggers:
      Zone: layer Trigger
        BoxCollider2D isTrigger=true size=80 20
        CameraZoneTrigger_Bounds cameraZone=../../../Zone
  Mark: at 3 0
)";

const Row rows[] = {
    {"Delay", "EventAction_SelfComplete startAfter=0.5"},
    {"Move", "EventAction_MoveObjectToPosition otherObject=/Machine targetPos=6 5 0 time=0.5", "Machine:\n"},
    {"MoveAtSpeed",
     "EventAction_MoveObjectToPosition otherObject=/Machine targetPos=6 5 0 movementType=Speed speed=12",
     "Machine:\n"},
    {"Route",
     "EventAction_WaypointSystem targetObject=/Machine loop=false waypoints=(pos=1 0 0 moveTime=0.5)",
     "Machine:\n"},
    {"Jump", "EventAction_ParabolicJump animator=/Machine jumpTrigger=Raise airTime=0.5",
     "Machine: Animator machine=Flag\n  Cloth:\n"},
    {"Turn", "EventAction_RotateObject kinematicObject=/Machine rotationTime=0.5",
     "Machine: KinematicObject\n"},
    {"Growth", "EventAction_ChangeTransform target=/Machine smoothTransition=true smoothTransitionTime=0.5",
     "Machine:\n"},
    {"Animation", "EventAction_PlayAnimation animator=/Machine animationName=Raise",
     "Machine: Animator machine=Flag\n  Cloth:\n"},
    {"HerAnimation", "EventAction_PlayAnimationOnCharacter animationName=Ysra_push_button"},
    {"Walk", "EventAction_MoveCharacterToPosition localTargetPosition=2 0 0"},
    {"WalkToPerson", "EventAction_MovePlayerToNPC npc=/Machine side=Right",
     "Machine: at 2 0 BoxCollider2D isTrigger=true\n  BaseNPC\n"},
    {"Location",
     "EventAction_SwitchLocation newPlayerPosition=/Street/Mark screenFadeOutDuration=0.2 "
     "screenFadeInDuration=0.2"},
    {"Fade",
     "EventAction_FadeCameraInOut fadeOutDuration=0.2 overlayDuration=0.2 fadeIn=true fadeInDuration=0.2"},
    {"Prompt", "EventAction_ShowHideContextActionButton fadeTime=0.4"},
    {"Input", "EventAction_EmulateInput inputActions=(type=Press buttonName=Zuvi duration=0.4)"},
    {"Press", "EventAction_InputReceiver", "", false},
    {"Sound", "EventAction_PlaySourceSound source=/Machine clip=air/wind stopAfterTime=true playTime=0.4",
     "Machine: AudioSource clip=air/wind\n"},
    {"Shot",
     "EventAction_CameraWaypointSystem waypoints=(cameraActions=Move localPosition=8 2 0 actionTime=0.4), "
     "(actionTime=0.2 eventData=(moveToYsra=true))"},
    {"ChosenShot",
     "EventAction_CameraWaypointActivateIndexed system=/Machine waypointIndeces=0 "
     "exitSequenceOnComplete=true",
     "Machine: EventAction_CameraWaypointSystem waypoints=(cameraActions=Move localPosition=8 2 0 "
     "actionTime=0.4)\n"},
    {"Zones",
     "EventAction_CameraZoneWaypointSystem cameraZoneWaypoints=(cameraZone=/Street/Zone duration=0.4)"},
    {"CameraMove", "EventAction_MoveCameraToPosition newPosition=/Machine moveTime=0.4",
     "Machine: at 8 4 -200\n"},
    {"CameraVisit",
     "EventAction_MoveCameraToPosition newPosition=/Machine moveTime=0.2 returnToOriginalPos=true "
     "returnToOriginalPosAfter=0.3",
     "Machine: at 8 4 -200\n"},
    {"Zoom", "EventAction_ZoomCamera targetZoom=-200 time=0.4"},
    {"FollowingShot",
     "EventAction_CameraWaypointSystem waypoints=(cameraActions=Follow "
     "eventData=(followTarget=/Machine holdTime=0.4))",
     "Machine: at 4 2\n"},
    {"WaitingRoute",
     "EventAction_WaypointSystem targetObject=/Goods loop=false waypoints=(moveTime=0.1 wait=true "
     "waitUntilCompleted=/Machine), (moveTime=0.1)",
     "Machine: EventAction_SelfComplete\nGoods:\n", false},
    {"WaitingShot",
     "EventAction_CameraWaypointSystem waypoints=(cameraActions=Condition eventData=(condition=/Machine))",
     "Machine: EventAction_SelfComplete\n", false},
    {"WaitingZones",
     "EventAction_CameraZoneWaypointSystem cameraZoneWaypoints=(cameraZone=/Street/Zone wait=true "
     "waitUntilCompleted=/Machine), (cameraZone=/Street/Zone duration=0.1)",
     "Machine: EventAction_SelfComplete\n", false},
    {"Diverter", "EventAction_Circuit_TurnDiverter diverter=/Machine diverterRotation=Top",
     "Machine: props/machines/diverter at 0 20\n"},
    {"Platform", "EventAction_MoveGridPlatform gridPlatform=/Machine/Car checkPoints=/Machine/Way/B",
     "Machine: props/machines/grid-platform at 0 20 with length=1\n"},
    {"Disk",
     "EventAction_MovePuzzleDisk puzzleDisk=/Machine/Board/Blue/Disk useWaypoints=true "
     "puzzleDiskWaypoints=/Machine/Board/Blue/points/Goal",
     "Machine: props/machines/disk-lock at 0 80\n"},
    {"Crane",
     "EventAction_ControllableMoveToPosition controllableObject=/Machine useMainObject=true "
     "targetPositionIndex=1",
     "Machine: props/machines/crane at 0 20\n"},
    {"Mover", "EventAction_ConnectedObjectController commands=[(connectedObject=/Machine type=Forward)]",
     "Machine: ConnectedObject Object=. translationGrid=(maxPosition=4 0 0 sharedMotionTime=0.4)\n"},
    {"SpeedChange",
     "EventAction_ManipulateEAMoveObjectToPosition moveObjectToPosition=/Machine "
     "manipulateSpeedBehaviour=Target dynamically=false toTargetTime=0.4",
     "Machine: EventAction_MoveObjectToPosition otherObject=/Goods targetPos=90 0 0 "
     "movementType=Speed\nGoods:\n"},
    {"Sparks",
     "EventAction_ShootAnimaParticles particleTemplate=@zuvi/spark source=/Machine target=/Machine "
     "particleFlyTime=0.2 particleShootInterval=0.1 particleShootDuration=0.4",
     "Machine:\n"},
    {"SoundEvent", "EventAction_Sound_CallEvent w_event=(eventID=Play_Switch)"},
    {"SoundEnd", "EventAction_StopSourceSound source=/Machine delay=0.4",
     "Machine: AudioSource clip=air/wind\n"},
    {"ZuviView", "EventAction_ShowHideZuvi autoMoveOut=false"},
    {"Talks", "EventAction_DialogueList triggerDialogue=true autoPlay=true dialogues=/Machine, /Other",
     "Machine: talks/Example_Pass\nOther: talks/Example_Pass\n"},
    {"Arrival", "", "", true, "Thing: LevelArea\n  Arrival: props/staging/arrival at 2 0\n"},
    {"Panorama", "", "", false, "Thing: props/staging/panorama at 0 0\n"},
    {"Seat", "", "", false, "Thing: props/staging/seat at 2 0\n"},
};

constexpr int moments[] = {1, 5, 14, 24, 45};

class InterruptedActionsTest : public LevelWorld, public testing::WithParamInterface<Row> {
 protected:
  void AddManagers(SceneObject& group) override {
    LevelWorld::AddManagers(group);
    group.AddComponent<LocalizationManager>().loadUIText = true;
    group.AddComponent<DialogManager>();
    group.AddComponent<SoundManager>();
    Copy(Template::Named("overlay/Overlay"), &group.GetTransform());
  }

  virtual std::string Text() const {
    const Row& row = GetParam();
    if (*row.whole) return std::string(stage) + row.whole;
    return std::string(stage) + row.things + Chain(row.action, "/Thing/End") + "Rival: off " + row.action +
           "\n";
  }
  static std::string Chain(const std::string& work, const std::string& next) {
    return R"(Thing:
  EventActionChainTrigger triggerThisObject=Begin lastEventActionInChain=End
  Begin:
    EventAction_EnableDisableCharacterMovement
    EventAction_FadeCameraInOut fadeOutDuration=0.05 activateWhenCompleted=../Work
  Work:
    )" + work +
           " activateWhenCompleted=" + next + R"(
  End:
    EventAction_EnableDisableCharacterMovement enableControl=true
    EventAction_FadeCameraInOut fadeOut=false fadeIn=true fadeInDuration=0.1
)";
  }

  void Begin() {
    std::filesystem::create_directories(folder / "level/scenes");
    std::ofstream(folder / "level/scenes/Test.scene") << Text();
    Content::LayOver("tests/content");
    Content::LayOver(folder / "level");
    Scenes::LoadNow("Test");
    Block(-20, 0, 40, 1).KeepAcrossScenes();
    Stand(0);
    Copy(Template::Named("camera/CameraRig"), Vector3{});
    Frames(5);
  }

  static bool IsVisible() {
    const Image& black = *GraphicsManager::Instance->inGameFadeTexture;
    return !black.IsActiveAndEnabled() || black.color.a == 0;
  }
  bool IsPlayable() const {
    const CameraInGame& camera = *CameraInGame::Instance;
    return ysra->IsActiveAndEnabled() && ysra->StateUpdateAllowed() && !ysra->PlayerLocked() &&
           ysra->movementState == State::Idle && Animation() == "Ysra_idle_alert" && IsVisible() &&
           Camera::Main() == camera.cameraRef && !camera.doingAction && !camera.InAction() &&
           !camera.autoMovement;
  }

  void StartAndCut(Cut cut, int frame) {
    Scenes::LoadNow("Test");
    ysra->ResetMovementToDefault();
    ysra->transform->SetPosition(Vector3{0, 0, 0});
    Frames(3);
    const Ref<EventActionChainTrigger> thing =
        SceneObject::FindByPath("Thing")->GetComponentInChildren<EventActionChainTrigger>();
    thing->Activate(ysra);
    Frames(frame);
    const Ref<SceneObject> work = *GetParam().whole ? thing->object : SceneObject::FindByPath("Thing/Work");
    const Ref<SceneObject> machine = SceneObject::FindByPath("Machine");
    if (cut == Cut::StartAgain) GameAction::ActivateAllGameActions(work->GetComponent<GameAction>());
    if (cut == Cut::Pause) {
      Game().PauseGameplay(GameManager::GameplayPausedState::ProcessingSceneOperations);
      Frames(30);
      Game().ResumeGameplay(GameManager::GameplayPausedState::ProcessingSceneOperations);
    }
    if (cut == Cut::Cancel || cut == Cut::DestroyMachine) {
      const Ref<EventAction> first = work->GetComponentInChildren<EventAction>();
      for (int fade = 0; fade < 10 && !first->IsUnderWay(); ++fade) Frames();
      if (cut == Cut::DestroyMachine && first->IsUnderWay()) Destroy(machine);
    }
    if (cut == Cut::Cancel) {
      for (const Ref<EventAction>& action : work->GetComponentsInChildren<EventAction>())
        action->CancelEventAction();
    }
    if (cut == Cut::Replace) {
      const Ref<SceneObject> rival = SceneObject::FindByPath("Rival");
      rival->SetActive(true);
      rival->GetComponent<EventAction>()->Activate();
    }
    if (cut == Cut::SwitchOff) work->SetActive(false);
    if (cut == Cut::SwitchOffAll) thing->object->SetActive(false);
    if (cut == Cut::Destroy) Destroy(Ref<SceneObject>(thing->object));
    if (cut == Cut::Unload) Scenes::Unload("Test");
    Frames();
    // She may leave a view that is open.
    const auto views = SceneObject::FindAll<InteractionCamera>();
    if (!views.empty() && views.front()->activated) views.front()->Exit();
    Until([&] { return IsPlayable(); }, 6);
    if (thing) EXPECT_FALSE(thing->objectIsActive);
  }
};

TEST_P(InterruptedActionsTest, LeaveAPlayableGame) {
  const Row& row = GetParam();
  Begin();
  for (const Cut cut : {Cut::None, Cut::StartAgain, Cut::Pause, Cut::Replace, Cut::Cancel, Cut::SwitchOff,
                        Cut::SwitchOffAll, Cut::Destroy, Cut::DestroyMachine, Cut::Unload}) {
    if (cut <= Cut::Replace && !row.hasEnd) continue;
    if (cut == Cut::Replace && *row.whole) continue;
    if (cut == Cut::DestroyMachine && !std::string_view(row.things).starts_with("Machine")) continue;
    for (const int frame : moments) {
      if (HasFailure()) return;
      SCOPED_TRACE("cut " + std::to_string(int(cut)) + " at frame " + std::to_string(frame));
      StartAndCut(cut, frame);
    }
  }
}

/// Actions that lead on to /Thing/End by something else than their completion list.
const Row relays[] = {
    {"Key", "EventAction_InputReceiver actionsOnInputReceived=/Thing/End"},
    {"Turn", "EventAction_RotateObject actionsOnRotationReach=/Thing/End"},
    {"Route", "EventAction_WaypointSystem waypoints=(moveTime=1), (triggerUponReach=/Thing/End)"},
    {"AnyOfThem", "EventAction_ActivateRandomEA eventActions=/Thing/End"},
    {"OneAfterTheOther", "EventAction_IncrementalActionTrigger actionsTriggeredInOrder=/Thing/End"},
    {"Use", "EventAction_ActivateInteractable interactable=/Used",
     "Used: Interactable triggerEventActionsWhenTriggered=/Thing/End\n"},
    {"Circuit", "EventAction_CircuitCheck poweredOffActions=/Thing/End"},
    {"Zuvi", "EventAction_ZuviCheck zuviEmptyActions=/Thing/End"},
    {"Costume", "EventAction_DressUpCheck notDisguisedEventAction=/Thing/End"},
    {"Collectable", "EventAction_CollectableCheck notCollectedActions=/Thing/End"},
    {"Zones", "EventAction_CameraZoneWaypointSystem cameraZoneWaypoints=(actionsOnActivation=/Thing/End)"},
    {"Shot", "EventAction_CameraWaypointSystem waypoints=(eventData=(onActivateGameActions=/Thing/End))"},
};

class RelaysTest : public InterruptedActionsTest {
  std::string Text() const override {
    return std::string(stage) + GetParam().things + Chain("EventAction_SelfComplete startAfter=1", "/Relay") +
           "Relay: " + GetParam().action + "\n";
  }
};

TEST_P(RelaysTest, AChainThatIsCutBeforeThemStillGivesBackWhatItTook) {
  Begin();
  StartAndCut(Cut::Cancel, 10);
}

INSTANTIATE_TEST_SUITE_P(All, RelaysTest, testing::ValuesIn(relays),
                         [](const auto& row) { return row.param.name; });

INSTANTIATE_TEST_SUITE_P(All, InterruptedActionsTest, testing::ValuesIn(rows),
                         [](const auto& row) { return row.param.name; });

}  // namespace
