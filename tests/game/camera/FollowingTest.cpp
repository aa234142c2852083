/*
 * Plays scenes frame by frame and checks how the in-game camera follows the player: how far the
 * picture moves, how near she comes to its rim and where the camera ends up. The fixture measures
 * the picture between frames, and WalkTo joins those measurements to pushed input. Other tests set
 * speeds, limits, targets or the time scale directly and read the camera after a counted number of
 * frames. Frames run at 60 to the second, so a change of half a second needs about 30.
 */
#include <array>

#include "engine/render/effects/DepthOfField.h"
#include "tests/support/CameraWorld.h"

using namespace VesperinYsra;

class FollowingTest : public CameraWorld {
 public:
  /// How far the picture moved since the last call, by its corners: 1 is its whole height.
  float PictureStep() {
    const Camera& eye = *camera->cameraRef;
    // Distance from the camera to the plane z = 0, on which the corners are pinned in the world.
    const float depth = -Eye().z;
    float step = 0;
    for (size_t i = 0; i < corners.size(); ++i) {
      // Indices 0 to 3 give (0,0), (1,0), (0,1) and (1,1) in viewport coordinates.
      const Vector3 corner{float(i % 2), float(i / 2), depth};
      // The first call after a reset has nothing to compare with, so it stores the corners and
      // answers 0.
      if (hasCorners) {
        // The world point of an old corner is seen through the camera as it is now. Its distance
        // from its old viewport place is the movement, so zooming and turning count as well as
        // panning.
        const Vector2 way = eye.WorldToViewport(corners[i]) - Vector3(Vector2(lastCorners[i]));
        // Viewport x is a share of the width; times the aspect it becomes a share of the height,
        // like y.
        step = std::max(step, Vector2{way.x * eye.Aspect(), way.y}.Length());
      }
      lastCorners[i] = corner;
      corners[i] = eye.ViewportToWorld(corner);
    }
    hasCorners = true;
    return step;
  }
  /// Where her middle is in the picture.
  void Look() {
    const Vector2 seen = camera->cameraRef->WorldToViewport(ysra->transform->Position() + Vector3{0, 1.1f});
    // Keeps the smallest distance of the whole test. It turns negative once her middle is outside
    // the picture.
    nearestToRim = std::min({nearestToRim, seen.x, 1 - seen.x, seen.y, 1 - seen.y});
  }
  /// Plays on until she is there; answers the largest step between two pictures.
  float WalkTo(float x) {
    input.Push("Horizontal", x > X() ? 1 : -1);
    float largest = 0;
    // Whatever the picture did since an earlier walk must not count as one step of this one.
    hasCorners = false;
    const bool isRight = x > X();
    // Gives up after 1800 frames, so that a blocked way ends in a failed check and not in an
    // endless loop.
    for (int frame = 0; frame < 60 * 30 && (isRight ? X() < x : X() > x); ++frame) {
      Frames();
      const float step = PictureStep();
      if (step > largest) {
        largest = step;
        where = X();
      }
      Look();
    }
    input.LetGo("Horizontal");
    return largest;
  }

  float where = 0;  ///< she was at the largest step
  float nearestToRim = 1;
  bool hasCorners = false;
  // World points in the first, their viewport places at the same moment in the second.
  std::array<Vector3, 4> corners, lastCorners;
};

TEST_F(FollowingTest, SheStaysInThePictureThroughTwoZonesWithoutAJump) {
  Enter("CameraZones");
  EXPECT_EQ(camera->currentCameraZone->object->name, "West");
  for (int frame = 0; frame < 120; ++frame) {
    Frames();
    ASSERT_NEAR(Eye().z, -300, 1) << "a level begins with a quiet picture";
  }

  EXPECT_LT(WalkTo(16), 0.025f) << "at " << where;
  Frames(120);
  EXPECT_EQ(camera->currentCameraZone->object->name, "East");
  EXPECT_NEAR(Eye().z, -450, 1);

  EXPECT_LT(WalkTo(-16), 0.025f) << "at " << where;
  Frames(120);
  EXPECT_EQ(camera->currentCameraZone->object->name, "West");
  EXPECT_NEAR(Eye().z, -300, 1);
  // Covers both walks, but not the pauses after them, since Look is called only while she walks.
  EXPECT_GT(nearestToRim, 0.2f);
  // The message is evaluated only on failure, so front() is never called on an empty log.
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(FollowingTest, SheStaysInThePictureWhenSheFallsFromARoof) {
  Block(-500, 0, 1000, 1);
  // The roof reaches from -20 to -20 + 30 = 10, so walking right from 0 takes her over its edge.
  Block(-20, 12, 30, 1);
  PlayerWorld::Stand(0, 12);
  AddRig(0);
  camera->transform->SetPosition(Vector2{0, 12});
  CameraZone_Bounds& zone = Zone(0, 200, 60);
  Frames(2);
  zone.CutCameraToZone();
  input.Push("Horizontal", 1);
  float step = 0;
  for (int frame = 0; frame < 60 * 6; ++frame) {
    Frames();
    step = std::max(step, PictureStep());
    Look();
  }
  // Without this, a walk that never left the roof would pass the other two checks.
  EXPECT_LT(Y(), 1);
  EXPECT_GT(nearestToRim, 0.2f);
  EXPECT_LT(step, 0.03f);
}

TEST_F(FollowingTest, ALongFallIsFollowedAtOnceWhileOtherSpeedsAreOnTheirWayBack) {
  Block(-500, 0, 1000, 1);
  Block(-20, 25, 30, 1);
  PlayerWorld::Stand(9, 25);
  AddRig(9);
  Zone(0, 200, 60).CutCameraToZone();
  camera->AssignTempFollowSpeed(1, 1, 1);
  input.Push("Horizontal", 1);
  // Stops just before the edge at x = 10, so that the fall comes while the return, which takes one
  // second, is still under way.
  Until([&] { return X() > 9.8f; });
  camera->ResetFollowSpeedSmoothly(1);
  Until([&] { return camera->tempFollowSpeedAssigned; });
  Frames(5);
  // Checked exactly: x must have finished its return, while y has the speed of the fall.
  EXPECT_EQ(camera->xFollowSpeed, 3);
  EXPECT_EQ(camera->yFollowSpeed, ysra->fallingState->cameraYFollowSpeed);
}

TEST_F(FollowingTest, APullUpGoesOnWhenWhatTheCameraFollowedIsGone) {
  Stand(0);
  SceneObject& goal = SceneObject::Create("Goal");
  camera->MoveTempTargetToPosition(goal.GetTransform(), {5, 0, 0}, 1);
  Frames(3);
  // The move is meant to take 60 frames, so its goal disappears when it has hardly begun.
  Destroy(Ref<SceneObject>(goal));
  Frames(3);
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(FollowingTest, ThePictureShowsHerWhereSheIsNow) {
  Stand(0);
  camera->useKeepAlive = false;
  // So fast that nothing of the distance is left after one frame; any lag still seen comes from
  // using an old position of hers.
  camera->xFollowSpeed = camera->yFollowSpeed = 1000;
  camera->useBorderDamping = false;
  input.Push("Horizontal", 1);
  for (int frame = 0; frame < 60; ++frame) {
    Frames();
    ASSERT_FLOAT_EQ(Eye().x, X() + camera->adjustedXOffset);
  }
  // Proves that she moved, since a camera at rest would match in every frame.
  EXPECT_GT(X(), 2);
}

TEST_F(FollowingTest, TheFirstCameraStays) {
  Stand(0);
  AddRig(5);
  Frames();
  EXPECT_EQ(SceneObject::FindAll<CameraInGame>(true).size(), 1u);
  EXPECT_FALSE(SceneObject::FindByPath("CameraRig")->IsDestroyed());
  // The rig that stayed is the one near 0, not the one added at 5.
  EXPECT_LT(Eye().x, 1);
}

TEST_F(FollowingTest, ANewGameHasANewCamera) {
  Stand(0);
  const Ref<SceneObject> old = camera->object, focus = camera->FocalTarget();
  // Makes sure that the empty reference further down means destroyed, not never there.
  ASSERT_TRUE(focus);
  Loader().DestroyPlayerAndInGameCamera();
  Frames();
  EXPECT_FALSE(old || focus || CameraInGame::Instance);
  PlayerWorld::Stand(30);
  AddRig(30);
  Frames(2);
  EXPECT_EQ(camera->target.Get(), ysra->transform);
}

TEST_F(FollowingTest, NewLimitsHoldTheCameraOnceItIsInside) {
  Stand(0);
  camera->useKeepAlive = false;
  const float halfWidth = camera->GetCameraViewSizeRelativeToCameraZone().x / 2;
  // The camera is near 0, outside these limits, and must not be pulled in by them.
  camera->SetNewLimitsBorders({5, -100}, {80, 100}, false);
  const float outside = Eye().x;
  Frames(5);
  EXPECT_NEAR(Eye().x, outside, 0.1f);
  ysra->transform->SetPosition(Vector2{40, 0.01f});
  Frames(200);
  ysra->transform->SetPosition(Vector2{0, 0.01f});
  Frames(300);
  // She is back at 0, but the left edge of the picture may not pass x = 5, so the middle stops
  // half a width further right.
  EXPECT_GE(Eye().x, 5 + halfWidth);
  EXPECT_LT(Eye().x, 5 + halfWidth + 4);  // it slows down before the limit
  EXPECT_TRUE(camera->withinBoundsX);

  // A place narrower than the picture: all of it is seen, and the picture stands still.
  camera->SetNewLimitsBorders({-2, -100}, {3, 100}, true);
  Frames(120);
  float largest = 0;
  for (int frame = 0; frame < 60; ++frame) {
    const float before = Eye().x;
    Frames();
    largest = std::max(largest, std::abs(Eye().x - before));
    // Both ends of the place, -2 and 3, must lie within the picture.
    EXPECT_TRUE(Eye().x - halfWidth <= -2 && Eye().x + halfWidth >= 3);
  }
  EXPECT_LT(largest, 0.1f);
}

TEST_F(FollowingTest, WhatIsGoneDoesNotStopIt) {
  Stand(0);
  Destroy(camera->DOFTracker->object);
  Ref<SceneObject> lamp = SceneObject::Create("Lamp");
  lamp->GetTransform().SetPosition(Vector2{30, 2});
  camera->SetTarget(&lamp->GetTransform());
  Frames(100);
  EXPECT_GT(Eye().x, 20);
  // The lamp is still the target here, so the next frames run without one.
  Destroy(lamp);
  camera->SetNewLimitsBorders({-20, -20}, {20, 20}, true);
  Frames();
  camera->MoveToTarget({100, 3, -300}, 0.2f, true);
  Frames(30);
  camera->doingAction = true;
  camera->actions2Perform = CameraAction(int(CameraAction::None) | int(CameraAction::Follow));
  Frames();
  camera->actions2Perform = CameraAction::None;
  camera->ActionDone();
  camera->SetTarget(ysra->transform);
  Frames(300);
  EXPECT_LT(std::abs(Eye().x - X()), 1);
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(FollowingTest, ChangesThatTakeNoTimeAreDoneWhileTimeStandsStill) {
  Stand(0);
  Frames(10);
  Time::SetScale(0);
  camera->AssignFieldOfViewSmoothly(3, 0);
  camera->AssignDepthOfFieldSmoothly(2, 0.5f, 0);
  camera->AssignFollowSpeedSmoothly(7, 8, 9, 0);
  camera->RotateCamera({-1, 0, 0}, 0);
  camera->StartZoomingToTarget(-400, 0.1f, 0.2f, 0);
  camera->SetRelativeZPositionSmoothly(-400, 0, 0);
  // No frame has been played since the calls, so a duration of 0 has to take effect within the
  // call itself.
  EXPECT_FLOAT_EQ(camera->cameraRef->fieldOfView, 3);
  EXPECT_FLOAT_EQ(camera->dof->focalSize, 2);
  EXPECT_FLOAT_EQ(camera->yFollowSpeed, 8);
  // Angles are read from 0 to 360, so -1 comes back as 359.
  EXPECT_NEAR(camera->transform->Angles().x, 359, 0.01f);
  EXPECT_FLOAT_EQ(Eye().z, -400);
  EXPECT_FLOAT_EQ(camera->relativeZpositionValue, 400);
  const Vector3 before = Eye();
  Frames(5);
  EXPECT_EQ(Eye(), before);
  // One that takes time waits for it.
  camera->AssignFieldOfViewSmoothly(2, 1);
  Frames(5);
  EXPECT_FLOAT_EQ(camera->cameraRef->fieldOfView, 3);
  Time::SetScale(1);
  // One second is 60 frames; one more makes sure that the last step is done.
  Frames(61);
  EXPECT_FLOAT_EQ(camera->cameraRef->fieldOfView, 2);
}

TEST_F(FollowingTest, AMoveEndsInsideTheLimitsAndMayBeFollowedByTheNext) {
  Stand(0);
  camera->useKeepAlive = false;
  const Vector2 half = camera->GetCameraViewSizeRelativeToCameraZone() / 2;
  camera->SetNewLimitsBorders({-50, -50}, {50, 50}, true);
  int arrivals = 0;
  camera->ArrivedAtTarget.Add(ysra, [&](CameraInGame& arrived) {
    EXPECT_NEAR(Eye().x, 50 - half.x, 0.01f);
    // Starts a move from within the announcement of the last one. Only the first arrival does so,
    // or the chain would never end.
    if (++arrivals == 1) arrived.MoveToTarget({60, 3, -300}, 0.5f, true);
  });
  camera->MoveToTarget({90, 3, -300}, 0.5f, true);
  Frames(40);
  // The first move ends after about 30 frames, so at 40 the second is on its way. Its goal, 60, is
  // beyond the limit as well, so the camera stays at the same place.
  EXPECT_EQ(arrivals, 1);
  EXPECT_TRUE(camera->autoMovement);
  EXPECT_NEAR(Eye().x, 50 - half.x, 0.01f);
  Frames(40);
  EXPECT_EQ(arrivals, 2);
  EXPECT_FALSE(camera->autoMovement);
  Frames(120);
  EXPECT_LT(Eye().x, 5);
}

TEST_F(FollowingTest, AMovementOfHersChoosesTheSpeedAndGivesItBackToTheZone) {
  Stand(0);
  camera->AssignTempFollowSpeed(9, 9, 9);
  camera->AssignCameraZoneValues(0, 0, 0, 0, 4, 5, 6);
  // The zone's 4 has to wait while her own speed is in force.
  EXPECT_FLOAT_EQ(camera->xFollowSpeed, 9);
  camera->ResetFollowSpeedSmoothly(0.5f);
  Frames(15);
  // 15 of 30 frames are over, so y is between her 9 and the zone's 5.
  EXPECT_TRUE(camera->yFollowSpeed > 5 && camera->yFollowSpeed < 9);
  Frames(30);
  EXPECT_FLOAT_EQ(camera->xFollowSpeed, 4);
  EXPECT_FLOAT_EQ(camera->zFollowSpeed, 6);
}
