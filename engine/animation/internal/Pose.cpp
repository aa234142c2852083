/*
 * Edits whole poses by channel number: picks groups as bit masks, shifts or mirrors the person,
 * and exchanges the sides.
 */
#include "engine/animation/internal/Pose.h"

#include <utility>

namespace engine {

std::uint32_t Pose::PartsNamed(std::string_view name) {
  // Sets the bits from first to last, both included: HipsX to Chest gives 16 - 1 = 15, bits 0 to
  // 3.
  const auto from = [](int first, int last) { return (2u << last) - (1u << first); };
  if (name == "body") return from(HipsX, Chest) | from(Width, Spin) | 1u << Coat;
  if (name == "arms") return from(ArmR, OutL) | from(HoldRX, HoldL);
  if (name == "far_arm") return from(ArmL, OutL) | from(HoldLX, HoldL);
  if (name == "legs") return from(FootRX, FootLTurn);
  if (name == "head") return 1u << Head | 1u << Hair;
  return 0;
}

void Pose::Move(float x, float y) {
  for (const int place : {HipsX, FootRX, FootLX, HoldRX, HoldLX}) {
    value[place] += x;
    value[place + 1] += y;
  }
}

void Pose::Mirror() {
  // Rig::Solve mirrors about the hips, so they must cross first: hips 0.3 and foot 0.5 become -0.3
  // and -0.1, drawn at -0.5.
  Move(-2 * value[HipsX], 0);
  turned = !turned;
}

Pose Pose::Swapped() const {
  constexpr std::pair<Channel, Channel> pairs[] = {
      {ArmR, ArmL},     {ElbowR, ElbowL},       {HandR, HandL},   {OutR, OutL},     {FootRX, FootLX},
      {FootRY, FootLY}, {FootRTurn, FootLTurn}, {HoldRX, HoldLX}, {HoldRY, HoldLY}, {HoldR, HoldL},
  };
  Pose other = *this;
  for (const auto& [right, left] : pairs) std::swap(other.value[right], other.value[left]);
  return other;
}

}  // namespace engine
