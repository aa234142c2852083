#pragma once

#include <vector>

#include "game/common/Engine.h"

namespace VesperinYsra {

class IZuviTarget;
class LostPiece;
class PlayerBehaviour;

/// What lost pieces hunt while it carries anima: the player, a target of the Zuvi, or a decoy.
class LostPieceTarget : public Component {
 public:
  Event<> LeecherAttached, LeecherDetached;  ///< after the list has changed
  bool hasAnimaOverride = false;             ///< of a decoy
  std::vector<Ref<LostPiece>> Leechers;

  bool HasZuviTarget() const { return bool(zuviTarget); }
  bool IsPlayer() const { return bool(playerBehaviour); }
  bool HasAnima() const;
  int LeecherCount() const { return int(Leechers.size()); }
  void AddLeecher(Ref<LostPiece> piece);
  void RemoveLeecher(Ref<LostPiece> piece);

  void OnCreated() override;

 private:
  Ref<PlayerBehaviour> playerBehaviour;
  Ref<IZuviTarget> zuviTarget;
};

}  // namespace VesperinYsra
