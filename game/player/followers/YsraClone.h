#pragma once

#include <string>

#include "game/common/Engine.h"

namespace VesperinYsra {

class EventAction;
class PlayerBehaviour;

/// A double that only shows: the Figure beside it copies the main player's pose, place and size.
class YsraClone : public Component {
 public:
  Vector2 offSet;
  float scaleFactor = 1;

  /// After the animators, or it would be a frame behind her.
  void OnLateFrame() override;
};

/// A zone that waits until the main player takes a pose in it. A Figure beside it shows that pose.
class YsraClone_FrameListener : public Component {
 public:
  std::string clip;  ///< one of hers
  float place = 0;   ///< in it, from 0 to 1
  bool faceRight = true;
  Ref<EventAction> actionsOnTriggerEnter, actionsOnTriggerExit;
  Ref<EventAction> actionsOnSpriteMatched;  ///< once: its object is switched off then

  bool inCollider = false;

  void OnCreated() override;
  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D& own, Collider2D& other) override;
  void OnLateFrame() override;

 private:
  /// She is at the place in the clip, or has passed it in this frame.
  bool IsInPose(const PlayerBehaviour& player);

  float secondsToPose = INFINITY;  ///< after the frame before, if her clip goes on
};

}  // namespace VesperinYsra
