/*
 * Plays events and clips through the engine and judges them by what was recorded, not by the inner
 * state of the mixer alone. SoundTest runs frames of 1/60 second, notes the length of the
 * recording before and after, and measures the loudness between. Most checks therefore depend on
 * the sum of all waits and listens so far in a test. Two further parts do without the recorder:
 * one counts frames until a sound that nobody hears ends, the other plays to a dummy card that is
 * taken away.
 */
#include "engine/audio/Sound.h"

#include <SDL2/SDL.h>

#include "engine/audio/AudioSource.h"
#include "engine/audio/SoundListener.h"
#include "engine/audio/SoundRecorder.h"
#include "engine/base/Background.h"
#include "engine/scene/Content.h"
#include "tests/support/World.h"

using namespace engine;

namespace {

// Counts the reports of an end, so a report that came twice would show as well.
struct Ear : Component {
  int ended = 0;
  void OnSoundEnded() { ++ended; }
};
COMPONENT(Ear, Component) {}

// Everything that is played is recorded; times are seconds since the test began.
class SoundTest : public World {
 protected:
  void SetUp() override {
    World::SetUp();
    Content::LayOver("tests/engine/audio/content");
    AllowError("nowhere.ogg is missing");  // one event of the bank names it on purpose
    // Must come before the first sound; starting it later is an error, as a test below shows.
    SoundRecorder::Start();
    emitter = &SceneObject::Create("Emitter");
    Sound::IsRunning();
    Frames();
  }

  void TearDown() override {
    World::TearDown();
    Content::Refresh();
  }

  // The 0.5 rounds to the nearest whole frame: 0.9 seconds are 54 frames, 0.35 are 21.
  void Wait(double seconds) { Frames(int(seconds * 60 + 0.5)); }
  // The clock is the recording itself: samples of one channel divided by the rate.
  static double Now() { return double(SoundRecorder::Heard().left.size()) / SoundRecording::rate; }
  // Plays on for some time and answers how loud that was.
  float Listen(double seconds) {
    double from = Now();
    Wait(seconds);
    return SoundRecorder::Heard().Loudness(from, Now());
  }
  // Positive if the left is louder, negative if the right is.
  float ListenLeftMinusRight(double seconds) {
    double from = Now();
    Wait(seconds);
    return SoundRecorder::Heard().Left(from, Now()) - SoundRecorder::Heard().Right(from, Now());
  }

  Ref<SceneObject> emitter;
};

// Limits of loudness. What lies between the two counts as neither, so a faint rest cannot pass for
// a sound.
constexpr float audible = 0.05f, silent = 0.001f;

TEST_F(SoundTest, AnEventPlaysOnceAndItsEndIsReportedInALaterFrame) {
  auto& ear = Make<Ear>();
  Sound::Post("Tone", emitter, {&ear, &Ear::OnSoundEnded});
  // The tone lasts about a second: it has not ended after 54 frames, but has after 66.
  EXPECT_GT(Listen(0.9), audible);
  EXPECT_EQ(ear.ended, 0);
  Wait(0.2);
  EXPECT_EQ(ear.ended, 1);
  EXPECT_LT(Listen(0.2), silent);
}

TEST_F(SoundTest, EveryEventEndsAlsoWithoutASound) {
  ExpectError("nowhere.ogg is missing");
  for (const char* event : {"Missing", "Unknown", "Nothing", "ResumeAll"}) {
    auto& ear = Make<Ear>();
    Sound::Post(event, emitter, {&ear, &Ear::OnSoundEnded});
    EXPECT_EQ(ear.ended, 0) << event;
    // The report never comes from within Post. The sleep gives work on other threads real time,
    // since frames alone may pass faster than a file is looked for.
    for (int frame = 0; frame < 100 && ear.ended == 0; ++frame) Frames(), usleep(1000);
    EXPECT_EQ(ear.ended, 1) << event;
  }
}

TEST_F(SoundTest, ASoundToTheLeftIsLouderOnTheLeft) {
  SceneObject::Create("Listener").AddComponent<SoundListener>();
  emitter->GetTransform().SetPosition(Vector3(-10, 0));
  Sound::Post("Loop", emitter);
  EXPECT_GT(ListenLeftMinusRight(0.3), audible / 2);
  emitter->GetTransform().SetPosition(Vector3(10, 0));
  // Lets the change of side settle, so that the measurement does not include the old position.
  Wait(0.1);
  EXPECT_LT(ListenLeftMinusRight(0.3), -audible / 2);
  Sound::SetParameter("Pan", -1, emitter);
  Wait(0.1);
  EXPECT_NEAR(ListenLeftMinusRight(0.3), 0, 0.005f);
}

TEST_F(SoundTest, AFadeTakesItsTime) {
  Sound::Post("Loop", emitter);
  float full = Listen(0.5);
  Sound::Act(Sound::Action::Stop, "Loop", emitter, 1);
  Wait(0.4);
  // Measured from 0.4 to 0.6 seconds into a fade of 1, which is half the loudness on average.
  EXPECT_NEAR(Listen(0.2) / full, 0.5f, 0.06f);
  Wait(0.35);
  EXPECT_GT(Sound::Parameter("Volume"), 0);
  // At 0.95 seconds the fade is not over yet, but a stopped event already counts as not playing.
  EXPECT_FALSE(Sound::IsPlaying("Loop", emitter));
  Wait(0.1);
  EXPECT_LT(Listen(0.2), silent);
}

TEST_F(SoundTest, APausedEventIsSilentAndGoesOnWhereItWas) {
  auto& ear = Make<Ear>();
  Sound::Post("Tone", emitter, {&ear, &Ear::OnSoundEnded});
  Wait(0.5);
  Sound::Act(Sound::Action::Pause, "Tone", emitter);
  Wait(0.05);
  // Two seconds are longer than the rest of the tone, so it would have ended here if it ran on
  // silently. Resumed, it has half a second left: 0.4 still sound, and 0.2 later the end is
  // reported.
  EXPECT_LT(Listen(2), silent);
  EXPECT_EQ(ear.ended, 0);
  Sound::Act(Sound::Action::Resume, "Tone", emitter);
  EXPECT_GT(Listen(0.4), audible);
  Wait(0.2);
  EXPECT_EQ(ear.ended, 1);
}

TEST_F(SoundTest, AnActionReachesOnlyItsObject) {
  SceneObject& other = SceneObject::Create("Other");
  Sound::Post("Loop", emitter);
  Sound::Post("Loop", &other);
  Sound::Act(Sound::Action::Stop, "Loop", emitter);
  EXPECT_FALSE(Sound::IsPlaying("Loop", emitter));
  EXPECT_TRUE(Sound::IsPlaying("Loop", &other));

  // A destroyed object is not the same as no object: actions and parameters given for it must not
  // reach other objects or the common value.
  const Ref<SceneObject> gone = SceneObject::Create("Gone");
  Destroy(gone);
  Frames();
  Sound::Act(Sound::Action::Stop, "Loop", gone);
  EXPECT_TRUE(Sound::IsPlaying("Loop", &other));
  EXPECT_FALSE(Sound::IsPlaying("Loop", gone));
  const float pan = Sound::Parameter("Pan");
  Sound::SetParameter("Pan", -1, gone);
  EXPECT_EQ(Sound::Parameter("Pan"), pan);
}

TEST_F(SoundTest, StepsOfAnEventHaveDelaysAndFades) {
  Sound::Post("Loop", emitter);
  float full = Listen(0.3);
  Sound::Post("Fanfare", emitter);
  EXPECT_LT(Listen(0.5) / full, 1.5f);
  EXPECT_FALSE(Sound::IsPlaying("Loop", emitter));
  // With the tone stopped as well, what is heard below can only be the loop.
  Sound::Act(Sound::Action::Stop, "Tone", emitter);
  Wait(0.7);
  EXPECT_GT(Listen(0.2), audible);  // the loop that came later
}

TEST_F(SoundTest, ABrokenLoopPlaysToItsEnd) {
  auto& ear = Make<Ear>();
  Sound::Post("Loop", emitter, {&ear, &Ear::OnSoundEnded});
  Wait(1.5);
  // Breaking lets the current pass finish. The break comes at 1.5 seconds, the loop still sounds
  // until 1.9 and has ended by 2.2.
  Sound::Act(Sound::Action::Break, "Loop", emitter);
  EXPECT_GT(Listen(0.4), audible);
  EXPECT_EQ(ear.ended, 0);
  Wait(0.3);
  EXPECT_EQ(ear.ended, 1);
}

TEST_F(SoundTest, PausingEverythingSparesWhatIsExceptedAndWhatBeginsLater) {
  Sound::Post("Loop", emitter);
  // Paused by itself before everything is, to see later that ResumeAll does not wake it.
  Sound::Act(Sound::Action::Pause, "Loop", emitter);
  Sound::Post("Voice", emitter);
  Wait(0.1);
  Sound::Post("PauseAll", emitter);
  Wait(0.1);
  EXPECT_GT(Listen(0.2), audible);
  Sound::Act(Sound::Action::Stop, "Voice", emitter);
  Wait(0.1);
  EXPECT_LT(Listen(0.2), silent);
  Sound::Post("Tone", emitter);
  EXPECT_GT(Listen(0.2), audible);
  Sound::Act(Sound::Action::Stop, "Tone", emitter);
  // What was paused by itself stays so.
  Sound::Post("ResumeAll", emitter);
  Wait(0.1);
  EXPECT_LT(Listen(0.2), silent);
  Sound::Act(Sound::Action::Resume, "Loop", emitter);
  EXPECT_GT(Listen(0.2), audible);
}

TEST_F(SoundTest, AReverbSendRingsOn) {
  Sound::ReverbSend send{"Hall", 1};
  Sound::SetReverbSends(emitter, {&send, 1});
  Sound::Post("Tone", emitter);
  // The tone is over after about a second, so what is heard from here on is only the room.
  Wait(1.1);
  EXPECT_GT(Listen(0.3), silent * 3);
  Wait(6);
  EXPECT_LT(Listen(0.3), silent);
}

TEST_F(SoundTest, EachRoomRingsAsItsOwnAfterOthers) {
  // Closet and Cupboard come again after Hall, so anything left over from the long room would be
  // heard in the short ones.
  for (const std::string room : {"Closet", "Cupboard", "Hall", "Closet", "Cupboard"}) {
    const Sound::ReverbSend send{room.c_str(), 1};
    Sound::SetReverbSends(emitter, {&send, 1});
    Sound::Post("Tone", emitter);
    Wait(1.3);
    EXPECT_EQ(Listen(0.3) > silent, room == "Hall") << room;
    // Hall needs the time to die away before the next room is measured.
    Wait(room == "Hall" ? 6 : 0.2);
  }
}

TEST_F(SoundTest, FramesOfAnyLengthAreMixedWhileARoomRings) {
  const Sound::ReverbSend send{"Hall", 1};
  Sound::SetReverbSends(emitter, {&send, 1});
  Sound::Post("Tone", emitter);
  const double start = Now();
  // Each frame lasts exactly 66 samples instead of 1/60 second; 200 of them must add up to 13200
  // samples in the recording.
  for (int frame = 0; frame < 200; ++frame) FrameLoop::Run(66.0 / SoundRecording::rate);
  EXPECT_NEAR(Now() - start, 200 * 66.0 / SoundRecording::rate, 0.001);
  EXPECT_GT(Listen(0.2), audible);
}

TEST_F(SoundTest, ParametersGlideAndObjectsHaveTheirOwn) {
  Sound::Post("Smooth", emitter);
  float full = Listen(0.3);
  Sound::SetParameter("Smooth", 0, emitter);
  Wait(0.4);
  // The value glides from 100 to 0, and around half a second later it is halfway. The value
  // without an object stays at 100.
  EXPECT_NEAR(Listen(0.2) / full, 0.5f, 0.06f);
  EXPECT_EQ(Sound::Parameter("Smooth"), 100);
  // The last argument skips the glide: full loudness is back after 0.05 seconds.
  Sound::SetParameter("Smooth", 100, emitter, 0, SoundCurve::Linear, true);
  Wait(0.05);
  EXPECT_NEAR(Listen(0.2) / full, 1, 0.05f);
  Sound::SetParameter("Volume", 50);
  Wait(0.05);
  EXPECT_NEAR(Listen(0.2) / full, 0.5f, 0.05f);
}

TEST_F(SoundTest, SwitchesChooseAndStatesDuck) {
  Sound::SetSwitch("Ground", "stone", emitter);
  Sound::Post("Step", emitter);
  EXPECT_LT(Listen(0.2), silent);
  Sound::SetSwitch("Ground", "wood", emitter);
  Sound::Post("Step", emitter);
  EXPECT_GT(Listen(0.2), audible);
  // Lets the step end, so that only the loop counts in the measurement of full.
  Wait(1);
  Sound::Post("Loop", emitter);
  float full = Listen(0.3);
  Sound::SetState("Talk", "yes");
  Wait(0.2);
  EXPECT_NEAR(Listen(0.2) / full, 0.1f, 0.03f);
}

TEST_F(SoundTest, MoodsRunSideBySideAndTheSwitchCrossesOver) {
  Sound::Post("Music", emitter);
  EXPECT_GT(Listen(0.3), audible);
  Sound::SetSwitch("Mood", "wild", emitter);
  // Listens during the crossing over, where no gap may be heard.
  EXPECT_GT(Listen(0.1), audible);
  Wait(0.2);
  EXPECT_GT(Listen(0.2), audible);
  Sound::SetSwitch("Mood", "none", emitter);
  Wait(0.3);
  EXPECT_LT(Listen(0.2), silent);
  // With no mood chosen the event is silent but goes on.
  EXPECT_TRUE(Sound::IsPlaying("Music", emitter));
}

TEST_F(SoundTest, ASharedBankStaysUntilItsLastHolderLeavesIt) {
  Sound::LoadBank("Level");
  Sound::LoadBank("Level");
  // The bank is loaded in the background, so this waits up to about a second for it.
  for (int i = 0; i < 1000 && !Sound::IsBankReady("Level"); ++i) usleep(1000);
  Sound::UnloadBank("Level");
  // Two loads and one unload leave one holder.
  EXPECT_EQ(Sound::LoadedBanks().at("Level"), 1);
  EXPECT_TRUE(Sound::IsBankReady("Level"));
  Sound::Post("Banked", emitter);
  Frames();
  Sound::UnloadBank("Level");
  EXPECT_TRUE(Sound::LoadedBanks().empty());
  EXPECT_GT(Listen(0.3), audible);  // what plays is held by its playing
}

TEST_F(SoundTest, LoopsOfADestroyedObjectFadeOut) {
  Sound::Post("Loop", emitter);
  Wait(0.2);
  Destroy(emitter);
  Wait(0.5);
  EXPECT_LT(Listen(0.2), silent);
}

TEST_F(SoundTest, AnAudioSourcePlaysItsClipAsItIs) {
  AudioClip clip;
  clip.path = "sound/tone.ogg";
  EXPECT_NEAR(clip.Length(), 1, 0.01f);
  auto& source = Make<AudioSource>();
  source.clip = &clip;
  source.Play();
  EXPECT_TRUE(source.IsPlaying());
  float full = Listen(0.4);
  source.volume = 0.25f;
  Wait(0.05);
  EXPECT_NEAR(Listen(0.2) / full, 0.25f, 0.05f);
  // Together with the 0.65 seconds before, this goes past the clip's one second. The loop below
  // then runs 2 seconds, longer than the clip, and must still be playing.
  Wait(0.6);
  EXPECT_FALSE(source.IsPlaying());
  source.loop = true;
  source.Play();
  Wait(2);
  EXPECT_TRUE(source.IsPlaying());
  source.object->SetActive(false);
  Wait(0.05);
  EXPECT_LT(Listen(0.2), silent);
}

// As in most tests and plays: its file is not decoded.
TEST_F(World, ASoundThatNobodyHearsLastsAsLong) {
  Content::LayOver("tests/engine/audio/content");
  Background::SetExact(true);
  auto& ear = Make<Ear>();
  Sound::Post("Tone", ear.object, {&ear, &Ear::OnSoundEnded});
  // 0.9 seconds, then 1.1 in all: the same limits as for the tone that is recorded.
  Frames(54);
  EXPECT_EQ(ear.ended, 0);
  Frames(12);
  EXPECT_EQ(ear.ended, 1);

  Sound::Post("Loop", ear.object);
  ExpectError("starts before the first sound");
  SoundRecorder::Start();
  Background::SetExact(false);
  Background::WaitForAll();  // a sound that is still being read must find its file
  Content::Refresh();
}

class SoundCardTest : public World {
 protected:
  void SetUp() override {
    World::SetUp();
    // Set before the first sound opens a card, so that the test needs no real one.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    Content::LayOver("tests/engine/audio/content");
    AllowError("nowhere.ogg is missing");
  }
  void TearDown() override {
    World::TearDown();
    Content::Refresh();
    unsetenv("SDL_AUDIODRIVER");
  }
  /// 0 for none.
  static SDL_AudioDeviceID PlayingCard() {
    // SDL numbers the devices opened by SDL_OpenAudioDevice from 2; 1 is kept for the older
    // SDL_OpenAudio.
    constexpr SDL_AudioDeviceID first = 2, last = 16;
    for (SDL_AudioDeviceID card = first; card <= last; ++card) {
      if (SDL_GetAudioDeviceStatus(card) == SDL_AUDIO_PLAYING) return card;
    }
    return 0;
  }
};

TEST_F(SoundCardTest, WhatPlaysOutlivesItsCardAndIsHeardFromTheNextOne) {
  Sound::Post("Loop", SceneObject::Create("Emitter"));
  ASSERT_TRUE(PlayingCard());
  SDL_CloseAudioDevice(PlayingCard());  // as if it was unplugged
  Frames();
  EXPECT_FALSE(PlayingCard());
  // A new card may take some frames to open, so this looks after each one and gives up after 1000.
  for (int frame = 0; frame < 1000 && !PlayingCard(); ++frame) Frames(), usleep(1000);
  EXPECT_TRUE(PlayingCard());
  // No object given means on any object.
  EXPECT_TRUE(Sound::IsPlaying("Loop", nullptr));
}

}  // namespace
