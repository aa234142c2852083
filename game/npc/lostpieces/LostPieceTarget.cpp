/*
 * Decides whether an object carries anima and keeps the pieces that have attached to it. The
 * components looked up in OnCreated settle which source HasAnima reads.
 */
#include "game/npc/lostpieces/LostPieceTarget.h"

#include "engine/object/TypeTable.h"
#include "game/npc/lostpieces/LostPiece.h"
#include "game/player/PlayerBehaviour.h"
#include "game/zuvi/targets/IZuviTarget.h"

namespace VesperinYsra {

COMPONENT(LostPieceTarget, Component) {
  FIELD(hasAnimaOverride);
  STATE(HasAnima);
  STATE(LeecherCount);
}

void LostPieceTarget::OnCreated() {
  playerBehaviour = GetComponent<PlayerBehaviour>();
  zuviTarget = GetComponent<IZuviTarget>();
}

// A Zuvi target outranks the player, and the override counts only when neither component was
// found.
bool LostPieceTarget::HasAnima() const {
  if (zuviTarget) {
    const Zuvi::ZuviTargetState state = zuviTarget->GetZuviTargetState();
    return state == Zuvi::ZuviTargetState::Distillable || state == Zuvi::ZuviTargetState::DistillableWindUp;
  }
  if (IsPlayer()) return Zuvi::Instance && Zuvi::Instance->animaAmount == Zuvi::AnimaAmount::Full;
  return hasAnimaOverride;
}

void LostPieceTarget::AddLeecher(Ref<LostPiece> piece) {
  Leechers.push_back(piece);
  LeecherAttached();
}

void LostPieceTarget::RemoveLeecher(Ref<LostPiece> piece) {
  // Empty references go too, so one call may remove several entries, and the event fires even when
  // nothing matched.
  std::erase_if(Leechers, [&](const Ref<LostPiece>& each) { return !each || each == piece; });
  LeecherDetached();
}

}  // namespace VesperinYsra
