#include "engine/base/Global.h"

#include <vector>

namespace engine {

static std::vector<std::function<void()>>& Resets() {
  static auto* resets = new std::vector<std::function<void()>>();
  return *resets;
}

void Globals::Register(std::function<void()> reset) { Resets().push_back(std::move(reset)); }

void Globals::Reset() {
  for (const auto& reset : Resets()) reset();
}

}  // namespace engine
