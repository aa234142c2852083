#pragma once

#include "game/core/Engine.h"

namespace VesperinYsra {

/// The base of everything that is shaded.
class RenderBase : public Component {};

}  // namespace VesperinYsra
