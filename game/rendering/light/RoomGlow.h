#pragma once

#include "engine/math/Rect.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// Beside a sprite with the material `glow`: like the light of its lamp, it ends at the LightRoom around it.
class RoomGlow : public Component {
 public:
  void OnWillDraw(Camera& camera) override;

 private:
  Rect knownRoom;
};

}  // namespace VesperinYsra
