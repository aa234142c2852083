#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra {

/// Switches its object on or off when the scene begins.
class StartupSelfActiveSetter : public Component {
 public:
  bool startUpState = false;
  void OnCreated() override { object->SetActive(startUpState); }
};

/// Two points that tools draw a line between.
class Line : public Component {
 public:
  Vector3 p0, p1;
};

/// For what belongs only on phones, or (destoryIfMobile) only elsewhere.
class MobileOnlyGameobject : public Component {
 public:
  bool destoryIfMobile = false;
  void OnFirstFrame() override;
};

}  // namespace VesperinYsra
