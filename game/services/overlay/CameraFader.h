#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// A place where the screen goes dark for a moment when Ysra walks in.
class CameraFader : public Component {
 public:
  float fadeTime = 0.5f;  ///< seconds, each way
  float waitTime = 1;     ///< seconds of darkness

  void FadeIn();
  void OnDestroyed() override;
  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
};

}  // namespace VesperinYsra
