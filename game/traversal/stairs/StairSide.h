#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

class PlayerBehaviour;

/// A flight of stairs seen from the side. Beside it lies an EdgeCollider2D on the layer "Stair" with two
/// points, the lower end first; templates write it, and so can the two operations here.
class StairSide : public Component {
 public:
  enum class StairType { NormalStairs, SteepStairs };

  bool isRight = true;  ///< goes up to the right; in the game it follows the collider
  StairType stairType = StairType::NormalStairs;
  int stepAmount = 10;

  /// Lays the collider from the number of steps.
  void CreateStairs();
  /// Lays it between two points. A flight that fits neither type, by so many degrees, is removed.
  void CreateStairsFromPoints(Vector3 point1, Vector3 point2, float maxAngleDifference);
  /// The player, whose stride the stairs are made for.
  static Ref<PlayerBehaviour> GetPlayer();

  void OnCreated() override;
};

}  // namespace VesperinYsra
