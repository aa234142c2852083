/*
 * Plays a film by driving a Film, whose own thread decodes, from OnFrame. Each frame it deals with
 * opening and failure, passes the player's wishes to the film, advances the clock, shows the
 * picture that is due and lets the sound go along. Listeners of the events may stop or restart the
 * player, so the film is looked at again after an event before it is used. The picture is held
 * apart from the film and can outlive it.
 */
#include "engine/video/VideoPlayer.h"

#include <cmath>
#include <utility>

#include "engine/audio/internal/SoundDevice.h"
#include "engine/base/Background.h"
#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/render/internal/PreparedTexture.h"
#include "engine/render/internal/TextureBudget.h"
#include "engine/scene/Content.h"
#include "engine/time/Time.h"
#include "engine/video/internal/Film.h"

namespace engine {

COMPONENT(VideoPlayer, Component) {
  FIELD(file);
  FIELD(loop);
  FIELD(mayDropFrames);
  FIELD(volume);
  OPERATION(Play);
  OPERATION(Pause);
  OPERATION(Stop);
  STATE(IsPlaying);
  STATE(PlayedSeconds);
  STATE(Frame);
}

// Both are defined here because the header merely names Film and PreparedTexture, and unique_ptr
// needs the whole type to delete it.
VideoPlayer::VideoPlayer() = default;
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::Prepare() {
  Stop();
  SoundDevice::Open();
  film = std::make_unique<Film>(Content::Find(file).string());
}

void VideoPlayer::Play() {
  if (!film) Prepare();
  isPlaying = true;
  // The frame is -1 until something has shown. A fresh start therefore asks for the first picture
  // whatever its time, while going on after a pause does not.
  if (frame < 0) needsPicture = true;
}

void VideoPlayer::Pause() {
  isPlaying = false;
  if (film) film->PlaySound(false);
}

void VideoPlayer::Stop() {
  Pause();
  if (targetIsStale) FillTarget();                 // its last picture may stay
  if (film) Background::Discard(std::move(film));  // it waits for its thread
  if (picture) {
    std::vector<Color32> texels;
    picture->Exchange(0, 0, texels);
    Background::Discard(std::move(texels));
  }
  picture.reset();
  time = roundBegan = 0;
  frame = -1;
  toldPrepared = needsPicture = false;
}

void VideoPlayer::Seek(double seconds) {
  if (!film) Prepare();
  if (SoundDevice::IsExact()) film->WaitUntilOpened();
  film->Seek(seconds);
  // The clock jumps at once, but needsPicture then holds it there until the picture of the new
  // place has come.
  time = std::max(0.0, seconds);
  roundBegan = 0;
  needsPicture = true;
}

void VideoPlayer::SeekFrame(int wanted) {
  if (!film) Prepare();
  // The frame rate is known only after opening, so this blocks. At 25 pictures per second, frame
  // 50 becomes 2 seconds.
  film->WaitUntilOpened();
  if (film->GetState() == Film::State::Ready) Seek(wanted / film->framesPerSecond);
}

bool VideoPlayer::IsPrepared() const { return film && film->GetState() == Film::State::Ready; }
bool VideoPlayer::IsPlaying() const { return isPlaying; }
double VideoPlayer::PlayedSeconds() const { return std::max(0.0, time - roundBegan); }
int VideoPlayer::Frame() const { return frame; }
double VideoPlayer::Length() const { return IsPrepared() ? film->length.load() : 0; }
Texture* VideoPlayer::Picture() const { return frame >= 0 ? picture.get() : nullptr; }

void VideoPlayer::FillTarget() {
  if (!picture) return;
  if (target) target->CopyFrom(*picture);
  targetIsStale = false;
}

void VideoPlayer::OnFrame() {
  if (targetIsStale && TextureBudget::ReadsAhead()) FillTarget();
  if (!film) return;
  if (SoundDevice::IsExact()) film->WaitUntilOpened();
  if (film->GetState() == Film::State::Opening) return;
  if (film->GetState() == Film::State::Failed) {
    Log::Error("The film " + file + " cannot be played: " + film->error, this);
    // This and the reason are copied before the event, since a listener may discard the film that
    // holds the text.
    bool wasWanted = isPlaying;
    std::string reason = film->error;
    // Whoever hears of it may stop this film, or begin another.
    const auto isStopped = [&] { return !film || film->GetState() != Film::State::Failed; };
    Failed(*this, reason);
    if (isStopped()) return;
    ShowBlack();
    if (isStopped()) return;
    if (wasWanted) {
      End();
    } else {
      Stop();
    }
    return;
  }
  // The flag is set before the event, so a listener that calls back into the player does not make
  // it come twice.
  if (!std::exchange(toldPrepared, true)) {
    Prepared(*this);
    if (!film) return;
  }
  film->loops = loop;
  film->skipsLatePictures = mayDropFrames;
  film->isPlayed = isPlaying;
  film->needsPicture = needsPicture;
  film->SetVolume(volume);
  bool waits = !AdvanceClock();
  // In a play no picture comes late.
  if (SoundDevice::IsExact() && (isPlaying || needsPicture)) film->WaitFor(needsPicture ? -1 : time);
  ShowDuePicture();
  if (!film) return;
  // The sound begins with the first picture, and waits with it.
  film->PlaySound(isPlaying && !needsPicture && !waits);
  if (!isPlaying || !film->IsOver()) return;
  if (needsPicture && frame < 0) {
    Log::Error("The film " + file + " has no picture that can be shown", this);
    ShowBlack();
    if (!film) return;
  }
  // The last picture stays for its time.
  if (needsPicture || time >= film->length) End();
}

bool VideoPlayer::AdvanceClock() {
  if (!isPlaying || needsPicture) return true;
  bool isLate = !film->HasNext() && !film->IsOver();
  // When pictures may be dropped, or in exact mode, the clock runs on although the decoder is
  // behind. Otherwise it stands still and OnFrame holds the sound too.
  if (isLate && !mayDropFrames && !SoundDevice::IsExact()) return false;
  time += Time::RealClock().Delta();
  // The sound card counts in steps of its own:
  // the film follows it smoothly, and jumps only after a long frame.
  double heard = 0;
  if (film->HeardTime(heard)) {
    // A small gap closes by a tenth per frame: 10.00 against 10.02 heard becomes 10.002. A gap of
    // 0.1 is taken over at once.
    constexpr double mostDrift = 0.04, pull = 0.1;
    double drift = heard - time;
    time = std::abs(drift) > mostDrift ? heard : time + drift * pull;
  }
  film->clock = time;
  return true;
}

void VideoPlayer::ShowDuePicture() {
  Film::Frame next;
  bool isNew = needsPicture ? film->TakeNext(next) : isPlaying && film->Take(time, next);
  if (!isNew) return;
  needsPicture = false;
  if (!picture) picture = std::make_unique<PreparedTexture>();
  // What next.texels holds after this goes back to the film through GiveBack, as a buffer for a
  // later picture.
  picture->Exchange(film->width, film->height, next.texels);
  targetIsStale = true;
  if (TextureBudget::ReadsAhead()) FillTarget();
  // A lower number in a later round marks the restart of a loop, as when picture 0 follows picture
  // 99. PlayedSeconds then counts from the time of that picture.
  bool beginsRound = next.round > 0 && next.number < frame;
  if (beginsRound) roundBegan = next.time;
  frame = next.number;
  film->GiveBack(next);
  if (beginsRound) Ended(*this);
  if (film && frame == next.number) FrameReady(*this, frame);  // it may have been stopped
}

void VideoPlayer::ShowBlack() {
  constexpr int width = 16, height = 9;
  std::vector<Color32> black(width * height, {0, 0, 0});
  picture = std::make_unique<PreparedTexture>();
  picture->Exchange(width, height, black);
  FillTarget();
  frame = 0;
  FrameReady(*this, 0);
}

void VideoPlayer::End() {
  // The last picture can still be drawn.
  const int last = frame;
  // Stop would clear the picture and the frame number, so both are put aside and restored. A stale
  // target stays marked meanwhile, and OnFrame fills it later. Ended comes last, when a listener
  // can already start the player again.
  std::unique_ptr<PreparedTexture> shown = std::move(picture);
  Stop();
  frame = last;
  picture = std::move(shown);
  Ended(*this);
}

void VideoPlayer::OnDisabled() { Stop(); }

}  // namespace engine
