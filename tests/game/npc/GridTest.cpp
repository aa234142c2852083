/*
 * Checks travel over networks of points and connections: the search for routes, carriers that
 * patrol and hold, and streams of walkers. The route search is compared with a slow search that
 * tries everything. The movement tests load a small square, step it frame by frame and compare the
 * letters of the points reached, in order, with a string. The longest move within one frame shows
 * whether something jumped.
 */
#include <random>

#include "engine/scene/ContentCheck.h"
#include "game/npc/grid/GridObjectStates.h"
#include "game/npc/grid/GridWalker.h"
#include "game/scripting/EventAction.h"
#include "tests/support/ContentWorld.h"

using namespace VesperinYsra;

namespace {

// The path must name an object that has a T, as the result is dereferenced at once.
template <class T>
T& At(const char* path) {
  return *SceneObject::FindByPath(path)->GetComponent<T>();
}

class GridTest : public ContentWorld {
 public:
  std::string reached;
  // Carrier clears reached but not this, so it covers all the runs of a test.
  float longestStep = 0;

  /// A square A B C D of side 3, closed by a curve from D to A, and a carrier on A.
  void Carrier(const std::string& patrol, const std::string& more = "") {
    // The text in more is put below the last line of the carrier: lines indented by two spaces
    // become its children, lines without indent become objects of their own.
    Load(R"(
Way: GridNetwork lines=(through=[A, B, C, D])
  A: at 0 0 GridPoint
  B: at 3 0 GridPoint
  C: at 3 3 GridPoint
  D: at 0 3 GridPoint
  Bow: GridConnection type=Curve connectionTime=5 start=(point=../D localTangent=-2 0) end=(point=../A localTangent=-2 0)
Signal: EventAction_SelfComplete
Other: EventAction_SelfComplete
Carrier:
  Rigidbody2D bodyType=Kinematic
  GridObject grid=/Way startOnPoint=true startPoint=/Way/A startState=Patrol
  Patrol: GridObjectPatrol )" +
         patrol + "\n" + more);
    reached.clear();
    GridObject& carrier = At<GridObject>("Carrier");
    // Subscribed after loading, so a point reached during Load is not recorded.
    carrier.ReachedPoint.Add(&carrier, [this](GridPoint& point) { reached += point.Title(); });
  }
  // Counts 60 frames to the second, so Run(7) takes 420 steps.
  void Run(float seconds) {
    const Transform& carrier = *At<GridObject>("Carrier").transform;
    for (int frame = 0; frame < seconds * 60; ++frame) {
      const Vector3 before = carrier.Position();
      Frames();
      longestStep = std::max(longestStep, Distance(before, carrier.Position()));
    }
  }
};

/// By trying every route that visits no point twice.
float ShortestByTrying(GridPath& route, const Ref<GridPoint>& goal) {
  // The route serves both as the way so far and as the list of points already visited. It must
  // hold the start when called, and each call leaves it as it was.
  const Ref<GridPoint> here = route.back();
  if (here == goal) return 0;
  float shortest = INFINITY;
  for (const Ref<GridConnection>& connection : here->connections) {
    // A connection can be entered from either end, and each direction is opened or closed
    // separately.
    const bool forward = connection->start.point == here;
    const Ref<GridPoint> next = (forward ? connection->end : connection->start).point;
    if (!(forward ? connection->forwardTraversable : connection->backwardTraversable)) continue;
    if (std::ranges::count(route, next)) continue;
    route.push_back(next);
    // A dead end returns infinity, which stays infinite when a length is added and so never wins.
    shortest = std::min(shortest, connection->Length() + ShortestByTrying(route, goal));
    route.pop_back();
  }
  return shortest;
}

TEST_F(GridTest, OnRandomNetworksTheRouteIsAsShortAsTheBestOfAllRoutes) {
  // The fixed seed brings the same sequence of numbers in each run, so a failing round can be
  // repeated.
  std::mt19937 random(26);
  std::uniform_real_distribution<float> place(-10, 10);
  int found = 0, blocked = 0;
  for (int round = 0; round < 1000; ++round) {
    GridNetwork& grid = SceneObject::Create("Grid").AddComponent<GridNetwork>();
    // Gives 2 to 9 points, few enough to try all routes. Each pair is joined about half of the
    // time.
    const size_t count = 2 + random() % 8;
    for (size_t i = 0; i < count; ++i) {
      grid.points.push_back(Make<GridPoint>("Point", grid.transform));
      grid.points[i]->transform->SetPosition({place(random), place(random), place(random)});
      for (size_t other = 0; other < i; ++other) {
        if (random() % 2) continue;
        auto& connection = grid.object->AddComponent<GridConnection>();
        connection.Init(grid.points[i], grid.points[other], GridConnectionType(random() % 3));
        // Zero becomes false, so each direction is open in about three cases out of four.
        connection.forwardTraversable = random() % 4;
        connection.backwardTraversable = random() % 4;
        grid.points[i]->connections.push_back(connection);
        grid.points[other]->connections.push_back(connection);
      }
    }
    GridNetwork::Pathfind(grid.points.back(), grid.points.front(), grid);  // leaves its marks behind
    // Both may be the same point. The slow search then gives 0, and the path must hold that one
    // point instead of being empty.
    const Ref<GridPoint> start = grid.points[random() % count], goal = grid.points[random() % count];
    GridPath tried{start};
    const float shortest = ShortestByTrying(tried, goal);
    const GridPath path = GridNetwork::Pathfind(start, goal, grid);
    ASSERT_EQ(path.empty(), std::isinf(shortest)) << round;
    ++(path.empty() ? blocked : found);
    if (path.empty()) continue;
    float length = 0;
    for (size_t i = 1; i < path.size(); ++i) {
      ASSERT_TRUE(path[i - 1]->ConnectionTo(path[i])->LeadsTo(path[i])) << round;
      // Adds straight distances, while the slow search adds Length(). The comparison relies on
      // both agreeing for each of the three connection types.
      length += Distance(path[i - 1]->Position(), path[i]->Position());
    }
    ASSERT_TRUE(path.front() == start && path.back() == goal) << round;
    ASSERT_NEAR(length, shortest, 1e-3f) << round;
  }
  // Makes sure that the random networks held enough of both cases for the test to mean something.
  EXPECT_GT(found, 500);
  EXPECT_GT(blocked, 100);
}

TEST_F(GridTest, APatrolTakesTheShortestRoutesAndNeverJumps) {
  // The letters include points passed on the way. In the second row she starts at A, passes B to
  // reach C, and turns round at each end of the list: B C B A, then again. A checkpoint listed
  // twice in a row is reached twice.
  const std::pair<const char*, const char*> rows[] = {
      {"checkpoints=(point=/Way/A), (point=/Way/B), (point=/Way/C), (point=/Way/D)", "BCDABCDA"},
      {"reverse=true checkpoints=(point=/Way/C), (point=/Way/B), (point=/Way/A)", "BCBABCBA"},
      {"checkpoints=(point=/Way/D), (point=/Way/B)", "DCBCDCBC"},  // begins on the curve, backward
      {"checkpoints=(point=/Way/B), (point=/Way/B), (point=/Way/A)", "BBABBABB"},
      {"checkpoints=(point=/Way/A)", "A"},
      {"reverse=true checkpoints=(point=/Way/B)", "B"},
  };
  for (const bool physics : {false, true}) {
    for (const auto& [patrol, expected] : rows) {
      Carrier(patrol);
      At<GridObject>("Carrier").usePhysics = physics;
      // Of the two equally short routes between B and D, only one is open.
      if (expected[0] == 'D') At<GridPoint>("Way/A").connections[0]->SetTraversable(false);
      Run(7);
      // Longer patrols go on past eight letters, so the rest is cut off. Where one letter is
      // expected the whole string is compared, so a single checkpoint may be reached just once.
      EXPECT_EQ(reached.substr(0, 8), expected) << patrol;
      // At 60 frames a second this allows 7.2 units a second, while a jump to the next corner
      // would be 3 units in one frame.
      EXPECT_LT(longestStep, 0.12f) << patrol;
    }
  }
}

TEST_F(GridTest, ABlockedRouteIsLoggedOnceAndTriedAgain) {
  Carrier("checkpoints=(point=/Way/B)");
  const auto connections = At<GridPoint>("Way/A").connections;
  for (const auto& connection : connections) connection->SetTraversable(false);
  Run(3);
  EXPECT_EQ(longestStep, 0);
  // One message for three seconds of waiting, however often the route was tried.
  ASSERT_EQ(log.size(), 1u);
  EXPECT_NE(log[0].find("from A to B is blocked"), std::string::npos);
  connections[0]->SetTraversable(true);
  // Nothing tells the carrier that the way is open again; it has to find out by trying.
  Run(1.5f);
  EXPECT_EQ(reached, "B");
}

TEST_F(GridTest, HoldsStopAtTheirCheckpointAndThePatrolGoesOn) {
  Carrier(
      "checkpoints=(point=/Way/B changeState=true newState=../Pause), "
      "(point=/Way/C changeState=true newState=../Wait), (point=/Way/D)",
      "  Pause: GridObjectHold holdType=Exact holdTime=1\n"
      "  Wait: GridObjectHold holdType=Conditioned conditions=/Signal, /Other\n");
  GridObject& carrier = At<GridObject>("Carrier");
  int exits = 0;
  carrier.ExitPoint.Add(&carrier, [&](GridPoint&) { ++exits; });
  // Ends during the hold of one second at B. The one exit counted so far is from A.
  Run(1.55f);
  EXPECT_EQ(carrier.transform->Position(), Vector3(3, 0));
  EXPECT_EQ(exits, 1);
  Run(2);
  EXPECT_EQ(reached, "BC");

  // One action done twice does not stand for two, also when the hold was entered twice.
  carrier.ChangeState(carrier.ActiveState);
  // Gives the hold a state to go on to, here the patrol it came from.
  At<GridObjectHold>("Carrier/Wait").newState = carrier.startState;
  for (int i = 0; i < 2; ++i) At<EventAction>("Signal").Activate();
  Run(1);
  EXPECT_EQ(reached, "BC");
  At<EventAction>("Other").Activate();
  Run(1);
  EXPECT_EQ(reached, "BCD");
}

TEST_F(GridTest, AnActionStartsAPatrolThatJoinsTheNetworkWhereItStands) {
  Carrier("checkpoints=(point=/Way/B)",
          "  Down: GridObjectPatrol checkpoints=(point=/Way/D)\n"
          "Turn: EventAction_GridObjectController gridObject=/Carrier newState=/Carrier/Down\n");
  // Stops between A and B. The new patrol has to turn back there and take the curve from A to D,
  // without reaching B.
  Run(0.2f);
  At<EventAction>("Turn").Activate();
  Run(2);
  EXPECT_EQ(reached, "AD");
  EXPECT_LT(longestStep, 0.12f);
}

TEST_F(GridTest, AStreamSpreadsItsWalkersOverTheLoopAndRunsThemBothWays) {
  Load(R"(
Walker: off GridWalker
Stream: GridObjectsStream grid=/Loop walkerTemplate=/Walker count=6 speed=3
Loop: GridNetwork lines=(through=[A, B, C, D, A])
  A: at 0 0 GridPoint
  B: at 3 0 GridPoint
  C: at 3 3 GridPoint
  D: at 0 3 GridPoint
)");
  auto& stream = At<GridObjectsStream>("Stream");
  // The loop is 12 long, so six walkers stand 2 apart. The third is 4 along the way, which is 3 to
  // B and 1 further up, at 3 1.
  const Vector3 places[] = {{0, 0}, {2, 0}, {3, 1}, {3, 3}, {1, 3}, {0, 2}};
  ASSERT_EQ(stream.walkers.size(), 6u);
  for (int i = 0; i < 6; ++i) EXPECT_LT(Distance(stream.walkers[i]->transform->Position(), places[i]), 1e-4f);

  stream.walkers[0]->ReachedPoint.Add(&stream,
                                      [&](GridWalker&, GridPoint& point) { reached += point.Title(); });
  // 330 frames at speed 3 make about 16.5 units: once round, then B at 15 and about 1.5 beyond it.
  // The 120 frames after the stop must add no letter.
  Frames(330);
  stream.StopWalkers();
  Frames(120);
  EXPECT_EQ(reached, "BCDAB");
  stream.ChangeWalkersDirection(MoveDirectionType::Backward);
  stream.StartWalkers();
  // About 8.5 units back: B after 1.5, A after 4.5 and D after 7.5, but not yet C.
  Frames(170);
  EXPECT_EQ(reached, "BCDABBAD");

  // Where a connection is gone, the others still lead on.
  Destroy(stream.walkers[0]->ActiveSegment);
  reached.clear();
  Frames(300);
  EXPECT_GE(reached.size(), 3u);
  // No check follows; the walkers just have to get through two frames without their network.
  Destroy(Ref<SceneObject>(stream.grid->object));
  Frames(2);
}

TEST_F(GridTest, TheCheckerNamesPointsThatAreNotListedOrNotJoined) {
  // Stray is on the line but outside Way, and Lonely is inside Way but on no line. B is both
  // listed and joined and must not be named.
  File("scenes/Test.scene", R"(
Way: GridNetwork lines=(through=[A, B, /Stray])
  A: GridPoint
  B: GridPoint
  Lonely: GridPoint
Stray: GridPoint
)");
  std::string mistakes;
  for (const std::string& mistake : ContentCheck::Run()) mistakes += mistake + "\n";
  EXPECT_NE(mistakes.find("the point Stray is not listed"), std::string::npos) << mistakes;
  EXPECT_NE(mistakes.find("the point Lonely is not joined"), std::string::npos) << mistakes;
  EXPECT_EQ(mistakes.find("the point B "), std::string::npos) << mistakes;
}

}  // namespace
