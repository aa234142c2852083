#pragma once

#include <string_view>

namespace engine {

/// Whether the path begins like a line of content/textures/read-when-shown.
bool IsReadWhenShown(std::string_view path);

struct TextureBudget {
  static void LeaveOutUnseen();
  /// Whether textures go to the card before they are shown.
  static bool ReadsAhead();
};

}  // namespace engine
