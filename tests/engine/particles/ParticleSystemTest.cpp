/*
 * Checks the life of particles: birth by rate, burst or request, movement, ageing and death, along
 * with pausing, clocks and birth shapes. The tests set up a system, let frames pass and count or
 * inspect the living particles. Expected counts follow from a frame of 1/60 second, with a small
 * tolerance where a birth or death may fall on either side of a frame. The list is ordered by
 * birth with the oldest in front, and several tests rely on that.
 */
#include "engine/particles/ParticleSystem.h"

#include "tests/support/World.h"

namespace engine {

class Particles : public World {
 protected:
  // One birth per frame and a life of one second level off at 60 particles. Without a start speed,
  // movement comes only from what a test adds.
  ParticleSystem& Sparks() {
    auto& system = Make<ParticleSystem>("Sparks");
    system.main.startLifetime = 1;
    system.main.startSpeed = 0;
    system.emission.rate = 60;
    return system;
  }
  static size_t Living(ParticleSystem& system) { return system.Particles().size(); }
};

TEST_F(Particles, AreBornMoveAndDie) {
  ParticleSystem& system = Sparks();
  system.main.gravity = {0, -6, 0};
  Frames(30);
  EXPECT_NEAR(Living(system), 30, 1);
  // The oldest particle has fallen for about half a second: -6 * 0.5 = -3.
  EXPECT_NEAR(system.Particles()[0].velocity.y, -3, 0.3f);
  // After 1.5 seconds births and deaths balance, so the count stays at 60 and does not reach 90.
  Frames(60);
  EXPECT_NEAR(Living(system), 60, 2);
  system.Stop();
  Frames(30);
  EXPECT_NEAR(Living(system), 30, 2) << "what lives fades out";
  Frames(60);
  EXPECT_EQ(Living(system), 0u);
  EXPECT_FALSE(system.IsAlive());
}

TEST_F(Particles, PrewarmedOnesBeginWithEveryAge) {
  ParticleSystem& system = Sparks();
  // Prewarming takes effect when the system begins, so it is switched off and on again around the
  // change.
  system.SetEnabled(false);
  system.main.prewarm = true;
  system.SetEnabled(true);
  ASSERT_NEAR(Living(system), 60, 3);
  EXPECT_GT(system.Particles().front().Age(), 0.9f);
  EXPECT_LT(system.Particles().back().Age(), 0.1f);
}

TEST_F(Particles, PauseAndGoOn) {
  ParticleSystem& system = Sparks();
  // A system below another one in the hierarchy pauses and plays along with it.
  auto& below = Make<ParticleSystem>("Smoke", system.transform);
  Frames(10);
  system.Pause();
  size_t before = Living(system);
  Frames(10);
  EXPECT_EQ(Living(system), before);
  EXPECT_TRUE(system.IsPaused() && below.IsPaused());
  system.Play();
  Frames(10);
  EXPECT_NEAR(Living(system), before + 10, 1);
  EXPECT_TRUE(below.IsPlaying());
}

TEST_F(Particles, FollowTheirClock) {
  ParticleSystem &scaled = Sparks(), &unscaled = Sparks();
  unscaled.main.useUnscaledTime = true;
  unscaled.main.simulationSpeed = 2;
  Time::SetScale(0);
  Frames(15);
  EXPECT_EQ(Living(scaled), 0u);
  // 15 frames at double speed are half a second of simulation, which is 30 births, although scaled
  // time stands still.
  EXPECT_NEAR(Living(unscaled), 30, 1);
}

TEST_F(Particles, BurstOnceOrInEachCycle) {
  ParticleSystem &once = Sparks(), &again = Sparks();
  for (ParticleSystem* system : {&once, &again}) {
    // A burst is a time within the cycle and a count, so one cycle gives 5 + 2 = 7.
    system->emission = {.rate = 0, .bursts = {{0, 5}, {0.25f, 2}}};
    system->main.duration = 0.5f;
    // Nobody dies during the test, so the count is the sum of all births.
    system->main.startLifetime = 100;
  }
  once.main.loop = false;
  // 50 frames are 0.83 seconds: the second cycle has had its bursts at 0.5 and 0.75, and the third
  // has not begun.
  Frames(50);
  EXPECT_EQ(Living(once), 7u);
  EXPECT_FALSE(once.IsEmitting());
  EXPECT_EQ(Living(again), 14u);
}

TEST_F(Particles, ComeFromTheirShape) {
  ParticleSystem& system = Sparks();
  system.transform->SetPosition(Vector3(100, 0, 0));
  system.main.inWorld = true;
  system.main.startSpeed = 1;
  Mesh mesh;
  mesh.points = {{0, 0}, {0, 1}, {1, 0}};
  mesh.surfaces = {{0, 1, 2}};
  auto& form = Make<MeshRenderer>("Form");
  form.mesh = mesh;
  form.transform->SetPosition(Vector3(10, 0, 0));
  struct Case {
    ParticleShape shape;
    // World limits for births, since the system works in world space. The first three shapes lie
    // around the system at x = 100, the mesh around its renderer at x = 10.
    Bounds born;
  };
  const Case cases[] = {
      {{.kind = ParticleShape::Kind::Box, .size = {2, 4, 6}}, {{99, -2, -3}, {101, 2, 3}}},
      {{.kind = ParticleShape::Kind::Circle, .radius = 2, .scale = {1, 0.5f, 1}}, {{98, -1, 0}, {102, 1, 0}}},
      {{.kind = ParticleShape::Kind::Cone, .angle = 0, .radius = 0}, {{100, 0, 0}, {100, 0, 0}}},
      {{.kind = ParticleShape::Kind::Mesh, .mesh = form}, {{10, 0, 0}, {11, 1, 0}}},
  };
  for (const Case& each : cases) {
    system.Clear();
    system.shape = each.shape;
    system.Emit(200);
    ASSERT_EQ(Living(system), 200u);
    for (const Particle& particle : system.Particles()) {
      Vector3 p = particle.position;
      EXPECT_TRUE(p.x >= each.born.min.x - 1e-3f && p.x <= each.born.max.x + 1e-3f &&
                  p.y >= each.born.min.y - 1e-3f && p.y <= each.born.max.y + 1e-3f &&
                  p.z >= each.born.min.z - 1e-3f && p.z <= each.born.max.z + 1e-3f)
          << p.x << " " << p.y << " " << p.z;
    }
  }
  // The form grows while they are born.
  form.transform->SetLocalScale({10, 10, 1});
  system.Clear();
  system.Emit(200);
  // Before the scaling no point of the triangle lay beyond x = 11; now it reaches from 10 to 20.
  EXPECT_GT(
      std::ranges::max(system.Particles(), {}, [](const Particle& p) { return p.position.x; }).position.x,
      12);
}

TEST_F(Particles, CanBeChangedWhileTheyLive) {
  ParticleSystem& system = Sparks();
  system.emission.enabled = false;
  system.main.maxParticles = 3;
  system.Emit(5);
  EXPECT_EQ(Living(system), 3u);
  for (Particle& particle : system.Particles()) particle.position = {1, 2, 3};
  // The middle one dies in the next frame, so index 1 then belongs to the former third particle.
  system.Particles()[1].remaining = 0.001f;
  system.velocityOverLifetime = {.enabled = true, .linear = {60, 0, 0}};
  Frames(1);
  ASSERT_EQ(Living(system), 2u);
  // One frame at 60 per second adds 1 to the x of 1.
  EXPECT_NEAR(system.Particles()[1].position.x, 2, 1e-3f);
  system.Simulate(0.5f);
  // Of the one second of life, one frame and the simulated half second are used up.
  EXPECT_NEAR(system.Particles()[0].remaining, 0.5f - 1 / 60.0f, 1e-3f);
}

}  // namespace engine
