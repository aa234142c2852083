// What holds for every way to climb: her hands are on it, and she lets go when it or she is taken away.
#include <cstdlib>

#include "engine/animation/Figure.h"
#include "engine/math/Random.h"
#include "game/core/GameManager.h"
#include "game/player/modifiers/AnimationSetModifiers.h"
#include "game/rendering/sorting/RuntimeSpriteSorter.h"
#include "tests/support/TraversalWorld.h"

using namespace VesperinYsra;

// Most tests here share one pattern: GetInto brings her to a chosen moment of a climb, the test
// then ends the climb in its own way, and ExpectFree checks that nothing of the climb is left on
// her.
class MarkersTest : public TraversalWorld {
 public:
  /// How she gets into the middle of something.
  struct Situation {
    // The first name is a place for StartAt, the second the marker that Way looks up, so a test
    // can take away exactly what she is climbing on.
    const char *start, *marker;
    // 1 pushes up, for getting on from below; -1 pushes down, for getting on from above.
    float verticalPush;
    // The push ends once exactly this animation plays, so the name picks the moment at which a
    // test interrupts her.
    const char* animation;
  };
  // A marker may stand here more than once with different animations: the ladder from below is
  // caught during the start, during a climbing step and during the pull-up at its top, since each
  // of these can leave something different behind.
  static constexpr Situation situations[] = {
      {"AtLadder", "Ladder", 1, "Ysra_ladder_climb_up_start_side"},
      {"AtLadder", "Ladder", 1, "Ysra_ladder_climb_up_side_left"},
      {"AtLadder", "Ladder", 1, "Ysra_jump_ledge_pullup_side"},
      {"AboveLadder", "Ladder", -1, "Ysra_ledge_pulldown"},
      {"AboveMiddleLadder", "MiddleLadder", -1, "Ysra_ledge_pulldown_back"},
      {"AtMiddleLadder", "MiddleLadder", 1, "Ysra_jump_ledge_pullup_back"},
      {"AboveLedge", "TowerLedge", -1, "Ysra_ledge_pulldown"},
      {"AboveLedge", "TowerLedge", -1, "Ysra_jump_ledge_idle_side"},
      {"OnRail", "Rail", -1, "Ysra_rail_idle"},
      {"AtRailing", "Railing", 1, "Ysra_fence_stand_hang"},
      {"AtLoftLadder", "LoftLadder", 1, "Ysra_crawl_pullup1"},
      {"AtStairs", "Stairs", 1, "Ysra_stairs_back_up_right"},
      {"AtBridge", "Bridge", 1, "Ysra_run_back"},
      {"AtOpening", "Opening", 1, "Ysra_run_back 2"},
  };

  // RestoreWays has to come first, because the round before may have switched off, destroyed or
  // unloaded the marker that this one needs.
  void GetInto(const Situation& situation) {
    RestoreWays();
    StartAt(situation.start);
    Push("Vertical", situation.verticalPush, [&] { return Animation() == situation.animation; });
    // A few frames more take her past the first frame of the animation, so the interruption falls
    // inside it.
    Frames(5);
  }

  // Waits until she stands idle and then checks what a climb may have changed: the body type, the
  // gravity, the parent and the sprite sorter. Waiting for both animation and state matters, as
  // one may change before the other.
  void ExpectFree() {
    Until([&] { return Animation() == "Ysra_idle_alert" && ysra->movementState == State::Idle; });
    EXPECT_TRUE(ysra->rigidBody2D->IsDynamic());
    EXPECT_TRUE(ysra->grounded);
    EXPECT_EQ(ysra->rigidBody2D->gravityScale, 1);
    EXPECT_EQ(ysra->transform->Parent(), nullptr);
    EXPECT_TRUE(ysra->GetComponent<RuntimeSpriteSorter>()->isEnabled);
  }

  /// Of the hand that is nearer to something to hold; a hand's middle lies a little beyond its wrist.
  float GripError(const std::function<float(Vector2)>& distanceTo) const {
    const Figure& figure = *ysra->GetComponent<Figure>();
    // Extends the line from forearm to wrist by 0.06. With the forearm at (0, 0) and the wrist at
    // (0, 0.3), the palm is taken to be at (0, 0.36).
    const auto palm = [&](Bone forearm, Bone hand) {
      const Vector2 wrist = figure.PlaceOf(hand);
      return wrist + (wrist - Vector2(figure.PlaceOf(forearm))).Normalized() * 0.06f;
    };
    // The smaller distance counts, because one hand may be reaching for the next hold while the
    // other carries her.
    return std::min(distanceTo(palm(Bone::ForearmR, Bone::HandR)),
                    distanceTo(palm(Bone::ForearmL, Bone::HandL)));
  }
};

TEST_F(MarkersTest, OneThatGoesAwayLetsHerGoWhereSheIs) {
  // The first two ends touch one marker; the third ignores its argument and unloads the whole
  // scene of ways, so everything near her goes at once.
  const std::pair<const char*, std::function<void(SceneObject&)>> ends[] = {
      {"switched off", [](SceneObject& marker) { marker.SetActive(false); }},
      {"destroyed", [](SceneObject& marker) { Destroy(marker); }},
      {"unloaded", [](SceneObject&) { Scenes::Unload(waysScene); }}};
  for (const Situation& situation : situations) {
    for (const auto& [name, end] : ends) {
      SCOPED_TRACE(std::string(situation.animation) + ", " + name);
      GetInto(situation);
      const Figure& figure = *ysra->GetComponent<Figure>();
      // Read before the end is carried out, since afterwards there is no telling where she hung.
      const Vector2 before = figure.Hips();
      end(Way(situation.marker));
      Frames(4);
      // An assertion rather than an expectation: the lines below read her body and her figure,
      // which must still exist. It fails if she was destroyed or switched off together with the
      // marker.
      ASSERT_TRUE(PlayerBehaviour::Instance && ysra->object->IsActiveInHierarchy());
      EXPECT_TRUE(ysra->rigidBody2D->IsDynamic());
      // Four frames of falling cover little ground, so a larger distance means that she was put
      // somewhere else instead of being let go.
      EXPECT_LT(Distance(Vector2(figure.Hips()), before), 0.4f);
      ExpectFree();
    }
  }
}

TEST_F(MarkersTest, AScriptedWalkTakesHerOff) {
  for (const Situation& situation : situations) {
    SCOPED_TRACE(situation.animation);
    GetInto(situation);
    // The target lies 0.8 behind her: facing right at x = 5, she is sent to 4.2. The walk
    // therefore leads away from what she faces.
    ysra->MoveToTarget(Place() + Vector3{ysra->facingRight ? -0.8f : 0.8f, 0, 0}, false);
    Until([&] { return !ysra->AutoMovement(); });
    ExpectFree();
  }
}

// Goes through the walks in one tunnel in turn: forward and back, one that is broken off while she
// turns, one that is blocked by a crate, and one that leads out at the far end. Each part starts
// from where the last one left her.
TEST_F(MarkersTest, InATunnelAScriptedWalkCrawls) {
  StartAt("AtTunnel");
  Push("Horizontal", 1, [&] { return Place().x > 61.7f; });
  input.Press("Interact");
  Until(State::Crawling);
  Push("Horizontal", 1, [&] { return Place().x > 63; });
  const auto height = [&] { return ysra->GetComponent<Figure>()->PlaceOf(Bone::Head).y; };
  // She is just past 63, so the first target takes her forward and the second makes her turn round
  // and crawl back.
  for (const float x : {65.0f, 63.5f}) {
    ysra->MoveToTarget({x, 0, 0}, false);
    Until([&] {
      // The check sits inside the condition, so it is made every time the condition is evaluated
      // on the way and not just at the end. Standing up for a moment would be caught.
      EXPECT_LT(height(), 1.2f);
      return !ysra->AutoMovement();
    });
    // She must still be crawling some frames after the arrival, when control has gone back to her
    // normal state.
    Frames(20);
    EXPECT_EQ(ysra->movementState, State::Crawling);
    EXPECT_NEAR(Place().x, x, 0.02f);
  }
  ysra->MoveToTarget({65, 0, 0}, false);
  Frames(10);  // she is turning
  ysra->StopAutomovement();
  // She can only get from about 63.5 to 64 if breaking off the turn has left her able to crawl by
  // input.
  Push("Horizontal", 1, [&] { return Place().x > 64; });

  SceneObject& crate = SceneObject::Create("Crate");
  // The crate's centre is at (66, 0.4) and it is 0.8 wide and high, so it fills 65.6 to 66.4 from
  // the ground up, in front of the target at 67.
  crate.GetTransform().SetPosition(Vector2{66, 0.4f});
  crate.AddComponent<BoxCollider2D>().size = {0.8f, 0.8f};
  ysra->MoveToTarget({67, 0, 0}, false);
  // The walk has to end although its target cannot be reached; the push to the left then shows
  // that she still obeys.
  Until([&] { return !ysra->AutoMovement(); });
  EXPECT_EQ(ysra->movementState, State::Crawling);
  Push("Horizontal", -1, [&] { return Place().x < 64; });
  Destroy(Ref<SceneObject>(crate));

  // 68 is where she can stand up again, which ExpectFree relies on when it waits for the idle
  // animation.
  ysra->MoveToTarget({68, 0, 0}, false);
  Until([&] { return !ysra->AutoMovement(); });
  EXPECT_EQ(Place().x, 68);
  ExpectFree();
}

TEST_F(MarkersTest, TheTramModeTakesHerOff) {
  for (const Situation& situation : situations) {
    if (std::string_view(situation.marker) == "Opening") continue;  // it holds her itself, to its other end
    SCOPED_TRACE(situation.animation);
    GetInto(situation);
    ysra->tramBehaviour->Activate();
    // The mode stays on for a while, so that it has fully taken over before it is ended and she
    // must be free again.
    Frames(60);
    ysra->tramBehaviour->Deactivate();
    ExpectFree();
  }
}

// The counterpart of the test above: here the mode is on before the push, and her height must not
// change.
TEST_F(MarkersTest, InTheTramModeSheClimbsNowhere) {
  for (const Situation& situation : situations) {
    SCOPED_TRACE(situation.marker);
    StartAt(situation.start);
    const float height = Place().y;
    ysra->tramBehaviour->Activate();
    input.Push("Vertical", situation.verticalPush);
    Frames(60);
    // Input has to be let go before the mode ends, or the push that is still held could start the
    // very climb that the test rules out.
    input.LetGoOfAll();
    EXPECT_NEAR(Place().y, height, 0.02f) << Where();
    ysra->tramBehaviour->Deactivate();
  }
  ExpectFree();
}

// For each grip she gets on, then goes through stretches of pushing and resting. In every frame
// the nearer hand is measured against the shape she holds, given as a distance function.
TEST_F(MarkersTest, HerHandsAreOnWhatHoldsHer) {
  const auto corner = [](float x, float y) {
    return [=](Vector2 hand) { return Distance(hand, Vector2{x, y}); };
  };
  // The distance to the nearest multiple of 0.3, above or below: a hand at 1.0 is 0.1 above the
  // rung at 0.9, and one at 0.5 is 0.1 below the rung at 0.6.
  const auto offRung = [](float y) { return std::abs(std::remainder(y, 0.3f)); };
  // Seen from the side a rung is a point at x = 4, so sideways and vertical errors are combined.
  const auto sideRung = [=](Vector2 hand) { return std::hypot(hand.x - 4, offRung(hand.y)); };
  // Seen from the front a rung is a line reaching 0.35 to both sides of x = 41. A hand at 41.2 has
  // no sideways error, one at 41.45 has 0.1.
  const auto middleRung = [=](Vector2 hand) {
    return std::hypot(std::max(std::abs(hand.x - 41) - 0.35f, 0.f), offRung(hand.y));
  };
  // Only the height counts, as she may hold the rail anywhere along its length.
  const auto rail = [](Vector2 hand) { return std::abs(hand.y - 4.5f); };
  // A push of 0 makes a stretch of rest, in which her hands must stay on as well.
  struct Stretch {
    const char* axis;
    float push, seconds;
  };
  struct Grip {
    const char* start;
    float getOn;
    const char* firstAnimation;
    std::function<float(Vector2)> distanceTo;
    std::vector<Stretch> stretches;
  };
  const Grip grips[] = {
      {"AtLadder",
       1,
       "Ysra_ladder_climb_up_side_right",
       sideRung,
       {{"Vertical", 1, 0.6f},
        {"Vertical", 0, 1},
        {"Horizontal", -1, 1},
        {"Vertical", 0, 1},
        {"Vertical", -1, 0.5f}}},
      {"AtMiddleLadder",
       1,
       "Ysra_ladder_climb_up_back_left",
       middleRung,
       {{"Vertical", 1, 0.8f}, {"Vertical", 0, 1}, {"Vertical", -1, 0.5f}}},
      {"AboveLedge",
       -1,
       "Ysra_jump_ledge_idle_side",
       corner(10, 4.5f),
       {{"Vertical", 0, 3}, {"Horizontal", 1, 1.5f}, {"Vertical", 0, 2}, {"Vertical", 1, 0.5f}}},
      {"AtRailing",
       1,
       "Ysra_fence_grab",
       corner(20, 4.66f),
       {{"Vertical", 0, 2}, {"Horizontal", 1, 1}, {"Vertical", 0, 1}}},
      {"OnRail",
       -1,
       "Ysra_rail_hang",
       rail,
       {{"Vertical", 0, 1}, {"Horizontal", 1, 1.5f}, {"Horizontal", -1, 1.5f}}},
  };
  for (const Grip& grip : grips) {
    StartAt(grip.start);
    Push("Vertical", grip.getOn, [&] { return Animation() == grip.firstAnimation; });
    Frames(12);  // the figure follows her body
    for (const Stretch& stretch : grip.stretches) {
      // Without this the axis of the stretch before would stay pushed when the next one uses the
      // other axis.
      input.LetGoOfAll();
      input.Push(stretch.axis, stretch.push);
      float worst = 0;
      std::string where;
      for (int frame = 0; frame < stretch.seconds * 60; ++frame) {
        Frames();
        // Keeps the largest error together with the place where it occurred, so that a failure
        // names the worst frame and not the last.
        if (const float error = GripError(grip.distanceTo); error > worst) worst = error, where = Where();
      }
      EXPECT_LT(worst, 0.1f) << where;
    }
  }
}

/// YSRA_RANDOM_ROUNDS=100 makes it ten minutes of random input.
TEST_F(MarkersTest, RandomInputNeverLeavesHerStuck) {
  // Without the variable there is one round for each start; with it the count may be larger, and
  // the starts are then used again in turn.
  const char* rounds = std::getenv("YSRA_RANDOM_ROUNDS");
  const std::vector<Transform*> starts = SceneObject::FindByPath("Starts")->GetTransform().Children();
  // Jump is listed twice, which gives it two chances in six.
  constexpr const char* buttons[] = {"Jump", "Jump", "Interact", "Sprint", "Zuvi", "WingsMode"};
  // The upper bound of Range is excluded, as its use for an index into the buttons needs, so this
  // is true once in count times on average.
  const auto oneIn = [](int count) { return Random::Range(0, count) == 0; };
  const auto takeNearestAway = [&] {
    const Ref<SceneObject> ways = SceneObject::FindByPath("Ways");
    // The scene may already have been unloaded earlier in the same round.
    if (!ways) return;
    const auto distance = [&](Transform* way) {
      return Distance(Vector2(way->Position()), Vector2(Place()));
    };
    SceneObject& nearest =
        *(*std::ranges::min_element(ways->GetTransform().Children(), {}, distance))->object;
    // Half of the time just the nearest way is switched off; otherwise the whole scene goes.
    if (oneIn(2)) return nearest.SetActive(false);
    Scenes::Unload(waysScene);
  };
  // Tries each direction and then a jump, up to 90 frames each, and is content as soon as she has
  // moved more than 0.3 from where that try began.
  const auto canGoOn = [&] {
    if (ysra->movementState == State::ZuviDefault) input.Press("Zuvi");
    for (const char* axis : {"Horizontal", "Vertical", "Jump"}) {
      for (const float way : {1.0f, -1.0f}) {
        const Vector3 rest = Place();
        // Jump is a button and has no direction, so it is simply pressed once in each pass of the
        // inner loop.
        axis == std::string("Jump") ? input.Press(axis) : input.Push(axis, way);
        for (int frame = 0; frame < 90; ++frame) {
          Frames();
          if (Distance(Place(), rest) > 0.3f) return true;
        }
        input.LetGoOfAll();
      }
    }
    return false;
  };

  for (int round = 0; round < (rounds ? std::atoi(rounds) : int(starts.size())); ++round) {
    RestoreWays();
    StartAt(starts[size_t(round) % starts.size()]->object->name);
    // Counts 360 frames down in stretches of random length; the last stretch may run past the end.
    for (int left = 6 * 60; left > 0;) {
      input.LetGoOfAll();
      if (oneIn(3)) input.Push("Horizontal", float(Random::Range(-1, 2)));
      if (!oneIn(4)) input.Push("Vertical", oneIn(3) ? -1 : 1);
      const char* button = buttons[Random::Range(0, int(std::size(buttons)))];
      if (oneIn(3)) oneIn(3) ? input.Hold(button) : input.Press(button);
      const int stretch = Random::Range(2, 70);
      Frames(stretch);
      left -= stretch;
      if (oneIn(25)) takeNearestAway();
      // Pausing at a random moment also covers a pause in the middle of a climb.
      if (oneIn(15)) {
        GameManager::Instance->Pause();
        Frames(Random::Range(1, 30));
        GameManager::Instance->UnPause();
      }
    }
    input.LetGoOfAll();
    // Five seconds without input let a fall or climb run out. After that she must be at rest, and
    // only then does canGoOn ask whether she can still move.
    Frames(5 * 60);
    const Vector3 rest = Place();
    Frames(10);
    ASSERT_LT(Distance(Place(), rest), 0.01f) << "round " << round << ": " << Where();
    ASSERT_TRUE(canGoOn()) << "round " << round << ": " << Where();
    ASSERT_TRUE(log.empty()) << "round " << round << ": " << log.front();
  }
}
