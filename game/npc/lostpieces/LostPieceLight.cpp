#include "game/npc/lostpieces/LostPieceLight.h"

#include "engine/object/TypeTable.h"
#include "game/npc/lostpieces/LostPiece.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/modifiers/PlayerStateModifier_LostPiecesBehaviour.h"

namespace VesperinYsra {

COMPONENT(LostPieceLight, Component) {
  FIELD(leftExitPoint);
  FIELD(rightExitPoint);
  FIELD(jumpToExit);
  FIELD(exitToSpecificPoint);
  FIELD(exitToRight);
}

namespace {
/// None for a collider that is not the player's.
Ref<PlayerStateModifier_LostPiecesBehaviour> ModifierOf(const Collider2D& collider) {
  return collider.object->HasTag(PlayerBehaviour::playerTag) ? LostPiece::PlayerModifier() : nullptr;
}
}  // namespace

void LostPieceLight::GoToExitLightState(Ref<LostPiece> piece) {
  if (!piece) return;
  const bool clings = piece->ActiveState == LostPieceStateType::Leech;
  piece->PlaySound(clings ? LostPieceSounds::scared : LostPieceSounds::hitLight);
  piece->exitLightState.light = this;
  piece->SetActiveState(LostPieceStateType::ExitLight);
}

void LostPieceLight::OnTriggerEnter(Collider2D&, Collider2D& other) {
  const auto modifier = ModifierOf(other);
  if (!modifier) return;
  modifier->BecameSafe();
  modifier->EnteredLight(*this);
  // A copy: each leaves the list.
  for (const Ref<LostPiece>& piece : std::vector(modifier->PlayerLostPieceTarget()->Leechers))
    GoToExitLightState(piece);
}

void LostPieceLight::OnTriggerStay(Collider2D&, Collider2D& other) {
  if (!other.object->HasTag(lostPieceTag)) return;
  const Ref<LostPiece> piece = other.GetComponent<LostPiece>();
  if (!piece || piece->ActiveState == LostPieceStateType::ExitLight) return;
  // One that clings to her is thrown off when she enters, so that she notices.
  const auto modifier = LostPiece::PlayerModifier();
  if (piece->ActiveState == LostPieceStateType::Leech && modifier && !modifier->IsInsideLight()) return;
  GoToExitLightState(piece);
}

void LostPieceLight::OnTriggerExit(Collider2D&, Collider2D& other) {
  if (const auto modifier = ModifierOf(other)) modifier->LeftLight(*this);
}

}  // namespace VesperinYsra
