/*
 * Writes three colour weights, computed from the time, to the image's material in each frame, then
 * reads the angle from the same material and lets the trail follow it.
 */
#include "game/zuvi/view/ZuviAnimaVFX.h"

#include "engine/object/TypeTable.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Material.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"

namespace VesperinYsra {

COMPONENT(ZuviAnimaVFX, Component) {
  FIELD(loopduration);
  FIELD(PS_trail);
  FIELD(particleSpace);
  FIELD(centerOffset);
}

void ZuviAnimaVFX::OnFrame() {
  static const PropertyName channelFactor("_ChannelFactor"), angleName("_Angle");
  Material& material = *GetComponent<Image>()->material;

  const float cycle = loopduration > 0 ? float(std::fmod(Time::Now() / loopduration, 1.0)) : 0;
  // The three sines lie a third of a cycle apart and cancel out, so the sum stays at 0.75 and the
  // division is sound. At cycle 0 the weights are 0.25, 0.683 and -0.183.
  const auto weight = [&](float third) { return 0.5f * std::sin(2 * pi * (cycle + third / 3)) + 0.25f; };
  const float a = weight(0), b = weight(1), c = weight(2), sum = a + b + c;
  material.SetVector(channelFactor, {a / sum, b / sum, c / sum, 0});

  FollowAngle(material.GetFloat(angleName));
}

void ZuviAnimaVFX::FollowAngle(float newAngle) {
  const bool turns = std::exchange(angle, newAngle) != newAngle;
  if (PS_trail) turns ? PS_trail->Play() : PS_trail->Stop();
  if (!turns) return;
  // Sine for x and cosine for y put 0 degrees at the top and 90 at the right.
  const Vector2 around(std::sin(angle * degreesToRadians), std::cos(angle * degreesToRadians));
  particleSpace->anchoredPosition = GetComponent<RectTransform>()->anchoredPosition + around * centerOffset;
  particleSpace->transform->SetLocalAngles({0, 0, -angle});
}

}  // namespace VesperinYsra
