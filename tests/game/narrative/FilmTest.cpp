/*
 * Starts films that lock movement and checks that she gets everything back however they end:
 * stopped, played out, refused for want of an image, or unloaded with their level. A film goes
 * through the overlay's movie player, which is also asked whether it is still playing.
 */
#include "engine/ui/Graphic.h"
#include "game/services/movies/MoviePlayer.h"
#include "tests/support/TalkWorld.h"

using namespace VesperinYsra;

namespace {

using FilmTest = TalkWorld;

TEST_F(FilmTest, AFilmGivesHerBackAtItsEndAndWithItsLevel) {
  for (const bool loops : {false, true}) {
    Add(std::string(
            "Film: PlayingMovieEvent movieName=Intro_final_Part2 lockMovement=true lockCamera=true loop=") +
        (loops ? "true\n" : "false\n"));
    The<PlayingEvent>("Film").Activate();
    Frames(10);
    EXPECT_TRUE(IsLocked());
    // The looping film is ended by taking its level away; the other is stopped, and its level goes
    // after the check.
    loops ? Unload() : Overlay().StopMovie();
    Frames(2);
    ExpectAllGivenBack();
    if (!loops) Unload();
  }
}

TEST_F(FilmTest, AFilmPlaysOnAnImageThatMayGoAwayUnderIt) {
  ExpectError("Cannot play movie!");
  Add(R"(Screen:
  RectTransform
  RawImage off
Film: PlayingMovieEvent movieName=Intro_final_Part2 lockMovement=true targetImageObject=/Screen
Wrong: PlayingMovieEvent movieName=Intro_final_Part2 lockMovement=true targetImageObject=/Film
)");
  // The object Film has no image to play on, so this event fails and mustn't leave a lock behind.
  The<PlayingEvent>("Wrong").Activate();
  ExpectAllGivenBack();

  MoviePlayer& films = *Overlay().moviePlayer;
  for (const bool goesAway : {false, true}) {
    The<PlayingEvent>("Film").Activate();
    ASSERT_TRUE(Until([] { return The<RawImage>("Screen").IsEnabled(); }));
    EXPECT_TRUE(IsLocked() && The<RawImage>("Screen").texture && !films.isPlayingFullScreen());
    if (goesAway) Unload();
    ASSERT_TRUE(Until([&] { return !films.isPlaying; }));
    Frames(2);
    ExpectAllGivenBack();
    EXPECT_TRUE(goesAway || !The<RawImage>("Screen").IsEnabled());
  }
}

}  // namespace
