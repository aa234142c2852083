/*
 * Plays the game's sound code in a world that advances frame by frame and checks what comes out:
 * mixer parameters, recorded loudness, the number of posted events and the values that actions
 * report. The fixture starts the recorder and adds the sound components while the world is built,
 * so a test begins with a live sound manager. A test then changes a setting, runs an action or
 * moves an object, steps a number of frames and reads the result. Frames are the clock here, 60 to
 * the second, so the frame counts below are durations.
 */
#include "engine/audio/SoundRecorder.h"
#include "engine/physics/Rigidbody2D.h"
#include "game/core/saves/GameSettings.h"
#include "game/scripting/actions/sound/AudioActions.h"
#include "game/services/sound/AudioProperties.h"
#include "game/services/sound/SmallSoundEmitters.h"
#include "game/services/sound/SoundManager.h"
#include "tests/support/PlayerWorld.h"

using namespace VesperinYsra;

namespace {

class GameSoundTest : public PlayerWorld {
 protected:
  SoundManager& sound() { return *SoundManager::Instance; }
  void SetUp() override {
    PlayerWorld::SetUp();
    Frames();
  }
  // The recorder starts before the managers are added, so that nothing they play is missing from
  // the recording.
  void AddManagers(SceneObject& group) override {
    SoundRecorder::Start();
    PlayerWorld::AddManagers(group);
    group.AddComponent<AudioProperties>();
    group.AddComponent<SoundManager>();
  }
  /// After the glide that each change takes.
  static float Heard(const char* parameter, Ref<SceneObject> emitter = nullptr) {
    // Six frames are a tenth of a second. A value read without this wait could still be on its way
    // from the old one.
    Frames(6);
    return Sound::Parameter(parameter, emitter);
  }
};

// These parameters share one expected value in the volume test. Music and main volume are left out
// because they are checked with values of their own.
constexpr const char* effects[] = {"rtpc_mixer_dialog_volume",      "rtpc_mixer_reverb_volume",
                                   "rtpc_mixer_sfx_volume",         "rtpc_mixer_ambience_volume",
                                   "rtpc_mixer_foley_volume",       "rtpc_mixer_voiceOver_volume",
                                   "rtpc_mixer_environment_volume", "rtpc_mixer_ui_volume"};

}  // namespace

TEST_F(GameSoundTest, TheUsersVolumesReachTheMixer) {
  GameManager::GameSettings().SetMusicVolume(0.2f);
  GameManager::GameSettings().SetDialogueVolume(0.5f);
  // A setting from 0 to 1 becomes a mixer value from 0 to 150: 0.5 gives 75, and the 0.2 for music
  // gives 30 below.
  for (const char* name : effects) EXPECT_FLOAT_EQ(Heard(name), 75) << name;
  EXPECT_FLOAT_EQ(Heard("rtpc_mixer_music_volume"), 30);

  SoundRtpc music;
  music.scope = SoundScope::Global;
  music.rtpcID = "rtpc_mixer_music_volume";
  // A script's music value is scaled by the user's setting, so 100 at a volume of 0.2 arrives as
  // 20. The main volume, set next with the same 100, arrives unchanged.
  music.rtpcValue = 100;
  music.ExecuteAction(*sound().object);
  EXPECT_FLOAT_EQ(Heard("rtpc_mixer_music_volume"), 20);
  music.rtpcID = "rtpc_main_volume";
  music.ExecuteAction(*sound().object);
  EXPECT_FLOAT_EQ(Heard("rtpc_main_volume"), 100);
}

TEST_F(GameSoundTest, TheNewerFadeHasTheLastWord) {
  GameManager::GameSettings().SetMasterVolume(1);
  GameManager::SetTimeScale(0);  // loads stop the game's time
  // The fade has to run although the time scale is 0. After 60 of its 120 frames the volume should
  // be about half of 150.
  sound().FadeOutMasterVolume(2);
  Frames(60);
  // Read directly, because the six frames in Heard would move the fade on by 7.5, nearly the whole
  // tolerance.
  EXPECT_NEAR(Sound::Parameter("rtpc_main_volume"), 75, 8);
  sound().FadeInMasterVolume(0.5f);
  // Two seconds outlast both the new fade and the second that was left of the old one. If the old
  // fade were still running, it would have pulled the volume to 0 by now.
  Frames(120);
  EXPECT_FLOAT_EQ(Heard("rtpc_main_volume"), 150);
}

TEST_F(GameSoundTest, TheSameMusicPlaysAgainInTheNextGame) {
  SoundSwitch calm;
  calm.groupID = "Chapter1";
  calm.valueID = "Music_calm";
  calm.targetObjectType = SoundGameObjectType::Global;
  const auto loudness = [] {
    Frames(180);
    // Samples divided by the rate give the seconds recorded so far. Only the last half second is
    // measured, so sound from before the wait doesn't count.
    const double now = double(SoundRecorder::Heard().left.size()) / SoundRecording::rate;
    return SoundRecorder::Heard().Loudness(now - 0.5, now);
  };
  calm.ExecuteAction(*sound().object);
  sound().PlayMusicEvent();
  EXPECT_GT(loudness(), 0.001f);
  Game().PerformHardLoadReset();
  EXPECT_LT(loudness(), 0.0001f);
  // The order is the reverse of the first game's: here the event is posted before the switch is
  // set, and music must be heard either way.
  sound().PlayMusicEvent();
  calm.ExecuteAction(*sound().object);
  EXPECT_GT(loudness(), 0.001f);
}

TEST_F(GameSoundTest, AnActionIsDoneWhenItsSoundHasEnded) {
  auto& bell = Make<EventAction_Sound_CallEvent>("Bell");
  bell.w_event.eventID = "Play_Bell";
  int done = 0;
  bell.ActionIsDone.Add(&bell, [&](GameAction&) { ++done; });

  // A scene that was just loaded sets itself up in silence.
  sound().ActivateSoundSuppressionOnLoad(bell.object->GetScene()->name);
  bell.Activate();
  EXPECT_TRUE(bell.IsSuppresed);
  // Just over four seconds outlast the suppression, as the next activation plays. The suppressed
  // one must not report that it is done, even late.
  Frames(4 * 60 + 2);
  EXPECT_EQ(done, 0);

  bell.Activate();
  EXPECT_TRUE(bell.IsPlaying);
  EXPECT_TRUE(Sound::IsPlaying("Play_Bell", *bell.object));
  Until([&] { return done == 1; }, 20);
  EXPECT_FALSE(bell.IsPlaying);
}

TEST_F(GameSoundTest, HalfASecondOfFadeIsHalfASecond) {
  SceneObject& lamp = SceneObject::Create("Lamp");
  SoundEvent hum;
  hum.eventID = "Play_Anima_Hum_Loop";
  int ended = 0;
  hum.EndOfEventCallback = Reply<>(&lamp, [&] { ++ended; });
  hum.ExecuteAction(lamp);
  Frames(30);
  // The same event object now acts on the hum that is already playing instead of starting another,
  // and takes half a second to end it.
  hum.enableActionOnEvent = true;
  hum.transitionDuration = 0.5f;
  hum.ExecuteAction(lamp);
  // 24 frames are 0.4 s, too early for the end. The next 12 make it 0.6 s, by which time the
  // callback must have run exactly once.
  Frames(24);
  EXPECT_EQ(ended, 0);
  Frames(12);
  EXPECT_EQ(ended, 1);
}

TEST_F(GameSoundTest, AThingTellsWhereItIsFromHerAndFromHerEars) {
  Block(-20, 0, 60, 1);
  Stand(0);
  auto& lamp = SceneObject::Create("Lamp").AddComponent<AudioProperties>();
  lamp.sendYsraPanning = lamp.sendRolloff = true;
  // In this mode the values are brought up to date when an event is sent, which is why each row
  // moves the lamp first and then posts.
  lamp.updateMode = AudioProperties::PositioningUpdateMode::BeforePostingAction;
  // Panning is 50 at her position and moves by 50 over 15 units, so 1 unit gives 53.3 and -7.5
  // gives 25. Beyond 15 it stays at 100. A rolloff of -1 marks a row where it isn't checked.
  struct {
    float x, panning, rolloff;
  } cases[] = {{0, 50, 100}, {15, 100, 0}, {40, 100, 0}, {-7.5f, 25, -1}, {1, 53.3f, 100}};
  for (const auto& row : cases) {
    lamp.transform->SetPosition(Vector2{X() + row.x, 1.6f});
    lamp.SendEvent("Play_Lamp_On");
    Frames();
    EXPECT_NEAR(lamp.ysraPanningRTPC, row.panning, 0.2f) << row.x;
    if (row.rolloff >= 0) EXPECT_NEAR(lamp.rolloffRTPC, row.rolloff, 0.1f) << row.x;
  }
}

TEST_F(GameSoundTest, HerClipsMakeHerSteps) {
  Block(-20, 0, 60, 1);
  Stand(0);
  input.Push("Horizontal", 1);
  Until([&] {
    return Sound::IsPlaying("Play_Step", *ysra->object) || Sound::IsPlaying("Play_Step_Run", *ysra->object);
  });
}

TEST_F(GameSoundTest, AHarderImpactIsLouder) {
  Block(-20, 0, 60, 1);
  SceneObject& crate = SceneObject::Create("Crate");
  crate.GetTransform().SetPosition(Vector2{0, 2});
  crate.AddComponent<Rigidbody2D>();
  crate.AddComponent<BoxCollider2D>();
  auto& speed = crate.AddComponent<EventAction_Sound_SetRtpc>();
  speed.w_rtpc.rtpcID = "rtpc_impact_velocity";
  auto& impact = crate.AddComponent<AudioImpact>();
  // The impact writes its speed into this action's value, so the first value above 0 marks the
  // landing.
  impact.impactRtpc = speed;
  Until([&] { return speed.w_rtpc.rtpcValue > 0; });
  // 1.5 units down: the speed is the root of 2 × 9.81 × 1.5.
  EXPECT_NEAR(speed.w_rtpc.rtpcValue, 50 * 5.42f, 15);
}

TEST_F(GameSoundTest, WhatSoundsAgainAndAgainIsQuietWhenItIsSwitchedOff) {
  auto& chime = Make<EventAction_Sound_CallEvent>("Chime");
  chime.w_event.eventID = "Play_Bell";
  auto& emitter = Make<ParticleSoundEmitter>("Clock");
  // The first post comes at 0.25 s and the next at 0.75 s, which makes two in the first second.
  // Left on, the clock would post at 1.25 and 1.75 s as well.
  emitter.modules = {{.loop = true, .loopDuration = 0.5f, .loopOffset = 0.25f, .soundEvent = chime}};
  Frames(60);
  EXPECT_EQ(Sound::TimesPosted("Play_Bell"), 2);
  emitter.SetEnabled(false);
  Frames(60);
  EXPECT_EQ(Sound::TimesPosted("Play_Bell"), 2);
}

TEST_F(GameSoundTest, ARoomIsHeardLessTowardsItsEnds) {
  SceneObject& place = SceneObject::Create("Hall");
  place.AddComponent<BoxCollider2D>().size = {10, 4};
  auto& room = place.AddComponent<SoundReverbZone>();
  room.leftFadeRange = 0.2f;
  struct {
    // The box reaches from -5 to 5. A left fade range of 0.2 is a share of its width, 2 units, so
    // -4 lies halfway through the fade and gives 0.5. The right side has no fade and drops
    // straight from 1 to 0.
    float x, heard;
  } cases[] = {{-6, 0}, {-4, 0.5f}, {0, 1}, {4.9f, 1}, {5.1f, 0}};
  // The height of 50 is far outside the box, which is 4 high: only the horizontal position counts.
  for (const auto& row : cases)
    EXPECT_NEAR(room.GetAuxSendValueForPosition({row.x, 50, 0}), row.heard, 0.001f);
}
