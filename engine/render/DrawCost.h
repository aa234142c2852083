#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

class Scene;

struct HeldTexture {
  std::string path;  ///< empty for render targets, and for pictures that code made
  size_t bytes = 0;
  uint64_t lastShown = 0;  ///< the number of the frame; 0 is never
};

/// What drawing asks of the graphics card. These two limit a phone long before its processor does.
struct DrawCost {
  /// Counting pixels takes time, so it is off until somebody wants to know.
  static void SetCounting(bool on);
  static bool IsCounting();
  /// Since the last frame began: every pixel of every triangle, and the copy into the window.
  static double ShadedPixels();
  /// Of all textures and render targets that the card holds.
  static size_t TextureBytes();
  static std::vector<HeldTexture> Textures();
  /// Those of them that a scene refers to, itself or through what it uses.
  static std::vector<HeldTexture> TexturesOf(const Scene& scene);
  /// From now on the driver gets textures and render targets, but no triangles. To measure memory: under
  /// GALLIUM_NOOP it keeps the vertices of all that it is told to draw.
  static void LeaveOutTriangles();
  /// From now on pictures are read for frames that somebody watches, and not ahead for others.
  static void LeaveOutUnseenTextures();
  /// Makes all shader programs now. The game makes one in each frame that somebody watches.
  static void MakePrograms();
  /// Returns when the card has done all that it was told.
  static void WaitForCard();
  /// There is no graphics card: the driver draws with the processor.
  static bool IsDrawnByProcessor();

  // For the drawing itself.
  static void BeginFrame();
  static void AddPixels(double count);
};

}  // namespace engine
