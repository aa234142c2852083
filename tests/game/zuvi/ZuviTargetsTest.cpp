/*
 * Checks the objects a transfer works on and the effects around them: cylinders, the loop machine,
 * taps, depleters, outlines and flying particles. Many tests call a target or effect directly
 * instead of playing through a selection, which isolates its own timing. Prefabs and small scenes
 * come from text given to Targets, and the results are read from physics, positions and particle
 * counts after a set number of frames.
 */
#include "engine/particles/ParticleSystem.h"
#include "game/scripting/EventAction.h"
#include "game/world/props/CylinderMachine.h"
#include "game/zuvi/effects/DepleterParticles.h"
#include "game/zuvi/effects/ZuviLasoo.h"
#include "game/zuvi/targets/ZuviCylinder.h"
#include "game/zuvi/targets/ZuviGate.h"
#include "tests/game/zuvi/ZuviWorld.h"

using namespace VesperinYsra;

namespace {

using ZuviTargetsTest = ZuviWorld;

TEST_F(ZuviTargetsTest, ACylinderKicksItsWheelAwayFromHer) {
  for (const float x : {3.0f, -3.0f}) {
    Targets("Vane: props/zuvi/cylinder-wheel at " + std::to_string(x) + " 0");
    ZuviCylinder& cylinder = The<ZuviCylinder>("Vane/Wheel/Cylinder");
    // A delay of 0.2 seconds lies between the two checks: after 8 frames the wheel is still at
    // rest, after 16 it turns.
    cylinder.distillTorqueDelay = 0.2f;
    cylinder.TransferCompleted(*zuvi);
    EXPECT_FALSE(cylinder.IsFull());
    Frames(8);
    EXPECT_EQ(The<Rigidbody2D>("Vane/Wheel").angularVelocity, 0);
    Frames(8);
    // The product is positive when spin and side share a sign, so one check covers both: a wheel
    // at 3 must turn positively, one at -3 negatively.
    EXPECT_GT(The<Rigidbody2D>("Vane/Wheel").angularVelocity * x, 0);
  }
}

TEST_F(ZuviTargetsTest, AnOutlineThatWasFormedTwiceStillDisperses) {
  Targets("Cylinder: props/zuvi/cylinder at 2 1.6");
  ZuviCylinder& cylinder = The<ZuviCylinder>("Cylinder");
  cylinder.DisperseOutline(true);
  Frames(40);
  cylinder.FormOutline(true);
  Frames(3);
  // Snapping forms the outline that FormOutline has already formed. The second call must not leave
  // anything that keeps the particles playing after the stop.
  zuvi->OnSnappingStart(cylinder);
  Frames(3);
  EXPECT_TRUE(cylinder.outlineParticles->IsPlaying());
  zuvi->AnimaVisionStopped(*zuvi);
  Frames(40);
  EXPECT_FALSE(cylinder.outlineParticles->IsPlaying());
  // Stopping the particles is not enough; their shape must also have shrunk to nothing, ready to
  // grow from zero next time.
  EXPECT_EQ(cylinder.outlineParticles->shape.mesh->transform->LocalScale(), Vector3());
}

TEST_F(ZuviTargetsTest, TheLoopRunsUntilACylinderComesToTheNozzleFullOrBeingFilled) {
  for (const bool isBeingFilled : {false, true}) {
    Targets("Loop: props/zuvi/cylinder-loop at 0 2\n  CylinderMachine speed=8 chargeTime=0.05");
    CylinderMachine& machine = The<CylinderMachine>("Loop");
    int breakdowns = 0;
    machine.onBreakdown->ActionIsActivated.Add(zuvi, [&](GameAction&) { ++breakdowns; });
    GridWalker& last = *machine.walkers.back();
    ZuviCylinder& cylinder = *last.GetComponent<ZuviCylinder>();
    EXPECT_FALSE(cylinder.IsFull());
    // Waiting for full and then for empty again takes the last cylinder through a normal charge
    // and discharge, which must not count as a breakdown.
    Until([&] { return cylinder.IsFull(); });
    Until([&] { return !cylinder.IsFull(); });
    EXPECT_EQ(breakdowns, 0);

    if (isBeingFilled) {
      zuvi->animaAmount = Amount::Full;
      // A fill time of 10 keeps this transfer unfinished when the cylinder reaches the nozzle, so
      // the machine meets one that is not full yet but is being filled.
      zuvi->afterWindUpFillTime = 10;
      cylinder.transferTime = 0;
      input.Hold("InstillDistill");
      Frames(2);
      zuvi->StartTransfer(cylinder);
    } else {
      Frames(2);
      cylinder.Activate();
    }
    Until([&] { return breakdowns > 0; });
    // The breakdown comes in both cases, but only the activated cylinder really is full; the other
    // is still waiting for its spark.
    EXPECT_EQ(cylinder.IsFull(), !isBeingFilled);
    Frames(30);
    EXPECT_EQ(last.speed, 0);
    EXPECT_LT(Distance(last.transform->Position(), machine.chargingPoint->Position()), 0.2f);
  }
}

TEST_F(ZuviTargetsTest, ATapAlsoFillsAZuviThatIsJustBeingEmptied) {
  Targets("Tap: props/zuvi/tap at 9 0");
  zuvi->animaAmount = Amount::Full;
  // The emptying is still under way when the tap starts. The later request must win, instead of
  // the old one finishing afterwards and leaving the device empty.
  zuvi->EmptyZuvi();
  The<ZuviGate>("Tap").StartActivation(ysra);
  Frames(90);
  EXPECT_EQ(zuvi->animaAmount, Amount::Full);
}

TEST_F(ZuviTargetsTest, ADepleterEmptiesWhatPassesBelowItWithOneStream) {
  Targets("Depleter: props/zuvi/depleter at 6 3.6\nCylinder: props/zuvi/cylinder at 9 2");
  The<ZuviCylinder>("Cylinder").transform->SetPosition(Vector2(6, 2));
  Frames(35);
  EXPECT_FALSE(The<ZuviCylinder>("Cylinder").IsFull());
  // An exact count: a second stream started for the same cylinder would raise it above nine.
  EXPECT_EQ(SceneObject::FindAll<AnimaDepleterParticle>().size(), 9u);
  // The target goes while particles are still flying to or from it, and they must end all the
  // same.
  Destroy(SceneObject::FindByPath("Cylinder"));
  Frames(70);
  EXPECT_TRUE(SceneObject::FindAll<AnimaDepleterParticle>().empty());
}

TEST_F(ZuviTargetsTest, APersonsColliderAndOutlineGoWithTheBodyThatShows) {
  Targets(R"(
Man: people/Person at 3 0
  + ZuviTargetObjectsFollowTargets targets=Standing, Lying zuviRings=Outline, Low
  + Standing: off at 0 1
  + Lying: at 1 0.3
  + Low: zuvi/outline
)");
  // Standing is off, so Lying counts: 3 plus its offset of 1 gives x = 4, and y is 0.3. The lists
  // are matched by position, which makes Low, the second ring, the outline.
  EXPECT_LT(Distance(The<BoxCollider2D>("Man").Bounds().Center(), Vector2(4, 0.3f)), 0.001f);
  EXPECT_TRUE(The<OutlinedZuviTarget>("Man").outlineParticles == &The<ParticleSystem>("Man/Low"));
}

TEST_F(ZuviTargetsTest, AProjectileFliesOnWhileTimeStandsStill) {
  Targets(
      "From: at 0 3\nTo: at 4 3\nShot:\n  ParticleSystem\n  DepleterProjectile particles=. curves=[0:0 0.5:1 "
      "1:0]");
  DepleterProjectile& shot = The<DepleterProjectile>("Shot");
  // Paused before the start, so the flight of 0.2 seconds can only finish within these frames if
  // it does not depend on game time.
  Game().Pause();
  shot.StartFlying(SceneObject::FindByPath("From")->GetTransform(),
                   SceneObject::FindByPath("To")->GetTransform(), 0.2f, 1, 1);
  Frames(15);
  EXPECT_LT(Distance(shot.transform->Position(), Vector3(4, 3)), 0.01f);
}

TEST_F(ZuviTargetsTest, ALassosParticlesRunFromItsLoopBackToItsStart) {
  Targets(
      "Lasso:\n  ParticleSystem main=(playOnAwake=false)\n  ZuviLasoo center=4 0 radius=1 steps=4 "
      "lineSteps=3");
  ParticleSystem& system = The<ParticleSystem>("Lasso");
  // The line has three steps from x = 0 to 3 and the loop four more. With 5 left, a particle is
  // two steps into the loop, at its far side x = 5; with 1.5 left it is halfway between 1 and 2.
  // One at its full lifetime of 8 sits at the start.
  for (const float remaining : {8.0f, 5.0f, 1.5f}) system.Emit({.remaining = remaining, .lifetime = 8});
  // Called directly so that no frame passes and the remaining times stay as emitted.
  The<Animavision::ZuviLasoo>("Lasso").OnLateFrame();
  const Vector3 places[] = {{0, 0}, {5, 0}, {1.5f, 0}};
  for (size_t i = 0; i < 3; ++i) EXPECT_LT(Distance(system.Particles()[i].position, places[i]), 0.001f) << i;
}

}  // namespace
