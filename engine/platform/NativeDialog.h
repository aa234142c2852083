#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/base/Reply.h"

namespace engine {

/// A question of the system's own look, with buttons. The answer is the text of the pressed one.
struct NativeDialog {
  static void Ask(const std::string& title, const std::string& text, const std::vector<std::string>& buttons,
                  Reply<const std::string&> answer);
  static bool IsAsking();

  /// For runs without a person: who answers instead. An empty answer leaves the question open, as a person
  /// may. Without a display and without this the last button is pressed, the one that changes nothing.
  using Answerer =
      std::function<std::string(const std::string& title, const std::vector<std::string>& buttons)>;
  static void SetAnswerer(Answerer answerer);
  /// The answers in a file, one a line: "title: button". Each is used once, in order for equal titles.
  static void AnswerFromFile(const std::filesystem::path& file);
};

}  // namespace engine
