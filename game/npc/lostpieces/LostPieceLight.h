#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

class LostPiece;

/// Beside the trigger of a light: drives lost pieces out, and frees the player of those that cling to her.
class LostPieceLight : public Component {
 public:
  static constexpr const char* lostPieceTag = "LostPiece";

  Vector3 leftExitPoint, rightExitPoint;  ///< in its own space, outside the trigger
  bool jumpToExit = false;                ///< they hop out
  bool exitToSpecificPoint = false;       ///< else each takes the nearer exit
  bool exitToRight = false;

  Vector3 LeftExitPointWorld() const { return transform->ToWorld(leftExitPoint); }
  Vector3 RightExitPointWorld() const { return transform->ToWorld(rightExitPoint); }
  void GoToExitLightState(Ref<LostPiece> piece);

  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
  void OnTriggerStay(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D& own, Collider2D& other) override;
};

}  // namespace VesperinYsra
