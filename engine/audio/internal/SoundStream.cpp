#include "engine/audio/internal/SoundStream.h"

#include <AL/al.h>

#include <mutex>
#include <vector>

#include "engine/audio/internal/SoundDevice.h"

namespace engine {

struct SoundStream::Source {
  int rate, channels;
  unsigned name = 0;
  mutable std::mutex mutex;
  std::vector<unsigned> spare;   // buffers that can be filled again
  int64_t queuedFrames = 0;      // of all buffers that the card holds
  int64_t playedFrames = 0;      // of all buffers that it gave back
  std::vector<int64_t> lengths;  // of those that it holds, in order
  bool isWanted = false;         // plays, as soon as there is something to play

  // Takes back what was played.
  void Collect() {
    ALint count = 0;
    alGetSourcei(name, AL_BUFFERS_PROCESSED, &count);
    for (; count > 0 && !lengths.empty(); --count) {
      unsigned buffer = 0;
      alSourceUnqueueBuffers(name, 1, &buffer);
      spare.push_back(buffer);
      queuedFrames -= lengths.front();
      playedFrames += lengths.front();
      lengths.erase(lengths.begin());
    }
  }

  int64_t PlayedOfQueue() const {
    ALint offset = 0;
    if (!lengths.empty()) alGetSourcei(name, AL_SAMPLE_OFFSET, &offset);
    return offset;
  }

  void Start() {
    ALint state = 0;
    alGetSourcei(name, AL_SOURCE_STATE, &state);
    if (isWanted && state != AL_PLAYING && !lengths.empty()) alSourcePlay(name);
  }
};

SoundStream::SoundStream(int rate, int channels) : source(new Source{rate, channels}) {
  SoundDevice::Open();
  alGenSources(1, &source->name);
  alSourcei(source->name, AL_SOURCE_RELATIVE, AL_TRUE);
}

SoundStream::~SoundStream() {
  if (SoundDevice::IsOpen()) {
    Clear();
    alDeleteSources(1, &source->name);
    alDeleteBuffers(ALsizei(source->spare.size()), source->spare.data());
  }
  delete source;
}

void SoundStream::Queue(std::span<const int16_t> samples) {
  if (samples.empty()) return;
  std::lock_guard lock(source->mutex);
  source->Collect();
  unsigned buffer = 0;
  if (source->spare.empty()) {
    alGenBuffers(1, &buffer);
  } else {
    buffer = source->spare.back();
    source->spare.pop_back();
  }
  alBufferData(buffer, source->channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
               ALsizei(samples.size_bytes()), source->rate);
  alSourceQueueBuffers(source->name, 1, &buffer);
  source->lengths.push_back(int64_t(samples.size()) / source->channels);
  source->queuedFrames += source->lengths.back();
  // A card that ran dry stopped by itself.
  source->Start();
}

double SoundStream::QueuedSeconds() const {
  std::lock_guard lock(source->mutex);
  source->Collect();
  return double(source->queuedFrames - source->PlayedOfQueue()) / source->rate;
}

double SoundStream::PlayedSeconds() const {
  std::lock_guard lock(source->mutex);
  source->Collect();
  return double(source->playedFrames + source->PlayedOfQueue()) / source->rate;
}

void SoundStream::Clear() {
  std::lock_guard lock(source->mutex);
  alSourceStop(source->name);
  source->Collect();
  source->playedFrames = 0;
}

void SoundStream::Play() {
  std::lock_guard lock(source->mutex);
  source->isWanted = true;
  source->Start();
}

void SoundStream::Pause() {
  std::lock_guard lock(source->mutex);
  source->isWanted = false;
  alSourcePause(source->name);
}

void SoundStream::SetVolume(float volume) { alSourcef(source->name, AL_GAIN, volume); }

}  // namespace engine
