#pragma once

#include <memory>
#include <string>

#include "engine/object/Component.h"
#include "engine/object/Event.h"

namespace engine {

class RenderTexture;
class Texture;

/// Plays a film with its sound. A film that cannot be opened shows one black picture and then ends like one
/// that was watched, with a line in the log, so that nobody waits for it for ever.
class VideoPlayer : public Component {
 public:
  std::string file;  ///< below content/; counts from the next Prepare, or Play after Stop
  bool loop = false;
  /// On a machine that is too slow: true leaves out pictures, false lets the film wait for them.
  bool mayDropFrames = true;
  float volume = 1;           ///< 0 to 1, heard at once
  Ref<RenderTexture> target;  ///< filled with each picture, stretched; may be none

  VideoPlayer();
  ~VideoPlayer() override;

  void Prepare();  ///< opens the file in the background and stops there
  void Play();     ///< also goes on after Pause
  void Pause();
  void Stop();                ///< no event comes
  void Seek(double seconds);  ///< the picture there shows, also while paused
  void SeekFrame(int frame);

  bool IsPrepared() const;
  bool IsPlaying() const;        ///< from inside Play to the end; false while paused
  double PlayedSeconds() const;  ///< of the film, 0 while stopped
  int Frame() const;             ///< the picture that shows, from 0; -1 before the first
  double Length() const;         ///< seconds, 0 until it is prepared
  /// The picture that shows; none before the first.
  Texture* Picture() const;

  Event<VideoPlayer&> Prepared;
  Event<VideoPlayer&, int> FrameReady;             ///< each picture, once it can be drawn
  Event<VideoPlayer&> Ended;                       ///< the end was reached, in each round of a loop
  Event<VideoPlayer&, const std::string&> Failed;  ///< before the black picture

  void OnFrame() override;
  void OnDisabled() override;

 private:
  bool AdvanceClock();  ///< false while the film waits for a slow machine
  void ShowDuePicture();
  void ShowBlack();
  void End();
  void FillTarget();

  std::unique_ptr<class Film> film;
  std::unique_ptr<class PreparedTexture> picture;
  double time = 0;        ///< of the film, counted on through the rounds of a loop
  double roundBegan = 0;  ///< when its present round began
  int frame = -1;
  bool isPlaying = false;
  bool toldPrepared = false;
  bool targetIsStale = false;  ///< while nobody looks
  bool needsPicture = false;   ///< also while paused: the first one, and the one after a seek
};

}  // namespace engine
