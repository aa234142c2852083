#pragma once

#include <string>
#include <string_view>

#include "engine/math/Color.h"
#include "engine/math/Rect.h"

namespace engine {

class Texture;

/// A window for developers, over everything else.
/// It is described anew in each frame, in any callback before drawing:
///     DebugWindow window("Recorder");
///     if (window.Button("Pause")) StopRecord();
///     window.Slider("Time", time, 0, length);
class DebugWindow {
 public:
  /// Without a place it stands where it was dragged. Places are in pixels from the lower left corner.
  explicit DebugWindow(std::string_view title, const Rect& place = {});
  ~DebugWindow();
  DebugWindow(const DebugWindow&) = delete;

  void Text(std::string_view text, Color color = Color::White());
  void BoldText(std::string_view text);
  /// True when clicked.
  bool Button(std::string_view label, Vector2 size = {}, Color color = Color::White());
  bool Toggle(std::string_view label, bool& value);  ///< these are true when the value changed
  bool Slider(std::string_view label, float& value, float minimum, float maximum, float width = 0);
  bool Field(std::string_view label, float& value, float width = 0);
  bool Field(std::string_view label, std::string& value, int lines = 1);
  void Picture(const Texture& texture, Vector2 size);
  void Space(float height);
  void MoveTo(Vector2 place);  ///< what comes next stands there, from the upper left corner
  void SameRow();              ///< what comes next stands beside what came last

  /// A part that scrolls by itself, until EndArea.
  void BeginArea(std::string_view name, Vector2 size);
  void EndArea();
};

}  // namespace engine
