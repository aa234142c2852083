#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

/// Puts its object once where the player would be if she stood on the ground below it.
class AdjustToCharacterHeight : public Component {
 public:
  void OnFirstFrame() override {
    constexpr float reach = 10;
    const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
    if (!player) return;
    const Vector3 place = transform->Position();
    const RaycastHit2D ground = Physics2D::Raycast(place, {0, -1}, reach, player->groundLayers);
    if (ground) transform->SetPosition({place.x, ground.point.y - player->characterGroundOffset, place.z});
  }
};

COMPONENT(AdjustToCharacterHeight, Component) {}

}  // namespace VesperinYsra
