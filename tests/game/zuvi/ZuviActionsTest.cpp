/*
 * Runs scripted actions against the device and its view, and checks where the view slides, whether
 * the wings work and what the device holds. Scenes are written as text, and Start activates an
 * action by path and counts its completion. The view keeps its state between actions, so later
 * steps in a test build on earlier ones.
 */
#include "engine/animation/Animator.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"
#include "game/player/Wings.h"
#include "game/scripting/EventAction.h"
#include "game/zuvi/view/ZuviAnimaVFX.h"
#include "tests/game/zuvi/ZuviWorld.h"

using namespace VesperinYsra;

namespace {

class ZuviActionsTest : public ZuviWorld {
 public:
  using Slide = ZuviView::ZuviViewMovementState;
  // Summed over a whole test and not reset by Start, so expectations name the running total.
  int completions = 0;

  EventAction& Start(const char* path) {
    EventAction& action = The<EventAction>(path);
    // An action may be started several times in one test. Without removing the earlier handler,
    // its second run would count twice. The new one is added before Activate, so a completion
    // inside that call is counted too.
    action.ActionIsDone.RemoveAll(zuvi);
    action.ActionIsDone.Add(zuvi, [this](GameAction&) { ++completions; });
    action.Activate();
    return action;
  }
};

TEST_F(ZuviActionsTest, TheViewSlidesForScriptsAndStaysWhenItIsLockedOrInUse) {
  ZuviView& view = AddView();
  view.zuviMoveTime = 0.1f;
  Targets(R"(
Show: EventAction_ShowHideZuvi moveOutDelay=0.2
Lock: EventAction_LockUnlockZuviView
Unlock: EventAction_LockUnlockZuviView lockZuviView=false
)");
  Start("Show");
  Frames(10);
  EXPECT_EQ(view.zuviViewMovementState, Slide::ZuviIn);
  // The action is done when the view has arrived; the stay of moveOutDelay and the way out follow
  // after that.
  EXPECT_EQ(completions, 1);
  Frames(25);
  EXPECT_EQ(view.zuviViewMovementState, Slide::ZuviOut);

  // A cancelled one does not answer to a later arrival.
  Start("Show").CancelEventAction();
  Frames(10);
  EXPECT_EQ(completions, 1);

  Start("Lock");
  // A locked view refuses with false. Unlocking must then send it out without a further request.
  EXPECT_FALSE(view.MoveZuviOut(0, false));
  Start("Unlock");
  Frames(10);
  EXPECT_EQ(view.zuviViewMovementState, Slide::ZuviOut);

  Start("Show");
  Frames(10);
  EnterAnimaVision();
  StopByScript();
  Frames(30);
  // The position is compared instead of the state: the view must end a full zuviSize off the edge,
  // although both a script and the player had brought it in.
  EXPECT_EQ(view.GetComponent<RectTransform>()->anchoredPosition.x, -view.zuviSize);
}

TEST_F(ZuviActionsTest, AViewThatAScriptBroughtInLeavesWithTheScript) {
  ZuviView& view = AddView();
  view.zuviMoveTime = 0.2f;
  Targets("Show: EventAction_ShowHideZuvi moveOutDelay=1");
  // With a move of 0.2 seconds, 3 frames catch the view on its way in, and 30 catch it waiting out
  // the delay of 1 second.
  for (const int frame : {3, 30}) {
    EventAction& show = Start("Show");
    Frames(frame);
    show.object->SetActive(false);
    Frames(30);
    EXPECT_EQ(view.zuviViewMovementState, Slide::ZuviOut) << frame;
    show.object->SetActive(true);
  }
}

TEST_F(ZuviActionsTest, AnUnloadedLevelLeavesNeitherWingsDisabledNorTheViewAlert) {
  ZuviView& view = AddView();
  Targets("Show: EventAction_ShowHideZuvi\nZone: props/zuvi/alert-zone\nGive: EventAction_GiveTakeWings");
  Start("Give");
  Frames(5);
  // These preconditions are asserted, since the final checks would prove nothing if the wings had
  // never worked or the alert had never been set.
  ASSERT_TRUE(ysra->wings->WingsEnabled());
  Start("Show");
  ASSERT_FALSE(ysra->wings->WingsEnabled());
  ASSERT_TRUE(view.animator->GetBool("IsAlert"));
  UnloadTargets();
  EXPECT_TRUE(ysra->wings->WingsEnabled());
  EXPECT_FALSE(view.animator->GetBool("IsAlert"));
}

TEST_F(ZuviActionsTest, AViewThatIsTurnedBackOnItsWayGivesHerWingsBack) {
  ZuviView& view = AddView();
  Targets("Show: EventAction_ShowHideZuvi\nGive: EventAction_GiveTakeWings");
  Start("Give");
  Start("Show");
  Frames(2);
  ASSERT_FALSE(ysra->wings->WingsEnabled());
  // Turned back by a direct call instead of by the action that disabled the wings. They must
  // return with the view's arrival outside, whoever sent it there.
  view.MoveZuviOut(0, true);
  Until([&] { return view.zuviViewMovementState == Slide::ZuviOut; });
  EXPECT_TRUE(ysra->wings->WingsEnabled());
}

TEST_F(ZuviActionsTest, ScriptsSwitchFillAskAndUseTheDevice) {
  ZuviView& view = AddView();
  Targets(R"(
Take: EventAction_EnableDisableZuvi enable=false
Fill: EventAction_SetZuviState animaAmount=Full isAlert=true
Ask: EventAction_ZuviCheck zuviFullActions=[/Crystal] zuviEmptyActions=[/Take]
Crystal: EventAction_ShowHideZuviCrystal
Look: EventAction_StartStopAnimaVision
Stop: EventAction_StopAnimaVision
)");
  // The device is empty, so Ask runs Take, which switches it off. After Fill the same action runs
  // Crystal instead.
  Start("Ask");
  EXPECT_FALSE(zuvi->active || view.isEnabled);
  input.Press("Zuvi");
  Frames(3);
  EXPECT_FALSE(zuvi->InAnimaVision);
  EXPECT_EQ(view.animator->StateName(), "ZuviView_shake");

  Start("Fill");
  Frames(15);
  EXPECT_EQ(view.animaFillImage->fillAmount, 1);
  Start("Ask");
  EXPECT_TRUE(view.crystalGlow->IsActiveSelf() && !view.zuviCover->IsActiveSelf());

  Start("Look");
  Frames(10);
  // A second start while the first is in force must not act as a toggle, so time still stands
  // afterwards.
  Start("Look");
  EXPECT_EQ(Time::Scale(), 0);
  Start("Stop");
  ExpectFree();
  // Ask, Fill, Ask, Look, Look and Stop make six. Take and Crystal were run by Ask, without a
  // counting handler.
  EXPECT_EQ(completions, 6);
}

TEST_F(ZuviActionsTest, TheViewsWingsFoldAndATrailFollowsTheAngleOfItsFill) {
  ZuviView& view = AddView();
  view.FoldWingsOut();
  Frames(15);
  EXPECT_TRUE(view.zuviViewWingsState == ZuviView::ZuviViewWingsState::WingsOut &&
              view.wingsObjects[0]->IsActiveSelf());
  view.FoldWingsIn(false);
  Frames(15);
  EXPECT_TRUE(view.zuviViewWingsState == ZuviView::ZuviViewWingsState::WingsIn &&
              !view.wingsObjects[0]->IsActiveSelf());

  Image& fill = *view.animaFillImage;
  // A clone keeps the changed angle out of the shared material. The image receives a plain
  // pointer, so this owner has to live as long as the image uses it.
  const std::unique_ptr<Material> material = fill.material->Clone();
  fill.material = material.get();
  ZuviAnimaVFX& effect = *fill.GetComponent<ZuviAnimaVFX>();
  effect.particleSpace = view.crystalGlow->GetComponent<RectTransform>();
  material->SetFloat("_Angle", 90);
  Frames(1);
  const Vector2 offset = effect.particleSpace->anchoredPosition - fill.GetRect()->anchoredPosition;
  // An angle of 90 puts the trail straight along x, at centerOffset from the middle of the fill.
  EXPECT_LT(Distance(offset, Vector2(effect.centerOffset, 0)), 0.001f);
  const Vector4 weights = material->GetVector("_ChannelFactor");
  EXPECT_NEAR(weights.x + weights.y + weights.z, 1, 0.001f);
}

TEST_F(ZuviActionsTest, ShotParticlesAreCountedAlsoWhenTheirTargetIsLost) {
  Targets(R"(
From: at 0 3
To: at 4 3
Shoot:
  EventAction_ShootAnimaParticles particleTemplate=@zuvi/spark source=/From target=/To
    particleShootInterval = 0.5
    particleShootDuration = 1
    particleFlyTime = 5
)");
  Start("Shoot");
  Frames(65);
  // Shots 0.5 apart over a duration of 1 give two particles. A flight of 5 keeps both in the air
  // at this point, though the action itself is done.
  EXPECT_EQ(zuvi->AnimaParticleAmount, 2);
  EXPECT_EQ(completions, 1);
  Destroy(SceneObject::FindByPath("To"));
  Frames(3);
  // Particles without a target must still be taken off the count, or whatever waits for it to
  // reach 0 would wait forever.
  EXPECT_EQ(zuvi->AnimaParticleAmount, 0);
}

}  // namespace
