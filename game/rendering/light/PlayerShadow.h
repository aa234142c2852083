#pragma once

#include "engine/render/SpriteRenderer.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

class PlayerBehaviour;

/// The shadow at the feet of the player above it. When she leaves the ground it stays there and fades. The
/// colour of its sprite is left to scripts (PlayerBehaviour::SetShadowValues).
class PlayerShadow : public Component {
 public:
  float fadeTime = 0.2f;

  float Opacity() const { return opacity; }

  void OnCreated() override;
  void OnLateFrame() override;

 private:
  Ref<PlayerBehaviour> player;
  Ref<SpriteRenderer> sprite;
  PropertyBlock block;
  float opacity = 0;
  Vector2 ground;
};

}  // namespace VesperinYsra
