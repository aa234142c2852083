/*
 * Plays the clips of one book by name and mixes those that run together. LoadClips fills `motions`
 * once, and Play and Stop only change the state of its entries. Advance moves their times on, lets
 * Sample write the result, and calls the events it passed last of all. Disabling takes the player
 * out of AnimatorPhase but leaves the motions as they stand.
 */
#include "engine/animation/ClipPlayer.h"

#include <cmath>

#include "engine/animation/ClipBook.h"
#include "engine/animation/Figure.h"
#include "engine/animation/internal/AnimatorPhase.h"
#include "engine/animation/internal/ClipTarget.h"
#include "engine/base/Log.h"
#include "engine/base/Strings.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"

namespace engine {

COMPONENT(ClipPlayer, Component) {
  FIELD(clips);
  FIELD(clip);
  FIELD(playsAtStart);
  OPERATION(PlayClip);
  OPERATION(Stop);
}

static const ContentRule<ClipPlayer> hasClips([](const ClipPlayer& self, ContentReport& report) {
  if (Content::Find(ClipBook::FileOf(self.clips)).empty())
    return report.Add("there are no clips " + Quote(self.clips), "clips");
  const std::shared_ptr<const ClipBook> book = ClipBook::Named(self.clips);
  if (!self.clip.empty() && !book->Find(self.clip))
    report.Add("there is no clip " + self.clip + " in " + self.clips, "clip");
  const ClipTarget target(const_cast<ClipPlayer&>(self));
  for (const auto& [name, clip] : book->Clips()) {
    for (const std::string& mistake : target.MistakesIn(clip)) report.Add(mistake, "clips");
  }
});

ClipPlayer::ClipPlayer() = default;
ClipPlayer::~ClipPlayer() = default;

// Find and Sample call this as well, so a player works before OnCreated. A later change of `clips`
// loads nothing.
void ClipPlayer::LoadClips() {
  if (isLoaded) return;
  isLoaded = true;
  target = std::make_unique<ClipTarget>(*this);
  const std::shared_ptr<const ClipBook> book = ClipBook::Named(clips);
  for (const auto& [name, motion] : book->Clips()) {
    // Points to the clip but shares ownership of the whole book, which therefore lives as long as
    // a Motion refers to it.
    motions[name].clip = std::shared_ptr<const Clip>(book, &motion);
    target->Bind(motion);
  }
}

void ClipPlayer::OnCreated() { LoadClips(); }
void ClipPlayer::OnEnabled() {
  AnimatorPhase::Add(*this);
  if (playsAtStart && !clip.empty() && !IsPlaying()) Play();
}
void ClipPlayer::OnDisabled() { AnimatorPhase::Remove(*this); }

float ClipPlayer::Motion::Length() const { return clip->length; }
bool ClipPlayer::Motion::Loops() const { return clip->loops; }

ClipPlayer::Motion* ClipPlayer::Find(std::string_view name) {
  LoadClips();
  const auto found = motions.find(name);
  return found == motions.end() ? nullptr : &found->second;
}

bool ClipPlayer::Play(std::string_view name) {
  if (name.empty()) name = clip;
  Motion* motion = Find(name);
  if (!motion) {
    Log::Error("there is no clip " + std::string(name) + " in " + clips, object);
    return false;
  }
  const bool ended = motion->speed < 0 ? motion->time <= 0 : motion->time >= motion->Length();
  // A new motion at speed -1 stands at time 0, which is its end, so it is put to its length first.
  if (ended && !motion->Loops()) motion->time = motion->speed < 0 ? motion->Length() : 0;
  motion->enabled = true;
  return true;
}

void ClipPlayer::Stop() {
  for (auto& [name, motion] : motions) {
    motion.enabled = false;
    motion.time = 0;
  }
}

bool ClipPlayer::IsPlaying() const {
  for (const auto& [name, motion] : motions) {
    if (motion.enabled) return true;
  }
  return false;
}

void ClipPlayer::Sample() {
  LoadClips();
  std::vector<ClipTarget::Moment> moments;
  for (auto& [name, motion] : motions) {
    if (!motion.enabled) continue;
    const float length = motion.Length();
    // Wraps on both sides: with a length of 1.2, 2.7 gives 0.3 and -0.3 gives 0.9.
    const float time = motion.Loops() ? motion.time - std::floor(motion.time / length) * length
                                      : Clamp(motion.time, 0, length);
    moments.push_back({motion.clip.get(), time, motion.weight, moments.empty()});
    if (const Ref<Figure> figure = GetComponent<Figure>(); figure && !motion.clip->poses.empty()) {
      figure->Show(motion.clip->PoseAt(time));
    }
  }
  if (!moments.empty()) target->Write(moments);
}

void ClipPlayer::Advance(float seconds) {
  if (!IsPlaying()) return;
  std::vector<std::string> ended;
  std::vector<const Clip::Event*> calls;
  for (auto& [name, motion] : motions) {
    if (!motion.enabled) continue;
    const float before = motion.time, length = motion.Length();
    motion.time += seconds * motion.speed;
    const float from = std::min(before, motion.time), to = std::max(before, motion.time);
    for (const Clip::Event& event : motion.clip->events) {
      // Moves the event into the last round that has reached it: at length 1.2, a step from 1.1 to
      // 1.5 finds an event of 0.2 at 1.4.
      const float round = motion.Loops() ? std::floor((to - event.time) / length) * length : 0;
      const float at = event.time + round;
      // The lower end of a step is left out, so the next step does not call an event again. An
      // event at 0 needs the exception, or the first step would miss it.
      if (at <= to && (at > from || (at == 0 && before == 0 && seconds > 0))) calls.push_back(&event);
    }
    if (!motion.Loops() && (motion.speed < 0 ? motion.time <= 0 : motion.time >= length))
      ended.push_back(name);
  }
  // Sample skips disabled motions, so an ended clip is shown at its end before it is switched off.
  // Both come before the calls, so an event can Play the same clip again.
  Sample();
  for (const std::string& name : ended) motions.find(name)->second.enabled = false;
  // An operation may destroy this player; the Ref is then empty and the remaining calls are
  // dropped.
  const Ref<ClipPlayer> self = this;
  for (const Clip::Event* event : calls) {
    if (self) ClipTarget::Call(*object, *event);
  }
}

}  // namespace engine
