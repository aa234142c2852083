#pragma once

#include "engine/object/Component.h"

namespace engine {

/// The ears: distance and direction of sounds are measured from here. The last one that was enabled counts.
class SoundListener : public Component {
 public:
  static Ref<SoundListener> Current();

  void OnEnabled() override;
  void OnDisabled() override;
};

}  // namespace engine
