#pragma once

#include <optional>

#include "game/npc/characters/BaseNPC.h"
#include "game/npc/grid/GridNetwork.h"

namespace VesperinYsra {

class GridObject;
class NPCTraverseModule;

/// Object and Player are for holds; Auto, for connections, faces the way that he goes.
enum class ForceLookDirection { None = 0, Left = 1, Right = 2, Auto = 3, Object = 4, Player = 5 };

/// Somebody who walks on a grid network. His states do the walking; he knows how each connection is crossed.
class GridNPC : public BaseNPC {
 public:
  struct MovetableEntity {
    bool muted = false;
    Ref<GridConnection> connection;
    Ref<NPCTraverseModule> module;
    ForceLookDirection forceFlipDirection = ForceLookDirection::Auto;
  };
  using Move = std::optional<MovetableEntity>;

  Ref<GridNetwork> grid;
  std::vector<MovetableEntity> movetable;  ///< a connection without an entry is walked straight
  std::vector<Ref<NPCTraverseModule>> modules;
  Ref<NPCTraverseModule> defaultModule;  ///< for a patrol that begins off the grid
  float defaultSpeed = 2;                ///< units a second, where no module applies

  Ref<GridPoint> lastReachedGP, targetGP;
  Move activeMove;
  bool isLeaping = false;  ///< on a curve, with no ground under him

  float GetSpeed() const;
  Vector3 GetMoveDirection(Vector3 destination) const {
    return (destination - transform->Position()).Normalized();
  }
  /// One frame's way.
  void Advance(Vector3 direction);
  bool HasArrived(const GridPoint& target, Vector3 direction);
  void LookAt(const GridPoint& target) { LookAt(GetMoveDirection(target.Position())); }
  void LookAt(Vector3 direction);
  /// Left and Right turn him; the others do nothing.
  void LookToSide(ForceLookDirection side);

  Move GetMoveDetails(const Ref<GridConnection>& segment) const;
  /// The entry of an open connection from the last point to this one; of several, any.
  Move GetNextConnection(const Ref<GridPoint>& target) const;
  /// Without a next move, the one in force stays.
  void SetupMoveDetails(const Move& nextMove);
  /// He rides on it as its child. Whatever walks him off it gives him back to the parent that he had.
  void Board(GridObject& platform);
  void LeavePlatform();

  void NPCActiveAreaChanged(Ref<LevelArea> levelArea);
  /// The reverb that blends over the move in force, or none.
  Ref<DepthReverb> ActiveDepthReverb() const;

  void OnFirstFrame() override;
  void OnFrame() override;
  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D& own, Collider2D& other) override;

 private:
  Ref<Transform> parentOffPlatform;
};

}  // namespace VesperinYsra
