#pragma once

#include <string>

#include "game/common/Engine.h"

namespace VesperinYsra {

/// Puts all that lies below it into one sorting layer, once, when it is created.
class RenderInSortingLayer : public Component {
 public:
  /// Back to front.
  enum class SortingLayer {
    SkyBackground = 0,
    SuperBackground = 1,
    Background = 2,
    Middleground = 3,
    Enemy = 4,
    Foreground = 5,
    ForeForeground = 6,
    SuperForeground = 7,
    Default = 8  ///< between Background and Middleground: where art and people lie until they are moved
  };
  static std::string NameOf(SortingLayer layer);

  SortingLayer sortingLayer = SortingLayer::SkyBackground;
  int sortingOrder = 0;

  void OnCreated() override;
};

}  // namespace VesperinYsra
