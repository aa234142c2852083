/*
 * Exercises the state in which world time stands still while the finder looks for a target, and
 * checks that time, camera, movement and selection come back when it ends. The tests build a small
 * scene through the ZuviWorld fixture, enter with EnterAnimaVision or SelectToTheRight, then
 * alternate simulated input with Frames or Until. Assertions sit between those steps because the
 * state changes while frames run. StopByScript or the Zuvi button asks for the exit, and
 * ExpectFree has to follow before the player can be used normally again.
 */
#include "engine/app/Window.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/effects/DepthOfField.h"
#include "game/camera/CameraInGame.h"
#include "game/rendering/mirrors/RenderBuffer.h"
#include "game/rendering/vision/AnimaVisionCamera.h"
#include "game/rendering/vision/AnimaVisionEffects.h"
#include "game/rendering/vision/AnimaVisionScreenDissolve.h"
#include "game/zuvi/device/ZuviTimeManager.h"
#include "tests/game/zuvi/ZuviWorld.h"

using namespace VesperinYsra;

namespace {

using AnimaVisionTest = ZuviWorld;

TEST_F(AnimaVisionTest, TimeStandsStillAlsoAfterAPauseAndEventsComeInOrder) {
  std::string events;
  const auto note = [&](Zuvi::ZuviEvent& event, const char* name) {
    // The name is captured by value because note has returned long before an event fires. The
    // string is captured by reference, so the six handlers append to one record in firing order.
    event.Add(zuvi, [&events, name](Zuvi&) { events += name; });
  };
  note(zuvi->AnimaVisionStarted, "started ");
  note(zuvi->AnimaVisionEntered, "entered ");
  note(zuvi->AnimaVisionStopped, "stopped ");
  note(zuvi->StoppedUsingZuvi, "unused ");
  note(zuvi->AnimaVisionExited, "exited ");
  note(zuvi->AnimaVisionPostExit, "after ");
  OneTarget(TargetState::Controllable);
  // A Controllable target is taken up with a full amount but not with an empty one, so without
  // this she would not reach ZuviControlling.
  zuvi->animaAmount = Amount::Full;

  SelectToTheRight();
  // Taken after entry, when the clock already stands. The later comparison can therefore demand
  // exact equality instead of a tolerance.
  const float worldTime = zuvi->TimeManager->realWorldTime;
  input.Hold("InstillDistill");
  Frames(3);
  EXPECT_EQ(ysra->movementState, State::ZuviControlling);
  Game().Pause();
  Frames(2);
  Game().UnPause();
  Frames(2);
  // Ending the pause must put back the scale of 0 that held before it, not the normal 1, or the
  // world would run on during the selection.
  EXPECT_EQ(Time::Scale(), 0);
  EXPECT_EQ(zuvi->TimeManager->realWorldTime, worldTime);

  StopByScript();
  Frames(15);
  ExpectFree();
  EXPECT_GT(zuvi->TimeManager->realWorldTime, worldTime);
  // Comparing the whole string checks order and number at once: a repeated or missing event fails
  // as surely as a swapped one. Use of the target ends between the request to stop and the
  // finished exit.
  EXPECT_EQ(events, "started entered stopped unused exited after ");
}

TEST_F(AnimaVisionTest, SheTurnsBeforeSheAims) {
  // Entry after 1 to 24 frames of input catches the turn at different stages. She begins each
  // round facing the way the last one left her, so the direction alternates.
  for (int frames = 1; frames <= 24; ++frames) {
    SCOPED_TRACE(frames);
    const bool facesRight = ysra->facingRight;
    input.Push("Horizontal", facesRight ? -1 : 1);
    Frames(frames);
    EnterAnimaVision();
    EXPECT_NE(ysra->facingRight, facesRight);
    input.LetGoOfAll();
    Frames(20);
    // Checked again after 20 frames, since a turn still pending at entry could otherwise be
    // applied a second time and face her the old way.
    EXPECT_NE(ysra->facingRight, facesRight);
    input.Press("Zuvi");
    ExpectFree();
    Frames(40);
  }
}

TEST_F(AnimaVisionTest, NothingLeavesHerInAWorldThatStandsStill) {
  int finishedExits = 0;
  zuvi->AnimaVisionPostExit.Add(zuvi, [&](Zuvi&) { ++finishedExits; });
  const auto hideHer = [&] {
    // The counter also runs for exits in earlier cases, so it restarts here. The checks after
    // SetActive come before any frame: deactivating her must finish the exit on the spot, even
    // when a scripted exit is already one frame under way.
    finishedExits = 0;
    ysra->object->SetActive(false);
    EXPECT_EQ(finishedExits, 1) << "the voice of a talk goes on";
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_FALSE(zuvi->IsTransitioning);
    Frames(2);
    ysra->object->SetActive(true);
  };
  const std::function<void()> cases[] = {
      [&] { ysra->LockMovement(false), Frames(2), ysra->UnlockMovement(); },
      [&] {
        input.Use(TestDevices::Kind::Touch), Frames(2), ysra->LockMovement(false), Frames(2),
            ysra->UnlockMovement();
      },
      [&] { ysra->SetMovementState(State::Falling), Frames(60); },
      [&] {
        ysra->MoveToTarget({X() + 0.5f, 0}, false), Frames(90);
      },
      [&] {
        // An EXPECT macro is a statement and cannot stand in a comma expression, hence the lambda
        // called in place. It checks that the stop requested during a pause does not set time
        // running before UnPause.
        Game().Pause(), StopByScript(), Frames(10), [] { EXPECT_EQ(Time::Scale(), 0); }(), Game().UnPause();
      },
      [&] { Game().PerformHardLoadReset(); },
      [&] { hideHer(); },
      [&] { StopByScript(), Frames(1), hideHer(); },
  };
  for (const auto& happen : cases) {
    // The reference points into the array, so subtracting its start gives the index of the case: 0
    // for the first, 7 for the last.
    SCOPED_TRACE(&happen - cases);
    input.Use(TestDevices::Kind::Keyboard);
    EnterAnimaVision();
    happen();
    ExpectFree();
    // ExpectFree is backed by a real walk: she must get more than 0.2 to the right of here. The
    // keyboard is chosen again because one case leaves touch active.
    const float x = X();
    input.Use(TestDevices::Kind::Keyboard);
    input.Hold("Horizontal");
    Until([&] { return X() > x + 0.2f; }, 2);
    input.LetGoOfAll();
    Frames(30);
  }
  // Destroying her comes after the loop because the cases need her alive. Time and the camera
  // variant must recover even though she is no longer there to finish the exit.
  EnterAnimaVision();
  Destroy(ysra->object);
  Frames(2);
  EXPECT_EQ(Time::Scale(), 1);
  EXPECT_FALSE(CameraInGame::Instance->cameraRef->secondVariant);
}

TEST_F(AnimaVisionTest, AFadeEndsItForTheFadeNeedsTimeToRun) {
  AddView();
  EnterAnimaVision();
  // At a time scale of 0 this fade would wait forever, so starting it has to end the standstill.
  GraphicsManager::Instance->StartFadingOut(0.2f, nullptr);
  Frames(2);
  ExpectFree();
}

TEST_F(AnimaVisionTest, AReleasedStickSnapsBackAndOtherAreasAreNotListed) {
  // Both targets lie to the right, but the second belongs to the area /Cellar. It serves to show
  // that moving the finder towards it does not select it.
  Targets(R"(
Target: at 2 1.6 layer ZuviTarget
  BoxCollider2D isTrigger=true
  NotingTarget transferPoint=.
Elsewhere: at 3.5 1.6 layer ZuviTarget
  BoxCollider2D isTrigger=true
  NotingTarget transferPoint=. area=(levelAreas=[/Cellar])
Cellar: LevelArea
)");
  SelectToTheRight();
  // Two frames are enough to lose the target while the finder is still near it, so the release can
  // snap back to the same one.
  input.Hold("Horizontal");
  Frames(2);
  EXPECT_FALSE(zuvi->zuviTarget);
  input.LetGoOfAll();
  Frames(10);
  EXPECT_TRUE(zuvi->zuviTarget == &The<NotingTarget>("Target"));

  input.Hold("Horizontal");
  Frames(60);
  EXPECT_FALSE(zuvi->zuviTarget);
  // A long hold drives the finder to the edge of its reach, which is zuviRange measured from
  // zuviPosition and not from where the finder started.
  EXPECT_NEAR(zuvi->zuviTargetFinder->Position().x, zuvi->zuviPosition->Position().x + zuvi->zuviRange,
              0.01f);
}

TEST_F(AnimaVisionTest, AMouseMovesTheFinderAsFarAtAnyFrameRate) {
  EnterAnimaVision();
  Frames(30);
  // Spreads the pixels over five frames, so 40 become 8 in each whatever the rate. Five frames at
  // 30 last twice as long as at 60; a finder that scaled mouse movement by frame time would go
  // twice as far.
  const auto wayAt = [&](double rate, float pixels) {
    const float start = zuvi->zuviTargetFinder->Position().x;
    for (int frame = 0; frame < 5; ++frame) {
      input.MoveMouse({pixels / 5, 0});
      FrameLoop::Run(1 / rate);
    }
    return zuvi->zuviTargetFinder->Position().x - start;
  };
  const float way = wayAt(60, 40);
  EXPECT_GT(way, 0.1f);
  for (const double rate : {30, 144}) {
    // Going back first returns the finder to its start, and the next line repeats the first way.
    // Both stay within ground already covered, clear of the range limit.
    EXPECT_NEAR(wayAt(rate, -40), -way, 0.001f) << rate;
    EXPECT_NEAR(wayAt(rate, 40), way, 0.001f) << rate;
  }
}

TEST_F(AnimaVisionTest, AMouseThatStopsOnATargetHasChosenIt) {
  OneTarget(TargetState::Distillable);
  EnterAnimaVision();
  Frames(30);
  const Vector2 way = Vector2(The<NotingTarget>("Target").transform->Position()) -
                      Vector2(zuvi->zuviTargetFinder->Position());
  // The distance one unit of mouse movement covers. Dividing the way by it turns world distance
  // into mouse input: with a step of 0.1, a way of 1.5 needs 15 units.
  const float step = zuvi->zuviTargetFinderSpeedMouse / 60;
  input.MoveMouse(way / step);
  Frames(30);
  // No button was pressed, so resting on the target is what selected it.
  EXPECT_TRUE(zuvi->zuviTarget == &The<NotingTarget>("Target"));
}

TEST_F(AnimaVisionTest, TheButtonChoosesWhatTheFinderOnlyTouches) {
  NotingTarget& target = OneTarget(TargetState::Distillable);
  zuvi->animaAmount = Amount::Empty;
  EnterAnimaVision();
  Frames(30);
  const Vector3 finder = zuvi->zuviTargetFinder->Position();
  // Moved after the finder has settled, 0.6 to the side and 0.4 down, which is about 0.72 from its
  // centre. The button must then both choose the target and carry the transfer through.
  target.transform->SetPosition({finder.x + 0.6f, finder.y - 0.4f, 0});
  Frames(2);
  input.Hold("InstillDistill");
  Frames(60);
  EXPECT_EQ(target.heard, "started completed ");
}

TEST_F(AnimaVisionTest, TheFindersTargetIsLeftWhenAFingerTakesOver) {
  OneTarget(TargetState::Distillable);
  int exits = 0;
  zuvi->OnSnappingExit.Add(zuvi, [&](IZuviTarget&) { ++exits; });
  SelectToTheRight();
  input.Use(TestDevices::Kind::Touch);
  Frames(2);
  EXPECT_FALSE(zuvi->zuviTarget);
  // Changing the device must announce the loss exactly once, or listeners to OnSnappingExit would
  // undo their work twice.
  EXPECT_EQ(exits, 1);
}

TEST_F(AnimaVisionTest, AJammedZuviIsOnlyShakenAndALockedOneDoesNothing) {
  ZuviView& view = AddView();
  ysra->zuviState->zuviStatus = PlayerStateZuvi::ZuviStatus::Locked;
  input.Press("Zuvi");
  Frames(5);
  EXPECT_EQ(Animation(), "Ysra_idle_alert");

  ysra->zuviState->zuviStatus = PlayerStateZuvi::ZuviStatus::Jamed;
  input.Press("Zuvi");
  Frames(40);
  EXPECT_EQ(Animation(), "Ysra_zuvi_jammed");
  EXPECT_EQ(view.zuviViewMovementState, ZuviView::ZuviViewMovementState::ZuviIn);
  EXPECT_FALSE(zuvi->InAnimaVision);
  // The view came in for the shake alone, so it has to start leaving by itself once the animation
  // is over.
  Frames(70);
  EXPECT_EQ(Animation(), "Ysra_idle_alert");
  EXPECT_EQ(view.zuviViewMovementState, ZuviView::ZuviViewMovementState::ZuviMovingOut);
}

TEST_F(AnimaVisionTest, TheCameraShowsTheAnimaWorldUntilTimeRunsAgain) {
  Camera& camera = *CameraInGame::Instance->cameraRef;
  // Copied, because camera.layers itself changes during the stay and is compared with this
  // afterwards.
  const LayerMask normal = camera.layers;
  Ref<DepthOfField> depthOfField = camera.GetComponent<DepthOfField>();
  if (!depthOfField) depthOfField = camera.object->AddComponent<DepthOfField>();
  // With playOnAwake off the system is empty at first, so particles found later were started by
  // the entry. The colour #ff0000 arrives in their custom data as (1, 0, 0, 1), alpha being full
  // when it is not given.
  Targets(
      "Motes:\n  ParticleSystem main=(playOnAwake=false)\n  AnimaVisionParticles "
      "animaColorOverLifetime=#ff0000");
  ParticleSystem& motes = The<ParticleSystem>("Motes");
  depthOfField->SetEnabled(true);
  EnterAnimaVision();
  Frames(30);
  EXPECT_TRUE(camera.secondVariant && camera.layers.Contains(Layers::Number("AnimaWorld")));
  EXPECT_FALSE(depthOfField->IsEnabled());
  ASSERT_FALSE(motes.Particles().empty());
  EXPECT_EQ(motes.Particles()[0].custom, (Vector4{1, 0, 0, 1}));

  StopByScript();
  // Asking for the exit does not switch the camera yet; the picture changes back when time runs
  // again, which ExpectFree waits for.
  EXPECT_TRUE(camera.secondVariant);
  ExpectFree();
  EXPECT_TRUE(!camera.secondVariant && camera.layers == normal && depthOfField->IsEnabled());
  EXPECT_TRUE(motes.IsPaused());
}

TEST_F(AnimaVisionTest, TheNormalWorldIsDrawnAgainWhenTheGraphicsDeviceWasLost) {
  Window::Open("test", 160, 90, Window::Mode::Hidden);
  // Takes an alpha of 0 in the first texel as the sign that nothing has been drawn into the
  // buffer.
  const auto isBlank = [] {
    const auto& dissolve = *CameraInGame::Instance->GetComponent<AnimaVisionScreenDissolve>();
    return dissolve.normalWorldBuffer->GetBufferContent(false)->Texels()[0].a == 0;
  };
  EnterAnimaVision();
  Until([&] { return !zuvi->IsTransitioning; }, 3);
  Frames(2);
  EXPECT_FALSE(isBlank());
  // Reopening the device loses what the buffer held. The normal world must be drawn into it again
  // although the transition that filled it is over.
  Window::Reconnect();
  Frames(2);
  EXPECT_FALSE(isBlank());
  FrameLoop::Reset();
  Window::Close();
}

TEST_F(AnimaVisionTest, ASecondCameraTakesTheScreenAndGivesItBack) {
  Camera& main = *CameraInGame::Instance->cameraRef;
  Targets(
      "Second:\n  Camera off\n  AnimaVisionCamera\n  AnimaVisionRadialBlur centerX=1.3 centerY=-0.2\n  "
      "AnimaVisionFisheye");
  auto& second = The<Animavision::AnimaVisionCamera>("Second");
  // The reference to the main camera's component is set by hand, so Initialize is called after it.
  second.animaDissolve = main.GetComponent<AnimaVisionScreenDissolve>();
  second.Initialize();
  EnterAnimaVision();
  EXPECT_TRUE(!main.IsEnabled() && main.target && The<Camera>("Second").IsEnabled());
  EXPECT_EQ(second.transform->Position(), main.transform->Position());
  // The centre is limited to the screen's range of 0 to 1 on each axis, so 1.3 becomes 1 and -0.2
  // becomes 0.
  EXPECT_EQ(The<AnimaVisionRadialBlur>("Second").Center(), Vector2(1, 0));
  // Unloaded while time still stands: the main camera must take the screen back at once, not at
  // the exit.
  UnloadTargets();
  EXPECT_TRUE(main.IsEnabled() && !main.target);
  StopByScript();
  ExpectFree();
}

}  // namespace
