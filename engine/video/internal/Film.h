#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "engine/render/Texture.h"

namespace engine {

class SoundStream;

/// A film file that a thread of its own decodes: pictures into a short queue, sound into a stream a little
/// ahead. Times are seconds from the beginning, and go on counting when a loop begins anew.
class Film {
 public:
  struct Frame {
    double time = 0;
    int number = 0;  ///< from 0 in each round
    int round = 0;
    std::vector<Color32> texels;  ///< lowest row first
  };
  enum class State { Opening, Ready, Failed };

  explicit Film(std::string file);
  ~Film();

  State GetState() const { return state; }
  // Once it is ready:
  int width = 0, height = 0;
  std::atomic<double> length = 0;  ///< as the file says, until its end was seen
  double framesPerSecond = 0;
  std::string error;  ///< once it has failed

  std::atomic<bool> loops = false;
  std::atomic<bool> skipsLatePictures = true;
  /// What its player wants now: to go on, or one picture. Nothing is decoded for neither.
  std::atomic<bool> isPlayed = false, needsPicture = false;
  std::atomic<double> clock = 0;  ///< what the player has reached, to know what is late

  /// The latest picture that is due; false when there is no new one.
  bool Take(double time, Frame& picture);
  /// The next one, due or not.
  bool TakeNext(Frame& picture);
  void GiveBack(Frame& picture);
  bool HasNext() const;
  /// Everything was decoded and taken.
  bool IsOver() const;
  /// Until there is a picture after this time and sound for a long frame, or the end.
  void WaitFor(double time);
  void WaitUntilOpened();

  void Seek(double seconds);

  void PlaySound(bool on);
  void SetVolume(float volume);
  /// What is heard now; false while no sound plays.
  bool HeardTime(double& seconds) const;

 private:
  struct Decoder;
  void Run();
  /// Nothing more is decoded until some of it is shown and heard.
  bool HasEnough() const;
  void Add(Frame picture);

  const std::string file;
  std::atomic<State> state = State::Opening;
  std::unique_ptr<SoundStream> sound;
  bool isSoundWanted = false;
  float volume = 1;
  double soundBegan = 0;  ///< the film's time of the stream's first sample

  mutable std::mutex mutex;
  mutable std::condition_variable changed;
  std::deque<Frame> pictures;
  std::vector<std::vector<Color32>> spare;
  double seekTo = -1;
  bool isDecoded = false;  ///< to the end
  bool isClosing = false;
  std::thread thread;
};

}  // namespace engine
