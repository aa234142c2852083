#pragma once

namespace VesperinYsra {

/// Where the game begins unless somebody asks for another scene.
inline constexpr const char* firstScene = "StartScreen";

}  // namespace VesperinYsra
