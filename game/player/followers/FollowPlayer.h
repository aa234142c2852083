#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// Keeps its object on the main player.
class FollowPlayer : public Component {
 public:
  enum class FollowType { Fixed, Smooth };  ///< Smooth glides into her depth

  FollowType followType = FollowType::Fixed;
  float yOffset = 0, xOffset = 0;
  bool destroyOnLoad = true;
  bool moveIndependantly = false;  ///< leaves its parent
  float damping = 1;               ///< seconds

  void OnFirstFrame() override;
  void OnLateFrame() override;

 private:
  Ref<Transform> target;
  float depthVelocity = 0;
};

}  // namespace VesperinYsra
