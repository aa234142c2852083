#pragma once

#include <span>

#include "engine/math/Curve.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Sprite.h"

namespace engine {

/// One living particle. Everything can be changed while it lives.
struct Particle {
  Vector3 position;  ///< in the world, or seen from the system's object, as its main values say
  Vector3 velocity;
  float remaining = 0;  ///< seconds that it has left
  float lifetime = 0;   ///< seconds that it was given
  float size = 1;       ///< at its start
  float rotation = 0;   ///< degrees
  Color color;          ///< at its start
  Vector4 custom;       ///< reaches the shader as _Custom1 where the system says so
  uint32_t seed = 0;

  /// 0 when it was born, 1 when it dies.
  float Age() const { return Progress(lifetime - remaining, lifetime); }
};

/// A number that is chosen anew for each particle, evenly between two.
struct Spread {
  float from = 0, to = 0;

  constexpr Spread(float both = 0) : from(both), to(both) {}
  constexpr Spread(float from, float to) : from(from), to(to) {}
  bool operator==(const Spread&) const = default;
};

struct ParticleMain {
  float duration = 5;  ///< seconds of one cycle
  bool loop = true;
  bool playOnAwake = true;  ///< begins whenever it is switched on
  bool prewarm = false;     ///< begins as if a cycle were over
  bool inWorld = false;     ///< particles stay behind when the object moves
  bool useUnscaledTime = false;
  float simulationSpeed = 1;
  int maxParticles = 1000;
  Spread startLifetime = 5;
  Spread startSpeed = 5;
  Spread startSize = 1;
  Spread startRotation = 0;  ///< degrees
  Spread turning = 0;        ///< degrees a second
  Color startColor;
  Vector3 gravity;  ///< units a second, gained each second
};

struct ParticleBurst {
  float time = 0;  ///< seconds into the cycle
  int count = 10;
};

struct ParticleEmission {
  bool enabled = true;
  float rate = 10;  ///< particles a second
  std::vector<ParticleBurst> bursts;
};

/// Where particles are born and which way they go at first.
struct ParticleShape {
  enum class Kind : uint8_t { Cone, Box, Circle, Mesh };
  Kind kind = Kind::Cone;
  float angle = 25;        ///< of a cone, between its axis (the object's z) and its side, in degrees
  float radius = 1;        ///< of a circle, and of a cone's foot
  bool onEdge = false;     ///< of a circle or box: only there
  Vector3 size{1, 1, 1};   ///< of a box
  Vector3 scale{1, 1, 1};  ///< of the whole shape
  Vector3 rotation;        ///< degrees
  Ref<MeshRenderer> mesh;  ///< its surface; follows the place and scale that it has when a particle is born
};

struct ParticleColors {
  bool enabled = false;
  Gradient gradient;
};

struct ParticleSizes {
  bool enabled = false;
  Curve curve;
};

/// Added to each particle's own velocity.
struct ParticleVelocity {
  bool enabled = false;
  Vector3 linear;
  float radial = 0;                     ///< away from the system
  float orbital = 0;                    ///< around it, in the picture's plane, degrees a second
  Curve strength = Curve::Constant(1);  ///< over lifetime
};

struct ParticleNoise {
  bool enabled = false;
  float strength = 1;      ///< units a second
  float frequency = 0.5f;  ///< swirls a unit
  float scrollSpeed = 0.2f;
};

/// Many small pictures that are born, move and die: dust, sparks, rain, anima.
///
/// All values can be read and changed while it runs. It is its own renderer.
class ParticleSystem : public Renderer {
 public:
  ParticleMain main;
  ParticleEmission emission;
  ParticleShape shape;
  ParticleColors colorOverLifetime;
  ParticleSizes sizeOverLifetime;
  ParticleVelocity velocityOverLifetime;
  ParticleNoise noise;
  Ref<Sprite> sprite;      ///< a soft round spot where there is none
  float stretch = 0;       ///< seconds of its way that each one is drawn long, as rain is
  bool useCustom = false;  ///< hands Particle::custom to the shader

  /// On this system, and on those below it unless told otherwise.
  void Play(bool withChildren = true);
  void Pause(bool withChildren = true);
  /// Nothing more is born; what lives fades out.
  void Stop(bool withChildren = true);
  void Clear(bool withChildren = true);
  bool IsPlaying() const { return state == State::Playing; }
  bool IsPaused() const { return state == State::Paused; }
  /// Another number after each call of Pause, also while it is paused already.
  int LastPause() const { return pauses; }
  bool IsEmitting() const { return state == State::Playing && !isEmittingOver; }
  bool IsAlive() const { return !particles.empty() || IsEmitting(); }

  /// Born at once, also while it is stopped.
  void Emit(int count);
  void Emit(const Particle& particle);
  /// Goes on by some time at once.
  void Simulate(float seconds);
  float TimeInCycle() const { return time; }
  void SetTimeInCycle(float seconds) { time = seconds; }
  /// All by this frame's time.
  static void StepAll();

  /// Those that live, in the order of their birth; to be read and changed in place.
  std::span<Particle> Particles() { return particles; }

  Bounds GetBounds() const override;
  void OnEnabled() override;
  void OnDisabled() override;
  void Draw(DrawList& list, const Camera& camera) override;

 private:
  enum class State : uint8_t { Stopped, Playing, Paused };

  void Step(float seconds);
  void Move(float seconds);
  void Birth(int count);
  void DrawOne(const Particle& particle, Vertex* corners, uint32_t values,
               const struct ParticleLook& look) const;
  float Random();  ///< 0 to below 1
  float RandomIn(Spread spread) { return spread.from + (spread.to - spread.from) * Random(); }

  State state = State::Stopped;
  bool isEmittingOver = true;
  int pauses = 0;
  float time = 0;
  float owed = 0;  ///< a part of the next particle
  uint32_t random = 0;
  std::vector<Particle> particles;
};

}  // namespace engine
