#include "engine/platform/Application.h"

namespace engine {

// Holds for programs that start no Application, as tests do.
__attribute__((weak)) bool Application::IsPlay() { return false; }

}  // namespace engine
