/*
 * Simulates particles on the CPU and draws each as a quad facing the camera. Enabled systems stand
 * in one shared list that StepAll walks in each frame; a Step first ages and moves what is alive,
 * then counts what is due and lets Birth make it. Two values are kept apart: the state says
 * whether a system runs, isEmittingOver whether it still makes particles, so those already born
 * can live out their time after a stop. Positions and velocities are in world space or in that of
 * the transform, depending on main.inWorld, and Birth, Move, GetBounds and DrawOne must agree on
 * it.
 */
#include "engine/particles/ParticleSystem.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/render/Camera.h"
#include "engine/scene/ContentCheck.h"
#include "engine/time/FrameLoop.h"
#include "engine/time/Time.h"

namespace engine {

RECORD(Spread) {
  FIELD(from);
  FIELD(to);
}

RECORD(ParticleMain) {
  FIELD(duration);
  FIELD(loop);
  FIELD(playOnAwake);
  FIELD(prewarm);
  FIELD(inWorld);
  FIELD(useUnscaledTime);
  FIELD(simulationSpeed);
  FIELD(maxParticles);
  FIELD(startLifetime);
  FIELD(startSpeed);
  FIELD(startSize);
  FIELD(startRotation);
  FIELD(turning);
  FIELD(startColor);
  FIELD(gravity);
}

// Only reports: nothing here lowers the number, and exactly 100000 still passes.
static const ContentRule<ParticleMain> fitsIntoMemory([](const ParticleMain& self, ContentReport& report) {
  constexpr int mostParticles = 100000;
  if (self.maxParticles > mostParticles)
    report.Add(std::to_string(self.maxParticles) + " particles are more than " +
               std::to_string(mostParticles));
});

RECORD(ParticleBurst) {
  FIELD(time);
  FIELD(count);
}

RECORD(ParticleEmission) {
  FIELD(enabled);
  FIELD(rate);
  FIELD(bursts);
}

RECORD(ParticleShape) {
  FIELD(kind);
  FIELD(angle);
  FIELD(radius);
  FIELD(onEdge);
  FIELD(size);
  FIELD(scale);
  FIELD(rotation);
  FIELD(mesh);
}

RECORD(ParticleColors) {
  FIELD(enabled);
  FIELD(gradient);
}

RECORD(ParticleSizes) {
  FIELD(enabled);
  FIELD(curve);
}

RECORD(ParticleVelocity) {
  FIELD(enabled);
  FIELD(linear);
  FIELD(radial);
  FIELD(orbital);
  FIELD(strength);
}

RECORD(ParticleNoise) {
  FIELD(enabled);
  FIELD(strength);
  FIELD(frequency);
  FIELD(scrollSpeed);
}

COMPONENT(ParticleSystem, Renderer) {
  FIELD(main);
  FIELD(emission);
  FIELD(shape);
  FIELD(colorOverLifetime);
  FIELD(sizeOverLifetime);
  FIELD(velocityOverLifetime);
  FIELD(noise);
  FIELD(sprite);
  FIELD(stretch);
  FIELD(useCustom);
  OPERATION(Play);
  STATE(IsPlaying);
  STATE(IsPaused);
}

namespace {

std::vector<ParticleSystem*> systems;

/// A curve or gradient read off in advance, since each particle asks in each frame.
constexpr int steps = 64;
// Holds 65 values for ages from 0 to 1 and gives the nearest without blending: age 0.51 becomes
// 33.14 and so entry 33. Clamping the age keeps the index between 0 and 64.
template <class Value>
struct Table {
  std::array<Value, steps + 1> values;
  template <class Source>
  explicit Table(const Source& source) {
    // The end is included, so that age 1 has an entry of its own.
    for (int i = 0; i <= steps; ++i) values[size_t(i)] = source.At(float(i) / steps);
  }
  const Value& At(float age) const { return values[size_t(Clamp01(age) * steps + 0.5f)]; }
};

/// Smooth swirls that differ from place to place and drift with time.
Vector3 Swirl(Vector3 p, float time) {
  // The sines add up to at most 1.5 either way on x and y. With z at 0, the swirls never push a
  // particle in depth.
  return {std::sin(p.y * 6.3f + time * 3.1f) + 0.5f * std::sin(p.x * 4.1f - p.y * 11.7f - time * 2.3f),
          std::sin(p.x * 6.3f - time * 2.7f) + 0.5f * std::sin(p.y * 4.9f + p.x * 12.1f + time * 1.9f), 0};
}

// The picture for systems without a sprite, made at the first call and shared by all of them.
const Texture& SoftSpot() {
  static const Texture* spot = [] {
    constexpr int size = 32;
    auto* texture = new Texture(size, size);  // lives as long as the program
    texture->isPremultiplied = true;
    for (int y = 0; y < size; ++y)
      for (int x = 0; x < size; ++x) {
        // The half moves from a texel's corner to its middle, which keeps the spot symmetric. The
        // distance is 1 at 16 texels from the centre and about 1.37 in the outermost corners.
        float away = Vector2(float(x) + 0.5f - size / 2, float(y) + 0.5f - size / 2).Length() / (size / 2);
        float alpha = SmoothStep(1, 0, away);
        // White already multiplied by its alpha, as isPremultiplied says, so all four channels are
        // equal.
        texture->SetTexel(x, y, {alpha, alpha, alpha, alpha});
      }
    return texture;
  }();
  return *spot;
}

// The system itself comes first. Should the list of children hold it too, the comparison keeps it
// from getting the call twice, which would count double in Pause.
template <class Do>
void WithChildren(ParticleSystem& system, bool withChildren, Do apply) {
  apply(system);
  if (!withChildren) return;
  for (const Ref<ParticleSystem>& below : system.GetComponentsInChildren<ParticleSystem>())
    if (below && below.Get() != &system) apply(*below);
}

}  // namespace

// --- Running

void ParticleSystem::OnEnabled() {
  Renderer::OnEnabled();
  systems.push_back(this);
  // Without the children: each of them decides by its own playOnAwake when it is enabled.
  if (main.playOnAwake) Play(false);
}

void ParticleSystem::OnDisabled() {
  Renderer::OnDisabled();
  // The list holds plain pointers, so a system must leave it before it goes away.
  std::erase(systems, this);
  // With no particles left, the next Play can prewarm again.
  particles.clear();
  state = State::Stopped;
  isEmittingOver = true;
}

// A paused system goes on where it was, with its time and its owed fraction. One that still emits
// is left alone. Any other begins a new cycle at 0 and keeps the particles still alive.
void ParticleSystem::Play(bool withChildren) {
  WithChildren(*this, withChildren, [](ParticleSystem& system) {
    bool wasPaused = system.state == State::Paused;
    if (system.state == State::Playing && !system.isEmittingOver) return;
    system.state = State::Playing;
    if (wasPaused) return;
    system.isEmittingOver = false;
    system.time = system.owed = 0;
    if (!system.main.prewarm || !system.main.loop || !system.particles.empty()) return;
    // All systems of a level do this in one frame: in few steps, and only for those that live to the cycle's end.
    constexpr int prewarmSteps = 20;
    const Spread lifetime = system.main.startLifetime;
    // With a duration of 5 and lifetimes up to 2, time starts at 3 and 20 steps of 0.1 lead to the
    // cycle's end; anything born earlier would be dead by then. Lifetimes above the duration give
    // one whole cycle.
    const float seconds = std::min(system.main.duration, std::max(lifetime.from, lifetime.to));
    system.time = system.main.duration - seconds;
    // A negative number would become a huge size_t, hence the lower limit of 0. Bursts are not
    // counted in, so the vector may still grow.
    system.particles.reserve(
        size_t(std::max(0, std::min(system.main.maxParticles, int(system.emission.rate * seconds)))));
    for (int i = 0; i < prewarmSteps; ++i) system.Step(seconds / prewarmSteps);
  });
}

void ParticleSystem::Pause(bool withChildren) {
  WithChildren(*this, withChildren, [](ParticleSystem& system) {
    if (system.state == State::Playing) system.state = State::Paused;
    // Counts calls, even those that find the system not playing.
    ++system.pauses;
  });
}

// Living particles move on until they die, since Step moves them in this state too. That also
// holds for a system that was paused before. Clear is what removes them.
void ParticleSystem::Stop(bool withChildren) {
  WithChildren(*this, withChildren, [](ParticleSystem& system) {
    system.state = State::Stopped;
    system.isEmittingOver = true;
  });
}

void ParticleSystem::Clear(bool withChildren) {
  WithChildren(*this, withChildren, [](ParticleSystem& system) { system.particles.clear(); });
}

void ParticleSystem::StepAll() {
  // A step calls no one, so the list stands still.
  for (ParticleSystem* system : systems) {
    // Only paused systems are passed over; stopped ones may still have particles to move.
    if (system->state == State::Paused) continue;
    float seconds = system->main.useUnscaledTime ? Time::UnscaledDelta() : Time::Delta();
    system->Step(seconds * system->main.simulationSpeed);
  }
}
// After the animators, which may change its values, and before the late frame,
// in which the game works on particles.
static AtStage stepAll(
    Stage::Animate, [] { ParticleSystem::StepAll(); }, 100);

// Long times are cut so that motion stays fine: 0.05 seconds become steps of 0.033 and 0.017. It
// calls Step directly, so simulationSpeed does not count, and a paused system moves its particles
// but makes none.
void ParticleSystem::Simulate(float seconds) {
  constexpr float longest = 1 / 30.0f;
  for (; seconds > 0; seconds -= longest) Step(std::min(seconds, longest));
}

void ParticleSystem::Step(float seconds) {
  if (seconds <= 0) return;
  // Before Birth, so that new particles are not moved in the step that makes them.
  Move(seconds);
  if (state != State::Playing) return;
  if (!isEmittingOver) {
    float before = time;
    time += seconds;
    if (emission.enabled) {
      // The fraction is carried over: at a rate of 10 and steps of 0.025 seconds, each adds 0.25,
      // and every fourth step makes one particle.
      owed += std::max(0.0f, emission.rate) * seconds;
      int due = int(owed);
      owed -= float(due);
      // The burst loop below advances by this and would never end with 0.
      float duration = std::max(main.duration, 0.01f);
      // A burst counts if it falls from before up to, but not including, time. With a duration of
      // 5 and a step from 4.9 to 5.1, a burst at 0 counts at 5. Time then wraps to 0.1, so the
      // next step does not count it again.
      for (const ParticleBurst& burst : emission.bursts)
        for (float at = burst.time; at < time; at += duration) {
          if (at >= before) due += burst.count;
          if (!main.loop) break;
        }
      if (due > 0) Birth(due);
    }
    if (time >= main.duration) {
      if (main.loop) {
        // What went past the end is kept, so that cycles do not drift. With a duration of 0, fmod
        // would give NaN.
        time = main.duration > 0 ? std::fmod(time, main.duration) : 0;
      } else {
        isEmittingOver = true;
      }
    }
  }
  // A system that does not loop stays in the playing state until its last particle has died.
  if (isEmittingOver && particles.empty()) state = State::Stopped;
}

// Survivors are moved up over the dead in the same pass, which keeps their order and needs no
// second list.
void ParticleSystem::Move(float seconds) {
  if (particles.empty()) return;
  const bool isBlown = velocityOverLifetime.enabled, isSwirled = noise.enabled && noise.strength != 0;
  // When nothing blows, the table is filled from a default curve and never read.
  const Table<float> strength(isBlown ? velocityOverLifetime.strength : Curve());
  // The middle for radial and orbital motion, in the same space as the particles' positions.
  const Vector3 center = main.inWorld ? transform->Position() : Vector3();
  const Vector3 pull = main.gravity * seconds;
  const float turn = velocityOverLifetime.orbital * degreesToRadians * seconds;
  // Wrapped before it becomes a float, since a large float could no longer show the small advance
  // of a frame.
  const float scroll = float(std::fmod(Time::UnscaledNow(), 1000.0)) * noise.scrollSpeed;
  const float turningWidth = main.turning.to - main.turning.from;
  const bool isTurning = main.turning != Spread(0);
  auto alive = particles.begin();
  for (Particle& particle : particles) {
    particle.remaining -= seconds;
    if (particle.remaining <= 0) continue;
    particle.velocity += pull;
    // Wind and swirls go into this copy and count for one step only. Gravity was added to the
    // particle itself and so builds up.
    Vector3 velocity = particle.velocity;
    if (isBlown) {
      float share = strength.At(particle.Age());
      Vector3 away = particle.position - center;
      velocity += (velocityOverLifetime.linear + away.Normalized() * velocityOverLifetime.radial) * share;
      if (turn != 0) {
        float angle = turn * share, c = std::cos(angle), s = std::sin(angle);
        // A true rotation around z, so the distance from the center stays: a quarter turn takes
        // (1, 0, 0) to (0, 1, 0). Adding a sideways velocity instead would let particles spiral
        // outwards.
        particle.position = center + Vector3(away.x * c - away.y * s, away.x * s + away.y * c, away.z);
      }
    }
    if (isSwirled) {
      // Each has a place of its own in the swirls, so that neighbours part.
      Vector3 place = particle.position * noise.frequency;
      // The low eight bits of the seed shift the place by up to 2.55.
      place.x += float(particle.seed & 255) * 0.01f;
      velocity += Swirl(place, scroll) * noise.strength;
    }
    particle.position += velocity * seconds;
    // The next eight bits of the seed pick the speed within the spread, 0 for from and 255 for to.
    // They never change, so each particle keeps its speed for life.
    if (isTurning)
      particle.rotation +=
          (main.turning.from + turningWidth * float(particle.seed >> 8 & 255) / 255) * seconds;
    // Nothing is copied until the first dead one. If B of A, B, C has died, C goes to its place
    // and the erase below cuts off the end.
    if (&*alive != &particle) *alive = particle;
    ++alive;
  }
  particles.erase(alive, particles.end());
}

// --- Birth

float ParticleSystem::Random() {
  // 0 means not seeded yet. The shifts would also turn 0 into 0 forever, so the lowest bit is set.
  if (random == 0) random = uint32_t(Number() * 2654435761u) | 1;
  random ^= random << 13;
  random ^= random >> 17;
  random ^= random << 5;
  // 24 bits fit into a float exactly, so the result stays below 1; with all 32 it could round up
  // to 1.
  return float(random >> 8) / float(1 << 24);
}

void ParticleSystem::Emit(int count) { Birth(count); }

void ParticleSystem::Emit(const Particle& particle) {
  if (int(particles.size()) < main.maxParticles) particles.push_back(particle);
}

void ParticleSystem::Birth(int count) {
  // Goes below 0 if maxParticles was lowered under the present number; then nothing is born and
  // none are removed.
  count = std::min(count, main.maxParticles - int(particles.size()));
  if (count <= 0) return;
  const Quaternion turned = Quaternion::OfAngles(shape.rotation);
  const Matrix& world = transform->World();
  const Quaternion worldTurn = transform->Rotation();

  // Of a mesh, larger triangles get more.
  const MeshRenderer* renderer = shape.kind == ParticleShape::Kind::Mesh ? shape.mesh.Get() : nullptr;
  const Mesh* mesh = renderer && renderer->mesh ? &renderer->mesh->Loaded() : nullptr;
  // Running sums, so that one random number finds a triangle: weights 1 and 3 give 1 and 4, and
  // 0.5 * 4 = 2 falls to the second. The cross product is twice the area, which does not matter
  // for shares.
  std::vector<float> areas;
  std::vector<const uint32_t*> triangles;
  if (mesh) {
    float sum = 0;
    for (const auto& surface : mesh->surfaces)
      for (size_t i = 0; i + 2 < surface.size(); i += 3) {
        const Vector3 &a = mesh->points[surface[i]], &b = mesh->points[surface[i + 1]],
                      &c = mesh->points[surface[i + 2]];
        areas.push_back(sum += Cross(b - a, c - a).Length());
        triangles.push_back(&surface[i]);
      }
  }

  for (int i = 0; i < count; ++i) {
    Vector3 place, way{0, 0, 1};
    bool isInWorld = false;
    float around = Random() * 2 * pi;
    switch (shape.kind) {
      case ParticleShape::Kind::Cone: {
        // The root spreads them evenly over the disc: a quarter of them lie within half the
        // radius. The same share sets the lean, from straight ahead in the middle to the full
        // angle at the rim.
        float away = std::sqrt(Random()), lean = away * shape.angle * degreesToRadians;
        place = Vector3(std::cos(around), std::sin(around), 0) * (away * shape.radius);
        way = {std::cos(around) * std::sin(lean), std::sin(around) * std::sin(lean), std::cos(lean)};
        break;
      }
      case ParticleShape::Kind::Box:
        place = {Random() - 0.5f, Random() - 0.5f, Random() - 0.5f};
        if (shape.onEdge) {
          // Sides are chosen by their length: for a size of 3 by 1, a quarter of the particles go
          // to the left and right edges. Depth stays random.
          float side = Random() * (shape.size.x + shape.size.y);
          (side < shape.size.y ? place.x : place.y) = Random() < 0.5f ? -0.5f : 0.5f;
        }
        place = Scaled(place, shape.size);
        break;
      case ParticleShape::Kind::Circle:
        way = {std::cos(around), std::sin(around), 0};
        place = way * (shape.radius * (shape.onEdge ? 1 : std::sqrt(Random())));
        break;
      case ParticleShape::Kind::Mesh:
        // Without a usable mesh they start at the shape's origin and fly along z.
        if (areas.empty()) break;
        size_t index = size_t(std::ranges::lower_bound(areas, Random() * areas.back()) - areas.begin());
        const uint32_t* corners = triangles[std::min(index, triangles.size() - 1)];
        float u = Random(), v = Random();
        // Folds the far half of the parallelogram back into the triangle: 0.8 and 0.7 become 0.2
        // and 0.3.
        if (u + v > 1) u = 1 - u, v = 1 - v;
        const Vector3& a = mesh->points[corners[0]];
        Vector3 local = a + (mesh->points[corners[1]] - a) * u + (mesh->points[corners[2]] - a) * v;
        place = renderer->transform->ToWorld(Scaled(local, shape.scale));
        // Away from the mesh's origin, not along the triangle's normal.
        way = (place - renderer->transform->Position()).Normalized();
        // The mesh's own transform has placed it, so shape.rotation is not applied.
        isInWorld = true;
        break;
    }
    if (!isInWorld) {
      place = turned * Scaled(place, shape.scale);
      way = turned * way;
    }
    if (main.inWorld && !isInWorld) {
      place = world.Point(place);
      // Directions are only rotated, so the transform's scale changes where particles start but
      // not how fast.
      way = worldTurn * way;
    } else if (!main.inWorld && isInWorld) {
      place = transform->ToLocal(place);
      way = worldTurn.Inverse() * way;
    }
    Particle& particle = particles.emplace_back();
    particle.position = place;
    particle.velocity = way * RandomIn(main.startSpeed);
    particle.lifetime = particle.remaining = RandomIn(main.startLifetime);
    particle.size = RandomIn(main.startSize);
    particle.rotation = RandomIn(main.startRotation);
    particle.color = main.startColor;
    // One more draw, so that the seed is not the state the last value left behind. Move reads its
    // bits for swirls and turning.
    Random();
    particle.seed = random;
  }
}

// --- Drawing

Bounds ParticleSystem::GetBounds() const {
  const Matrix& world = transform->World();
  // Where they are born belongs to it, so that an empty or paused system is noticed when it comes into view.
  float reach = shape.kind == ParticleShape::Kind::Box ? shape.size.Length() / 2 : shape.radius;
  Vector3 scale = transform->WorldScale();
  // The largest scale counts for both directions, so the area may come out too large, but a turned
  // shape still fits in x and y.
  reach *= std::max({std::abs(shape.scale.x), std::abs(shape.scale.y), std::abs(shape.scale.z)}) *
           std::max(std::abs(scale.x), std::abs(scale.y));
  Vector3 foot{reach, reach, 0};
  Bounds bounds{world.Position() - foot, world.Position() + foot};
  if (particles.empty()) return bounds;
  Vector3 low = particles[0].position, high = low;
  float largest = 0;
  for (const Particle& particle : particles) {
    const Vector3& p = particle.position;
    low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
    largest = std::max(largest, particle.size);
  }
  // Positions are the middles of quads, so a margin is added: a turned square of size 1 reaches
  // 0.71 from its middle.
  Vector3 center = (low + high) * 0.5f, half = (high - low) * 0.5f + Vector3(largest, largest, 0);
  if (!main.inWorld) {
    const float* m = world.m;
    auto along = [&](int row) {
      // Absolute values, since parts of opposite sign would cancel out. Turned by 90 degrees
      // around z, a half size of (3, 1, 0) becomes (1, 3, 0).
      return std::abs(m[row]) * half.x + std::abs(m[4 + row]) * half.y + std::abs(m[8 + row]) * half.z;
    };
    center = world.Point(center);
    half = {along(0), along(1), along(2)};
  }
  low = center - half, high = center + half;
  return {{std::min(bounds.min.x, low.x), std::min(bounds.min.y, low.y), std::min(bounds.min.z, low.z)},
          {std::max(bounds.max.x, high.x), std::max(bounds.max.y, high.y), std::max(bounds.max.z, high.z)}};
}

/// What is the same for all particles of one drawing.
struct ParticleLook {
  const Matrix* world;  ///< null where they live in the world
  Vector3 right, up;    ///< half of a particle of size 1, as the camera sees it
  Vector3 forward;
  Rect uv;
  float scale;
  // Both tables belong to Draw and last only as long as its call; null means the effect is off.
  const Table<Color>* colors;
  const Table<float>* sizes;
};

// Writes exactly four vertices, so corners must have room for them.
void ParticleSystem::DrawOne(const Particle& particle, Vertex* corners, uint32_t values,
                             const ParticleLook& look) const {
  Vector3 place = look.world ? look.world->Point(particle.position) : particle.position;
  Color32 tint;
  float size = particle.size * look.scale;
  if (look.colors || look.sizes) {
    float age = particle.Age();
    tint = look.colors ? particle.color * look.colors->At(age) : particle.color;
    if (look.sizes) size *= look.sizes->At(age);
  } else {
    tint = particle.color;
  }
  Vector3 right = look.right * size, up = look.up * size;
  if (stretch > 0) {
    // Move keeps the linear wind out of particle.velocity, so it is added here for the direction
    // of the streak.
    const Vector3 velocity =
        particle.velocity + (velocityOverLifetime.enabled ? velocityOverLifetime.linear : Vector3());
    Vector3 way = (look.world ? look.world->Direction(velocity) : velocity) * (stretch / 2);
    float length = way.Length();
    if (length > 1e-5f) {
      // Half the streak plus half the size: speed 4, stretch 0.5 and size 1 give 1 + 0.5, a quad 3
      // long. A particle that hardly moves has no direction and keeps its plain quad.
      up = way + way * (size / 2 / length);
      // Across both the motion and the view, so the streak shows its full width to the camera.
      right = Cross(way, look.forward).Normalized() * right.Length();
    }
  } else if (particle.rotation != 0) {
    float angle = particle.rotation * degreesToRadians, c = std::cos(angle), s = std::sin(angle);
    Vector3 turnedRight = right * c + up * s;
    up = up * c - right * s;
    right = turnedRight;
  }
  corners[0] = {place - right - up, look.uv.min, tint, values};
  corners[1] = {place - right + up, {look.uv.min.x, look.uv.max.y}, tint, values};
  corners[2] = {place + right + up, look.uv.max, tint, values};
  corners[3] = {place + right - up, {look.uv.max.x, look.uv.min.y}, tint, values};
}

void ParticleSystem::Draw(DrawList& list, const Camera& camera) {
  if (particles.empty()) return;
  const Texture* texture = sprite ? sprite->texture.Get() : nullptr;
  ParticleLook look{};
  look.uv = {{0, 0}, {1, 1}};
  float aspect = 1;
  if (texture) {
    look.uv = sprite->UvRect();
    // Size means height, and the width follows the sprite: one of 2 by 1 is drawn twice as wide as
    // high. The lower limit avoids a division by 0.
    aspect = sprite->size.x / std::max(0.001f, sprite->size.y);
  } else {
    texture = &SoftSpot();
  }
  Sight sight = camera.GetSight();
  look.world = main.inWorld ? nullptr : &transform->World();
  look.right = sight.right * (aspect / 2);
  look.up = sight.up * 0.5f;
  look.forward = sight.forward;
  // The camera's axes know nothing of the transform's scale, so local particles get it here. Those
  // in the world keep their own size.
  look.scale = main.inWorld ? 1 : std::abs(transform->WorldScale().y);
  const Table<Color> colors(colorOverLifetime.enabled ? colorOverLifetime.gradient : Gradient());
  const Table<float> sizes(sizeOverLifetime.enabled ? sizeOverLifetime.curve : Curve());
  if (colorOverLifetime.enabled) look.colors = &colors;
  if (sizeOverLifetime.enabled) look.sizes = &sizes;

  if (useCustom) {
    static const PropertyName custom("_Custom1");
    // A copy, so that the component's own block stays as it was. A block holds for a whole run, so
    // each particle with its own value needs a run of one quad.
    PropertyBlock own = block;
    for (const Particle& particle : particles) {
      own.SetVector(custom, particle.custom);
      DrawList::Run run = list.AddQuads({.material = material.Get(), .block = &own, .texture = texture}, 1);
      DrawOne(particle, run.vertices.data(), run.values, look);
    }
    return;
  }
  // Without custom values one run takes all particles, four vertices for each.
  DrawList::Run run = list.AddQuads(OwnPaint(texture), particles.size());
  Vertex* corners = run.vertices.data();
  for (const Particle& particle : particles) {
    DrawOne(particle, corners, run.values, look);
    corners += 4;
  }
}

}  // namespace engine
