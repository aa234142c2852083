/*
 * Plays a film with a flash and a tone in each second through the engine's frame loop and checks
 * that pictures, sound and events come when they should. The player's events go to a spectator
 * component, which counts them and notes when a flash is first seen; the tones are found
 * afterwards in the recorded sound. Both are timed by the length of that recording, so they can be
 * compared without a real clock. The fixture makes a new world, player and spectator for each
 * test.
 */
#include "engine/video/VideoPlayer.h"

#include <cmath>
#include <filesystem>
#include <random>

#include "engine/audio/SoundRecorder.h"
#include "engine/platform/Platform.h"
#include "engine/render/Texture.h"
#include "engine/scene/Content.h"
#include "tests/support/World.h"

using namespace engine;

namespace {

// Ten seconds, 30 pictures a second. In the first fifth of each second the
// picture is white and a tone sounds.
constexpr const char* film = "flashes.mkv";

struct Spectator : Component {
  int frames = 0, ends = 0, failures = 0, lastFrame = -1;
  std::vector<double> flashes;  // on the recording's clock
  bool wasWhite = false;

  void Watch(VideoPlayer& player) {
    player.FrameReady.Add(this, &Spectator::OnFrameReady);
    player.Ended.Add(this, [this](VideoPlayer&) { ++ends; });
    player.Failed.Add(this, [this](VideoPlayer&, const std::string&) { ++failures; });
  }
  void OnFrameReady(VideoPlayer& player, int frame) {
    ++frames;
    lastFrame = frame;
    bool isWhite = player.Picture()->GetTexel(80, 45).r > 0.5f;
    // A flash lasts six pictures, a fifth of 30, and only the first one after a dark one is noted.
    if (isWhite && !wasWhite) flashes.push_back(Now());
    wasWhite = isWhite;
  }
  static double Now() { return double(SoundRecorder::Heard().left.size()) / SoundRecording::rate; }
};
COMPONENT(Spectator, Component) {}

class VideoPlayerTest : public World {
 protected:
  void SetUp() override {
    World::SetUp();
    Content::LayOver("tests/engine/video");
    SoundRecorder::Start();
    player = &Make<VideoPlayer>("Player");
    player->file = film;
    spectator = &Make<Spectator>("Spectator");
    spectator->Watch(*player);
  }
  void TearDown() override {
    World::TearDown();
    Content::Refresh();
  }
  void PlayToEnd(double frameSeconds) {
    player->Play();
    EXPECT_TRUE(player->IsPlaying());
    // The limit keeps a film that never ends from hanging the test: at 60 frames a second 1000
    // frames are 16.7 s, more than the film's ten.
    for (int i = 0; i < 1000 && player->IsPlaying(); ++i) FrameLoop::Run(frameSeconds);
  }
  static std::vector<double> Tones() {
    std::vector<double> begins;
    const SoundRecording& heard = SoundRecorder::Heard();
    bool wasLoud = false;
    constexpr double window = 0.002;
    for (double at = 0; at < Spectator::Now(); at += window) {
      bool isLoud = heard.Loudness(at, at + window) > 0.02f;
      // Tones begin a second apart, so a loud window less than half a second after the last
      // beginning still belongs to the same tone.
      if (isLoud && !wasLoud && (begins.empty() || at - begins.back() > 0.5)) begins.push_back(at);
      wasLoud = isLoud;
    }
    return begins;
  }

  Ref<VideoPlayer> player;
  Ref<Spectator> spectator;
};

TEST_F(VideoPlayerTest, SoundAndPictureStayTogetherToTheEnd) {
  struct {
    const char* machine;
    double frameSeconds;
  } cases[] = {{"idle", 1.0 / 60}, {"busy", 1.0 / 14}};
  for (const auto& row : cases) {
    TearDown();
    SetUp();
    PlayToEnd(row.frameSeconds);
    EXPECT_EQ(spectator->ends, 1) << row.machine;
    EXPECT_FALSE(player->IsPlaying());
    EXPECT_NEAR(Spectator::Now(), 10, 0.1 + 3 * row.frameSeconds) << row.machine;
    std::vector<double> tones = Tones();
    ASSERT_EQ(tones.size(), 10u) << row.machine;
    ASSERT_EQ(spectator->flashes.size(), 10u) << row.machine;
    for (size_t i = 0; i < tones.size(); ++i) {
      // A flash is seen only when a frame runs, up to one frame late, and a tone is found in
      // windows of 2 ms: at 14 frames a second 0.071 + 0.004 s are allowed.
      EXPECT_NEAR(tones[i], spectator->flashes[i], row.frameSeconds + 0.004)
          << row.machine << ", second " << i;
    }
  }
}

TEST_F(VideoPlayerTest, AFilmThatCannotBePlayedEndsLikeOneThatWasWatched) {
  ExpectError("cannot be played");
  for (const char* file : {"nowhere.mkv", "VideoPlayerTest.cpp", ""}) {
    spectator->ends = spectator->frames = spectator->failures = 0;
    log.clear();
    player->file = file;
    player->Play();
    // Play does not fail at once. The film counts as playing until frames have run; then one black
    // picture, one failure and one end arrive, so whoever waits for the end can go on.
    EXPECT_TRUE(player->IsPlaying()) << file;
    EXPECT_EQ(spectator->ends, 0) << file;
    Frames(2);
    EXPECT_EQ(spectator->ends, 1) << file;
    EXPECT_EQ(spectator->frames, 1) << file;
    EXPECT_EQ(spectator->failures, 1) << file;
    EXPECT_FALSE(player->IsPlaying()) << file;
    EXPECT_EQ(player->Picture()->GetTexel(0, 0), Color::Black());
    EXPECT_EQ(log.size(), 1u) << file;
  }
}

TEST_F(VideoPlayerTest, AnotherFilmCanTakeThePlaceOfOneThatFails) {
  ExpectError("cannot be played");
  player->file = "nowhere.mkv";
  player->Failed.Add(spectator.Get(), [&](VideoPlayer&, const std::string&) {
    player->Stop();
    player->file = film;
    player->Play();
  });
  player->Play();
  Frames(60);
  EXPECT_TRUE(player->IsPlaying());
  EXPECT_NEAR(spectator->lastFrame, 29, 2);
  EXPECT_EQ(spectator->ends, 0);
}

// Bytes changed at random: each plays what can be seen of it and ends, also as a loop without a picture.
TEST_F(VideoPlayerTest, DamagedFilmsEnd) {
  ExpectError("damaged.mkv cannot be played");
  const std::string whole = ReadWholeFile(Content::Find(film));
  const std::filesystem::path folder = temporary.path;
  std::filesystem::create_directories(folder);
  Content::LayOver(folder);
  player->file = "damaged.mkv";
  std::minstd_rand chance(3);
  for (int round = 0; round < 30; ++round) {
    // Rounds 0, 3, 6 and so on cut the film off at a random length, which may be nothing; the
    // others keep it whole.
    std::string damaged = whole.substr(0, round % 3 ? whole.size() : chance() % whole.size());
    // Where the file describes itself, and anywhere.
    for (unsigned i = 0; i < 1 + chance() % 20 && !damaged.empty(); ++i) {
      damaged[chance() % (i % 2 ? damaged.size() : std::min<size_t>(damaged.size(), 600))] = char(chance());
    }
    WriteFileSafely(folder / "damaged.mkv", damaged);
    player->loop = round % 2;
    player->Play();
    // At 0.1 s a frame a loop gets 12 s, enough to begin a second round of a whole film, and other
    // films get at most 60 s to end by themselves.
    for (int i = 0; i < (player->loop ? 120 : 600) && player->IsPlaying(); ++i) FrameLoop::Run(0.1);
    EXPECT_TRUE(player->loop || !player->IsPlaying()) << "film " << round;
    player->Stop();
  }
}

TEST_F(VideoPlayerTest, SeeksPausesAndGoesOn) {
  player->Prepare();
  player->SeekFrame(125);
  player->Play();
  player->Pause();
  Frames(3);
  EXPECT_EQ(spectator->lastFrame, 125);
  EXPECT_EQ(spectator->frames, 1);
  player->Play();
  Frames(60);
  EXPECT_NEAR(player->PlayedSeconds(), 125 / 30.0 + 1, 0.05);
  player->Pause();
  Frames(60);
  EXPECT_NEAR(player->PlayedSeconds(), 125 / 30.0 + 1, 0.05);
  player->Seek(2);
  Frames(2);
  // A seek shows its picture also while the film is paused: 2 s at 30 pictures a second is picture
  // 60.
  EXPECT_EQ(spectator->lastFrame, 60);
}

TEST_F(VideoPlayerTest, AFilmThatBeginsAnewGoesByItsNewSound) {
  player->Play();
  Frames(120);
  player->Seek(0);
  Frames(60);
  // The two seconds of sound from before the seek must not count: it is 1 and not 3.
  EXPECT_NEAR(player->PlayedSeconds(), 1, 0.05);
}

TEST_F(VideoPlayerTest, ALoopGoesOnUntilItIsStopped) {
  player->loop = true;
  player->Play();
  Frames(60 * 25);
  EXPECT_TRUE(player->IsPlaying());
  // 25 s are two whole rounds of ten seconds and five seconds of the third.
  EXPECT_EQ(spectator->ends, 2);
  EXPECT_NEAR(player->PlayedSeconds(), 5, 0.2);
  player->Stop();
  Frames(3);
  EXPECT_EQ(spectator->ends, 2);
  EXPECT_EQ(player->PlayedSeconds(), 0);
}

TEST_F(VideoPlayerTest, ALoopCanBeStoppedWhenARoundEnds) {
  player->loop = true;
  player->Ended.Add(spectator.Get(), [](VideoPlayer& player) { player.Stop(); });
  player->Play();
  Frames(60 * 12);
  EXPECT_FALSE(player->IsPlaying());
  EXPECT_EQ(spectator->lastFrame, 299) << "no picture comes after it was stopped";
}

}  // namespace
