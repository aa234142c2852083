#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/base/Reply.h"

namespace engine {

/// A question with buttons; the answer is the text of the pressed one. A phone shows it in its own look. On a desktop
/// a DialogView draws it inside the window, and the game decides what goes on behind it.
struct NativeDialog {
  struct Question {
    std::string title, text;
    std::vector<std::string> buttons;
  };

  static void Ask(const std::string& title, const std::string& text, const std::vector<std::string>& buttons,
                  Reply<const std::string&> answer);
  static bool IsAsking();
  /// The one that a person has to answer now, or none.
  static const Question* Waiting();
  static void Press(size_t button);

  /// In a window of the system's own, until it is closed. For what keeps the game from drawing anything.
  /// Not shown in a program that was started in a terminal: its errors are read there.
  static void ShowError(const std::string& title, const std::string& text);

  /// For runs without a person: who answers instead. An empty answer leaves the question open, as a person
  /// may. Without a display and without this the last button is pressed, the one that changes nothing.
  using Answerer =
      std::function<std::string(const std::string& title, const std::vector<std::string>& buttons)>;
  static void SetAnswerer(Answerer answerer);
  /// The answers in a file, one a line: "title: button". Each is used once, in order for equal titles.
  static void AnswerFromFile(const std::filesystem::path& file);
};

}  // namespace engine
