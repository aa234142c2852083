#include "game/common/YsraAnimator.h"

#include "engine/animation/AnimatorNeeds.h"

namespace VesperinYsra::YsraAnimator {

using namespace engine;

/// Made on first use: the names are declared while static variables are initialized.
static AnimatorNames& Names() {
  static AnimatorNames names;
  return names;
}

AnimatorName State(const char* name) { return Names().State(name); }
AnimatorName Parameter(const char* name) { return Names().Parameter(name); }
AnimatorName Tag(const char* name) { return Names().Tag(name); }
const AnimatorNames& AllNames() { return Names(); }

}  // namespace VesperinYsra::YsraAnimator
