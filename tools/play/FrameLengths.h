#pragma once

#include <random>

namespace play {

/// How long each frame of a play takes. Plain data, like the progress that holds it.
class FrameLengths {
 public:
  double Mean() const { return mean; }  ///< seconds
  void SetRate(double picturesPerSecond) { mean = 1 / picturesPerSecond; }
  /// As on a phone that is busy and gets warm: small differences, single long frames, and from time to time some
  /// seconds with 20 to 25 pictures each. The same for the same seed.
  void Stutter(int seed);

  double Next();

 private:
  double Share() { return double(random() % 10000) / 10000; }

  double mean = 1 / 60.0;
  bool stutters = false;
  double untilChange = 0;  ///< seconds until it gets warm, or cool again
  bool isWarm = false;
  std::minstd_rand random;
};

}  // namespace play
