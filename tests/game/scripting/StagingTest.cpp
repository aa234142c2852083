/*
 * Runs staging actions on a small stage: motion, animation, sound, particles, camera, overlay and
 * shading. Each test describes its objects as scene text, which Open appends to StageWorkshop,
 * loads and lets settle. Start then activates the actions of an object, frames pass, and the test
 * reads the live objects and the count of completions. The tables at the start cover one plain run
 * for each row; the later tests deal with actions that are cancelled, taken over, restarted or
 * destroyed on the way.
 */
#include "engine/animation/Animator.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Sound.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/effects/DepthOfField.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/camera/CameraInGame.h"
#include "game/camera/zones/CameraZone.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/narrative/dialogue/VoiceSource.h"
#include "game/rendering/effects/ModularLoopSequence.h"
#include "game/rendering/shading/LocalSpriteShadeManager.h"
#include "game/rendering/shading/RenderBase.h"
#include "game/rendering/shading/ShadeProceduralAnimation.h"
#include "game/rendering/sorting/RuntimeSpriteSorter.h"
#include "game/scripting/actions/animation/FollowingAnimationActions.h"
#include "game/scripting/actions/motion/EventAction_MoveObjectToPosition.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/overlay/CameraFader.h"
#include "game/services/overlay/GraphicsManager.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

namespace {

/// StageWorkshop with one more object, "Action", and the real overlay.
class Workshop : public LevelWorld {
 public:
  int completions = 0;

  // The text goes below "Action:", so "\n  " in it adds a component or child to Action and a bare
  // "\n" starts a new object beside it. The world is restarted first, which makes earlier
  // references to its objects useless; that is why ysra is fetched again here.
  void Open(const std::string& action) {
    Restart();
    Content::LayOver("tests/content");
    std::filesystem::create_directories(folder / "scenes");
    // The stream is a temporary that closes at the end of the statement, so the file is completely
    // written before the folder is laid over and the scene is loaded.
    std::ofstream(folder / "scenes/Test.scene")
        << Content::ReadFile("scenes/StageWorkshop.scene") << "Action:\n  " << action << "\n";
    std::ofstream(folder / "scenes/Next.scene") << "Ground: at 0 -1 BoxCollider2D size=80 2\n";
    Content::LayOver(folder);
    Scenes::LoadNow("Test");
    ysra = PlayerBehaviour::Instance.Get();
    input.Use(TestDevices::Kind::Keyboard);
    Frames(12);
    // Cleared after the settling frames, so a second Open in one test counts from zero again.
    completions = 0;
    // Listens to one GameAction of the object alone. With several on Action, Start runs them all
    // but completions follows only the one found here. Some tests put no such action on it, hence
    // the condition.
    if (const Ref<GameAction> first = Object("Action").GetComponent<GameAction>()) {
      first->ActionIsDone.Add(first.Get(), [this](GameAction&) { ++completions; });
    }
  }
  // This and the helpers below are static because the checks in the tables are lambdas without
  // captures, turned into plain function pointers; they cannot reach the fixture through this.
  static void Start(std::string_view path = "Action") {
    GameAction::ActivateAllGameActions(The<GameAction>(path));
  }
  static SceneObject& Object(std::string_view path) { return *SceneObject::FindByPath(path); }
  static Transform& Of(std::string_view path) { return Object(path).GetTransform(); }
  static bool IsAt(std::string_view path, Vector2 place) {
    return Distance(Vector2(Of(path).Position()), place) < 0.02f;
  }
  static CameraInGame& Rig() { return *CameraInGame::Instance; }
  static PlayerBehaviour& Ysra() { return *PlayerBehaviour::Instance; }
  // A fader that is switched off covers nothing, whatever alpha its colour still has, so it counts
  // as 0.
  static float Cover() {
    const Image& fader = *GraphicsManager::Instance->inGameFadeTexture;
    return fader.IsActiveAndEnabled() ? fader.color.a : 0;
  }

 protected:
  // The overlay has to be there for Cover, which reads the fade image of GraphicsManager, and the
  // dialogue manager for the row that looks up a speaker.
  void AddManagers(SceneObject& managers) override {
    LevelWorld::AddManagers(managers);
    auto& texts = managers.AddComponent<LocalizationManager>();
    texts.loadUIText = true;
    managers.AddComponent<DialogManager>();
    Copy(Template::Named("overlay/Overlay"), &managers.GetTransform());
  }
};

using W = Workshop;

// --- Main paths

struct MainPath {
  const char* action;
  int frames;       ///< after the start
  int completions;  ///< by then
  bool (*holds)();  ///< by then, and not before the start
};

// Each row gets a freshly opened world. The condition must be false before the start, or the row
// would prove nothing, and true after the given frames. Completions are compared exactly, so 0
// demands that the action has not reported by then.
void Check(Workshop& world, std::initializer_list<MainPath> rows) {
  for (const MainPath& row : rows) {
    SCOPED_TRACE(row.action);
    world.Open(row.action);
    EXPECT_FALSE(row.holds());
    W::Start();
    W::Frames(row.frames);
    EXPECT_TRUE(row.holds());
    EXPECT_EQ(world.completions, row.completions);
  }
}

// Where a row places two actions on Action, both begin with the same Start. The continuous
// rotation, for example, is halted by its neighbour after 0.2 seconds; 18 degrees by then means 90
// a second, and the margin of 4 allows for whole frames.
TEST_F(Workshop, ThingsAreMovedPlacedAndTurned) {
  Check(
      *this,
      {
          {"EventAction_MoveObjectToPosition otherObject=/Thing targetPos=6 5 0 smoothMove=true", 14, 0,
           [] {
             // Caught in the middle of the move: from x 2 to 6, 2.625 is 0.15625 of the way, the
             // value of 3t² - 2t³ at t = 0.25. An even move would be at 3 by then.
             return W::IsAt("Thing", {2.625f, 5});
           }},
          {"EventAction_MoveObjectToPosition otherObject=/Thing targetPos=-1 5 0 time=0.2", 16, 1,
           [] {
             // The target lies to the left of the start, and the thing is expected to be mirrored
             // as well as moved.
             return W::IsAt("Thing", {-1, 5}) && W::Of("Thing").LocalScale().x == -1;
           }},
          {"EventAction_MoveObjectToPosition otherObject=/Thing targetPos=3.05 5 0 movementType=Speed "
           "speed=50 maxAllowedSpeed=6"
           " applyDelta=true nonRealtiveTransforms=/Eye",
           16, 1,
           [] {
             // Eye is moved along from x 10 but goes 1.1, while Thing goes 1.05 from x 2. IsAt
             // allows less than 0.02, so giving Eye the net way of Thing, to 11.05, would fail.
             return W::IsAt("Thing", {3.05f, 5}) && W::IsAt("Eye", {11.1f, 3});
           }},
          {"EventAction_ManipulateEAMoveObjectToPosition moveObjectToPosition=/Move "
           "manipulateSpeedBehaviour=Target targetValue=3 toTargetSpeed=20",
           16, 0, [] { return The<EventAction_MoveObjectToPosition>("Move").speed == 3; }},
          {"EventAction_WaypointSystem targetObject=/Thing loopCount=2 waypoints=(pos=1 1 0 moveTime=0.1 "
           "triggerUponReach=/Light), (position=/Street/Mark moveTime=0.1)",
           30, 1,
           [] {
             // The lamp shows that the first waypoint was reached and fired its trigger; the place
             // is that of the second, which is given by an object instead of by numbers.
             return W::IsAt("Thing", {6, 0}) && IsOn("Lamp");
           }},
          {"EventAction_PlaceObjectAtPosition obj=/Thing newPosition=/Eye useZPosition=false", 0, 1,
           [] {
             // All three coordinates are compared, as useZPosition=false must take x and y from
             // Eye and leave z at 0.
             return W::Of("Thing").Position() == Vector3{10, 3, 0};
           }},
          {"EventAction_PlaceObjectAtPosition usePlayer=true newPosition=/Street/Mark "
           "detectLevelAreaFromGround=true",
           0, 1,
           [] {
             return W::IsAt("Ysra", {6, 0}) && !Ysra().facingRight && Ysra().touchedGroundAfterAwake;
           }},
          {"EventAction_SwitchLocation newPlayerPosition=/Street/Mark screenFadeOutDuration=0.1 "
           "screenFadeInDuration=0.1",
           20, 1,
           [] {
             // Twenty frames have to hold both fades, and her movement must be free again at the
             // end.
             return W::IsAt("Ysra", {6, 0}) && !Ysra().movementLocked;
           }},
          {"EventAction_ChangeTransform target=/Thing newScale=2 2 1 newRotation=0 0 90", 0, 1,
           [] { return W::Of("Thing").LocalScale().y == 2 && Near(W::Of("Thing").Angles().z, 90, 0.001f); }},
          {"EventAction_RotateObject kinematicObject=/Thing rotationTime=0.2", 20, 1,
           [] { return Near(W::Of("Thing").Angles().z, 90, 0.001f); }},
          {"EventAction_RotateObject kinematicObject=/Thing actionType=RotateContinuously easeInDuration=0 "
           "rotateClockwise=false\n  EventAction_RotateObject kinematicObject=/Thing actionType=StopRotating "
           "startAfter=0.2",
           40, 1, [] { return std::abs(W::Of("Thing").Angles().z - 18) < 4; }},
          {"EventAction_Physics2D constantForces=/Ball setForce=true randomize=true minForce=2 0 maxForce=3 "
           "0",
           10, 1, [] { return The<Rigidbody2D>("Ball").velocity.x > 0.3f; }},
          {"EventAction_ParentObject obj=/Ball parent=/Thing", 0, 1,
           [] {
             // The ball is found only under its new path, and its body must be kinematic, since a
             // body that physics moves would not stay with its parent.
             return SceneObject::FindByPath("Thing/Ball") && The<Rigidbody2D>("Thing/Ball").IsKinematic();
           }},
          {"EventAction_ParentPlayer obj=/Street/Mark", 0, 1,
           [] { return Ysra().transform->Parent() != nullptr; }},
          {"EventAction_FlipObject flipYsra=true", 40, 1, [] { return !Ysra().facingRight; }},
          {"EventAction_FlipNPC npc=/Dez action=AlwaysFaceYsra", 2, 1,
           [] { return W::Of("Dez").Right().x < 0; }},
          {"EventAction_FaceDirection character=/Thing faceRight=false", 0, 1,
           [] { return W::Of("Thing").LocalScale().x == -1; }},
      });
}

TEST_F(Workshop, AnimationsSoundsAndParticlesPlay) {
  Check(
      *this,
      {
          {"EventAction_PlayAnimation animator=/Flag animationName=Raise", 34, 1,
           [] {
             return W::IsAt("Flag/Cloth", {3, 2}) && IsOn("Lamp");
           }},
          {"EventAction_PlayAnimation selectAnimationFromChildren=true animationParent=/Flag "
           "animationChildName=.this useStateName=true"
           " stateName=Lower useAdvancedStateSettings=true stateNormalizedTime=0.8",
           16, 1, [] { return The<Animator>("Flag").StateName() == "Lower"; }},
          {"EventAction_PlayAnimation useLegacy=true legacyAnimation=/Sign animationName=Lower "
           "playReversed=true legacyAnimationSpeed=4",
           20, 0,
           [] {
             // Played backwards, the clip ends where it normally begins. The row expects no
             // completion within its 20 frames.
             return W::IsAt("Sign/Cloth", {0, 2});
           }},
          {"EventAction_PlayAnimationOnCharacter animationName=Ysra_push_button", 5, 0,
           [] { return Ysra().characterAnimator->StateName() == "Ysra_push_button"; }},
          {"EventAction_PlayAnimationPairNormalized animator=/Flag "
           "normalizedAnimationPairs=[(animationState=Lower listenToStateOnPlayer=Ysra_idle_alert)]",
           2, 0, [] { return The<Animator>("Flag").StateName() == "Lower"; }},
          {"EventAction_PlaySourceSound source=/Wind clip=house/bell stopAfterTime=true playTime=0.1", 10, 1,
           [] {
             // Two effects in one: the clip of the source was exchanged, and the sound was stopped
             // when playTime was over.
             return The<AudioSource>("Wind").clip->path.find("bell") != std::string::npos &&
                    !The<AudioSource>("Wind").IsPlaying();
           }},
          {"EventAction_StopSourceSound source=/Wind delay=0.1\n"
           "  EventAction_PlaySourceSound source=/Wind clip=air/wind loop=true",
           10, 1, [] { return The<AudioSource>("Wind").loop && !The<AudioSource>("Wind").IsPlaying(); }},
          {"EventAction_ActivateVoiceSource voiceSource=/Second\nFirst: AudioProperties\n"
           "  VoiceSource character=Usher\nSecond: AudioProperties\n  VoiceSource character=Usher",
           0, 1, [] { return DialogManager::Instance->GetSpeaker("Usher")->object->name == "Second"; }},
          {"EventAction_Sound_MusicTrigger w_trigger=(triggerID=Play_Bell)", 0, 1,
           [] { return Sound::IsPlaying("Play_Bell", W::Object("Action")); }},
          {"EventAction_Sound_Generic soundComponent=. targetObject=/Thing\n  SoundHandler event=Play_Bell",
           0, 0, [] { return Sound::IsPlaying("Play_Bell", W::Object("Thing")); }},
          {"EventAction_ParticleController ps=/Smoke action=Pause", 0, 1,
           [] { return The<ParticleSystem>("Smoke").IsPaused(); }},
          {"EventAction_ParticleColorOverLifetime particleSystem=/Smoke interpolationTime=0.1 gradient=0:ink "
           "1:ink alpha 0:1 0.5:1 1:1",
           10, 0, [] { return The<ParticleSystem>("Smoke").colorOverLifetime.gradient.At(0).a == 1; }},
          {"EventAction_ActivateDeactivateGroundParticles", 0, 1, [] { return Ysra().showSandParticles; }},
          {"EventAction_ActiveDeactiveFootSplash splashYOffset=0.2", 0, 1,
           [] {
             return Ysra().showSplash && Ysra().splashPositionLight->Parent()->LocalPosition().y == 0.2f;
           }},
      });
}

TEST_F(Workshop, ScriptsWorkTheCamera) {
  Check(
      *this,
      {
          {"EventAction_EnableDisableCameraControl", 0, 1, [] { return Rig().doingAction; }},
          {"EventAction_SetCameraDepthMode depthMode=DepthNormals", 0, 1,
           [] { return Rig().depthTextureMode == DepthTextureMode::DepthNormals; }},
          {"EventAction_ChangeAnticipationState playerMovementAnticipationState=Still", 0, 1,
           [] { return Rig().CurrentAnticipation()->stateName == "Still"; }},
          {"EventAction_ChangeCameraKeepAliveState cameraKeepAliveState=Still", 0, 1,
           [] { return Rig().CurrentKeepAlive()->stateName == "Still"; }},
          {"EventAction_MoveCameraToPosition newPosition=/Eye moveTime=0.1 returnToOriginalPos=true "
           "returnToOriginalPosAfter=0.1",
           4, 0, [] { return Rig().transform->Position().x > 5; }},
          {"EventAction_ZoomCamera targetZoom=-200 time=0.1 playerYOffset=0.25", 10, 1,
           [] { return Near(Rig().yScreenOffset, 0.25f); }},
          {"EventAction_PlayAnimationOnCamera triggerName=Lower", 64, 1,
           [] { return Rig().GetComponent<Animator>()->StateName() == "Lower"; }},
          {"EventAction_dofAnimation dofAnimations=lerpAperture|changeTarget apertureTarget=1 "
           "apertureAnimationTimer=0.1 newTarget=/Eye",
           10, 0, [] { return Near(Rig().dof->aperture, 1) && Rig().dof_target.Get() == &W::Of("Eye"); }},
          {"EventAction_CameraWaypointSystem waypoints=(cameraActions=Cut|Move|Zoom|Hold localPosition=9 1 0 "
           "eventData=(zoomAmount=-90))",
           5, 0,
           [] {
             // The waypoint gives x and y, and zoomAmount becomes z. With Cut there is no travel,
             // so after five frames the position is compared exactly.
             return Rig().transform->Position() == Vector3{9, 1, -90};
           }},
          {"EventAction_CameraWaypointSystem waypoints=(cameraActions=Follow "
           "eventData=(followTarget=/Thing))",
           5, 0,
           [] {
             return Vector2(Rig().transform->Position()) == Vector2{2, 5};
           }},
          // Flags without a routine of their own hold nothing up.
          {"EventAction_CameraWaypointSystem waypoints=(cameraActions=Move|Return|KeepAlive|FOV "
           "actionTime=0.1 eventData=(moveType=Curved FOVtarget=3))",
           12, 1, [] { return Rig().cameraRef->fieldOfView == 3 && !Rig().doingAction; }},
          {"EventAction_CameraZoneWaypointSystem finalTransitionTime=0.1 "
           "cameraZoneWaypoints=(cameraTarget=/Thing duration=0.1), (cameraZone=/Street/Corner duration=0.2)",
           24, 1,
           [] {
             // The first waypoint looks at Thing and the second hands over to the zone; 24 frames
             // cover 0.1 + 0.2 seconds and the closing transition, and (20, 4) is the place of the
             // corner.
             return Vector2(Rig().transform->Position()) == Vector2{20, 4};
           }},
      });
}

// Several rows set two actions against each other on the same target, a slow one and one that is
// instant or shorter. The value of the latter must still stand when the time of the slow one is
// over.
TEST_F(Workshop, ObjectsLooksAndFlowAreSwitched) {
  Check(
      *this,
      {
          {"EventAction_ChangeLayer layerName=NPC targetObjects=/Thing", 0, 1,
           [] { return W::Object("Thing").Layer() != 0; }},
          {"EventAction_EnableDisableCollision worldCollider=/Street/Colliders/Ground", 30, 1,
           [] { return W::Of("Ysra").Position().y < -0.2f; }},
          {"EventAction_EnableDisableSpriteRenderers spriteRenderers=/Thing", 0, 1,
           [] { return !The<SpriteRenderer>("Thing").IsEnabled(); }},
          {"EventAction_InstantiateObject obj=/Smoke spawnPosition=/Eye", 0, 1,
           [] {
             // The copy has no known path, so all particle systems are searched for one at the x
             // of Eye. The check before the start makes sure that the original is not there
             // already.
             return std::ranges::any_of(SceneObject::FindAll<ParticleSystem>(),
                                        [](const auto& each) { return each->transform->Position().x == 10; });
           }},
          {"EventAction_ActivateRandomEA eventActions=/Light, /Light", 0, 1, [] { return IsOn("Lamp"); }},
          {"EventAction_ActivateInteractable interactable=Bell\n  Bell: Interactable "
           "triggerEventActionsWhenTriggered=/Light",
           0, 1, [] { return IsOn("Lamp"); }},
          {"EventAction_FadeCameraInOut fadeOutDuration=0.1", 10, 1, [] { return Cover() == 1; }},
          {"EventAction_FadeCameraInOut fadeOutDuration=0", 0, 1, [] { return Cover() == 1; }},
          {"EventActionFadeCanvasGroupAlpha itemsToFade=/Panel fadeTime=0.1", 10, 0,
           [] { return The<CanvasGroup>("Panel").alpha == 0; }},
          // What is set at once stays so, also during a slow change.
          {"EventAction_AnimateCanvasGroup canvasGroup=/Panel interpolationDuration=0.1\n"
           "  EventAction_AnimateCanvasGroup canvasGroup=/Panel alphaTarget=0.5 instant=true",
           10, 0, [] { return The<CanvasGroup>("Panel").alpha == 0.5f; }},
          {"EventAction_ParticleMain particleSystem=/Smoke startColor=(target=#000000 lerpTime=0.1)\n"
           "  EventAction_ParticleMain particleSystem=/Smoke startColor=(target=#ff0000 instant=true)",
           10, 0,
           [] {
             return The<ParticleSystem>("Smoke").main.startColor == Color{1, 0, 0};
           }},
          {"EventAction_ParticleColorOverLifetime particleSystem=/Smoke interpolationTime=0.1 gradient=0:ink "
           "1:ink alpha 0:0 0.5:0 1:0\n"
           "  EventAction_ParticleColorOverLifetime particleSystem=/Smoke instant=true gradient=0:#ff0000 "
           "1:#ff0000 alpha 0:1 1:1",
           10, 0, [] { return The<ParticleSystem>("Smoke").colorOverLifetime.gradient.At(0.5f).r == 1; }},
          {"EventAction_FadeAudioSource audio=/Wind fadeTime=0.2 targetVolume=0.9\n"
           "  EventAction_FadeAudioSource audio=/Wind fadeTime=0.05",
           20, 0, [] { return The<AudioSource>("Wind").volume == 0; }},
          {"EventAction_MakePlayerKinematic isKinematic=true", 0, 1,
           [] { return Ysra().rigidBody2D->IsKinematic(); }},
          {"EventAction_SetPlayerShadowValues alpha=0.123 duration=0", 0, 1,
           [] { return Near(Ysra().shadow->color.a, 0.123f); }},
          {"EventAction_ChangePlayerMaterial newMaterial=materials/unlit", 0, 1,
           [] {
             return Ysra().GetComponent<SpriteRenderer>()->material->path.find("unlit") != std::string::npos;
           }},
          {"EventAction_ToggleAutomaticSorter mode=Off", 0, 1,
           [] { return !Ysra().GetComponent<RuntimeSpriteSorter>()->isEnabled; }},
          {"EventAction_SpriteExtensionAnimator animations=[(animation=/Pulse)]\nPulse: "
           "ShadeProceduralAnimation",
           0, 1, [] { return !The<ShadeProceduralAnimation>("Pulse").IsEnabled(); }},
          {"EventAction_ChangeMaterialLayers affectedObjects=/Wall groupsToAdd=Facade|Interior "
           "groupsToRemove=Unaffected|Interior\nWall: SpriteRenderer sprite=street/crate\n  "
           "SpriteColorCorrected",
           0, 0, [] { return The<RenderBase>("Wall").materialGroup == MaterialGroup::Facade; }},
          {"EventAction_DisableEnableColliderCollision colliders1IsPlayer=true colliders2=/Street/Colliders",
           30, 0, [] { return W::Of("Ysra").Position().y < -0.2f; }},
          {"EventAction_AnimateModularLoop loopSequences=/City targetSpeed=4", 20, 0,
           [] { return Near(The<ModularLoopSequence>("City").speed, 4); }},
      });
}

TEST_F(Workshop, ALandscapeGoesOnWithoutAHouseThatIsGone) {
  Open("EventAction_SelfComplete");
  Destroy(Object("City/Module2"));
  Frames(2);
  // The destroyed module must leave the list, not stay in it as an empty entry that the moving
  // loop would run into.
  EXPECT_EQ(The<ModularLoopSequence>("City").modules.size(), 2u);
  // No expectation follows: the loop merely has to get through two more frames without its restart
  // point.
  Destroy(Object("City/Restart"));
  Frames(2);
}

// --- Shots that meet zones and other shots

TEST_F(Workshop, AShotLeavesAStaticZoneAndReturnsWithoutAJump) {
  // The last waypoint goes back to her, while the static zone that held the camera is still in
  // force; the shot therefore has to end at the zone.
  Open(
      "EventAction_CameraWaypointSystem waypoints=(cameraActions=Move localPosition=14 4 0 actionTime=0.3), "
      "(cameraActions=Hold eventData=(holdTime=0.1)), (actionTime=0.5 eventData=(moveToYsra=true))");
  CameraZone_Static& corner = The<CameraZone_Static>("Street/Corner");
  corner.useKeepAlive = true;
  corner.CutCameraToZone();
  Start();
  // The camera is compared with its place one frame earlier, so a jump is caught in the frame
  // where it happens, both on leaving the zone and on returning. ASSERT ends the test there.
  for (int frame = 0; frame < 70; ++frame) {
    const float before = Rig().transform->Position().x;
    Frames();
    ASSERT_NEAR(Rig().transform->Position().x, before, 0.5f) << frame;
  }
  EXPECT_EQ(completions, 1);
  EXPECT_NEAR(Rig().transform->Position().x, 20, 0.3f);
  // The shot is over, but the static zone holds the camera again, so doingAction stays true. In
  // the next test the zone is gone and it becomes false.
  EXPECT_TRUE(Rig().doingAction);
}

TEST_F(Workshop, AShotGoesOnWhenItSwitchesOffTheStaticZone) {
  Open(
      "EventAction_CameraWaypointSystem waypoints=(cameraActions=Cut|Move|Hold localPosition=14 4 0 "
      "eventData=(onActivateGameActions=/Off))\nOff: EventAction_EnableDisableObject obj=/Street/Corner");
  // The zone must own the camera first, so that the shot takes it from a zone which its own first
  // action then switches off.
  The<CameraZone_Static>("Street/Corner").CutCameraToZone();
  Start();
  Frames(10);
  EXPECT_TRUE(Rig().doingAction);
  EXPECT_EQ(Rig().transform->Position().x, 14);
  Until([&] { return completions == 1; });
  EXPECT_FALSE(Rig().doingAction);
}

TEST_F(Workshop, AShotThatIsUnloadedWithItsStaticZoneGivesTheCameraBack) {
  Open("EventAction_CameraWaypointSystem waypoints=(cameraActions=Hold)");
  The<CameraZone_Static>("Street/Corner").CutCameraToZone();
  Start();
  Frames(3);
  // The zone goes first, so when the shot goes there is nothing left to return to. The shot must
  // still release the camera, or doingAction would stay true for good.
  Object("Street/Corner").SetActive(false);
  Object("Action").SetActive(false);
  EXPECT_FALSE(Rig().doingAction);
}

TEST_F(Workshop, AShotThatWasTakenOverDoesNotEndTheNewOneWhenItGoes) {
  // Both actions sit on one object and system=. points to the sequence beside the first, so
  // destroying Action later removes the caller and the sequence together.
  Open(
      "EventAction_CameraWaypointActivateIndexed system=. waypointIndeces=0\n"
      "  EventAction_CameraWaypointSystem hiddenInInspector=true waypoints=(cameraActions=Cut)");
  Start();
  Frames(3);
  Start("Shot");
  Frames(3);
  // Shot has owned the camera for three frames by now. The clean-up of the old sequence must not
  // release it, which the flag and the x of 8 show twenty frames later.
  Destroy(Ref<SceneObject>(Object("Action")));
  Frames(20);
  EXPECT_TRUE(Rig().doingAction);
  EXPECT_NEAR(Rig().transform->Position().x, 8, 0.01f);
}

TEST_F(Workshop, WhatAShotStillDoesAfterAnotherTookOverOutlivesIt) {
  Open(
      "EventAction_CameraWaypointSystem waypoints=(cameraActions=Rotate|Zoom|DOF|FOV|Follow|Condition "
      "actionTime=1 eventData=(FOVtarget=3 zoomAmount=-200 followTarget=/Thing condition=/Light))");
  Start();
  Start("Shot");
  // Being taken over counts as completion for the old sequence, although its field of view and the
  // rest are still changing.
  Until([&] { return completions == 1; });
  Destroy(Ref<SceneObject>(Object("Action")));
  // The change to a field of view of 3 was begun by an object that no longer exists and must still
  // arrive there; neither may it leave the camera marked as busy.
  Frames(70);
  EXPECT_EQ(Rig().cameraRef->fieldOfView, 3);
  EXPECT_FALSE(Rig().doingAction || Rig().InAction());
}

TEST_F(Workshop, AShotThatAnotherTakesOverIsOver) {
  // The hold of 5 seconds keeps the first sequence in its first waypoint. Its second one would cut
  // and move the camera, so the later x of 8 also proves that it never began.
  Open(
      "EventAction_CameraWaypointSystem waypoints=(cameraActions=Cut|DOF|Hold eventData=(holdTime=5)), "
      "(cameraActions=Cut|Move|Hold)");
  Start();
  Frames(3);
  Start("Shot");
  Frames(30);
  EXPECT_EQ(completions, 1);
  EXPECT_TRUE(Rig().doingAction && Rig().dof_automove);
  EXPECT_NEAR(Rig().transform->Position().x, 8, 0.01f);
}

TEST_F(Workshop, AShotThatIsCancelledGoesBackToTheZone) {
  Open(
      "EventAction_CameraWaypointSystem waypoints=(cameraActions=Cut|Move|Rotate|Zoom|FOV|Hold "
      "eventData=(zoomAmount=-90 FOVtarget=4 rotationEulerAngles=0 0 9))");
  Start();
  Frames(3);
  // The shot has changed depth, angle and field of view at once. After the cancel all three must
  // return to the values of the zone, -300, 0 and 2, from -90, 9 and 4.
  The<EventAction>("Action").CancelEventAction();
  Frames(70);
  EXPECT_NEAR(Rig().transform->Position().z, -300, 0.1f);
  EXPECT_NEAR(Rig().transform->Angles().z, 0, 0.1f);
  EXPECT_NEAR(Rig().cameraRef->fieldOfView, 2, 0.01f);
}

// --- Panoramas

TEST_F(Workshop, APanoramaFollowsTheStickUntilAScriptHoldsIt) {
  Open(
      "EventAction_ChangePanoramaCamera panoramaCamera=/View\n"
      "Frame: at 4 0 Borders areaSize=10 4\n"
      "View: PanoramaCamera controlTarget=/Thing targetBounds=/Frame xSmooth=20");
  // The view begins at the centre of Frame. Frame is 10 wide around x 4, so its right edge is 4 +
  // 5 = 9, where the stick brings the view and no further.
  EXPECT_TRUE(IsAt("View", {4, 0}));
  input.Push("Horizontal", 1);
  Frames(40);
  EXPECT_TRUE(IsAt("View", {9, 0}));
  // From here the script holds the panorama: the opposite push must not move it away from 9.
  Start();
  input.Push("Horizontal", -1);
  Frames(20);
  EXPECT_TRUE(IsAt("View", {9, 0}));
}

TEST_F(Workshop, AScriptEndsAViewThatThePlayerMayNotLeave) {
  Open(
      "EventAction_ExitInteractionCamera interactionCamera=/View\n"
      "Frame: Borders areaSize=10 4\n"
      "View: off Camera\n"
      "  InteractionCamera controlTarget=/Thing targetBounds=/Frame exitActions=/Close\n"
      "Close: EventAction_EnableDisableObject obj=/View");
  // View is off in the scene text so that it becomes the main camera only now. Exiting runs Close,
  // which switches View off, and the camera of the rig has to be the main one again.
  Object("View").SetActive(true);
  EXPECT_EQ(Camera::Main()->object->name, "View");
  Start();
  EXPECT_EQ(Camera::Main(), Rig().cameraRef);
  EXPECT_EQ(completions, 1);
}

// --- Single cases

TEST_F(Workshop, TriggersAreTakenBackByNameOrAllAtOnce) {
  // Both triggers are set before a frame lets the animator use them. Taking back Raise leaves
  // Lower to act; taking back all leaves the flag in Rest.
  for (const auto& [which, state] : {std::pair{"triggers=Raise", "Lower"}, {"allTriggers=true", "Rest"}}) {
    Open(std::string("EventAction_ResetAnimatorTriggers animator=/Flag ") + which);
    The<Animator>("Flag").SetTrigger("Raise");
    The<Animator>("Flag").SetTrigger("Lower");
    Start();
    Frames();
    EXPECT_EQ(The<Animator>("Flag").StateName(), state);
    EXPECT_EQ(completions, 1);
  }
}

TEST_F(Workshop, HerAnimationIsFollowedUntilThePairsAreDeactivated) {
  Open(
      "EventAction_DeactivateNormalizedAnimationPairs normalizedAnimationPairs=/Pairs\n"
      "Pairs: EventAction_PlayAnimationPairNormalized animator=/Flag normalizedAnimationPairs="
      "[(animationState=Lower listenToStateOnPlayer=Ysra_push_button actionOnCompleted=/Light)]\n"
      "Listen: EventAction_ListenToAnimationState playerAnimationState=Ysra_push_button");
  // A reference, not a copy: the waits below follow the live field, which holds as long as this
  // scene stays open.
  const bool& isIn = The<EventAction_ListenToAnimationState>("Listen").isIn;
  EXPECT_FALSE(isIn);
  Start("Pairs");
  Ysra().characterAnimator->SetTrigger("Ysra_push_button");
  Frames(5);
  EXPECT_TRUE(isIn);
  EXPECT_EQ(The<Animator>("Flag").StateName(), "Lower");
  // The pairs are deactivated while her animation still plays. When it ends, the action tied to
  // the end of the pair must not run, so the lamp stays dark.
  Start();
  Until([&] { return !isIn; });
  Frames(10);
  EXPECT_FALSE(IsOn("Lamp"));
  EXPECT_EQ(completions, 1);
}

TEST_F(Workshop, AMoveThatFollowsAnotherIsCancelledByAThird) {
  // With time 0 the first move is over at once and starts Move. Starting Action again must cancel
  // Move in that same call, as no frame passes before the check.
  Open("EventAction_MoveObjectToPosition otherObject=/Thing time=0 activateWhenCompleted=/Move");
  Start();
  Frames(3);
  ASSERT_TRUE(The<EventAction_MoveObjectToPosition>("Move").moving);
  Start();
  EXPECT_FALSE(The<EventAction_MoveObjectToPosition>("Move").moving);
}

TEST_F(Workshop, WhatIsDestroyedOnItsWayKeepsNobodyWaiting) {
  // Each row moves Carried by other means and reports only at its end. The text added below gives
  // Carried the body, the connected object and the controllable receiver that the different rows
  // need.
  for (const char* action : {
           "EventAction_MoveObjectToPosition otherObject=/Carried targetPos=9 0 0",
           "EventAction_MoveObjectToPosition otherObject=/Carried targetPos=9 0 0 movementType=Speed",
           "EventAction_MoveObjectToPosition otherObject=/Carried targetPos=9 0 0 usePhysics=true",
           "EventAction_WaypointSystem targetObject=/Carried loop=false waypoints=(pos=9 0 0), (pos=0 0 0)",
           "EventAction_ConnectedObjectController commands=[(connectedObject=/Carried type=Forward)]",
           "EventAction_ControllableMoveToPosition controllableObject=/Carried useMainObject=true "
           "targetPositionIndex=1",
       }) {
    SCOPED_TRACE(action);
    Open(std::string(action) +
         "\nCarried:\n  Rigidbody2D bodyType=Kinematic\n"
         "  ConnectedObject Object=. translationGrid=(maxPosition=4 0 0 sharedMotionTime=1)\n"
         "  CircuitElement_Receiver_Controllable portIn=In\n"
         "    mainConnectedObject = (obj=/Thing maxPosition=3 0 0 moveTime=1)\n"
         "  In: AnimaCircuitElementPort");
    Start();
    Frames(5);
    // Proves that the action is still under way, so the completion after the destruction can only
    // come from the loss of its object.
    EXPECT_EQ(completions, 0);
    Destroy(Ref(&Object("Carried")));
    Frames(5);
    EXPECT_EQ(completions, 1);
  }
}

TEST_F(Workshop, ARouteKeepsItsHoldWhenItIsSwitchedOffAndOn) {
  Open(
      "EventAction_WaypointSystem targetObject=/Thing loop=false waypoints=(moveTime=0 wait=true "
      "waitUntilCompleted=/Light), (pos=1 0 0 moveTime=0)");
  Start();
  Frames(3);
  // The route is held at its first waypoint until Light completes. Going off and on must not skip
  // that wait, so Thing stays at 0, and must not forget it, so Light still sends Thing on to 1.
  Object("Action").SetActive(false);
  Object("Action").SetActive(true);
  Frames(3);
  EXPECT_TRUE(IsAt("Thing", {0, 0}));
  Start("Light");
  Frames(3);
  EXPECT_TRUE(IsAt("Thing", {1, 0}));
  EXPECT_EQ(completions, 1);
}

TEST_F(Workshop, HerAnimationCanBePlayedAgainAfterItWasCancelled) {
  Open("EventAction_PlayAnimationOnCharacter animationName=Ysra_push_button");
  Start();
  Frames(3);
  // The cancelled run adds no completion and must leave nothing behind that blocks a new start;
  // the single completion awaited below is that of the second run.
  The<EventAction>("Action").CancelEventAction();
  Start();
  Until([&] { return completions == 1; });
}

TEST_F(Workshop, ASoundThatIsStartedAgainHasItsWholeTime) {
  Open("EventAction_PlaySourceSound source=/Wind clip=air/wind loop=true stopAfterTime=true playTime=0.2");
  Start();
  Frames(8);
  // The second start comes while the first is still counting. Sixteen frames are longer than
  // playTime, as the last check shows, so the sound could not be playing 16 frames after the first
  // start if the old count still ran. One completion means that the old count reports nothing.
  Start();
  Frames(8);
  EXPECT_TRUE(The<AudioSource>("Wind").IsPlaying());
  Frames(8);
  EXPECT_FALSE(The<AudioSource>("Wind").IsPlaying());
  EXPECT_EQ(completions, 1);
}

TEST_F(Workshop, HerStepsWindAClipToItsEnd) {
  Open(
      "EventAction_MotherChase animationName=Lower timeMultiplier=0.5\n  ClipPlayer clips=Flag\n  Cloth: at "
      "0 2");
  Start();
  Frames(20);
  // Without steps the clip must hardly advance: the cloth begins at y 2 and is still above 1.9
  // after 20 frames. Walking then takes it to 0, where the action completes.
  EXPECT_GT(Of("Action/Cloth").Position().y, 1.9f);
  input.Push("Horizontal", 1);
  Until([&] { return completions == 1; });
  EXPECT_TRUE(IsAt("Action/Cloth", {0, 0}));
}

TEST_F(Workshop, TheSecondStickPansAnObjectToItsBorder) {
  Open(
      "CameraControl CameraControlTarget=/Thing camBorder=/Frame xSmootLerp=20\nFrame: Borders areaSize=40 "
      "20");
  input.Push("CameraControlHorizontal", 1);
  Frames(30);
  // The border reaches 40 / 2 = 20 to the right. Half a view width, 5 times the aspect, is taken
  // off, so the object stops where the view would touch the edge.
  EXPECT_TRUE(IsAt("Action", {20 - 5 * Rig().cameraRef->Aspect(), 0}));
}

TEST_F(Workshop, BundlesReplaceClipsOnlyWhereThereAreAny) {
  const std::string swap =
      "EventAction_LoadUnloadAnimationResources usePlayer=false animator=/Flag animationClipNames=Rest_Copy "
      "nameSuffix=_Copy animationBundleName=";
  // Opens a new world for each bundle and platform and returns the x of the cloth, which is 0 with
  // the own clip and 7 with the replacement. The platform is global, so it is set only after Open
  // and put back before returning.
  const auto clothAfterLoading = [&](const std::string& bundle, PlatformKind platform) {
    Open(swap + bundle + "\n  Back: " + swap + bundle + " operation=Unload");
    const PlatformKind before = Platform::Kind();
    Platform::SetKind(platform);
    Start();
    Frames(6);
    Platform::SetKind(before);
    return Of("Flag/Cloth").LocalPosition().x;
  };
  // Announced beforehand, as the Android case logs this error; on that platform the clip must stay
  // as it was.
  ExpectError("Platform not implemented");
  EXPECT_EQ(clothAfterLoading("flags", PlatformKind::Android), 0);
  EXPECT_EQ(clothAfterLoading("missing", PlatformKind::Windows), 0);
  EXPECT_EQ(clothAfterLoading("flags", PlatformKind::Windows), 7);
  // Works on the world the last call left open, where the replacement is in force. Back carries
  // the same settings with operation=Unload and must restore the own clip.
  Start("Action/Back");
  Frames(2);
  EXPECT_EQ(Of("Flag/Cloth").LocalPosition().x, 0);
}

TEST_F(Workshop, TwoLoadsAtOnceKeepEachOthersClips) {
  const std::string load =
      "EventAction_LoadUnloadAnimationResources usePlayer=false animator=/Flag "
      "nameSuffix=_Copy animationBundleName=flags animationClipNames=";
  // Both loaders start in one call and work on the same animator. The later one to finish must add
  // its clip to what the earlier one replaced; starting afresh would leave only one.
  Open(load + "Rest_Copy\n  " + load + "Lower_Copy");
  const PlatformKind before = Platform::Kind();
  Platform::SetKind(PlatformKind::Windows);
  Start();
  Frames(6);
  Platform::SetKind(before);
  EXPECT_EQ(The<Animator>("Flag").ReplacedClips().size(), 2u);
}

// --- What takes the place of something else

TEST_F(Workshop, ACameraMoveIsOverWhenSomethingElseTakesTheCamera) {
  const char* const move = "EventAction_MoveCameraToPosition newPosition=/Eye moveTime=1";
  // Two ways to lose the camera: a zoom that begins together with the move, and a zone that is
  // activated ten frames later. In both the move must report and leave no flag behind.
  for (const bool zooms : {true, false}) {
    Open(std::string(move) + (zooms ? "\n  EventAction_ZoomCamera targetZoom=-200 time=0.1" : ""));
    Start();
    Frames(10);
    if (!zooms) The<CameraZone_Bounds>("Street/Zone").ActivateZone(0.1f);
    Frames(10);
    EXPECT_EQ(completions, 1);
    EXPECT_FALSE(Rig().doingAction || Rig().autoMovement);
  }
}

TEST_F(Workshop, ACameraMoveThatReplacesAnotherKeepsTheCameraForItsTime) {
  const std::string look =
      "EventAction_MoveCameraToPosition moveTime=0.4 returnToOriginalPos=true newPosition=";
  Open(look + "/Eye\nSecond: " + look + "/There returnToOriginalPosAfter=2\nThere: at 14 6 -300");
  Rig().DoAction();
  Start();
  Frames(10);
  Start("Second");
  // By now the first move is replaced and its own return would be due, but Second waits 2 seconds
  // before returning. The camera must still be at There and taken; the one completion is that of
  // the replaced move.
  Frames(110);
  EXPECT_EQ(completions, 1);
  EXPECT_TRUE(Rig().doingAction);
  EXPECT_EQ(Rig().transform->Position(), Of("There").Position());
  Frames(60);
  EXPECT_FALSE(Rig().doingAction);
}

TEST_F(Workshop, ACameraMoveThatASequenceEndsLeavesItTheCamera) {
  for (const bool isCancelled : {false, true}) {
    Open(
        "EventAction_MoveCameraToPosition newPosition=/Eye moveTime=1\n"
        "Still: EventAction_CameraWaypointSystem waypoints=(cameraActions=Hold eventData=(holdTime=2))");
    Start();
    Frames(10);
    Start("Still");
    // The cancel arrives after Still has taken the camera, so it must neither release it nor move
    // it back. The place is compared exactly, as any remaining step of the old move would change
    // it.
    if (isCancelled) The<EventAction>("Action").CancelEventAction();
    const float place = Rig().transform->Position().x;
    Frames(30);
    // A move that is taken over reports its end; one that is cancelled does not.
    EXPECT_EQ(completions, isCancelled ? 0 : 1);
    EXPECT_TRUE(Rig().doingAction);
    EXPECT_EQ(Rig().transform->Position().x, place);
  }
}

TEST_F(Workshop, AZoomLasts) {
  Open("EventAction_ZoomCamera targetZoom=-200 time=0.3 playerYOffset=0.2");
  Frames(30);
  Start();
  // Long after the 0.3 seconds of the zoom the depth must still be near -200 instead of drifting
  // back to the distance of the zone.
  Frames(150);
  EXPECT_NEAR(Rig().transform->Position().z, -200, 1);
}

TEST_F(Workshop, AChosenWaypointKeepsTheCameraAlsoOutOfItsPlayingSequence) {
  Open(
      "EventAction_CameraWaypointSystem waypoints=(cameraActions=Hold eventData=(holdTime=0.2)), "
      "(cameraActions=Move localPosition=8 2 0 actionTime=0.2), (cameraActions=Hold "
      "eventData=(holdTime=0.2))\n"
      "Chosen: EventAction_CameraWaypointActivateIndexed system=/Action waypointIndeces=1");
  Start();
  Frames(5);
  // Waypoint 1 is chosen while the sequence still holds at waypoint 0. The sequence is then over
  // for its listeners, but must not run on to its own end and release the camera, which stays at
  // the 8 of the chosen point.
  Start("Chosen");
  Frames(90);
  EXPECT_EQ(completions, 1) << "who waits for the sequence goes on";
  EXPECT_TRUE(Rig().doingAction);
  EXPECT_NEAR(Rig().transform->Position().x, 8, 0.01f);
}

TEST_F(Workshop, ALevelThatGoesTakesItsShadesOffHer) {
  for (const bool asDefault : {false, true}) {
    SCOPED_TRACE(asDefault);
    Open(
        "LocalSpriteShadeManager shadeEvents=[(eventName=Dim groups=[(affectPlayer=true "
        "properties=[(type=Opacity "
        "targetValue=0.2 animationTime=0.1)])])]");
    The<LocalSpriteShadeManager>("Action").TriggerEvent("Dim", AnimationDirection::Forward, true, false,
                                                        asDefault);
    Frames(20);
    // The value belongs to her renderer, not to Action, so the reference remains good after Action
    // is destroyed and shows the opacity going back to 1, whether or not it was set as default.
    const auto& opacity = *Ysra().renderBase->FindFloat(SpriteProps::Opacity);
    EXPECT_NEAR(opacity.value, 0.2f, 0.01f);
    Destroy(Ref<SceneObject>(Object("Action")));
    Frames(3);
    EXPECT_EQ(opacity.value, 1);
  }
}

TEST_F(Workshop, WhatAnotherLevelMakesOfHerStays) {
  // Dim means 0.2 and Pale 0.5, and Action is destroyed at the end of each case. What remains must
  // be the newest default of the levels still loaded. In the last case Action's Dim goes and
  // Next's Pale, set after Other's Dim, gives 0.5; in the third Action set nothing, so 0.2 stays.
  const struct {
    const char* what;
    std::vector<const char*> plays;  ///< manager and event, as the default
    float expected;                  ///< when Action has gone
  } cases[] = {
      {"the same", {"Action Dim", "Next Dim"}, 0.2f},
      {"an earlier one", {"Next Pale", "Action Dim"}, 0.5f},
      {"the newer of one level", {"Next Pale", "Next Dim"}, 0.2f},
      {"the newer of two levels", {"Other Dim", "Next Pale", "Action Dim"}, 0.5f},
  };
  const std::string shades =
      "LocalSpriteShadeManager shadeEvents=[(eventName=Dim groups=[(affectPlayer=true properties=["
      "(type=Opacity targetValue=0.2)])]), (eventName=Pale groups=[(affectPlayer=true properties=["
      "(type=Opacity targetValue=0.5)])])]";
  for (const auto& [what, plays, expected] : cases) {
    Open(shades);
    for (const std::string name : {"Next", "Other"}) {
      // Names the manager object after its scene, so that the first word of a play finds it. The
      // file Next.scene from Open is overwritten, and adding the scenes keeps Test loaded beside
      // them.
      std::ofstream(folder / "scenes" / (name + ".scene")) << name + ": " + shades;
      Content::Refresh();
      Content::LayOver(folder);
      Scenes::LoadNow(name, LoadMode::Add);
    }
    for (const std::string play : plays) {
      // For "Next Pale" the space is at 4: the first four characters name the manager and those
      // from 5 on the event.
      const size_t space = play.find(' ');
      The<LocalSpriteShadeManager>(play.substr(0, space))
          .TriggerEvent(play.substr(space + 1), AnimationDirection::Forward, true, true, true);
    }
    Destroy(Ref<SceneObject>(Object("Action")));
    Frames();
    EXPECT_EQ(Ysra().renderBase->FindFloat(SpriteProps::Opacity)->value, expected) << what;
  }
}

TEST_F(Workshop, ADarkPlaceThatGoesWithItsLevelLeavesNoDarkness) {
  Open("CameraFader fadeTime=0.1 waitTime=0.3");
  The<CameraFader>("Action").OnTriggerEnter(*Ysra().legsCollider, *Ysra().legsCollider);
  Frames(12);
  EXPECT_EQ(Cover(), 1);
  // The screen is fully covered and the fader is in its waiting time, so nobody else would begin
  // to uncover it. Its destruction has to do so and also clear IsFadingScreen.
  Destroy(Ref<SceneObject>(Object("Action")));
  Frames(12);
  EXPECT_EQ(Cover(), 0);
  EXPECT_FALSE(GraphicsManager::Instance->IsFadingScreen);
}

TEST_F(Workshop, ARouteGoesOnWhenWhatItWaitsForCompletesAtOnce) {
  // Light is both what the waypoint triggers and what it waits for, and it completes within that
  // call. The route has to notice a completion that comes before its wait begins, or it would stay
  // at 0 for ever.
  Open(
      "EventAction_WaypointSystem targetObject=/Thing loop=false waypoints=(moveTime=0 wait=true "
      "triggerUponReach=/Light waitUntilCompleted=/Light), (pos=1 0 0 moveTime=0)");
  Start();
  Frames(5);
  EXPECT_TRUE(IsAt("Thing", {1, 0}));
  EXPECT_EQ(completions, 1);
}

TEST_F(Workshop, NobodyWaitsForWhatIsDoneToAThingThatWasDestroyed) {
  for (const char* action : {"EventAction_EnableDisableObject obj=/Thing",
                             "EventAction_EnableDisableCollision targetObject=/Thing",
                             "EventAction_AnimateCanvasGroup canvasGroup=/Panel"}) {
    SCOPED_TRACE(action);
    Open(action);
    // Both possible targets are destroyed, so each row has lost its own. The action must then
    // complete within Start, since no frame passes before the check.
    for (const char* thing : {"Thing", "Panel"}) Destroy(Ref(Object(thing)));
    Frames();
    Start();
    EXPECT_EQ(completions, 1);
  }
}

TEST_F(Workshop, AButtonInTheCutsceneOfATalkIsHeard) {
  Open("EventAction_InputReceiver");
  // Locks her in the name of the action, as a cutscene does. The receiver must get the button
  // although she herself cannot move.
  ysra->LockPlayingEventMovement(The<GameAction>("Action"), true);
  Start();
  Frames(5);
  input.Press("Jump");
  Frames(5);
  EXPECT_EQ(completions, 1);
}

TEST_F(Workshop, WhatWaitsForHerCanStartItselfAgain) {
  Open("EventAction_InputReceiver activateWhenCompleted=/Action");
  Start();
  // Each completion activates the same action again from within its own report. One press must
  // give exactly one completion, and the next press must find the action listening.
  for (int press = 1; press <= 3; ++press) {
    input.Press("Jump");
    Frames(5);
    EXPECT_EQ(completions, press);
  }
  // The same circle with her animation. Open has set completions back to 0, so three full plays
  // are awaited.
  Open("EventAction_PlayAnimationOnCharacter animationName=Ysra_push_button activateWhenCompleted=/Action");
  Start();
  Until([&] { return completions == 3; }, 15);
}

}  // namespace
