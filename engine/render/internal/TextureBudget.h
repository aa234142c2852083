#pragma once

#include <string_view>

namespace engine {

/// Whether the path begins like a line of content/textures/read-when-shown.
bool IsReadWhenShown(std::string_view path);

}  // namespace engine
