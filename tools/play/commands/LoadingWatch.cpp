// Where a play asks for it, a loading screen fails it: the levels of the story join without one.

#include <stdexcept>

#include "engine/ui/Graphic.h"
#include "game/services/overlay/GraphicsManager.h"
#include "tools/play/Command.h"

namespace play {
namespace {

using VesperinYsra::GraphicsManager;

bool isForbidden = false;

const FrameWatch watch([](Play&) {
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (isForbidden && overlay && overlay->loadingFadeTexture->IsEnabled() &&
      overlay->loadingFadeTexture->color.a > 0)
    throw std::runtime_error("a loading screen comes");
});

const Command forbid("forbid loading screens", [](Play&, const Line&) { isForbidden = true; });

}  // namespace
}  // namespace play
