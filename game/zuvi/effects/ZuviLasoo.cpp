/*
 * Bends a particle system into a lasso by overwriting every particle's position from a shared list
 * of points. The list is built on the first frame and rebuilt while the tracked object stands away
 * from bufferPosition; the late step only reads it. Throw and Pull leave the path alone and change
 * playback and simulation speed.
 */
#include "game/zuvi/effects/ZuviLasoo.h"

#include "engine/object/TypeTable.h"
#include "engine/particles/ParticleSystem.h"

namespace VesperinYsra::Animavision {

COMPONENT(ZuviLasoo, Component) {
  FIELD(steps);
  FIELD(lineSteps);
  FIELD(trackObject);
  FIELD(center);
  FIELD(radius);
  FIELD(throwSpeed);
  FIELD(throwTime);
  FIELD(pullSpeed);
  FIELD(pullTime);
  FIELD(bufferPosition);
  OPERATION(Throw);
  OPERATION(Pull);
}

void ZuviLasoo::OnFirstFrame() {
  m_System = GetComponent<ParticleSystem>();
  GenerateLassooPath();
}

void ZuviLasoo::OnFrame() {
  if (TrackingObject() && !Near(Distance(trackObject->Position(), bufferPosition), 0)) GenerateLassooPath();
}

void ZuviLasoo::GenerateLassooPath() {
  const Vector2 middle = TrackingObject() ? Vector2(transform->ToLocal(trackObject->Position())) : center;
  // The knot joins line and loop: a middle at (10, 0) with radius 2 puts it at (8, 0).
  const Vector2 knot = middle.Normalized() * (middle.Length() - radius);
  points.clear();
  // Stops short of the knot, because the loop's first point lands there.
  for (int i = 0; i < lineSteps; ++i) points.push_back(knot * (float(i) / float(lineSteps)));
  const float knotAngle = std::atan2(-middle.y, -middle.x);
  for (int i = 0; i < steps; ++i) {
    const int degrees = i * (360 / steps);
    const float angle = knotAngle + float(degrees) * degreesToRadians;
    points.push_back(middle + Vector2(std::cos(angle), std::sin(angle)) * radius);
  }
  points.push_back(knot);
}

void ZuviLasoo::OnLateFrame() {
  const size_t count = points.size();
  for (Particle& particle : m_System->Particles()) {
    // With the default 5 + 10 + 1 points, age 0.5 gives 8, the loop's fourth point. The closing
    // knot keeps count above zero for the modulo.
    const float along = (1 - particle.Age()) * float(count);
    const size_t index = size_t(along);
    particle.position = Lerp(points[index % count], points[(index + 1) % count], along - float(index));
  }
}

void ZuviLasoo::Throw() {
  m_System->Play();
  EaseSpeed(throwSpeed, throwTime);
}

void ZuviLasoo::Pull() {
  m_System->Stop();
  EaseSpeed(pullSpeed, pullTime);
}

void ZuviLasoo::EaseSpeed(float from, float time) {
  // In the middle of another change the present speed is not the one to return to.
  if (!easing.IsRunning()) restingSpeed = m_System->main.simulationSpeed;
  Restart(easing, Tween(time, [=, this](float progress) {
            m_System->main.simulationSpeed = Lerp(from, restingSpeed, progress);
          }));
}

}  // namespace VesperinYsra::Animavision
