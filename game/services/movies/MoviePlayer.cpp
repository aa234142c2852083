/*
 * Turns a film's name into a path and hands it to the VideoPlayerBackend on the same object, which
 * decodes and shows it. The end comes back through a callback to PlaybackFinished, both when a
 * film runs out and when StopMovie cuts it short. Pause, resume, volume and time depend on
 * isPlaying: without a film they do nothing or give 0. In each frame OfferToSkip ties the back
 * button to the overlay's skip indicator.
 */
#include "game/services/movies/MoviePlayer.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentNames.h"
#include "engine/ui/Graphic.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/frontend/pause/PauseScreenEngagement.h"
#include "game/services/input/InputManager.h"
#include "game/services/movies/MovieName.h"
#include "game/services/movies/VideoPlayerBackend.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(MoviePlayer, Component) {
  OPERATION(Play);
  OPERATION(StopMovie);
  STATE(isPlaying);
  STATE(isPlayingFullScreen);
  STATE(GetCurrentTime);
}

static const ContentNames movies(MovieName::kind, [](const Component*) {
  std::vector<std::string> names;
  // The stem drops folder and ending: Movies/Android/Name.mkv is listed as Name, the form that
  // PlayMovie expects.
  for (const std::string& path : Content::List(".mkv")) names.push_back(std::filesystem::path(path).stem());
  return names;
});

void MoviePlayer::OnCreated() { Backend(); }

Ref<VideoPlayerBackend> MoviePlayer::Backend() {
  if (!videoBackend) videoBackend = GetComponent<VideoPlayerBackend>();
  return videoBackend;
}

Ref<RawImage> MoviePlayer::FullscreenImage() const { return GetComponent<RawImage>(); }

bool MoviePlayer::isPlayingFullScreen() const {
  // The backend enables the picture with the first decoded frame, so a film that is still being
  // opened does not yet count as full screen.
  const Ref<RawImage> screen = FullscreenImage();
  return isPlaying && screen && screen->IsEnabled();
}

std::string MoviePlayer::GetFullPackagedAssetsPath(const std::string& platformFolder,
                                                   const std::string& name) {
  return "Movies/" + platformFolder + "/" + name + ".mkv";
}

void MoviePlayer::PlayMovie(const std::string& movieName, Ref<RawImage> targetImage, float volumeMultiplier) {
  if (movieName.empty()) {
    return Log::Error("Trying to play a movie, but the name of the movie is missing!", this);
  }
  if (!targetImage) targetImage = FullscreenImage();
  // Set before the backend is called: should the film end within that call, PlaybackFinished
  // clears it again, and the check below keeps a start from being announced after the end.
  isPlaying = true;
  const std::string path = GetFullPackagedAssetsPath("Android", movieName);
  Log::Info("Going to play movie from: " + path);
  Backend()->PlayMovie(
      path, targetImage, [this] { PlaybackFinished(); }, volumeMultiplier);
  if (isPlaying) StartedPlayingMovie(targetImage == FullscreenImage());
}

void MoviePlayer::PlaybackFinished() {
  Log::Info("MoviePlayer.PlaybackFinished");
  // Read first, since the answer depends on the picture and on isPlaying, which are both reset
  // below.
  const bool filledTheScreen = isPlayingFullScreen();
  StoppedPlayingMovie();
  if (const Ref<RawImage> screen = FullscreenImage()) screen->SetEnabled(false);
  isPlaying = false;
  // A button that is still held does not skip the next film.
  GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (filledTheScreen && overlay) overlay->HideSkipMovieIndicator();
}

void MoviePlayer::StopMovie() {
  if (!isPlaying) return;
  StoppedPlayingMovie();
  // Leads back to PlaybackFinished through the stored callback, which clears isPlaying.
  Backend()->StopMovie();
}

void MoviePlayer::PauseMovie() {
  if (isPlaying) Backend()->PauseMovie();
}

void MoviePlayer::ResumeMovie() {
  if (isPlaying) Backend()->ResumeMovie();
}

void MoviePlayer::SetVolume(float masterVolume) {
  if (isPlaying) Backend()->SetVolume(masterVolume);
}

float MoviePlayer::GetCurrentTime() const {
  return isPlaying && videoBackend ? videoBackend->GetCurrentTime() : 0;
}

void MoviePlayer::OnFrame() {
  if (isPlayingFullScreen()) OfferToSkip();
}

void MoviePlayer::OfferToSkip() {
  const InputManager* input = InputManager::Instance.Get();
  GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (!input || !overlay) return;
  constexpr auto gameplay = InputManager::InputType::Gameplay;
  const PauseScreenEngagement* engagement = PauseScreenEngagement::Instance.Get();
  const GameManager* game = GameManager::Instance.Get();
  // In the main menu only the intro films can be skipped.
  const bool canBeSkipped = !SceneLoadingManager::IsInMainMenu() || (game && game->PlayingIntroMovies);
  if (canBeSkipped && !(engagement && engagement->IsActive) &&
      input->GetButtonDown(InputNames::back, gameplay)) {
    overlay->ShowSkipMovieIndicator();
  }
  // Outside the condition above, so that letting go hides the indicator even if the pause screen
  // has opened since the press.
  if (input->GetButtonUp(InputNames::back, gameplay)) overlay->HideSkipMovieIndicator();
}

}  // namespace VesperinYsra
