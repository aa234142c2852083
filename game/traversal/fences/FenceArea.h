#pragma once

#include "engine/physics/Collider2D.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// A fence across her way. She vaults over it, or hangs on one of its faces.
class FenceArea : public Component {
 public:
  enum class FenceAreaHangingType { Left = 0, Right = 1, Both = 2 };

  bool hanging = false;
  bool allowSwingGrab = true;                                     ///< when she catches its face in the air
  FenceAreaHangingType hangingType = FenceAreaHangingType::Left;  ///< the face that she hangs on
  Ref<BoxCollider2D> boxCollider;

  bool CanHangOn(bool leftFace) const;

  void OnEnabled() override;
};

}  // namespace VesperinYsra
