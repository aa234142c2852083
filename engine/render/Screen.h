#pragma once

#include <functional>
#include <string>

#include "engine/render/Texture.h"

namespace engine {

class DrawList;
class Sprite;

/// The picture on the screen, made anew in each frame. Its resolution is independent of the window's.
class Screen {
 public:
  static int Width();
  static int Height();
  static float Aspect() { return float(Width()) / float(Height()); }
  /// 0 by 0: that of the window. The picture keeps this shape in any window, and gets fewer pixels in one that is too
  /// small for them.
  static void SetResolution(int width, int height);
  /// The pixels of the window that show it; the rest are black bars.
  static Rect AreaInWindow();

  /// While nobody looks, everything happens as always, but the screen's picture is not drawn. For plays,
  /// which look at few frames.
  static void SetWatched(bool watched);
  static bool IsWatched();

  /// Before there is a scene: a drawing in the middle of the window, as large as fits.
  static void ShowAtOnce(const Sprite& drawing, Color background);

  /// All of the last frame, and what is being drawn into now.
  static RenderTexture& Current();
  /// Writes the finished frame as a .png file, at the end of this frame; larger by whole numbers.
  static void Capture(const std::string& path, int factor = 1);

  /// What comes after all cameras: canvases without one, debug windows. Lower orders first.
  static void AddOverlay(int order, void (*draw)(RenderTexture& picture));
};

}  // namespace engine
