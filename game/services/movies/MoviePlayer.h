#pragma once

#include <string>

#include "game/common/Engine.h"

namespace engine {
class RawImage;
}

namespace VesperinYsra {

class VideoPlayerBackend;

/// Plays the game's films, on its own picture, which fills the screen, or on another one. Holding "Return"
/// skips one that fills the screen. A film that is missing ends at once.
class MoviePlayer : public Component {
 public:
  Event<bool> StartedPlayingMovie;  ///< true when it fills the screen
  Event<> StoppedPlayingMovie;      ///< a film that is stopped tells it twice: before and after

  bool isPlaying = false;  ///< from the request to the end, also while it is paused
  bool isPlayingFullScreen() const;
  bool shouldLoop = false;  ///< the next film goes round until it is stopped

  /// The volume is a part of the master volume.
  void PlayMovie(const std::string& movieName, Ref<RawImage> targetImage = nullptr,
                 float volumeMultiplier = 1);
  void Play(const std::string& movieName) { PlayMovie(movieName); }  ///< for calls by name
  void StopMovie();
  void PauseMovie();
  void ResumeMovie();
  void SetVolume(float masterVolume);
  float GetCurrentTime() const;  ///< seconds of the film; 0 while it does not run

  Ref<RawImage> FullscreenImage() const;
  Ref<VideoPlayerBackend> Backend();

  /// "Movies/Android/Name.mkv", below content/.
  static std::string GetFullPackagedAssetsPath(const std::string& platformFolder, const std::string& name);

  void OnCreated() override;
  void OnFrame() override;

 private:
  void PlaybackFinished();
  void OfferToSkip();

  Ref<VideoPlayerBackend> videoBackend;
};

}  // namespace VesperinYsra
