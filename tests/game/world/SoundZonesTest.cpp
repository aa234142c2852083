/*
 * Runs every sound record twice, as a zone that she walks into and as an action that is called;
 * the test parameter chooses which. Place writes the sound script, builds the level and starts the
 * recorder, so it has to come before Run. Whether a hum was silenced is judged from the recording,
 * the other effects from what Sound reports.
 */
#include "engine/audio/Sound.h"
#include "engine/audio/SoundRecorder.h"
#include "game/scripting/EventAction.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;

namespace {

/// Added to the sounds of the game: a hum that a state and a switch can silence.
constexpr const char* humScript = R"(
bus test_bus
switch TestSwitch on off
state TestState over 0.05
  loud
  quiet test_bus 0
sound test_hum file house/anima_hum.ogg
  bus test_bus
  bank TestBank
  loop
event Test_Hum follow TestSwitch on=test_hum over 0.05
)";

/// The same record, run by a zone that she walks into or by an action.
class SoundZonesTest : public LevelWorld, public testing::WithParamInterface<bool> {
 protected:
  // The argument starts with the end of a class name: "SetState ..." becomes
  // Interactable_Sound_SetState or EventAction_Sound_SetState. The script must be written before
  // Level is called.
  void Place(const std::string& kindAndRecord) {
    std::filesystem::create_directories(folder / "level/sound");
    const std::string script = Content::ReadFile("sound/sounds") + humScript;
    std::ofstream(folder / "level/sound/sounds") << script;
    Level(
        "Ground: at 0 -0.5 BoxCollider2D size=20 1\nPlace: at 2 1 layer Audio\n"
        "  BoxCollider2D isTrigger=true size=1 2\n  " +
        std::string(GetParam() ? "Interactable_Sound_" : "EventAction_Sound_") + kindAndRecord);
    SoundRecorder::Start();
    Stand(0);
  }
  void Run() {
    if (!GetParam()) return The<EventAction>("Place").Activate();
    input.Push("Horizontal", 1);
    // The zone reaches from 1.5 to 2.5, so past 2 she is well inside it.
    Until([this] { return X() > 2; });
    input.LetGo("Horizontal");
  }
  static Ref<SceneObject> Emitter() { return SceneObject::FindByPath("Place"); }
  void ExpectHumToFallSilent() {
    // The hum plays before the record runs, so the change must reach a sound that is already
    // going.
    Sound::Post("Test_Hum", Emitter());
    const float before = Loudness();
    Run();
    EXPECT_LT(Loudness(), before / 10);
  }
  static float Loudness() {
    // This second lets fades of 0.05 pass, and only its last 0.2 seconds are measured, so louder
    // sound from before does not count.
    Frames(60);
    const SoundRecording& heard = SoundRecorder::Heard();
    const double now = double(heard.left.size()) / SoundRecording::rate;
    return heard.Loudness(now - 0.2, now);
  }
};
INSTANTIATE_TEST_SUITE_P(ByActionOrZone, SoundZonesTest, testing::Bool());

TEST_P(SoundZonesTest, AStateIsSet) {
  Place("SetState w_state=(groupID=TestState valueID=quiet)");
  ExpectHumToFallSilent();
}

TEST_P(SoundZonesTest, ASwitchIsSet) {
  Place("SetSwitch w_switch=(groupID=TestSwitch valueID=off)");
  ExpectHumToFallSilent();
}

TEST_P(SoundZonesTest, AMusicTriggerIsPosted) {
  Place("MusicTrigger w_trigger=(triggerID=Test_Hum)");
  EXPECT_FALSE(Sound::IsPlaying("Test_Hum", Emitter()));
  Run();
  EXPECT_TRUE(Sound::IsPlaying("Test_Hum", Emitter()));
}

TEST_P(SoundZonesTest, ABankIsHeldUntilItsPlaceIsGone) {
  Place("Bank w_bank=(bankName=TestBank)");
  EXPECT_FALSE(Sound::LoadedBanks().contains("TestBank"));
  Run();
  EXPECT_TRUE(Sound::LoadedBanks().contains("TestBank"));
  Destroy(Emitter());
  Frames();
  EXPECT_FALSE(Sound::LoadedBanks().contains("TestBank"));
}

}  // namespace
