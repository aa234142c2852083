#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/TemporaryFolder.h"
#include "engine/math/Vector.h"

/// Runs the real game without a window, and brings the player to places whose pictures are to be measured.
class Tour {
 public:
  Tour(int width, int height);
  ~Tour();

  /// Those of content/scenes/build-list.
  static std::vector<std::string> Scenes();
  /// Of a scene that was not begun yet. A scene without any has one with an empty name: its start.
  static std::vector<std::string> Checkpoints(const std::string& scene);

  /// As after "Continue" there, with the story up to it done. The camera has come to rest.
  void Begin(const std::string& scene, const std::string& checkpoint);
  void PutPlayerAt(engine::Vector2 place);
  /// False where there is no player, or she cannot use it now.
  bool OpenAnimaVision();
  /// Loads a scene's pictures beside what is there, as at a seam.
  void LoadAhead(const std::string& scene);

  /// One frame that is really drawn; the card has finished it.
  void DrawFrame(double seconds = 1 / 60.0);
  /// Of the last drawn frame: shaded pixels over the pixels of the screen.
  static double Overdraw();
  static double TextureMegabytes();

 private:
  void Wait(double seconds);

  engine::TemporaryFolder saves;
};
