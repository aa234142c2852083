/*
 * Runs dialogues in a stage scene with the real managers and Ysra, while a second scene called
 * Level brings the talks. SetUp starts the game on the stage; a test then calls Add, waits with
 * Until, answers with Choose, and checks with ExpectAllGivenBack that movement, time scale and
 * overlay are released. Most helpers read the managers' shared instances, so they need the started
 * game.
 */
#pragma once

#include <functional>

#include "engine/platform/Platform.h"
#include "engine/ui/Text.h"
#include "game/core/GameManager.h"
#include "game/core/Manager.h"
#include "game/core/saves/SaveManager.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/overlay/GraphicsManager.h"
#include "tests/support/ContentWorld.h"

namespace VesperinYsra {

/// The real managers and Ysra, and levels with talks that come and go beside them.
class TalkWorld : public ContentWorld {
 protected:
  using Answer = DialogAnswers::AnswerState;
  static constexpr auto provisional = KeyValueData::KeyType::Provisional;

  void SetUp() override {
    ContentWorld::SetUp();
    Folders::SetData(folder / "data");
    // ContentWorld::TearDown switches this off again.
    Background::SetExact(true);
    File("scenes/Stage.scene",
         "Manager: managers/Manager\nYsra: people/Ysra\nCameraRig: camera/CameraRig\n"
         "Ground: at 0 -0.5 BoxCollider2D size=20 1\n");
    Manager::StartGame("Stage");
    Frames(120);
  }

  void Add(const std::string& text) {
    // Each added level takes the same file and scene name, and Unload goes by that name.
    File("scenes/Level.scene", text);
    Scenes::LoadNow("Level", LoadMode::Add);
    Frames();
  }
  static void Unload() {
    // Without an operation to wait for, the loop ends at once.
    const Ref<SceneOperation> unload = Scenes::Unload("Level");
    while (unload && !unload->isDone) Frames();
    Frames();
  }
  template <class T = PlayingDialogEvent>
  static T& The(std::string_view path) {
    return *SceneObject::FindByPath(path)->GetComponent<T>();
  }
  static bool Until(const std::function<bool()>& holds) {
    // Gives up after 1800 frames, which is 30 seconds at 60 a second. It reports the outcome
    // instead of failing the test, and asks the condition once more at the end, so a condition
    // should have no side effects.
    for (int frame = 0; frame < 1800 && !holds(); ++frame) Frames();
    return holds();
  }
  static GraphicsManager& Overlay() { return *GraphicsManager::Instance; }
  static bool IsLocked() { return PlayerBehaviour::Instance->PlayerMovementLocked(); }
  static bool IsAsked() { return Overlay().dialogAnswers->Active; }
  static std::string Current() {
    const Ref<PlayingDialogEvent> node = DialogManager::Instance->CurrentDialog;
    return node ? node->object->name : "";
  }
  static void Choose(Answer side) {
    // A failed assertion leaves only this function; the calling test goes on.
    ASSERT_TRUE(Until(IsAsked));
    Overlay().dialogAnswers->ChoseAnswer(side);
  }
  static void FastForward() {
    Overlay().skipButtonActivated = true;
    Overlay().ShowSkipButton();
    GameManager::SetTimeScale(3);
  }
  static void ExpectAllGivenBack() {
    EXPECT_FALSE(IsLocked());
    EXPECT_EQ(GameManager::TimeScale(), 1);
    EXPECT_FALSE(IsAsked());
    EXPECT_FALSE(DialogManager::Instance->DialogPlaying());
    EXPECT_FALSE(GameManager::Instance->CurrentPlayingEvent);
    // Joined so that one check covers both: neither a current dialogue nor a subtitle may be left,
    // and a failure shows the remaining text.
    EXPECT_EQ(Current() + Overlay().subtitles->text, "");
  }

  static constexpr const char* question = R"(Talk: talks/Example_Question
  PlayingDialogEvent answer1=(answerDialog=Left) answer2=(answerDialog=Right)
  + Left: talks/Example_Noted
    PlayingDialogEvent startAfter=0.3
  + Right: props/talks/by-script
)";
};

}  // namespace VesperinYsra
