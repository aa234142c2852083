#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/scripting/Interactable.h"
#include "game/traversal/ledges/PlayerStateLedging.h"

namespace VesperinYsra {

/// On a ledge: who uses it from the ground goes down over it and hangs.
class InteractableGrabTrigger : public Interactable {
 public:
  void StartActivation(Ref<PlayerBehaviour> caller) override {
    using State = Character::CharacterMovementState;
    Interactable::StartActivation(caller);
    const Ref<PlayerBehaviour> main = PlayerBehaviour::Instance;
    if (main->currentState != main->groundState) return;
    caller->ledgingState->StartPullingDown(object->HasTag("GrabableLeft"), boxCollider, State::Hanging,
                                           State::Idle);
  }
};

COMPONENT(InteractableGrabTrigger, Interactable) {}

}  // namespace VesperinYsra
