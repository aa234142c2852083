/*
 * Mirrors a pose by exchanging the listed right-side channels with their left-side partners in a
 * copy, so the pose itself and its unlisted channels stay unchanged.
 */
#include "engine/animation/Pose.h"

#include <utility>

namespace engine {

Pose Pose::Swapped() const {
  constexpr std::pair<Channel, Channel> pairs[] = {
      {ArmR, ArmL},         {ElbowR, ElbowL},     {HandR, HandL},         {OutR, OutL},
      {FootRX, FootLX},     {FootRY, FootLY},     {FootRTurn, FootLTurn}, {HoldRX, HoldLX},
      {HoldRY, HoldLY},     {HoldR, HoldL},
  };
  Pose other = *this;
  for (const auto& [right, left] : pairs) std::swap(other.value[right], other.value[left]);
  return other;
}

}  // namespace engine
