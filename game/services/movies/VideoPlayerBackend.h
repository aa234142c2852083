#pragma once

#include <functional>
#include <memory>
#include <string>

#include "game/common/Engine.h"

namespace engine {
class RawImage;
class RenderTexture;
class VideoPlayer;
}  // namespace engine

namespace VesperinYsra {

/// Brings a film onto an image, and switches off meanwhile what it covers. At its first frame it looks
/// whether this device decodes films upside down.
class VideoPlayerBackend : public Component {
 public:
  bool FlippingCheckComplete = false;
  bool FlipVideo = false;
  std::unique_ptr<RenderTexture> targetTexture;
  bool isFinished = false;

  void PlayMovie(const std::string& moviePath, Ref<RawImage> rawImage,
                 std::function<void()> OnPlaybackFinished, float volumeMultiplier);
  void StopMovie();
  void PauseMovie();
  void ResumeMovie();
  void SetVolume(float masterVolume);
  float GetCurrentTime() const;

  VideoPlayerBackend();
  ~VideoPlayerBackend() override;
  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  /// The platform's player, made on first use.
  VideoPlayer& Player();
  /// One picture of a known film beside a drawing of it.
  void CompareWithDrawing();
  void EndCheck(bool isFlipped);
  void SwitchOffWhatItCovers(bool isFullScreen);
  void PlaybackFinished();

  void Prepared(VideoPlayer& player);
  void FrameReady(VideoPlayer& player, int frame);
  void Ended(VideoPlayer& player);
  void Failed(VideoPlayer& player, const std::string& reason);

  Ref<VideoPlayer> player;
  Ref<RawImage> image;
  std::function<void()> OnPlaybackFinishedCallback;
  Ref<SceneObject> currentCameraParent;  ///< the start screen's cameras, off during a film
  float cachedMovieVolume = 1;
  bool isChecking = false;
  bool waitsForFirstPicture = false;
  bool cannotBePlayed = false;
};

}  // namespace VesperinYsra
