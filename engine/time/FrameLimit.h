#pragma once

namespace engine {

/// How often the game draws: 60 pictures a second, or an even 30 while the machine keeps missing some of the 60.
/// Pictures that show now one physics step, now two, look worse than fewer even ones.
class FrameLimit {
 public:
  /// A display with fewer than 60 pictures a second shows 30 no better. 0 is an unknown one.
  explicit FrameLimit(int refreshRate) : mayHalve(refreshRate == 0 || refreshRate >= slowestToHalve) {}

  /// Takes how long the frame before took, and answers how long the next one takes at least, in seconds. Frames that
  /// say nothing about the pace of play do not count.
  double Next(double seconds, bool counts = true);

 private:
  static constexpr int slowestToHalve = 59;  ///< what a display with 59.94 pictures a second says

  void EndWindow();

  const bool mayHalve;
  double observed = 0;  ///< seconds of the current window
  int frames = 0;       ///< in it
  int badWindows = 0;   ///< in a row
  bool isHalved = false;
  double halvedSeconds = 0;      ///< until 60 are tried again
  double nextHalvedSeconds = 5;  ///< longer after each attempt that failed
};

}  // namespace engine
