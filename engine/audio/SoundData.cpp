/*
 * Decodes sound files on a thread of its own and shares each among all who ask for it. Load looks
 * the file up in a map of weak pointers and hands a new one to the reader, whose thread fills an
 * OpenAL buffer and then sets the state. A mutex guards the queue between the two; the map has
 * none, so calls of Load and Close must not overlap.
 */
#include "engine/audio/SoundData.h"

#include <AL/al.h>
#include <vorbis/vorbisfile.h>

#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/platform/Log.h"
#include "engine/platform/Platform.h"

namespace engine {

namespace {

// Most sounds are read and heard once in a while; the one thread reads them in the order in which they are asked for.
class Reader {
 public:
  ~Reader() { Close(); }

  void Add(std::shared_ptr<SoundData> data) {
    std::lock_guard lock(mutex);
    waiting.push_back(std::move(data));
    if (!thread.joinable()) thread = std::thread([this] { Run(); });
    changed.notify_all();
  }

  void WaitForAll() {
    std::unique_lock lock(mutex);
    changed.wait(lock, [this] { return waiting.empty(); });
  }

  void Close() {
    {
      std::lock_guard lock(mutex);
      isClosing = true;
      changed.notify_all();
    }
    // Joined outside the lock: Run needs the mutex to wake and see isClosing, so joining with it
    // held would never end.
    if (thread.joinable()) thread.join();
    thread = {};
    waiting.clear();
    isClosing = false;
  }

 private:
  void Run() {
    std::unique_lock lock(mutex);
    while (true) {
      changed.wait(lock, [this] { return isClosing || !waiting.empty(); });
      if (isClosing) return;
      // The entry stays at the front until it is dealt with, so WaitForAll also waits for the file
      // in work. Queue and copy make two owners; a third means that somebody outside still wants
      // it.
      std::shared_ptr<SoundData> data = waiting.front();
      lock.unlock();
      // Nobody waits any more for what only this thread holds.
      if (data.use_count() > 2) Read(*data);
      data.reset();
      lock.lock();
      waiting.pop_front();
      changed.notify_all();
    }
  }

  static void Read(SoundData& data) {
    OggVorbis_File file;
    std::string path = (Folders::Content() / data.file).string();
    if (ov_fopen(path.c_str(), &file) != 0) {
      Log::Error("The sound " + path + " is missing or no Ogg Vorbis file");
      data.state = SoundData::State::Missing;
      return;
    }
    const vorbis_info* info = ov_info(&file, -1);
    // Two bytes a sample: one second of stereo at 44100 Hz takes 44100 * 2 * 2 = 176400 bytes. A
    // negative total, which is an error code, counts as none.
    std::vector<char> samples(size_t(std::max<ogg_int64_t>(0, ov_pcm_total(&file, -1))) * size_t(info->channels) * 2);
    size_t size = 0;
    int stream = 0;
    while (size < samples.size()) {
      long count = ov_read(&file, samples.data() + size, int(std::min<size_t>(samples.size() - size, 1 << 16)), 0, 2,
                           1, &stream);
      if (count == 0) break;
      if (count > 0) size += size_t(count);
    }
    data.channels = info->channels;
    data.seconds = float(size / 2 / size_t(info->channels)) / float(info->rate);
    alGenBuffers(1, &data.buffer);
    alBufferData(data.buffer, info->channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
                 ALsizei(size), ALsizei(info->rate));
    ov_clear(&file);
    data.state = SoundData::State::Ready;
  }

  std::mutex mutex;
  std::condition_variable changed;
  std::deque<std::shared_ptr<SoundData>> waiting;
  std::thread thread;
  bool isClosing = false;
};

Reader reader;
std::map<std::string, std::weak_ptr<SoundData>> known;

}  // namespace

SoundData::~SoundData() {
  if (buffer) alDeleteBuffers(1, &buffer);
}

std::shared_ptr<SoundData> SoundFiles::Load(const std::string& file) {
  std::weak_ptr<SoundData>& place = known[file];
  std::shared_ptr<SoundData> data = place.lock();
  if (!data) {
    // An entry whose sound has been let go is filled anew, and the file is read again.
    place = data = std::make_shared<SoundData>(file);
    reader.Add(data);
  }
  return data;
}

float SoundFiles::Length(const std::string& file) {
  OggVorbis_File open;
  if (ov_fopen((Folders::Content() / file).c_str(), &open) != 0) return 0;
  double seconds = ov_time_total(&open, -1);
  ov_clear(&open);
  return seconds > 0 ? float(seconds) : 0;
}

void SoundFiles::WaitForAll() { reader.WaitForAll(); }

void SoundFiles::Close() {
  reader.Close();
  known.clear();
}

}  // namespace engine
