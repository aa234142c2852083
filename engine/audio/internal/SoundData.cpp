/*
 * Shares sound files through a map of weak pointers and reads new ones in the background, as a
 * chain of tasks. Load queues a sound and starts the chain if none runs; each ReadNext reads one
 * sound and then runs the next, until the queue is empty. The mutex guards waiting and isReading,
 * but not the map, so calls of Load, AnyIsUnheard and Close must not overlap.
 */
#include "engine/audio/internal/SoundData.h"

#include <AL/al.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <deque>
#include <map>
#include <mutex>
#include <span>
#include <utility>
#include <vector>

#include "engine/audio/internal/SoundDevice.h"
#include "engine/base/Background.h"
#include "engine/base/Log.h"
#include "engine/scene/Content.h"

namespace engine {

static std::map<std::string, std::weak_ptr<SoundData>> known;

static std::mutex mutex;
static std::deque<std::weak_ptr<SoundData>> waiting;
static bool isReading = false;

/// Fills the samples as far as the file goes; returns how many bytes that is.
static size_t Decode(OggVorbis_File& file, std::span<char> samples) {
  size_t size = 0;
  int stream = 0;
  while (size < samples.size()) {
    const int most = int(std::min<size_t>(samples.size() - size, 1 << 16));
    const long count = ov_read(&file, samples.data() + size, most, 0, 2, 1, &stream);
    // OV_HOLE is a gap in the data, after which reading can go on. Any other error ends the sound
    // with what has been decoded so far.
    if (count == 0 || (count < 0 && count != OV_HOLE)) break;
    if (count > 0) size += size_t(count);
  }
  return size;
}

static void Read(SoundData& data) {
  OggVorbis_File file;
  std::string path = Content::Find(data.file).string();
  if (path.empty() || ov_fopen(path.c_str(), &file) != 0) {
    Log::Error("The sound " + Content::ShownPath(data.file) + " is missing or no Ogg Vorbis file");
    data.state = SoundData::State::Missing;
    return;
  }
  const vorbis_info* info = ov_info(&file, -1);
  if (info->channels > 2) {
    Log::Error("The sound " + path + " has more than two channels");
    ov_clear(&file);
    data.state = SoundData::State::Missing;
    return;
  }
  // Silence needs neither two channels nor two bytes, and so a quarter of the memory.
  constexpr char silent = char(0x80);
  // An unheard second of stereo at 44100 Hz takes 44100 bytes instead of 176400. 0x80 is the
  // middle of unsigned 8-bit samples, hence silence.
  const size_t bytesAtOnce = data.isHeard ? size_t(info->channels) * 2 : 1;
  std::vector<char> samples(size_t(std::max<ogg_int64_t>(0, ov_pcm_total(&file, -1))) * bytesAtOnce, silent);
  // Cut to what was really decoded, since the length in seconds is worked out from this size.
  if (data.isHeard) samples.resize(Decode(file, samples));
  const ALenum format = !data.isHeard         ? AL_FORMAT_MONO8
                        : info->channels == 1 ? AL_FORMAT_MONO16
                                              : AL_FORMAT_STEREO16;
  data.seconds = float(samples.size() / bytesAtOnce) / float(info->rate);
  alGenBuffers(1, &data.buffer);
  alBufferData(data.buffer, format, samples.data(), ALsizei(samples.size()), ALsizei(info->rate));
  ov_clear(&file);
  // Set last: the state is atomic, so a thread that sees Ready also sees the buffer and the
  // seconds.
  data.state = SoundData::State::Ready;
}

// One after the other, each a task of its own: whoever needs a scene waits for one sound at most.
static void ReadNext() {
  std::shared_ptr<SoundData> data;
  {
    std::lock_guard lock(mutex);
    while (!data && !waiting.empty()) {
      data = waiting.front().lock();  // nobody may want it any more
      waiting.pop_front();
    }
    if (!data) {
      // Under the same lock that found the queue empty. Otherwise Load could add a sound in
      // between, still see a running chain and start none.
      isReading = false;
      return;
    }
  }
  Read(*data);
  Background::Run(ReadNext);
}

SoundData::~SoundData() {
  if (buffer) alDeleteBuffers(1, &buffer);
}

std::shared_ptr<SoundData> SoundFiles::Load(const std::string& file) {
  std::weak_ptr<SoundData>& place = known[file];
  std::shared_ptr<SoundData> data = place.lock();
  if (!data) {
    // Before IsHeard, whose answer depends on whether opening found a card.
    SoundDevice::Open();
    place = data = std::make_shared<SoundData>(file, SoundDevice::IsHeard());
    std::lock_guard lock(mutex);
    // The queue holds only a weak pointer, so a sound that is let go before its turn is skipped by
    // ReadNext.
    waiting.push_back(data);
    if (!std::exchange(isReading, true)) Background::Run(ReadNext);
  }
  return data;
}

float SoundFiles::Length(const std::string& file) {
  OggVorbis_File open;
  std::filesystem::path path = Content::Find(file);
  if (path.empty() || ov_fopen(path.c_str(), &open) != 0) return 0;
  double seconds = ov_time_total(&open, -1);
  ov_clear(&open);
  return seconds > 0 ? float(seconds) : 0;
}

bool SoundFiles::AnyIsUnheard() {
  return std::ranges::any_of(known, [](const auto& entry) {
    const std::shared_ptr<SoundData> data = entry.second.lock();
    return data && !data->isHeard;
  });
}

void SoundFiles::Close() {
  Background::WaitForAll();
  // Only forgets the sounds: one that is still held keeps its buffer until its last owner lets go.
  known.clear();
}

}  // namespace engine
