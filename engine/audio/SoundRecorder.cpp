/*
 * Measures a stereo recording between two times and writes it as a 16-bit WAV file.
 */
#include "engine/audio/SoundRecorder.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <fstream>

namespace engine {

// The root of the mean square. Times are cut to the recording, and an empty range gives 0; 0.5 to
// 1 second covers samples 24000 to 47999.
static float MeanLoudness(const std::vector<float>& samples, double from, double to) {
  size_t first = std::min(samples.size(), size_t(std::max(0.0, from) * SoundRecording::rate));
  size_t last = std::min(samples.size(), size_t(std::max(0.0, to) * SoundRecording::rate));
  double sum = 0;
  for (size_t i = first; i < last; ++i) sum += double(samples[i]) * samples[i];
  return last > first ? float(std::sqrt(sum / double(last - first))) : 0;
}

float SoundRecording::Left(double from, double to) const { return MeanLoudness(left, from, to); }
float SoundRecording::Right(double from, double to) const { return MeanLoudness(right, from, to); }
float SoundRecording::Loudness(double from, double to) const {
  return std::hypot(Left(from, to), Right(from, to));
}

void SoundRecording::Save(const std::string& wavFile) const {
  std::ofstream file(wavFile, std::ios::binary);
  auto put = [&](uint32_t value, int bytes) { file.write(reinterpret_cast<const char*>(&value), bytes); };
  constexpr int bytesAFrame = 4;
  uint32_t size = uint32_t(left.size()) * bytesAFrame;
  file << "RIFF";
  // The 36 bytes are what follows this field before the samples: 8 for "WAVEfmt ", 4 + 16 for the
  // format, 8 for "data" and its size.
  put(36 + size, 4);
  file << "WAVEfmt ";
  put(16, 4), put(1, 2), put(2, 2), put(rate, 4), put(rate * bytesAFrame, 4), put(bytesAFrame, 2), put(16, 2);
  file << "data";
  put(size, 4);
  // The count comes from the left side, so the right one must be at least as long.
  for (size_t i = 0; i < left.size(); ++i) {
    for (float sample : {left[i], right[i]})
      put(uint32_t(int32_t(std::clamp(sample, -1.0f, 1.0f) * 32767)), 2);
  }
}

}  // namespace engine
