/*
 * Plays one film at a time into a render texture and puts that texture on the image it was given.
 * The player reports back through Prepared, FrameReady, Ended and Failed, which serve two jobs
 * told apart by isChecking: the silent test for upside-down pictures, and a real film. PlayMovie
 * ends a test that is still running, so the two never share the player. Each end of a film goes
 * through PlaybackFinished, which switches the cameras on again and then runs the caller's
 * callback.
 */
#include "game/services/movies/VideoPlayerBackend.h"

#include <utility>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Camera.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Graphic.h"
#include "engine/video/VideoPlayer.h"
#include "game/camera/CameraInGame.h"
#include "game/core/GameManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/GameSettings.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(VideoPlayerBackend, Component) {
  STATE(FlippingCheckComplete);
  STATE(FlipVideo);
}

// Defined here because the header only declares RenderTexture, and a unique_ptr needs the whole
// type to destroy it.
VideoPlayerBackend::VideoPlayerBackend() = default;
VideoPlayerBackend::~VideoPlayerBackend() = default;

VideoPlayer& VideoPlayerBackend::Player() {
  // The early return also keeps the four handlers from being added again with each call.
  if (player) return *player;
  player = GetComponent<VideoPlayer>();
  if (!player) player = object->AddComponent<VideoPlayer>();
  player->Prepared.Add(this, &VideoPlayerBackend::Prepared);
  player->FrameReady.Add(this, &VideoPlayerBackend::FrameReady);
  player->Ended.Add(this, &VideoPlayerBackend::Ended);
  player->Failed.Add(this, &VideoPlayerBackend::Failed);
  return *player;
}

// --- How this device decodes

void VideoPlayerBackend::OnFirstFrame() {
  // A film that was asked for before the first frame has already settled the question, and its
  // playback must not be disturbed.
  if (FlippingCheckComplete) return;
  isChecking = true;
  Player().file = MoviePlayer::GetFullPackagedAssetsPath("Android", "Intro_final_Part1_NOSUB");
  player->volume = 0;
  player->Prepare();
}

void VideoPlayerBackend::Prepared(VideoPlayer&) {
  // Real films are prepared too, but they start from their beginning and need no seek.
  if (!isChecking) return;
  constexpr int knownFrame = 10;
  player->mayDropFrames = false;
  player->SeekFrame(knownFrame);
}

void VideoPlayerBackend::CompareWithDrawing() {
  constexpr float tolerance = 0.05f;
  const Ref<Texture> drawing = Assets::Find<Texture>("FlippedVideoRef");
  const Texture* picture = player->Picture();
  bool isFlipped = false;
  // Looks at the four texels (0,0), (1,0), (0,1) and (1,1). One colour channel that is off by more
  // than 0.05 is enough to call the film flipped; opacity does not count. If the drawing or the
  // picture is missing, the loop does not run and the answer is no.
  for (int texel = 0; drawing && picture && texel < 4; ++texel) {
    const Color difference =
        picture->GetTexel(texel % 2, texel / 2) - drawing->GetTexel(texel % 2, texel / 2);
    isFlipped |= std::abs(difference.r) > tolerance || std::abs(difference.g) > tolerance ||
                 std::abs(difference.b) > tolerance;
  }
  EndCheck(isFlipped);
}

void VideoPlayerBackend::EndCheck(bool isFlipped) {
  isChecking = false;
  FlipVideo = isFlipped;
  FlippingCheckComplete = true;
  Log::Info(std::string("Needs Flipping: ") + (isFlipped ? "True" : "False"));
  player->Stop();
}

// --- A film

void VideoPlayerBackend::PlayMovie(const std::string& moviePath, Ref<RawImage> rawImage,
                                   std::function<void()> OnPlaybackFinished, float volumeMultiplier) {
  // Makes sure that the player exists, because EndCheck and the lines below use the field
  // directly.
  Player();
  if (!FlippingCheckComplete) EndCheck(false);  // no time to look
  player->Stop();
  const GraphicsManager* overlay = GraphicsManager::Instance.Get();
  const MoviePlayer* mainPlayer = overlay ? overlay->moviePlayer.Get() : nullptr;
  const bool isFullScreen = mainPlayer && rawImage == mainPlayer->FullscreenImage();
  SwitchOffWhatItCovers(isFullScreen);

  if (!targetTexture) targetTexture = std::make_unique<RenderTexture>(1920, 1080);
  player->target = targetTexture.get();
  isFinished = false;
  image = rawImage;
  const Vector3 scale = image->transform->LocalScale();
  // A negative height means that an earlier film has already turned this image. Without that test
  // a scale of 1 would become -1 for the first film and 1 again for the second, which would then
  // stand on its head.
  if (FlipVideo && scale.y > 0) image->transform->SetLocalScale({scale.x, -scale.y, scale.z});

  OnPlaybackFinishedCallback = std::move(OnPlaybackFinished);
  waitsForFirstPicture = true;
  cannotBePlayed = false;
  cachedMovieVolume = volumeMultiplier;
  player->file = moviePath;
  player->loop = mainPlayer && mainPlayer->shouldLoop;
  player->mayDropFrames = !isFullScreen;
  // Comes after cachedMovieVolume is set, as SetVolume multiplies the two: a film at 0.5 under a
  // master volume of 0.8 plays at 0.4.
  SetVolume(GameManager::GameSettings().MasterVolume());
  player->Play();
}

/// Behind a film nothing needs to be drawn.
void VideoPlayerBackend::SwitchOffWhatItCovers(bool isFullScreen) {
  const CameraInGame* camera = CameraInGame::Instance.Get();
  if (Scenes::Active().name == SceneLoadingManager::mainMenuSceneName) {
    // Kept in a field, so that PlaybackFinished knows which of the two ways to undo.
    currentCameraParent = SceneObject::FindByPath("Cameras");
    if (currentCameraParent) currentCameraParent->SetActive(false);
  } else if (isFullScreen && camera && camera->cameraRef) {
    camera->cameraRef->SetEnabled(false);
  }
}

void VideoPlayerBackend::FrameReady(VideoPlayer&, int frame) {
  if (isChecking) return CompareWithDrawing();
  // Only the first picture of a film gets past this line. Until then the image is left alone, so
  // it does not show a texture without a picture.
  if (!std::exchange(waitsForFirstPicture, false) || !image) return;
  image->texture = targetTexture.get();
  image->SetEnabled(true);
  Log::Info("Ready to play! frame: " + std::to_string(frame));
}

void VideoPlayerBackend::Failed(VideoPlayer&, const std::string&) {
  if (isChecking) {
    EndCheck(false);
  } else {
    // The film is not finished here; Ended reads this flag and then finishes even a loop.
    cannotBePlayed = true;
  }
}

void VideoPlayerBackend::Ended(VideoPlayer&) {
  // A loop ends in each round, but one that cannot be played never will.
  if (!player->loop || cannotBePlayed) PlaybackFinished();
}

// A film's textures take as much memory as a room's drawings. They go once its last picture is hidden.
void VideoPlayerBackend::OnFrame() {
  if (!isFinished || !targetTexture || (image && image->IsActiveAndEnabled())) return;
  // The player holds a plain pointer to the texture, so it stops before the texture goes. The next
  // PlayMovie makes a new one.
  player->Stop();
  targetTexture.reset();
}

void VideoPlayerBackend::PlaybackFinished() {
  isFinished = true;
  const CameraInGame* camera = CameraInGame::Instance.Get();
  if (currentCameraParent) {
    currentCameraParent->SetActive(true);
  } else if (camera && camera->cameraRef) {
    camera->cameraRef->SetEnabled(true);
  }
  // The callback is taken out before it runs: it can start another film that stores its own, and a
  // second end of the same film calls nothing.
  if (const auto callback = std::exchange(OnPlaybackFinishedCallback, nullptr)) callback();
}

void VideoPlayerBackend::StopMovie() {
  if (player) player->Stop();
  PlaybackFinished();
}

void VideoPlayerBackend::PauseMovie() {
  if (player) player->Pause();
}

void VideoPlayerBackend::ResumeMovie() {
  if (player) player->Play();
}

void VideoPlayerBackend::SetVolume(float masterVolume) {
  if (player) player->volume = cachedMovieVolume * masterVolume;
}

float VideoPlayerBackend::GetCurrentTime() const {
  return player && player->IsPlaying() ? float(player->PlayedSeconds()) : 0;
}

}  // namespace VesperinYsra
