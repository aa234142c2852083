/*
 * Puts Ysra and her Zuvi into a small level and lets a test drive anima vision against targets
 * that are loaded as a second scene beside it. SetUp writes and loads the level and fills ysra and
 * zuvi, which the other helpers depend on. A test then brings targets, enters anima vision or
 * selects one by keyboard, and can end with ExpectFree, which waits for the default state and
 * checks time scale, player state and selection. NotingTarget gathers its transfer callbacks in
 * one string, so that their order can be compared as text.
 */
#pragma once

#include "game/player/states/PlayerStateZuvi.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/zuvi/device/Zuvi.h"
#include "game/zuvi/targets/ZuviTarget.h"
#include "game/zuvi/view/ZuviView.h"
#include "tests/support/LevelWorld.h"

/// A target that notes what the Zuvi does to it.
class NotingTarget : public VesperinYsra::Animavision::ZuviTarget {
 public:
  // Each note ends in a space, so a start followed by a completion reads "started completed ",
  // with the last space included.
  std::string heard;
  std::function<void()> onStarted, onCompleted;

  void TransferStarted(VesperinYsra::Zuvi&) override { Note("started ", onStarted); }
  void TransferStopped(VesperinYsra::Zuvi&) override { Note("stopped "); }
  void TransferCompleted(VesperinYsra::Zuvi&) override { Note("completed ", onCompleted); }
  engine::Transform& GetTransferPoint() override { return *transform; }

 private:
  void Note(const char* what, const std::function<void()>& then = {}) {
    heard += what;
    // The note comes before the hook, so if the hook sets off another callback the notes still
    // stand in the order of arrival. An empty hook is skipped.
    if (then) then();
  }
};

/// Ysra with a Zuvi that is quick, so that tests need few frames. Targets come in a scene of their own.
class ZuviWorld : public LevelWorld {
 public:
  using Zuvi = VesperinYsra::Zuvi;
  using Amount = Zuvi::AnimaAmount;
  using ZuviState = Zuvi::ZuviState;
  using TargetState = Zuvi::ZuviTargetState;

  Zuvi* zuvi = nullptr;

  void SetUp() override {
    LevelWorld::SetUp();
    Level(R"(
Ysra: people/Ysra
  Zuvi:
    Zuvi active=true animaVistionTimeScaleTransitionTime=0.05 zuviTargetFinderSnapTime=0.03 afterWindUpFillTime=0.08
    - Motes:
CameraRig: camera/CameraRig
Ground: at 0 -0.5 BoxCollider2D size=40 1
)");
    ysra = VesperinYsra::PlayerBehaviour::Instance.Get();
    zuvi = ysra->zuvi.Get();
    input.Use(engine::TestDevices::Kind::Keyboard);
    Frames(20);
  }

  /// In place of those before.
  void Targets(const std::string& text) {
    UnloadTargets();
    // The exchange stores the new text and gives back the old one. The same text twice in a row
    // therefore writes nothing and loads the existing scene again, while a changed text gets a new
    // name: Targets1, then Targets2.
    if (text != std::exchange(targetsText, text)) {
      targetsScene = "Targets" + std::to_string(++sceneCount);
      // The stream is a temporary that closes at the end of this statement, so the file is
      // complete before the content is refreshed.
      std::ofstream(folder / "level/scenes" / (targetsScene + ".scene")) << text;
      engine::Content::Refresh();
      engine::Content::LayOver(folder / "level");
    }
    targets = engine::Scenes::LoadNow(targetsScene, engine::LoadMode::Add);
    Frames(2);
  }
  void UnloadTargets() {
    if (!targets) return;
    engine::Scenes::Unload(targetsScene);
    // Waits until the reference to the scene turns empty, so that old and new targets do not stand
    // there together.
    Until([&] { return !targets; });
  }
  /// Right in front of her hand.
  NotingTarget& OneTarget(TargetState state, float transferTime = 0.2f) {
    Targets(
        "Target: at 2 1.6 layer ZuviTarget\n  BoxCollider2D isTrigger=true\n  NotingTarget transferPoint=.");
    NotingTarget& target = The<NotingTarget>("Target");
    target.state = state;
    target.transferTime = transferTime;
    return target;
  }

  VesperinYsra::ZuviView& AddView() {
    engine::Copy(engine::Template::Named("overlay/Overlay"));
    Frames(2);
    return *VesperinYsra::GraphicsManager::Instance->zuviView;
  }

  void EnterAnimaVision() {
    input.Press("Zuvi");
    Until([&] { return zuvi->InAnimaVision && !zuvi->IsTransitioning; });
  }
  void SelectToTheRight() {
    EnterAnimaVision();
    input.Hold("Horizontal");
    Until([&] { return bool(zuvi->zuviTarget); });
    input.LetGoOfAll();
    Frames(5);
  }
  void StopByScript() { ysra->zuviState->StopUsingZuvi(false); }

  /// Once all transitions are over.
  void ExpectFree() {
    input.LetGoOfAll();
    // The limit is 1 second, which is 60 frames, instead of the usual 5.
    Until([&] { return zuvi->state == ZuviState::Default && !zuvi->IsTransitioning; }, 1);
    Frames(2);
    EXPECT_EQ(engine::Time::Scale(), 1);
    EXPECT_TRUE(ysra->currentState == ysra->groundState);
    EXPECT_FALSE(zuvi->zuviTarget);
  }

 private:
  engine::Ref<engine::Scene> targets;
  std::string targetsText, targetsScene;
  int sceneCount = 0;
};
