/*
 * Adds each frame's WorldClock() step to realWorldTime, which therefore stands still whenever that
 * clock does.
 */
#include "game/zuvi/device/ZuviTimeManager.h"

#include "engine/object/TypeTable.h"
#include "game/core/Clocks.h"

namespace VesperinYsra {

COMPONENT(ZuviTimeManager, Component) { STATE(realWorldTime); }

void ZuviTimeManager::OnFrame() { realWorldTime += WorldClock().Delta(); }

}  // namespace VesperinYsra
