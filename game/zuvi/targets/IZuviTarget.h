#pragma once

#include "game/core/levels/LevelAreaSubscription.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

/// Whatever the Zuvi can take anima from, give it to, or control. It is a component beside the collider by
/// which the Zuvi finds it.
class IZuviTarget : public ISubscribeToLevelAreas {
 public:
  uint64_t InstanceID() const { return TargetComponent().Number(); }
  /// Itself, for its place and its object.
  virtual const Component& TargetComponent() const = 0;

  /// Where the player turns to, and anima flies to or from.
  virtual Transform& GetTransferPoint() = 0;
  virtual Zuvi::ZuviTargetState GetZuviTargetState() const = 0;
  virtual float GetTransferTime() const = 0;  ///< seconds of a transfer, or of winding up for it

  virtual void TransferStarted(Zuvi& zuvi) = 0;  ///< all that a locked one hears of an attempt
  virtual void TransferStopped(Zuvi& zuvi) = 0;  ///< before its end
  virtual void TransferCompleted(Zuvi& zuvi) = 0;

  // The finder comes and goes; use of the Zuvi ends meanwhile.
  virtual void OnHoverEnter() = 0;
  virtual void OnHoverExit() = 0;
  virtual void OnHoverExitForced() = 0;

  /// Anima vision found it.
  virtual void ShowState(Zuvi::AnimaAmount animaAmount) = 0;
  virtual void DisperseOutline(bool suckParticles) = 0;
  virtual void FormOutline(bool fromCenter) = 0;
};

struct IZuviTargetExtensions {
  /// In the player's area, in that of the ground she last stood on, or in none.
  static bool IsSubscribedToPlayerActiveArea(const ISubscribeToLevelAreas& subscriber);
  static bool IsSubscribedToLevelArea(const ISubscribeToLevelAreas& subscriber, const Ref<LevelArea>& area);
};

}  // namespace VesperinYsra
