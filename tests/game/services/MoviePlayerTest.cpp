/*
 * Plays a short film through the MoviePlayer of the overlay and checks its clock, its picture and
 * what it tells its listeners. The fixture copies the film into a content folder and writes
 * started and stopped events into one string, which Told() compares in order. The tests cover a
 * film that ends, one that is stopped and one that is missing.
 */
#include "engine/audio/SoundRecorder.h"
#include "engine/scene/Content.h"
#include "engine/scene/ObjectBuilder.h"
#include "engine/ui/Graphic.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/movies/VideoPlayerBackend.h"
#include "game/services/overlay/GraphicsManager.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;

namespace {

class MoviePlayerTest : public GameWorld {
 protected:
  void SetUp() override {
    // Ten seconds long.
    content = temporary.path / "content";
    std::filesystem::create_directories(content / "Movies/Android");
    std::filesystem::copy_file("tests/engine/video/flashes.mkv", content / "Movies/Android/Flashes.mkv",
                               std::filesystem::copy_options::overwrite_existing);
    Content::LayOver(content);
    GameWorld::SetUp();
    SoundRecorder::Start();  // films go as exactly as in plays
    player = GraphicsManager::Instance->moviePlayer;
    screen = player->FullscreenImage();
    player->StartedPlayingMovie.Add(player.Get(),
                                    [this](bool full) { told += full ? "started full " : "started "; });
    player->StoppedPlayingMovie.Add(player.Get(), [this] { told += "stopped "; });
  }
  void TearDown() override {
    GameWorld::TearDown();
    Content::Refresh();
  }
  void AddManagers(SceneObject& managers) override {
    Copy(Template::Named("overlay/Overlay"), &managers.GetTransform());
  }
  // Empties the record as it hands it over, so each check sees just what was told since the last
  // one.
  std::string Told() { return std::exchange(told, ""); }

  std::filesystem::path content;
  Ref<MoviePlayer> player;
  Ref<RawImage> screen;
  std::string told;
};

}  // namespace

TEST_F(MoviePlayerTest, AFilmFillsTheScreenUntilItsEnd) {
  Frames(60);
  EXPECT_TRUE(player->Backend()->FlippingCheckComplete);
  EXPECT_FALSE(player->Backend()->FlipVideo);
  player->PlayMovie("Flashes");
  EXPECT_TRUE(player->isPlaying);
  Frames(30);
  EXPECT_TRUE(player->isPlayingFullScreen());
  EXPECT_NEAR(player->GetCurrentTime(), 0.5f, 0.1f);
  // While paused the clock reads 0, though the place in the film is kept.
  player->PauseMovie();
  Frames(30);
  EXPECT_EQ(player->GetCurrentTime(), 0);
  player->ResumeMovie();
  // 580 frames are 9.67 seconds. With the 0.5 played before the pause that makes 10.17, just past
  // the end; a film begun anew would still be running.
  Frames(580);
  EXPECT_FALSE(player->isPlaying);
  EXPECT_FALSE(screen->IsEnabled());
  EXPECT_EQ(Told(), "started full stopped ");
}

TEST_F(MoviePlayerTest, AStoppedFilmTellsItTwice) {
  RawImage& picture = Make<RawImage>("Picture on the wall");
  // Nothing is playing yet, so stopping must stay silent.
  player->StopMovie();
  EXPECT_EQ(Told(), "");
  player->PlayMovie("Flashes", picture);  // before the decoder was checked: that is over now
  EXPECT_TRUE(player->Backend()->FlippingCheckComplete);
  Frames(10);
  EXPECT_FALSE(player->isPlayingFullScreen());
  player->StopMovie();
  EXPECT_EQ(Told(), "started stopped stopped ");
  EXPECT_TRUE(picture.IsEnabled()) << "its last picture stays";
}

TEST_F(MoviePlayerTest, AMissingFilmGoesOnAtOnce) {
  ExpectError("the name of the movie is missing");
  ExpectError("Nowhere.mkv cannot be played");
  Frames(60);
  // Looping must not make a film that cannot be opened start over and over: it ends within three
  // frames either way.
  for (const bool loops : {false, true}) {
    player->shouldLoop = loops;
    player->PlayMovie("Nowhere");
    EXPECT_TRUE(player->isPlaying);
    Frames(3);
    EXPECT_FALSE(player->isPlaying);
    EXPECT_EQ(Told(), "started full stopped ");
  }
  player->PlayMovie("");
  EXPECT_FALSE(player->isPlaying);
  EXPECT_TRUE(Logged("the name of the movie is missing"));
}
