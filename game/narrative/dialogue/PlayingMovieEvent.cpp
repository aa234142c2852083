/*
 * Plays a film on the whole screen or on a RawImage in the level, with optional locks on player
 * and camera. StartPlayEvent checks the target, takes the locks and gives the overlay a callback;
 * when the film is finished, that leads through MovieIsDone to ReleaseLocks and ActionCompleted.
 * If the event is destroyed first, OnDestroyed frees the locks. isPlaying tells whether there is
 * anything to free.
 */
#include "game/narrative/dialogue/PlayingMovieEvent.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/ui/Graphic.h"
#include "game/camera/CameraInGame.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

COMPONENT(PlayingMovieEvent, PlayingEvent) {
  FIELD(loop);
  FIELD(lockMovement);
  FIELD(lockCamera);
  FIELD(movieName);
  FIELD(volume);
  FIELD(targetImageObject);
}

Ref<RawImage> PlayingMovieEvent::MovieImageOf(const SceneObject& imageObject) {
  const std::vector<Ref<Graphic>> graphics = imageObject.GetComponents<Graphic>();
  return graphics.size() == 1 ? graphics.front().As<RawImage>() : nullptr;
}

void PlayingMovieEvent::StartPlayEvent() {
  const Ref<RawImage> target = targetImageObject ? MovieImageOf(*targetImageObject) : nullptr;
  // Refused before the base class runs, so a wrong target leaves neither a current event nor a
  // lock behind.
  if (targetImageObject && !target) {
    return Log::Error(
        "Cannot play movie! There needs to be a single instance of MaskableGraphic on targetImageObject in " +
            object->name,
        this);
  }
  PlayingEvent::StartPlayEvent();
  // Nobody could ever leave a view while it goes round on a screen.
  if (loop && !lockMovement) StopBeingCurrentEvent();
  isPlaying = true;
  GraphicsManager& overlay = *GraphicsManager::Instance;
  // The flag belongs to the overlay's player, not to this event, so each start sets it, true or
  // false.
  overlay.moviePlayer->shouldLoop = loop;
  if (lockMovement) LockPlayer();
  if (lockCamera) CameraInGame::Instance->DoAction();
  // Holds a Ref and tests it, since the film can end after this event is gone.
  const auto finished = [self = Ref<PlayingMovieEvent>(this)] {
    if (self) self->MovieIsDone();
  };
  overlay.PlayMovie(movieName, finished, target, volume);
  EnableZuviView(false);
}

void PlayingMovieEvent::MovieIsDone() {
  ReleaseLocks();
  ActionCompleted();
}

void PlayingMovieEvent::ReleaseLocks() {
  isPlaying = false;
  UnlockPlayer();
  if (lockCamera && CameraInGame::Instance) CameraInGame::Instance->ActionDone();
}

void PlayingMovieEvent::OnDestroyed() {
  GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (loop && overlay && overlay->moviePlayer) {
    // The film that plays now may be another's.
    if (isPlaying) overlay->StopMovie();
    overlay->moviePlayer->shouldLoop = false;
  }
  if (isPlaying) ReleaseLocks();
}

}  // namespace VesperinYsra
