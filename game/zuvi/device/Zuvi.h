#pragma once

#include "game/common/Engine.h"
#include "game/zuvi/device/ZuviTimeManager.h"

namespace VesperinYsra {

class IZuviTarget;

/// The device that takes anima out of things and gives it back. It holds one unit, or none.
class Zuvi : public Component {
 public:
  enum class AnimaAmount { Empty = 0, Full = 100 };
  /// The numbers are what the player's animator gets as "ZuviState".
  enum class ZuviState {
    Default = 0,
    Scanning = 1,
    Instilling = 2,
    Distilling = 3,
    Controlling = 4,
    Locked = 5,
    WindingUp = 6,
    Reverting = 7,
  };
  /// What can be done with a target.
  enum class ZuviTargetState {
    Distillable = 0,
    DistillableWindUp = 1,
    Instillable = 2,
    InstillableWindUp = 3,
    Controllable = 4,
    Locked = 5,
  };
  using ZuviEvent = Event<Zuvi&>;
  using ZuviTargetSnapEvent = Event<IZuviTarget&>;

  static inline Ref<Zuvi> Instance;

  ZuviEvent AnimaVisionStarted, AnimaVisionStopped;
  ZuviTargetSnapEvent OnSnappingStart;  ///< with the target that the finder goes to
  ZuviTargetSnapEvent OnSnappingExit;   ///< with the one that it leaves

  ZuviState state = ZuviState::Default;
  AnimaAmount animaAmount = AnimaAmount::Empty;
  bool active = false;  ///< she has it at hand
  bool InAnimaVision = false;
  bool IsTransitioning = false;  ///< between the two speeds of time
  bool pauseTransfer = false;    ///< anima that is on its way stands still
  Ref<IZuviTarget> zuviTarget;
  ZuviTimeManager TimeManager;

  bool IsAnimaVisionOn() const { return InAnimaVision; }
  void FillZuvi() { animaAmount = AnimaAmount::Full; }
  void EmptyZuvi() { animaAmount = AnimaAmount::Empty; }
  void Activate() { active = true; }
  void StopAnimaParticleShooter() {}
  void UpdateAnimaGraphics() {}
  void StopScaleTime() {}
  void SetTimeInstantly() {}

  void OnCreated() override;
};

}  // namespace VesperinYsra
