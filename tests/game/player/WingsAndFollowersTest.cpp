#include "engine/animation/Figure.h"
#include "game/player/Wings.h"
#include "game/player/followers/YsraClone.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/zuvi/device/Zuvi.h"
#include "tests/support/TraversalWorld.h"

using namespace VesperinYsra;

class WingsAndFollowersTest : public TraversalWorld {};

TEST_F(WingsAndFollowersTest, WingsOpenOnlyWhileNothingForbidsIt) {
  Wings& wings = *ysra->wings;
  const std::pair<std::function<void()>, std::function<void()>> obstacles[] = {
      {[&] { input.LetGoOfAll(); }, [&] { input.Hold("WingsMode"); }},
      {[&] { ysra->zuvi->animaAmount = Zuvi::AnimaAmount::Empty; },
       [&] { ysra->zuvi->animaAmount = Zuvi::AnimaAmount::Full; }},
      {[&] { ysra->LockMovement(false); }, [&] { ysra->UnlockMovement(); }},
      {[&] { ysra->jumpingState->SetJumpLocked(true); }, [&] { ysra->jumpingState->SetJumpLocked(false); }},
      {[&] { wings.DisableWings(); }, [&] { wings.EnableWings(); }},
      {[&] { wings.TakeWings(), wings.EnableWings(); }, [&] { wings.GiveWings(); }},
  };
  for (const auto& [begin, end] : obstacles) {
    begin();
    Frames(2);
    EXPECT_FALSE(ysra->characterAnimator->GetBool("WingsMode"));
    end();
    Frames(2);
    EXPECT_TRUE(ysra->characterAnimator->GetBool("WingsMode"));
  }
}

TEST_F(WingsAndFollowersTest, AnEmptiedZuviSwitchesTheToggleOff) {
  input.Use(TestDevices::Kind::Touch);
  input.Push("Horizontal", 0.01f);
  Frames(60);
  input.Press("WingsToggle");
  Frames(5);
  ASSERT_TRUE(ysra->wings->WingsActivated());
  ysra->zuvi->animaAmount = Zuvi::AnimaAmount::Empty;
  ysra->zuvi->TransferCompletedEvent();
  ysra->zuvi->animaAmount = Zuvi::AnimaAmount::Full;
  EXPECT_FALSE(ysra->wings->WingsActivated());
}

TEST_F(WingsAndFollowersTest, ADoubleCopiesHerAndOutlivesHer) {
  Figure& figure = Make<Figure>();
  figure.sprite = ysra->spriteRenderer->sprite;
  YsraClone& clone = figure.object->AddComponent<YsraClone>();
  clone.offSet = {0, -3};
  clone.scaleFactor = 0.5f;
  input.Push("Horizontal", -1);
  Frames(40);
  EXPECT_TRUE(figure.LooksLike(*ysra->GetComponent<Figure>()));
  EXPECT_EQ(clone.transform->Position(), Place() + (Vector3{0, -3, 0}));
  EXPECT_EQ(clone.transform->LocalScale().x, -0.5f);
  Destroy(Ref<SceneObject>(ysra->object));
  Frames(3);
}

TEST_F(WingsAndFollowersTest, AListenerMatchesHerPoseAndFacingOnceInsideItsZone) {
  int entered = 0, left = 0, matched = 0;
  SceneObject& zone = SceneObject::Create("Zone");
  zone.GetTransform().SetPosition(Vector2{-3, 0.5f});
  zone.AddComponent<BoxCollider2D>().size = {3, 2};
  auto& listener = zone.AddComponent<YsraClone_FrameListener>();
  listener.clip = "Ysra_wave";
  listener.place = 0.5f;
  listener.actionsOnTriggerEnter = Counting(entered);
  listener.actionsOnTriggerExit = Counting(left);
  listener.actionsOnSpriteMatched = Counting(matched);
  const auto wave = [&](int frames) {
    ysra->characterAnimator->Play("Ysra_wave", 0.0f);
    Frames(frames);
  };

  wave(80);
  Push("Horizontal", -1, [&] { return Place().x < -2; });
  Frames(40);
  wave(80);
  EXPECT_EQ(entered, 1);
  EXPECT_EQ(matched, 0) << "outside, and then facing left";
  ysra->FlipCharacter();
  wave(30);
  EXPECT_EQ(matched, 0) << "not there yet";
  Frames(6);
  EXPECT_EQ(matched, 1);
  EXPECT_FALSE(zone.IsActiveSelf());
  EXPECT_EQ(left, 0);
}

TEST_F(WingsAndFollowersTest, AnObjectIsSetDownOnGroundWithinReach) {
  for (const auto& [from, to] : {std::pair{9.0f, 0.0f}, {11.0f, 11.0f}}) {
    SceneObject& thing = SceneObject::Create("Thing");
    thing.GetTransform().SetPosition(Vector2{-2, from});
    thing.AddComponent(*Types::Find("AdjustToCharacterHeight"));
    Frames();
    EXPECT_NEAR(thing.GetTransform().Position().y, to, 0.001f);
  }
}
