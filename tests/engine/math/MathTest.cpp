/*
 * Checks the math helpers at their edges: durations of nothing, limits in the wrong order, angles
 * past a full turn and input without direction or length. Most cases stand in tables, and a
 * failing row prints its own input or name.
 */
#include <gtest/gtest.h>

#include "engine/math/Curve.h"
#include "engine/math/Matrix.h"

namespace engine {

TEST(Math, ADurationOfNothingIsFinishedAtOnce) {
  // Elapsed divided by duration, held between 0 and 1: 1 of 2 is 0.5, 3 of 2 is 1. A duration of 0
  // or less has to be caught before the division, since 0 / 0 is NaN.
  const struct {
    float elapsed, duration, progress;
  } cases[] = {{0, 0, 1}, {0, -1, 1}, {5, 0, 1}, {0, 2, 0}, {1, 2, 0.5f}, {3, 2, 1}, {-1, 2, 0}};
  for (const auto& row : cases) {
    EXPECT_EQ(Progress(row.elapsed, row.duration), row.progress) << row.elapsed << " of " << row.duration;
  }
}

TEST(Math, RangesHoldAndTheLowerLimitComesFirst) {
  // The factor is held to 0..1 first; unheld, 7 would lead to 2 + 2 * 7 = 16.
  EXPECT_EQ(Lerp(2, 4, 7), 4);
  EXPECT_EQ(Lerp(2, 4, -7), 2);
  // With limits 3 and 1, 0 is below the lower one and gives 3 at once. 5 passes that test and is
  // then cut to 1.
  EXPECT_EQ(Clamp(0, 3, 1), 3);
  EXPECT_EQ(Clamp(5, 3, 1), 1);
}

TEST(Math, AnglesReadBackFrom0ToBelow360) {
  // -1e-9 is the hard one: in float, adding 360 to it rounds to exactly 360, which is outside the
  // range and has to become 0.
  const struct { float given, read; } cases[] = {{360, 0}, {-90, 270}, {725, 5}, {-1e-9f, 0}, {-360, 0}};
  for (const auto& row : cases) EXPECT_FLOAT_EQ(WrapAngle(row.given), row.read) << row.given;
  // The shorter way round: from 350 to 10 it is 20 across zero, not -340.
  EXPECT_FLOAT_EQ(DeltaAngle(350, 10), 20);
  EXPECT_FLOAT_EQ(DeltaAngle(10, 350), -20);
}

// What has no direction, no length or no keys gives a number all the same.
TEST(Math, NothingBecomesNaN) {
  float velocity = 3;
  const Quaternion up = Quaternion::OfAngles({90, 30, 0}),
                   around = Quaternion::Between({1, 0, 0}, {-1, 0, 0});
  // Keys at one time leave a span of 0 between them, by which an interpolation would divide.
  Curve doubled;
  doubled.Add(1, 2);
  doubled.Add(1, 3);
  doubled.Add(1, 4);
  Gradient twice{{{0.5f, Color::White()}, {0.5f, Color::Black()}}, {}};
  // These rows ask for a finite number, not for a certain one. The flattened matrix has a scale of
  // 0 and so no true inverse.
  const struct {
    const char* what;
    float value;
  } cases[] = {{"direction", Vector2().Normalized().Length()},
               {"direction in space", Vector3().Normalized().Length()},
               {"looking nowhere", Quaternion::Looking({}).w},
               {"looking up", Quaternion::Looking({0, 1, 0}).Angles().x},
               {"no axis", Quaternion::AroundAxis({}, 50).Angles().z},
               {"straight up", up.Angles().y},
               {"half a turn", around.Angles().z},
               {"between opposites", Slerp({}, around, 0.5f).w},
               {"between equals", Angle(up, up)},
               {"spring without time", SmoothDamp(1, 2, velocity, 0, 0)},
               {"spring at once", SmoothDamp(1, 2, velocity, 0, 0.1f)},
               {"flattened", Matrix::Placed({}, {}, {1, 0, 1}).Inverse().m[0]},
               {"no keys", Curve().At(1)},
               {"keys at one time", doubled.At(1)},
               {"a line of no length", Curve::Linear(1, 2, 1, 3).At(1)},
               {"colours at one time", twice.At(0.5f).r}};
  for (const auto& row : cases) EXPECT_TRUE(std::isfinite(row.value)) << row.what;
  EXPECT_EQ(Vector2().Normalized(), Vector2());
}

}  // namespace engine
