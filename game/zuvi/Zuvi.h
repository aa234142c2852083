#pragma once

#include "game/core/Engine.h"
#include "game/zuvi/ZuviTimeManager.h"

namespace VesperinYsra {

/// The device that takes anima out of things and gives it back.
class Zuvi : public Component {
 public:
  enum class AnimaAmount { Empty = 0, Full = 100 };
  enum class ZuviState {
    Default = 0,
    Scanning = 1,
    Instilling = 2,
    Distilling = 3,
    Controlling = 4,
    Locked = 5,
    WindingUp = 6,
    Reverting = 7
  };

  static inline Ref<Zuvi> Instance;

  int animaAmount = 0;
  ZuviState state = ZuviState::Default;
  bool active = false;
  bool InAnimaVision = false;
  bool IsTransitioning = false;  ///< between the two speeds of time
  ZuviTimeManager TimeManager;

  bool IsAnimaVisionOn() const { return InAnimaVision; }
  bool pauseTransfer = false;  ///< anima that is on its way stands still
  Event<Zuvi&> AnimaVisionStarted, AnimaVisionStopped;
  void StopAnimaParticleShooter() {}
  void UpdateAnimaGraphics() {}
  void StopScaleTime() {}
  void SetTimeInstantly() {}
};

}  // namespace VesperinYsra
