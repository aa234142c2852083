#include "game/rendering/light/PlayerShadow.h"

#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/rendering/shading/ShaderName.h"

namespace VesperinYsra {

COMPONENT(PlayerShadow, Component) {
  FIELD(fadeTime);
  STATE(Opacity);
}

void PlayerShadow::OnCreated() {
  player = GetComponentInParent<PlayerBehaviour>();
  sprite = GetComponent<SpriteRenderer>();
}

void PlayerShadow::OnLateFrame() {
  const bool isShown = player->spriteRenderer && player->spriteRenderer->IsEnabled();
  const bool stands = isShown && player->grounded;
  const Vector3 feet = player->transform->Position();
  if (stands) groundY = feet.y;
  transform->SetPosition(Vector2{feet.x, groundY});
  opacity = isShown ? MoveTowards(opacity, stands ? 1 : 0, Progress(Time::UnscaledDelta(), fadeTime)) : 0;
  block.SetFloat("_Opacity"_shader, opacity);
  block.SetFloat("_AV_Opacity"_shader, opacity);
  sprite->SetPropertyBlock(block);
}

}  // namespace VesperinYsra
