// Whatever action is cut short, the game can be played afterwards. Each one that takes time has its row here: it stands
// in the middle of a chain that locks her and darkens the screen before it, and gives both back behind it.

#include <regex>

#include "engine/animation/Animator.h"
#include "engine/audio/AudioSource.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "engine/render/effects/DepthOfField.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/camera/CameraInGame.h"
#include "game/camera/scripted/InteractionCamera.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/narrative/encounters/InterrogationOutcomeSystem.h"
#include "game/scripting/EventActionChainTrigger.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/services/sound/SoundManager.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

namespace {

// The order counts. The test runs through the numbers from None to DestroyMachineFirst, so the
// last one must stay last, and it leaves out everything up to Replace for actions that wait for
// the player. A failure names its cut by number, counted from zero: 6 is Cancel and 12 is Unload.
enum class Cut {
  None,
  NoDuration,
  NoDurationWhileTimeStands,
  StartAgain,
  Pause,
  Replace,  ///< another action does the same with the same things
  Cancel,
  SwitchOff,
  SwitchOffAll,
  Destroy,
  SwitchOffMachine,
  DestroyMachine,
  Unload,
  DestroyMachineFirst  ///< before the action begins, which may say so
};

// Decides how the level is built and which cuts are tried. For Never, End is started beside the
// work, since the work's completion would not bring it. For WithPlayer, the cuts from None to
// Replace are left out, because nobody presses or walks in these tests and the action would not
// finish.
enum class Ends {
  Alone,
  WithPlayer,  ///< she has to do something first
  Never        ///< the chain goes on beside it
};

struct Row {
  // Becomes part of the test's name, so it must be unique within its table and consist of letters
  // and digits.
  const char* name;
  // A second component goes on a new line behind four blanks, as in TakenCamera. The completion
  // list is appended to the text, so it belongs to the last component.
  const char* action;       ///< in the middle of the chain
  // Where there is a machine, it must come first in the text: the cuts that switch it off or
  // destroy it are tried only if the string starts with that name.
  const char* things = "";  ///< that it needs; what it waits for is called "Machine"
  Ends ends = Ends::Alone;
  const char* whole = "";       ///< instead: all of an object "Thing", which is used
  // A plain function pointer, so a lambda given here cannot capture anything. It is called after
  // every load, because each load makes the objects anew.
  void (*prepare)() = nullptr;  ///< in the loaded level
  bool isLong = false;          ///< it is cut at one moment only
};

// The ground all levels share. Rows refer to its objects by path, such as /Street/Mark,
// /Street/Zone and /Street/Corner, so these names must stay. The text has to end with a line
// break, since the objects of a row are appended directly behind it.
const char* const stage = R"(
Street: LevelArea
  Colliders: layer EnvironmentLayer
    Ground: at 0 -1 BoxCollider2D size=80 2
  Zone: at 0 6 CameraZone_Bounds sizeX=100 sizeY=24 transitionTime=0.1
  Corner: at 20 4 CameraZone_Static transitionTime=0.2
  CameraZoneManager:
    CameraZoneManager
    CameraZoneTriggers:
      Zone: layer Trigger
        BoxCollider2D isTrigger=true size=80 20
        CameraZoneTrigger_Bounds cameraZone=../../../Zone
  Mark: at 3 0
)";

// Durations are fractions of a second such as 0.4, which lets the cut moments fall before, into
// and behind the work. They must be written as 0.x to become zero in the instant level; a value
// such as speed=12 stays as it is there.
const Row rows[] = {
    {"Delay", "EventAction_SelfComplete startAfter=0.5"},
    {"Move",
     "EventAction_MoveObjectToPosition otherObject=/Machine targetPos=6 5 0 useRotation=true time=0.5",
     "Machine:\n"},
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
    {"Animation", "EventAction_PlayAnimation animator=/Machine animationName=Raise resetTrigger=true",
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
    {"Press", "EventAction_InputReceiver", "", Ends::WithPlayer},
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
     "EventAction_CameraZoneWaypointSystem cameraZoneWaypoints=(cameraZone=/Street/Corner "
     "cameraTarget=/Street/Mark duration=0.2), (cameraZone=/Street/Zone duration=0.2)"},
    {"CameraMove", "EventAction_MoveCameraToPosition newPosition=/Machine moveTime=0.4",
     "Machine: at 8 4 -200\n"},
    {"TakenCamera",
     "EventAction_EnableDisableCameraControl\n    EventAction_MoveCameraToPosition newPosition=/Machine "
     "moveTime=0.4",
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
     "Machine: EventAction_SelfComplete\nGoods:\n", Ends::WithPlayer},
    {"WaitingShot",
     "EventAction_CameraWaypointSystem waypoints=(cameraActions=Condition eventData=(condition=/Machine))",
     "Machine: EventAction_SelfComplete\n", Ends::WithPlayer},
    {"WaitingZones",
     "EventAction_CameraZoneWaypointSystem cameraZoneWaypoints=(cameraZone=/Street/Zone wait=true "
     "waitUntilCompleted=/Machine), (cameraZone=/Street/Zone duration=0.1)",
     "Machine: EventAction_SelfComplete\n", Ends::WithPlayer},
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
    {"Talks",
     "EventAction_DialogueList activateOnStart=false triggerDialogue=true autoPlay=true dialogues=/Machine, "
     "/Other",
     "Machine: talks/Example_Pass\nOther: talks/Example_Pass\n"},
    {"ReplacedTalks",
     "EventAction_DialogueList activateOnStart=false triggerDialogue=true autoPlay=true dialogues=/Machine, "
     "/Other",
     "Machine: talks/Example_Pass\n  PlayingDialogEvent activateWhenCompleted=Next\n"
     "  + DialogCue eventAction=/Meanwhile timeOffset=0.4\n  + Next: talks/Example_Pass\n"
     "Meanwhile: EventAction_SelfComplete activateWhenCompleted=/Remark\n"
     "Remark: talks/Example_Pass\nOther: talks/Example_Pass\n",
     Ends::Alone, "", nullptr, true},
    {"SeveralAtOnce",
     "EventAction_CameraWaypointSystem waypoints=(cameraActions=Move|Rotate|Zoom|DOF|FOV|Hold|KeepAlive "
     "actionTime=0.2 eventData=(zoomAmount=-200 holdTime=0.2)), (cameraActions=Cut|DOF|Hold "
     "eventData=(holdTime=0.2))"},
    {"MoveByPhysics", "EventAction_MoveObjectToPosition otherObject=/Machine usePhysics=true time=0.4",
     "Machine:\n  Rigidbody2D gravityScale=0\n  CircleCollider2D\n"},
    {"SpeedUp", "EventAction_ManipulateEAMoveObjectToPosition moveObjectToPosition=/Machine addSpeedTime=0.4",
     "Machine: EventAction_MoveObjectToPosition otherObject=/Goods targetPos=90 0 0 "
     "movementType=Speed\nGoods:\n",
     Ends::Never},
    {"Clip", "EventAction_PlayAnimation useLegacy=true legacyAnimation=/Machine animationName=Lower",
     "Machine: ClipPlayer clips=Flag\n  Cloth:\n"},
    {"CameraAnimation", "EventAction_PlayAnimationOnCamera triggerName=Raise"},
    {"Credits", "EventAction_RollCredits", "", Ends::Alone, "",
     [] { GraphicsManager::Instance->creditsParent->object->GetComponent<Animator>()->speed = 30; }},
    {"Films", "EventAction_OutcomeSystemMoviePlayer outcomeSystem=/Machine",
     "Machine: InterrogationOutcomeSystem\n", Ends::Alone, "",
     [] {
       // The level text gives the outcome system no films, so one is put in by hand once the level
       // is loaded.
       SceneObject::FindByPath("Machine")->GetComponent<InterrogationOutcomeSystem>()->selectedMovies = {
           {.movieName = "Small"}};
     },
     true},
    {"Level", "EventAction_SceneLoadUnload sceneName=Next"},
    {"HardLoad", "EventAction_SceneLoadUnload actionType=HardLoad sceneName=Next fadeOutTime=0.2"},
    {"OneAfterTheOther", "EventAction_IncrementalActionTrigger actionsTriggeredInOrder=/Machine, /Other",
     "Machine: EventAction_SelfComplete startAfter=0.3\nOther: EventAction_SelfComplete\n"},
    {"Order", "EventAction_ActionOrderListener actionsToActivateInOrder=/Lever",
     "Lever: EventAction_SelfComplete\n", Ends::WithPlayer},
    {"Places", "EventAction_InsideTriggerListener triggers=/Place",
     "Place: at 30 0 layer Trigger\n  BoxCollider2D isTrigger=true\n  CallbackTrigger\n", Ends::WithPlayer},
    {"Telephone", "TelephonePuzzle dialPositions=(letters=A completingEvent=/Key) finalSolution=(word=a)",
     "Key: EventAction_SelfComplete\n", Ends::WithPlayer},
    {"WoundClip", "EventAction_MotherChase animationName=Raise completeOnReachingEnd=true", "",
     Ends::WithPlayer},
    {"InStep",
     "EventAction_PlayAnimationPairNormalized animator=/Machine "
     "normalizedAnimationPairs=[(animationState=Lower listenToStateOnPlayer=Ysra_idle_alert)]",
     "Machine: Animator machine=Flag\n  Cloth:\n", Ends::Never},
    {"Picture", "EventAction_ShowFullScreenImage image=ui/note thought=/Machine",
     "Machine: PlayingThoughtEvent\n", Ends::Never},
    {"Group", "EventActionFadeCanvasGroupAlpha itemsToFade=/Machine fadeTime=0.4", "Machine: CanvasGroup\n",
     Ends::Never},
    {"GroupAlone", "EventAction_AnimateCanvasGroup canvasGroup=/Machine interpolationDuration=0.4",
     "Machine: CanvasGroup\n", Ends::Never},
    {"Volume", "EventAction_FadeAudioSource audio=/Machine fadeTime=0.4",
     "Machine: AudioSource clip=air/wind\n", Ends::Never},
    {"Smoke", "EventAction_ParticleMain particleSystem=/Machine startColor=(target=ink lerpTime=0.4)",
     "Machine: props/smoke\n", Ends::Never},
    {"SmokeColours",
     "EventAction_ParticleColorOverLifetime particleSystem=/Machine interpolationTime=0.4 "
     "gradient=0:ink 1:ink alpha 0:1 0.5:1 1:1",
     "Machine: props/smoke\n", Ends::Never},
    {"Focus",
     "EventAction_dofAnimation dofAnimations=lerpFocalSize|lerpAperture focalSizeAnimationTimer=0.4 "
     "apertureAnimationTimer=0.4",
     "", Ends::Never},
    {"Depth", "EventAction_ChangeSortingLayer zOffset=0.5 instant=false speed=2"},
    {"Elevator", "EventAction_MoveElevator elevator=/Machine/Cabin",
     "Machine: props/lifts/elevator at 0 20\n", Ends::Never},
    {"Arrival", "", "", Ends::Alone, "Thing: LevelArea\n  Arrival: props/staging/arrival at 2 0\n"},
    {"Panorama", "", "", Ends::WithPlayer, "Thing: props/staging/panorama at 0 0\n"},
    {"Seat", "", "", Ends::WithPlayer, "Thing: props/staging/seat at 2 0\n"},
};

// Frames that pass between the start and the cut. At sixty a second the fade of 0.05 seconds in
// front of the work takes three, so the first moment falls into that fade and the second behind
// it. The last, 45 frames or 0.75 seconds, lies behind an action of 0.5 seconds.
constexpr int moments[] = {1, 5, 14, 24, 45};

// Begin writes the levels, and StartAndCut then loads one, starts its chain, cuts it and waits for
// IsPlayable. Derived fixtures put another level in place through Text, or keep this one and bring
// a table of their own.
class InterruptedActionsTest : public LevelWorld, public testing::WithParamInterface<Row> {
 protected:
  // The rows use talks, sounds and the fade of the overlay, so these are added to what LevelWorld
  // has already set up.
  void AddManagers(SceneObject& group) override {
    LevelWorld::AddManagers(group);
    group.AddComponent<LocalizationManager>().loadUIText = true;
    group.AddComponent<DialogManager>();
    group.AddComponent<SoundManager>();
    Copy(Template::Named("overlay/Overlay"), &group.GetTransform());
  }

  // A whole row brings its own Thing, so neither a chain nor a rival is built for it. Otherwise
  // the action is used twice: in the chain, and in Rival, which is off until Replace needs it. The
  // rival has no completion list, so End must still be reached from the chain's own work.
  virtual std::string Text() const {
    const Row& row = GetParam();
    if (*row.whole) return std::string(stage) + row.whole;
    return std::string(stage) + row.things + Chain(row.action, row.ends == Ends::Never ? "" : "/Thing/End") +
           "Rivals:\n  Rival: off\n    " + row.action + "\n";
  }
  /// The same level, in which everything takes no time.
  std::string InstantText() const {
    // The first group keeps the name with its equals sign, and the number behind it gives way to a
    // 0: fadeTime=0.4 becomes fadeTime=0. The group is written $01, with two digits, because $10
    // would mean group ten. Endings such as ime catch time and Time alike. Numbers from 1 upwards
    // and those in a gradient are left alone.
    static const std::regex durations(R"(((ime|uration|Timer|startAfter|delay|Interval)=)0\.\d+)");
    return std::regex_replace(Text(), durations, "$010");
  }
  /// Without a next action, the end comes beside the work.
  static std::string Chain(const std::string& work, const std::string& next) {
    // With /Thing/End as next, Begin leads to ../Work, and the work carries
    // activateWhenCompleted=/Thing/End. With an empty next, Begin leads to ../Work, ../End and
    // nothing hangs on the work.
    const std::string beside = next.empty() ? ", ../End" : "",
                      behind = next.empty() ? "" : " activateWhenCompleted=" + next;
    // Begin locks her and darkens the screen, and the end of its fade starts what follows. End
    // undoes both. If a cut breaks the way to End and nothing makes up for it, she stays locked in
    // the dark, which is what these tests would notice.
    return R"(Thing:
  EventActionChainTrigger triggerThisObject=Begin lastEventActionInChain=End
  Begin:
    EventAction_EnableDisableCharacterMovement
    EventAction_FadeCameraInOut fadeOutDuration=0.05 activateWhenCompleted=../Work)" +
           beside + "\n  Work:\n    " + work + behind + R"(
  End:
    EventAction_EnableDisableCharacterMovement enableControl=true
    EventAction_FadeCameraInOut fadeOut=false fadeIn=true fadeInDuration=0.1
)";
  }

  // Must come before StartAndCut, which loads the levels by the names written here. Text is
  // virtual, so the level of a derived fixture lands in Test.scene as well. Each stream is a
  // temporary that closes at its semicolon, so the files are complete before the folder is laid
  // over the content.
  void Begin() {
    std::filesystem::create_directories(folder / "level/scenes");
    std::ofstream(folder / "level/scenes/Test.scene") << Text();
    std::ofstream(folder / "level/scenes/Instant.scene") << InstantText();
    std::ofstream(folder / "level/scenes/Next.scene") << stage;
    // The camera gets an animator of its own, with the machine the other rows use, for the row
    // CameraAnimation, which sets its trigger Raise.
    std::ofstream(folder / "level/scenes/Rig.scene")
        << "CameraRig: camera/CameraRig\n  Camera:\n    + Animator machine=Flag\n    + Cloth:\n";
    Content::LayOver("tests/content");
    Content::LayOver(folder / "level");
    Scenes::LoadNow("Test");
    // The block has to outlast the level it is made in, because StartAndCut loads a level again
    // for each cut.
    Block(-20, 0, 40, 1).KeepAcrossScenes();
    Stand(0);
    Scenes::LoadNow("Rig", LoadMode::Add);
    Frames(5);
  }

  // A fade texture that is switched off counts as clear, and so does one without any opacity. The
  // comparison is exact, so a fade in that has not quite ended still counts as dark.
  static bool IsVisible() {
    const Image& black = *GraphicsManager::Instance->inGameFadeTexture;
    return !black.IsActiveAndEnabled() || black.color.a == 0;
  }
  // Everything must hold in the same frame: she stands idle and unlocked, the picture is clear,
  // the main camera follows her with no action left, input gets through, time runs at full speed
  // and no scene is loading. A single flag that a cut action leaves behind is enough to make this
  // false.
  bool IsPlayable() const {
    const CameraInGame& camera = *CameraInGame::Instance;
    return ysra->IsActiveAndEnabled() && ysra->StateUpdateAllowed() && !ysra->PlayerLocked() &&
           ysra->movementState == State::Idle && Animation() == "Ysra_idle_alert" && IsVisible() &&
           Camera::Main() == camera.cameraRef && !camera.doingAction && !camera.InAction() &&
           !camera.autoMovement && camera.target == ysra->transform && camera.dof_automove &&
           !InputManager::Instance->InputBlocked && Time::Scale() == 1 &&
           !SceneLoadingManager::IsLoadingOrFading;
  }

  // One sum tests all the numbers together: infinity or NaN in one term survives the addition, and
  // two opposite infinities give NaN.
  static bool IsFinite(const Transform& moved) {
    return std::isfinite(moved.Position().Length() + moved.Rotation().w + moved.LocalScale().x);
  }
  /// A blend without a duration must not divide by it.
  static void ExpectNumbers() {
    const CameraInGame& camera = *CameraInGame::Instance;
    EXPECT_TRUE(std::isfinite(camera.cameraRef->fieldOfView + camera.dof->focalSize + camera.dof->aperture +
                              camera.dof_zOffset));
    EXPECT_TRUE(IsFinite(*camera.transform) && IsFinite(*camera.DOFTracker));
    // These are the names the rows give to what they move or fade. A thing the row does not have,
    // or that the cut has destroyed, is passed over.
    for (const char* name : {"Machine", "Goods"}) {
      const Ref<SceneObject> thing = SceneObject::FindByPath(name);
      if (!thing) continue;
      EXPECT_TRUE(IsFinite(thing->GetTransform()));
      if (const auto sound = thing->GetComponent<AudioSource>()) EXPECT_TRUE(std::isfinite(sound->volume));
      if (const auto group = thing->GetComponent<CanvasGroup>()) EXPECT_TRUE(std::isfinite(group->alpha));
      if (const auto smoke = thing->GetComponent<ParticleSystem>())
        EXPECT_TRUE(std::isfinite(smoke->main.startColor.r + smoke->colorOverLifetime.gradient.At(0.5f).a));
    }
  }
  /// As an open diary does.
  void LetTimeStand(bool on) {
    // Whoever calls this with true has to call it with false before waiting for a playable game,
    // since IsPlayable asks for a time scale of 1.
    Game().InGameOverlay = on;
    Game().UpdateTimeScale();
  }

  // One complete run: load, start, let frames pass, cut, and wait until she can play. The level is
  // loaded afresh, so a cut finds nothing left of the run before it. The frames are counted from
  // the start of the chain, not of the work.
  void StartAndCut(Cut cut, int frame) {
    const bool isInstant = cut == Cut::NoDuration || cut == Cut::NoDurationWhileTimeStands;
    const char* level = isInstant ? "Instant" : "Test";
    Scenes::LoadNow(level);
    // She outlives the load, so the movement and the place left over from the last run are reset
    // by hand. Walk, for example, leaves her two units further on.
    ysra->ResetMovementToDefault();
    ysra->transform->SetPosition(Vector3{0, 0, 0});
    if (GetParam().prepare) GetParam().prepare();
    Frames(3);
    // The trigger may sit in a child: in the row Arrival, Thing itself is just a level area.
    const Ref<EventActionChainTrigger> thing =
        SceneObject::FindByPath("Thing")->GetComponentInChildren<EventActionChainTrigger>();
    // A whole row has no Work, so the object with the trigger stands in for it, and the cuts aimed
    // at the work strike that object.
    const Ref<SceneObject> work = *GetParam().whole ? thing->object : SceneObject::FindByPath("Thing/Work");
    // Here the work is started directly, without Begin and its lock and fade, so that an action
    // without duration begins while time already stands.
    if (cut == Cut::NoDurationWhileTimeStands) {
      LetTimeStand(true);
      GameAction::ActivateAllGameActions(work->GetComponent<GameAction>());
    } else {
      thing->Activate(ysra);
    }
    const Ref<SceneObject> machine = SceneObject::FindByPath("Machine");
    // The chain has been started but no frame has passed, and Begin's fade comes first, so the
    // work finds its machine gone when its turn comes. The messages are allowed, not demanded: a
    // row need not cause any of them.
    if (cut == Cut::DestroyMachineFirst) {
      AllowError("holds none");
      AllowError("Connected Object is null");
      AllowError("Failed to play animation");
      Destroy(machine);
    } else {
      EXPECT_FALSE(Logged("ended early"));
    }
    Frames(frame);
    if (cut == Cut::NoDurationWhileTimeStands) LetTimeStand(false);
    // The handle is empty if the action has itself replaced the level, as HardLoad does. Nothing
    // is left to cut then, and the new level just has to become playable. The cast to void drops
    // the result of Until, so that the line can return.
    if (!thing) return void(Until([&] { return IsPlayable(); }, 6));  // it has replaced its level
    // The work is started a second time, perhaps in the middle of the first, but Begin is not. End
    // has to come although one start has overtaken the other.
    if (cut == Cut::StartAgain) GameAction::ActivateAllGameActions(work->GetComponent<GameAction>());
    if (cut == Cut::Pause) {
      Game().PauseGameplay(GameManager::GameplayPausedState::ProcessingSceneOperations);
      Frames(30);
      Game().ResumeGameplay(GameManager::GameplayPausedState::ProcessingSceneOperations);
    }
    if (cut == Cut::Cancel || cut == Cut::SwitchOffMachine || cut == Cut::DestroyMachine) {
      const Ref<EventAction> first = work->GetComponentInChildren<EventAction>();
      // At the earliest moment Begin is still fading, so the work gets up to ten more frames to
      // begin. If it is already over it will not get under way again, and the limit ends the wait.
      for (int fade = 0; fade < 10 && !first->IsUnderWay(); ++fade) Frames();
      if (cut == Cut::SwitchOffMachine) machine->SetActive(false);
      // The machine is taken away from an action at work. After a late moment, when the action is
      // over, it is left in place.
      if (cut == Cut::DestroyMachine && first->IsUnderWay()) Destroy(machine);
    }
    if (cut == Cut::Cancel) {
      // Work may carry several actions. In TakenCamera the completion list hangs on the second, so
      // cancelling the first alone would not end the chain.
      for (const Ref<EventAction>& action : work->GetComponentsInChildren<EventAction>())
        action->CancelEventAction();
    }
    if (cut == Cut::Replace) {
      const Ref<SceneObject> rival = SceneObject::FindByPath("Rivals/Rival");
      // Rival is off in the level and has to be switched on before its actions are started. Now
      // two objects do the same with the same things, and the first must let go of them without
      // losing its way to End.
      rival->SetActive(true);
      GameAction::ActivateAllGameActions(rival->GetComponent<GameAction>());
    }
    // From here on the cuts reach further and further: the work alone, the chain together with its
    // End, the destruction of both, and the whole level. Once End is gone too, she has to get
    // everything back without it.
    if (cut == Cut::SwitchOff) work->SetActive(false);
    if (cut == Cut::SwitchOffAll) thing->object->SetActive(false);
    if (cut == Cut::Destroy) Destroy(Ref<SceneObject>(thing->object));
    if (cut == Cut::Unload) Scenes::Unload(level);
    Frames();
    // She may leave a view that is open.
    const auto views = SceneObject::FindAll<InteractionCamera>();
    if (!views.empty() && views.front()->activated) views.front()->Exit();
    // A cut may set off the fade of End or a camera blend, which needs time to run out, so the
    // playable state is waited for and not demanded at once.
    Until([&] { return IsPlayable(); }, 6);
    // A destroyed trigger leaves an empty handle and is passed over. One that still lives must
    // have noticed that its chain is over.
    if (thing) EXPECT_FALSE(thing->objectIsActive);
    ExpectNumbers();
  }
};

// A plain row such as Delay makes 43 runs: the uncut one and the two without duration once each,
// and eight cuts at five moments. A row with a machine, such as Move, adds eleven: two cuts at
// five moments, and DestroyMachineFirst once.
TEST_P(InterruptedActionsTest, LeaveAPlayableGame) {
  const Row& row = GetParam();
  const bool hasMachine = std::string_view(row.things).starts_with("Machine");
  Begin();
  for (int which = 0; which <= int(Cut::DestroyMachineFirst); ++which) {
    const Cut cut = Cut(which);
    if (cut <= Cut::Replace && row.ends == Ends::WithPlayer) continue;
    // A whole row has no Rival that could take over.
    if (cut == Cut::Replace && *row.whole) continue;
    const bool isOfMachine =
        cut == Cut::SwitchOffMachine || cut == Cut::DestroyMachine || cut == Cut::DestroyMachineFirst;
    if (isOfMachine && !hasMachine) continue;
    if (cut == Cut::SwitchOffMachine && row.ends == Ends::WithPlayer) continue;  // she waits for its return
    // One moment is enough where the cut does not depend on it: the first three strike nothing
    // after the start, and DestroyMachineFirst strikes before a frame has passed. The moment used
    // is the second, frame 5.
    const bool isCutOnce = row.isLong || cut == Cut::None || cut == Cut::NoDuration ||
                           cut == Cut::NoDurationWhileTimeStands || cut == Cut::DestroyMachineFirst;
    for (const int frame : moments) {
      // A failed expectation does not stop StartAndCut. Asking here ends the row after its first
      // bad run, so later cuts do not bury it under their own messages.
      if (HasFailure()) return;
      if (isCutOnce && frame != moments[1]) continue;
      SCOPED_TRACE("cut " + std::to_string(which) + " at frame " + std::to_string(frame));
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

// The work is a mere delay whose completion leads to Relay, which lies outside Thing and holds the
// action of the row. From there the way to /Thing/End is a link of that action's own kind.
class RelaysTest : public InterruptedActionsTest {
  std::string Text() const override {
    return std::string(stage) + GetParam().things + Chain("EventAction_SelfComplete startAfter=1", "/Relay") +
           "Relay: " + GetParam().action + "\n";
  }
};

// At frame 10 Begin has finished its fade, so she is locked in the dark, while the delay of one
// second still has about fifty frames to go. Relay has not started yet. The cancelled work has to
// find End through it, although the last link is no completion list.
TEST_P(RelaysTest, AChainThatIsCutBeforeThemStillGivesBackWhatItTook) {
  Begin();
  StartAndCut(Cut::Cancel, 10);
}

/// What does not complete this time, or never, and leads to /Thing/End.
const Row deadEnds[] = {
    {"UsedAction", "EventAction_SelfComplete oneShot=true"},
    {"UsedObject", "Interactable oneShot=true setCompletedOnInteraction=true"},
    {"OutOfUse", "EventAction_SelfComplete inUse=false"},
    {"NoneInOrder", "EventAction_IncrementalActionTrigger"},
    {"LastInOrder", "EventAction_IncrementalActionTrigger loopActions=false actionsTriggeredInOrder=/Machine",
     "Machine: EventAction_SelfComplete\n"},
    {"NoneToChoose", "EventAction_ActivateRandomEA"},
    {"NoFog", "EventAction_AnimateGlobalShade"},
    {"NoSound", "EventAction_PlaySourceSound"},
    {"NoSoundToStop", "EventAction_StopSourceSound"},
    {"NoVoice", "EventAction_ActivateVoiceSource"},
    {"NoCollider", "EventAction_EnableDisableCollision"},
    {"NoGroup", "EventAction_AnimateCanvasGroup instant=true"},
    {"NoDisk", "EventAction_PuzzleDiskSpeedManipulator"},
};

// Keeps the level text of its base: the row's action is the work, and its completion list leads to
// End. The class of its own gives these tests their own table.
class DeadEndsTest : public InterruptedActionsTest {};

// The level is not loaded again between the uses, since being used up is part of the matter.
// UsedAction has its one shot in the first use and none in the second and third, and LastInOrder
// has run out of actions by then.
TEST_P(DeadEndsTest, GiveBackWhatTheChainTookEachTime) {
  Begin();
  const auto thing = SceneObject::FindByPath("Thing")->GetComponent<EventActionChainTrigger>();
  for (int use = 1; use <= 3 && !HasFailure(); ++use) {
    SCOPED_TRACE("use " + std::to_string(use));
    thing->Activate(ysra);
    // Asked right after the start. Without it, a chain that took nothing would pass the wait below
    // at once.
    EXPECT_TRUE(ysra->PlayerLocked());
    // The trigger has to be at rest as well, so that the next use starts a new chain and does not
    // meet the old one.
    Until([&] { return IsPlayable() && !thing->objectIsActive; }, 6);
  }
}

// The function puts the row's name behind that of the test; without it the tests would merely be
// numbered.
INSTANTIATE_TEST_SUITE_P(All, DeadEndsTest, testing::ValuesIn(deadEnds),
                         [](const auto& row) { return row.param.name; });

// Turn, Route, OneAfterTheOther, Zones and Shot are names in the main table too. They do not
// clash, because the suite is part of the full name.
INSTANTIATE_TEST_SUITE_P(All, RelaysTest, testing::ValuesIn(relays),
                         [](const auto& row) { return row.param.name; });

// The long test with all cuts runs for this table alone. Derived fixtures inherit the helpers but
// not the tests, which belong to the suite they are written for.
INSTANTIATE_TEST_SUITE_P(All, InterruptedActionsTest, testing::ValuesIn(rows),
                         [](const auto& row) { return row.param.name; });

}  // namespace
