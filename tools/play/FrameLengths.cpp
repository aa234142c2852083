/*
 * Makes frame times that repeat for a seed, in warm and cool spells that run out by the seconds
 * handed out.
 */
#include "tools/play/FrameLengths.h"

namespace play {

void FrameLengths::Stutter(int seed) {
  stutters = true;
  isWarm = true;
  untilChange = 0;
  random.seed(uint32_t(seed) * 7919u + 1);
  random.discard(10);  // the first numbers of neighbouring seeds are alike
}

double FrameLengths::Next() {
  if (!stutters) return mean;
  if (untilChange <= 0) {
    // Stutter sets isWarm with no time left, so the first spell is a cool one.
    isWarm = !isWarm;
    untilChange = isWarm ? 4 + 8 * Share() : 5 + 15 * Share();
  }
  const bool isLong = Share() < 0.02;
  const double spread = Share();
  const double seconds = isLong   ? 0.05 + 0.25 * spread * spread
                         : isWarm ? 0.04 + 0.01 * spread
                                  : mean + 0.002 * (spread - 0.5);
  untilChange -= seconds;
  return seconds;
}

}  // namespace play
