#pragma once

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

/// A rail: its box is a beam under which she hangs. Using it takes her down under it, or up onto it.
class InteractableLedgeAreaTrigger : public Interactable {
 public:
  bool canPullUp = false;
  bool canPullDown = false;
  float edgeOffsetX = 0;               ///< level tools put the edge objects so far beyond its ends
  Ref<Transform> edgeLeft, edgeRight;  ///< switched on only while she hangs here

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void EnableDisableEdges(bool enable);

 protected:
  bool PointsSideways(const PlayerBehaviour& player, Vector2 push) const override;
};

}  // namespace VesperinYsra
