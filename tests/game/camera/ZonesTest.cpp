/*
 * Checks which zone is in charge when triggers overlap, and what a zone then does to the camera:
 * hold it, cut it, move it over or change its framing. Triggers builds a level area with a manager
 * and a row of triggers, each with a zone of the same name. GoTo then places the player and plays
 * a few frames, and InCharge and Current tell what the manager and the camera made of it. Scripted
 * holds, made with DoAction and ended with ActionDone, are mixed in to see that zone changes
 * survive them.
 */
#include "game/core/levels/LevelArea.h"
#include "tests/support/CameraWorld.h"

using namespace VesperinYsra;

class ZonesTest : public CameraWorld {
 public:
  Ref<CameraZoneManager> manager;

  /// Triggers with a zone each, from a place to another, in the order of their priority.
  struct Span {
    const char* name;
    float from, to;
  };
  // The order of the spans is the order of the children, on which priority rests. A span from -10
  // to 100 gets a box 110 wide around x = 45, and a zone of the same middle and width.
  std::vector<Ref<CameraZoneTrigger_Bounds>> Triggers(const std::vector<Span>& spans) {
    SceneObject& area = SceneObject::Create("Area");
    // Inactive while it is built, so that the parts start only once boxes, zones and order are
    // complete.
    area.SetActive(false);
    area.AddComponent<LevelArea>();
    manager =
        SceneObject::Create("CameraZoneManager", &area.GetTransform()).AddComponent<CameraZoneManager>();
    SceneObject& parent = SceneObject::Create("CameraZoneTriggers", manager->transform);
    std::vector<Ref<CameraZoneTrigger_Bounds>> triggers;
    for (const Span& span : spans) {
      SceneObject& object = SceneObject::Create(span.name, &parent.GetTransform());
      object.GetTransform().SetPosition(Vector2{(span.from + span.to) / 2, 5});
      BoxCollider2D& box = object.AddComponent<BoxCollider2D>();
      box.isTrigger = true;
      box.size = {span.to - span.from, 20};
      auto& trigger = object.AddComponent<CameraZoneTrigger_Bounds>();
      trigger.cameraZone = Zone((span.from + span.to) / 2, span.to - span.from);
      // Sharing the name lets one expected string serve for both InCharge and Current.
      trigger.cameraZone->object->name = span.name;
      triggers.push_back(&trigger);
    }
    area.SetActive(true);
    return triggers;
  }
  // She is put there without walking, so triggers in between are skipped. The frames give the
  // physics time to report what she entered and left.
  void GoTo(float x) {
    ysra->transform->SetPosition(Vector2{x, 0.01f});
    Frames(3);
  }
  std::string InCharge() const {
    return manager->currentCameraZoneTrigger ? manager->currentCameraZoneTrigger->object->name : "none";
  }
  std::string Current() const {
    return camera->currentCameraZone ? camera->currentCameraZone->object->name : "none";
  }
};

TEST_F(ZonesTest, ALaterTriggerTakesOverFromAnEarlierOne) {
  Stand(-40);
  Triggers({{"wide", -10, 100}, {"middle", 0, 60}, {"small", 10, 20}, {"late", 50, 60}});
  struct Case {
    float x;
    const char* inCharge;
  };
  // At 15 she is in three triggers and the last listed wins. Leaving "small" for 30 hands over to
  // "wide", although "middle" holds her too, because the search starts at the front. From 55 back
  // to 5 she never leaves "middle", so it isn't entered anew and "wide" takes over again.
  for (const Case& step : std::vector<Case>{{-5, "wide"},
                                            {5, "middle"},
                                            {15, "small"},
                                            {30, "wide"},  // the first that she is still in
                                            {55, "late"},
                                            {5, "wide"},
                                            {-40, "none"},
                                            {15, "small"}}) {
    GoTo(step.x);
    EXPECT_EQ(InCharge(), step.inCharge) << "at " << step.x;
    EXPECT_EQ(Current(), step.inCharge) << "at " << step.x;
  }
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(ZonesTest, AZoneWithTwoTriggersHoldsUntilBothAreLeft) {
  Stand(-40);
  const auto triggers = Triggers({{"other", 0, 100}, {"one", 10, 40}, {"two", 30, 60}});
  auto& hall = Make<CameraZone_Static>("hall");
  hall.transform->SetPosition(Vector2{35, 5});
  hall.snap = true;
  // Both triggers lead to one zone: at 20 she is in "one", at 35 in both and at 50 in "two" alone.
  triggers[1]->cameraZone = triggers[2]->cameraZone = hall;
  for (const float x : {20.f, 35.f, 50.f}) {
    GoTo(x);
    EXPECT_EQ(Current(), "hall") << "at " << x;
    EXPECT_TRUE(camera->doingAction && hall.zoneActivated) << "at " << x;
    EXPECT_NEAR(Eye().x, 35, 0.01f);
  }
  GoTo(35);
  GoTo(20);
  EXPECT_EQ(Current(), "hall");
  // "other" holds her too and comes first in the list, but a trigger of the zone already in force
  // goes before it.
  EXPECT_EQ(InCharge(), "one");
  GoTo(80);
  EXPECT_EQ(Current(), "other");
  EXPECT_FALSE(camera->doingAction);
}

TEST_F(ZonesTest, AnAreaThatSheLeavesTakesItsZonesAlong) {
  Stand(-40);
  const auto triggers = Triggers({{"wide", 0, 100}, {"small", 10, 20}});
  GoTo(15);
  EXPECT_EQ(Current(), "small");
  triggers[1]->object->SetActive(false);
  // No frame is played in between: switching the trigger off must hand over at once, while
  // entering it again takes the physics a few frames.
  EXPECT_EQ(Current(), "wide");
  triggers[1]->object->SetActive(true);
  Frames(3);
  EXPECT_EQ(Current(), "small");
  manager->GetComponentInParent<LevelArea>()->IgnoreCollision(true);
  Frames(3);
  EXPECT_EQ(Current(), "none");
  // An entry left behind here could bring back a zone of an area she is no longer in.
  EXPECT_TRUE(camera->currentCameraZoneTriggers.empty());
}

TEST_F(ZonesTest, AHeldCameraGoesBackWhereItWas) {
  Stand(0);
  const Vector3 before = Eye();
  auto& view = Make<CameraZone_Static>("View");
  view.transform->SetPosition(Vector2{30, 8});
  view.transitionOutOfZone = true;
  view.transitionTime = 0.5f;
  view.ActivateZone();
  // The transition takes 30 frames; the rest is a margin.
  Frames(40);
  EXPECT_TRUE(view.zoneActivated);
  // Depth and field of view are not set in this test, so -600 and 1 are what the zone has without
  // further settings.
  EXPECT_EQ(Eye(), Vector3(30, 8, -600));
  EXPECT_FLOAT_EQ(camera->cameraRef->fieldOfView, 1);
  view.DeactivateZone();
  Frames(31);
  EXPECT_NEAR(Distance(Eye(), before), 0, 0.5f);
  // Left on the way there, it never arrives.
  view.ActivateZone();
  Frames(10);
  // Only 10 of 30 frames are over. The broken-off move must not mark the zone as activated later
  // on.
  view.DeactivateZone();
  Frames(60);
  EXPECT_FALSE(view.zoneActivated);
}

TEST_F(ZonesTest, ACameraThatALevelHeldIsFreeInTheNext) {
  Enter("CameraZones");
  GoTo(42);
  Frames(120);
  EXPECT_TRUE(camera->doingAction);
  Scenes::LoadNow("CameraZones");
  // Checked before any frame, so loading itself has to release the hold.
  EXPECT_FALSE(camera->doingAction);
  GoTo(0);
  Frames(300);
  EXPECT_LT(std::abs(Eye().x - X()), 3);
}

TEST_F(ZonesTest, ACutFramesHerInsideTheZone) {
  Stand(0);
  CameraZone_Bounds& zone = Zone(0, 60, 40);
  zone.xScreenOffset = 0.1f;
  zone.yScreenOffset = 0.25f;
  zone.rotation = {-2, 0, 0};
  Frames();
  const Vector2 view = camera->GetCameraViewSize(2, camera->cameraRef->Aspect(), 300);
  // Turned up by 2 degrees, the camera looks at a point about 10.5 above its own height, 300 away.
  const float tilt = 300 * std::tan(2 * degreesToRadians);
  struct Case {
    Vector2 place, seen;
  };
  // The zone reaches from -30 to 30 and from -2 to 38. In the middle, the screen offsets decide.
  // Beyond a border, the edge of the picture rests on it and the offset no longer counts: for x =
  // -100 the middle is at -30 plus half a width. Only the upper and lower borders take the tilt
  // into account.
  for (const Case& cut : std::vector<Case>{{{0, 18}, {view.x * 0.1f, 18 + view.y * 0.25f}},
                                           {{-100, 18}, {-30 + view.x / 2, 18 + view.y * 0.25f}},
                                           {{100, 18}, {30 - view.x / 2, 18 + view.y * 0.25f}},
                                           {{0, -50}, {view.x * 0.1f, -2 + view.y / 2 - tilt}},
                                           {{0, 90}, {view.x * 0.1f, 38 - view.y / 2 - tilt}}}) {
    zone.CutCameraToZone(cut.place);
    EXPECT_NEAR(Eye().x, cut.seen.x, 0.02f);
    EXPECT_NEAR(Eye().y, cut.seen.y, 0.02f);
  }
}

TEST_F(ZonesTest, AZoneThatGoesStraightToHerArrivesInItsTimeAndWithoutAJump) {
  for (const bool isInterrupted : {false, true}) {
    SCOPED_TRACE(isInterrupted ? "a script holds the camera on the way" : "undisturbed");
    // The second round needs a fresh world. The calls stay in pairs with those that the test
    // framework makes before and after the test.
    TearDown();
    SetUp();
    Stand(0);
    // Both would add movement of their own, and the final place could not be calculated.
    camera->useKeepAlive = camera->useAnticipation = false;
    CameraZone_Bounds& zone = Zone(0, 400, 60);
    zone.transitionToPlayer = true;
    zone.xScreenOffset = 0.3f;
    Frames(2);
    camera->transform->SetPosition(Vector2{20, 5});
    zone.ActivateZone();
    float largest = 0;
    const auto play = [&](int frames) {
      for (; frames > 0; --frames) {
        const Vector3 before = Eye();
        Frames();
        largest = std::max(largest, Distance(Eye(), before));
      }
    };
    play(20);
    // Either way 60 frames are played in all, so the interrupted move has no more time to arrive.
    if (isInterrupted) {
      camera->DoAction();
      play(20);
      camera->ActionDone();
      play(20);
    } else {
      play(40);
    }
    EXPECT_LT(largest, 1);
    EXPECT_NEAR(Eye().x, X() + 0.3f * camera->GetCameraViewSizeRelativeToCameraZone().x, 0.2f);
  }
}

TEST_F(ZonesTest, FramingChangesAlongTheWayBetweenTwoMarkers) {
  Stand(0);
  SceneObject& object = SceneObject::Create("Way");
  object.SetActive(false);
  object.GetTransform().SetPosition(Vector2{20, 5});
  BoxCollider2D& box = object.AddComponent<BoxCollider2D>();
  box.isTrigger = true;
  box.size = {30, 20};
  auto& way = object.AddComponent<CameraZoneTrigger_DynamicZoom>();
  // The left marker gets depth -400 and field of view 2, the right one -600 and 4.
  for (const float x : {10.f, 30.f}) {
    auto& end = Make<CameraZone_DynamicZoom_Target>("End");
    end.transform->SetPosition(Vector2{x, 0});
    end.zoomZ = -300 - x * 10;
    end.fieldOfView = 1 + x / 10;
    (x < 20 ? way.leftCameraPoint : way.rightCameraPoint) = end;
  }
  // Fast enough for the framing to settle within the six frames played at each place.
  way.transitionSpeed = 60;
  object.SetActive(true);
  struct Case {
    float x, zoom;
    bool isPast;
  };
  // The trigger reaches from 5 to 35, past both markers. At 7 and 33 she is beyond a marker and
  // its values hold unchanged; at 20 she is halfway, which gives -500.
  for (const Case& step : std::vector<Case>{{7, -400, false}, {20, -500, true}, {33, -600, true}}) {
    GoTo(step.x);
    Frames(3);
    EXPECT_EQ(camera->currentDynamicCameraZone.Get(), &way);
    EXPECT_NEAR(Eye().z, step.zoom, 3) << "at " << step.x;
    EXPECT_EQ(way.isPastLeftPoint, step.isPast) << "at " << step.x;
  }
  GoTo(60);
  EXPECT_FALSE(camera->InCameraZone());
  EXPECT_FALSE(way.inZone);
}

TEST_F(ZonesTest, OnlyTheBeginningOfALevelIsCutIntoItsFirstZone) {
  for (const bool isOnTheWay : {false, true}) {
    Restart();
    Content::LayOver("tests/content");
    // At 1 she begins inside the zone, at -4 she has to walk into it.
    Stand(isOnTheWay ? -4 : 1);
    Triggers({{"first", 0, 90}});
    input.Push("Horizontal", 1);
    float leap = 0;
    for (int frame = 0; frame < 90; ++frame) {
      const Vector3 before = Eye();
      Frames();
      leap = std::max(leap, Distance(Eye(), before));
    }
    EXPECT_EQ(Current(), "first");
    // A cut shows as a leap of 4 or more in one frame. It is expected when she begins inside, and
    // must be missing when she walks in.
    EXPECT_EQ(leap < 4, isOnTheWay) << leap;
    // A key still held would carry over into the next round.
    input.LetGoOfAll();
  }
}

TEST_F(ZonesTest, AfterAMoveThatAZoneCutsShortTheCameraFollowsFromRest) {
  Stand(-40);
  for (const auto& trigger : Triggers({{"near", -90, 0}, {"far", 0, 90}})) {
    auto& zone = *trigger->cameraZone.As<CameraZone_Bounds>();
    zone.sizeX = zone.sizeY = 200;  // no border slows the camera down
  }
  GoTo(-2);
  Frames(300);
  // Sends the camera left for three seconds while she walks right, so that she crosses x = 0 into
  // "far" during the move.
  camera->MoveToTarget({-30, Eye().y, Eye().z}, 3, false);
  input.Push("Horizontal", 1);
  PlayerWorld::Until([&] { return Current() == "far"; });
  const float place = Eye().x;
  Frames();
  // Speed left over from the move would show in the very first frame.
  EXPECT_NEAR(Eye().x, place, 0.1f);
  PlayerWorld::Until([&] { return std::abs(Eye().x - X()) < 5; });
}

TEST_F(ZonesTest, AWayThatSheCrossesDuringAScriptedShotDoesNotKeepTheCamera) {
  Stand(-40);
  Triggers({{"wide", -10, 100}, {"room", 0, 60}});
  GoTo(5);
  SceneObject& object = SceneObject::Create("Way", manager->transform->Find("CameraZoneTriggers"));
  object.GetTransform().SetPosition(Vector2{20, 5});
  BoxCollider2D& box = object.AddComponent<BoxCollider2D>();
  box.isTrigger = true;
  box.size = {10, 20};
  auto& way = object.AddComponent<CameraZoneTrigger_DynamicZoom>();
  Frames(2);
  // The script keeps its hold to the end of the test; ActionDone is never called.
  camera->DoAction();
  GoTo(20);
  EXPECT_EQ(camera->currentDynamicCameraZone.Get(), &way);
  GoTo(40);
  // Leaving the way must give "room" back, though she never left that trigger and doesn't enter it
  // anew.
  EXPECT_EQ(Current(), "room");
}

TEST_F(ZonesTest, AZoneThatSheEntersWhileTheCameraIsHeldHoldsAfterwards) {
  Stand(-40);
  const auto triggers = Triggers({{"near", -60, 0}, {"far", 0, 60}});
  triggers[1]->cameraZone.As<CameraZone_Bounds>()->zoomZ = -450;
  Frames(60);
  camera->DoAction();
  GoTo(30);
  // The zone changes at once, even though the camera may not move yet.
  EXPECT_EQ(Current(), "far");
  Frames(60);
  // Still near its old place after a second: the hold is stronger than the new zone.
  EXPECT_NEAR(Eye().x, -40, 5);
  camera->ActionDone();
  Frames(240);
  EXPECT_NEAR(Eye().x, X(), 4);
  // The depth of "far" must arrive too, although she entered it during the hold.
  EXPECT_NEAR(Eye().z, -450, 1);
}
