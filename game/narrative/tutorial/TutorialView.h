#pragma once

#include <string>

#include "game/common/Engine.h"

namespace VesperinYsra {

/// Shows one hint at a time.
class TutorialView : public Component {
 public:
  void ShowTip(const std::string&) {}
  void HideCurrentTip() {}
};

}  // namespace VesperinYsra
