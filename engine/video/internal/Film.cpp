/*
 * Decodes a film with FFmpeg on a thread of its own and hands pictures and sound to the thread
 * that plays it. Run opens the file and then loops: it serves a waiting seek, sleeps while enough
 * lies ready, or reads one packet and decodes it into the picture queue or the sound stream. The
 * mutex guards the queue, the spare buffers, the seek and the sound. It is released while packets
 * are read and decoded, and the condition variable wakes whichever side waits.
 */
#include "engine/video/internal/Film.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/imgutils.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <utility>

#include "engine/audio/internal/SoundStream.h"

namespace engine {

// Ahead of what is seen and heard.
constexpr size_t enoughPictures = 4;
constexpr double enoughSound = 0.15;
// What a damaged film says of its times is believed only so far, in seconds. A picture that comes later than
// this is the next one.
constexpr double longestStill = 3;
// How far the stated length may reach past the last picture before Run replaces it.
constexpr double mostSilence = 1;
// Where sound and picture lie far apart in the file, pictures pile up only so far.
constexpr size_t mostPictures = 40;

// Makes a deleter for unique_ptr from the FFmpeg functions that take the address of a pointer and
// clear it. What they clear here is the parameter, a copy.
template <class T, void (*free)(T**)>
struct Free {
  void operator()(T* pointer) const { free(&pointer); }
};

// Holds the FFmpeg objects of one film. It lives on the stack of Run, so only the decoding thread
// touches it and everything is released when that thread ends.
struct Film::Decoder {
  std::unique_ptr<AVFormatContext, Free<AVFormatContext, avformat_close_input>> format;
  std::unique_ptr<AVCodecContext, Free<AVCodecContext, avcodec_free_context>> pictures, sound;
  std::unique_ptr<SwrContext, Free<SwrContext, swr_free>> resampler;
  std::unique_ptr<AVPacket, Free<AVPacket, av_packet_free>> packet{av_packet_alloc()};
  std::unique_ptr<AVFrame, Free<AVFrame, av_frame_free>> frame{av_frame_alloc()};
  SwsContext* scaler = nullptr;
  int pictureStream = -1, soundStream = -1;
  // As the film begins. A damaged one can change them on the way.
  int width = 0, height = 0;
  int soundFormat = -1, soundChannels = 0;

  ~Decoder() { sws_freeContext(scaler); }

  void Open(const std::string& file) {
    AVFormatContext* opened = nullptr;
    Check(avformat_open_input(&opened, file.c_str(), nullptr, nullptr));
    format.reset(opened);
    Check(avformat_find_stream_info(opened, nullptr));
    pictureStream = OpenStream(AVMEDIA_TYPE_VIDEO, pictures);
    if (pictureStream >= 0) width = pictures->width, height = pictures->height;
    if (width <= 0 || height <= 0) throw std::runtime_error("it has no pictures that can be shown");
    try {
      soundStream = OpenStream(AVMEDIA_TYPE_AUDIO, sound);
    } catch (const std::exception&) {
      sound.reset();  // a film that cannot be heard can still be seen
    }
    if (!sound) return;
    AVChannelLayout stereo;
    av_channel_layout_default(&stereo, 2);
    SwrContext* made = nullptr;
    Check(swr_alloc_set_opts2(&made, &stereo, AV_SAMPLE_FMT_S16, sound->sample_rate, &sound->ch_layout,
                              sound->sample_fmt, sound->sample_rate, 0, nullptr));
    resampler.reset(made);
    Check(swr_init(made));
    // The resampler is set up for this input alone, so Resample leaves out frames that differ from
    // it.
    soundFormat = sound->sample_fmt;
    soundChannels = sound->ch_layout.nb_channels;
  }

  // Stamps count in units of the stream and need not begin at zero. With a time base of 1/90000,
  // stamp 270000 and a file that starts at 1 second, the result is 3 - 1 = 2 seconds. A frame
  // without a stamp counts as 0.
  double TimeOf(int stream) const {
    int64_t stamp = frame->best_effort_timestamp;
    if (stamp == AV_NOPTS_VALUE) return 0;
    double began = format->start_time == AV_NOPTS_VALUE ? 0 : double(format->start_time) / AV_TIME_BASE;
    return double(stamp) * av_q2d(format->streams[stream]->time_base) - began;
  }

  void Convert(std::vector<Color32>& texels) {
    texels.resize(size_t(width) * size_t(height));
    // The context is made anew only when the frame's size or format changes. The result keeps the
    // size the film opened with, which the texels are laid out for.
    scaler = sws_getCachedContext(scaler, frame->width, frame->height, AVPixelFormat(frame->format), width,
                                  height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr);
    if (!scaler) return;
    int row = width * 4;
    // Written from below, as textures are.
    uint8_t* last = reinterpret_cast<uint8_t*>(texels.data()) + ptrdiff_t(row) * (height - 1);
    uint8_t* planes[] = {last, nullptr, nullptr, nullptr};
    // The negative step walks upward through the buffer: with width 2 and height 3 the rows land
    // at bytes 16, 8 and 0.
    int rows[] = {-row, 0, 0, 0};
    sws_scale(scaler, frame->data, frame->linesize, 0, frame->height, planes, rows);
  }

  std::vector<int16_t> Resample() {
    if (frame->format != soundFormat || frame->ch_layout.nb_channels != soundChannels) return {};
    std::vector<int16_t> samples(size_t(frame->nb_samples) * 2);
    auto* to = reinterpret_cast<uint8_t*>(samples.data());
    int count = swr_convert(resampler.get(), &to, frame->nb_samples,
                            const_cast<const uint8_t**>(frame->extended_data), frame->nb_samples);
    // Left and right alternate, so 1024 steps make 2048 samples. The vector shrinks to what was
    // really written, and an error leaves it empty.
    samples.resize(size_t(std::max(0, count)) * 2);
    return samples;
  }

  static void Check(int result) {
    if (result >= 0) return;
    char text[AV_ERROR_MAX_STRING_SIZE];
    throw std::runtime_error(av_make_error_string(text, sizeof(text), result));
  }

 private:
  // Gives -1 and leaves the context empty when there is no such stream or no decoder for it, and
  // throws when the decoder cannot be opened.
  int OpenStream(AVMediaType type, decltype(pictures)& context) {
    const AVCodec* codec = nullptr;
    int stream = av_find_best_stream(format.get(), type, -1, -1, &codec, 0);
    if (stream < 0 || !codec) return -1;
    context.reset(avcodec_alloc_context3(codec));
    Check(avcodec_parameters_to_context(context.get(), format->streams[stream]->codecpar));
    context->thread_count = 2;
    Check(avcodec_open2(context.get(), codec, nullptr));
    return stream;
  }
};

Film::Film(std::string file) : file(std::move(file)) {
  // Started in the body, when the other members are already built, because Run uses them at once.
  thread = std::thread([this] { Run(); });
}

Film::~Film() {
  {
    std::lock_guard lock(mutex);
    isClosing = true;
    changed.notify_all();
  }
  // Run looks at isClosing only after opening and between packets, so this can block for a while.
  // VideoPlayer therefore discards its films in the background.
  thread.join();
}

void Film::Run() {
  av_log_set_level(AV_LOG_QUIET);
  Decoder decoder;
  try {
    decoder.Open(file);
  } catch (const std::exception& reason) {
    std::lock_guard lock(mutex);
    error = reason.what();
    // Set for a failed film too, so that WaitFor returns instead of waiting for pictures that
    // never come.
    isDecoded = true;
    state = State::Failed;
    changed.notify_all();
    return;
  }
  {
    std::lock_guard lock(mutex);
    width = decoder.width;
    height = decoder.height;
    // FFmpeg marks an unknown duration with a negative number, which becomes 0 here and is
    // replaced once the end has been seen.
    length = std::max(0.0, double(decoder.format->duration) / AV_TIME_BASE);
    AVRational rate =
        av_guess_frame_rate(decoder.format.get(), decoder.format->streams[decoder.pictureStream], nullptr);
    // The times below are divided by this rate, so a film that states none gets 25.
    framesPerSecond = rate.num > 0 ? av_q2d(rate) : 25;
    if (decoder.sound) {
      sound = std::make_unique<SoundStream>(decoder.sound->sample_rate, 2);
      sound->SetVolume(volume);
    }
    // This comes after the fields above, since callers take Ready as the sign that they can be
    // read.
    state = State::Ready;
    changed.notify_all();
  }

  double roundBegan = 0, from = 0;
  int round = 0;
  bool needsSoundBegin = true;
  bool hadPicture = false;                // in this round
  double lastPicture = 0, seenUntil = 0;  // in this round, in seconds
  std::unique_lock lock(mutex);
  while (!isClosing) {
    if (seekTo >= 0) {
      // The wish is taken under the lock, but the file is moved without it. Another seek may
      // arrive meanwhile, so the loop starts over and looks again.
      from = std::exchange(seekTo, -1);
      lock.unlock();
      // This lands at or before the wanted time. What is decoded on the way there is dropped below
      // by comparing it with from.
      av_seek_frame(decoder.format.get(), -1, int64_t(from * AV_TIME_BASE), AVSEEK_FLAG_BACKWARD);
      // Besides dropping old leftovers, this lets a decoder work again after it was told that the
      // film had ended.
      avcodec_flush_buffers(decoder.pictures.get());
      if (decoder.sound) avcodec_flush_buffers(decoder.sound.get());
      lock.lock();
      roundBegan = 0;
      round = 0;
      // Otherwise the first picture after a long seek would look like a false jump in time.
      lastPicture = from;
      needsSoundBegin = true;
      continue;
    }
    if (isDecoded || HasEnough()) {
      // The sound goes on without a word to this thread.
      changed.wait_for(lock, std::chrono::milliseconds(5));
      continue;
    }

    lock.unlock();
    int result = av_read_frame(decoder.format.get(), decoder.packet.get());
    bool isAtEnd = result < 0;
    struct {
      int stream;
      AVCodecContext* codec;
    } streams[] = {{decoder.pictureStream, decoder.pictures.get()},
                   {decoder.soundStream, decoder.sound.get()}};
    for (const auto& [stream, codec] : streams) {
      // At the end each decoder gets an empty packet, which makes it hand out the frames it still
      // holds.
      if (!codec || (!isAtEnd && decoder.packet->stream_index != stream)) continue;
      avcodec_send_packet(codec, isAtEnd ? nullptr : decoder.packet.get());
      while (avcodec_receive_frame(codec, decoder.frame.get()) >= 0) {
        double time = decoder.TimeOf(stream);
        if (codec == decoder.pictures.get()) {
          hadPicture = true;
          // With the last picture at 10 seconds and 25 per second, a stamp of 14 becomes 10.04,
          // while 12 is believed.
          if (time > lastPicture + longestStill) time = lastPicture + 1 / framesPerSecond;
          time = lastPicture = std::max(time, 0.0);
          seenUntil = std::max(seenUntil, time + 1 / framesPerSecond);
        }
        if (codec == decoder.sound.get()) {
          if (time + 0.001 < from) continue;
          std::vector<int16_t> samples = decoder.Resample();
          lock.lock();
          // Samples decoded while a new seek came in belong to the old place.
          if (seekTo < 0) {
            // Only the first samples after a seek tie the stream to the film's time. A new round
            // of a loop leaves this alone, so heard time counts on as picture times do.
            if (std::exchange(needsSoundBegin, false)) soundBegan = time;
            sound->Queue(samples);
          }
          changed.notify_all();
          lock.unlock();
          continue;
        }
        // Half a picture early is the picture that was meant.
        if (time + 0.5 / framesPerSecond < from) continue;
        bool isLate = skipsLatePictures && roundBegan + time + 1 / framesPerSecond < clock;
        Frame picture;
        {
          std::lock_guard guard(mutex);
          // One picture is queued even when it is late, so a slow machine still has something to
          // show.
          if (isLate && !pictures.empty()) continue;
          if (!spare.empty()) {
            picture.texels = std::move(spare.back());
            spare.pop_back();
          }
        }
        picture.time = roundBegan + time;
        // Rounding absorbs inexact stamps: 0.0799 seconds at 25 per second is picture 2.
        picture.number = int(std::lround(time * framesPerSecond));
        picture.round = round;
        decoder.Convert(picture.texels);
        Add(std::move(picture));
      }
    }
    if (!isAtEnd) av_packet_unref(decoder.packet.get());
    lock.lock();
    // A seek that came during the last read goes first, or isDecoded would be set in spite of it.
    if (!isAtEnd || seekTo >= 0) continue;
    // With pictures up to 52 seconds, a stated length of 60 becomes 52, while 52.5 stays.
    if (seenUntil > 0 && (length <= 0 || length > seenUntil + mostSilence)) length = seenUntil;
    // A round that gave no picture is not repeated, since such a film would go round for ever
    // without showing anything.
    if (loops && std::exchange(hadPicture, false)) {
      // In a film of 10 seconds, the picture at 0.04 of the second round is queued for 10.04.
      roundBegan += length;
      from = lastPicture = 0;
      ++round;
      lock.unlock();
      av_seek_frame(decoder.format.get(), -1, 0, AVSEEK_FLAG_BACKWARD);
      avcodec_flush_buffers(decoder.pictures.get());
      if (decoder.sound) avcodec_flush_buffers(decoder.sound.get());
      lock.lock();
    } else {
      isDecoded = true;
      changed.notify_all();
    }
  }
}

// The mutex must be held. The high limit on pictures counts without regard to the sound, so that a
// film whose sound lags does not fill the memory.
bool Film::HasEnough() const {
  if (!isPlayed) return !needsPicture || !pictures.empty();
  return pictures.size() >= mostPictures ||
         (pictures.size() >= enoughPictures && (!sound || sound->QueuedSeconds() >= enoughSound));
}

void Film::Add(Frame picture) {
  std::lock_guard lock(mutex);
  // Seek has emptied the queue by then, and a picture from the old place must not get into it
  // again.
  if (seekTo < 0) pictures.push_back(std::move(picture));
  changed.notify_all();
}

// With pictures at 1.00, 1.04 and 1.08 and a time of 1.05, the second is given out and the buffer
// of the first goes to the spare ones.
bool Film::Take(double time, Frame& picture) {
  std::lock_guard lock(mutex);
  bool isNew = false;
  while (!pictures.empty() && pictures.front().time <= time) {
    if (isNew) spare.push_back(std::move(picture.texels));
    picture = std::move(pictures.front());
    pictures.pop_front();
    isNew = true;
  }
  if (isNew) changed.notify_all();
  return isNew;
}

bool Film::TakeNext(Frame& picture) {
  std::lock_guard lock(mutex);
  if (pictures.empty()) return false;
  picture = std::move(pictures.front());
  pictures.pop_front();
  changed.notify_all();
  return true;
}

void Film::GiveBack(Frame& picture) {
  std::lock_guard lock(mutex);
  spare.push_back(std::move(picture.texels));
}

bool Film::HasNext() const {
  std::lock_guard lock(mutex);
  return !pictures.empty();
}

bool Film::IsOver() const {
  std::lock_guard lock(mutex);
  return isDecoded && pictures.empty() && seekTo < 0;
}

void Film::WaitFor(double time) {
  std::unique_lock lock(mutex);
  changed.wait(lock, [&] {
    // Once HasEnough holds, the thread stops decoding, so waiting any longer might never end.
    if (isDecoded || HasEnough()) return true;
    bool hasPicture = !pictures.empty() && pictures.back().time > time;
    return hasPicture && (!sound || sound->QueuedSeconds() >= enoughSound / 2);
  });
}

void Film::WaitUntilOpened() {
  std::unique_lock lock(mutex);
  changed.wait(lock, [&] { return state != State::Opening; });
}

void Film::Seek(double seconds) {
  std::lock_guard lock(mutex);
  seekTo = std::max(0.0, seconds);
  // After a jump backward, the old clock would make the pictures of the new place count as late.
  clock = seekTo;
  isDecoded = false;
  pictures.clear();
  if (sound) sound->Clear();
  changed.notify_all();
}

void Film::PlaySound(bool on) {
  std::lock_guard lock(mutex);
  if (!sound || on == isSoundWanted) return;
  isSoundWanted = on;
  if (on) {
    sound->Play();
  } else {
    sound->Pause();
  }
}

void Film::SetVolume(float wanted) {
  std::lock_guard lock(mutex);
  if (wanted == volume) return;
  volume = wanted;
  if (sound) sound->SetVolume(volume);
}

bool Film::HeardTime(double& seconds) const {
  std::lock_guard lock(mutex);
  // With nothing left to hear the stream cannot lead, and the player keeps to its own clock.
  if (!sound || !isSoundWanted || sound->QueuedSeconds() <= 0) return false;
  seconds = soundBegan + sound->PlayedSeconds();
  return true;
}

}  // namespace engine
