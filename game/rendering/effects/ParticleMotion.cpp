/*
 * Steers particle systems frame by frame. One component picks a new cone angle and turn at random,
 * one pulls living particles towards a target, and one holds its object above the gameplay camera.
 * They share no state.
 */
#include "game/rendering/effects/ParticleMotion.h"

#include "engine/base/Log.h"
#include "engine/math/Random.h"
#include "engine/object/TypeTable.h"
#include "engine/particles/ParticleSystem.h"
#include "game/camera/CameraInGame.h"

namespace VesperinYsra {

COMPONENT(SparkDirection, Component) {
  FIELD(angleMax);
  FIELD(angleMin);
  FIELD(rotateMax);
}

COMPONENT(DirectionalParticals, Component) {
  FIELD(target);
  FIELD(speed);
}

COMPONENT(RainFollowing, Component) {}

void SparkDirection::OnFirstFrame() { parSys = GetComponent<ParticleSystem>(); }

void SparkDirection::OnFrame() {
  if (!parSys) return Log::Info("Please attach a particle system to the gameobject", this);
  parSys->shape.angle = float(Random::Range(angleMin, angleMax));
  transform->SetLocalAngles({0, float(Random::Range(-rotateMax, rotateMax)), 0});
}

void DirectionalParticals::OnFrame() {
  constexpr size_t mostParticles = 1000;
  if (!target) return;
  ParticleSystem& system = *GetComponent<ParticleSystem>();
  if (!system.emission.enabled) return;
  // Particles are stored either in the world or relative to their system, so the goal has to be
  // put into the same space before the two are mixed.
  const Vector3 goal = system.main.inWorld ? target->Position() : transform->ToLocal(target->Position());
  const std::span<Particle> particles = system.Particles();
  // Particles beyond the first 1000 are left alone, and the smaller of the two counts keeps the
  // range inside the span.
  for (Particle& particle : particles.first(std::min(particles.size(), mostParticles))) {
    // At speed 1 and a frame of 0.02 seconds, a particle covers 2% of what remains, so it slows
    // down as it comes near.
    particle.position = Lerp(particle.position, goal, Time::Delta() * speed);
  }
}

void RainFollowing::OnFrame() {
  constexpr float height = 20;
  const CameraInGame* camera = CameraInGame::Instance.Get();
  if (camera) transform->SetPosition(Vector2(camera->transform->Position()) + Vector2(0, height));
}

}  // namespace VesperinYsra
