/*
 * Computes damped motion, rotations, 4x4 matrices, and values along curves and gradients. Matrices
 * are stored column by column, and in products of matrices or quaternions the right one acts
 * first. Rotations are expected as quaternions of length 1. Curves and gradients are read by
 * searching their keys in order of time, and outside the keys the nearest end holds.
 */
#include "engine/math/Curve.h"
#include "engine/math/Matrix.h"

namespace engine {

// Moves like a spring that settles without swinging. The caller keeps `velocity` from call to
// call. From 0 to 1 at rest, with smoothTime 0.2 and step 0.02, omega is 10 and decay 0.819, so
// the first step reaches about 0.017 and velocity becomes about 1.64.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float step, float maxSpeed) {
  if (step <= 0) return current;
  smoothTime = std::max(0.0001f, smoothTime);
  float omega = 2 / smoothTime;
  float x = omega * step;
  float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
  // Speed is limited by shortening the distance: a far target is replaced by an aim nearer to
  // `current`.
  float mostChange = maxSpeed * smoothTime;
  float change = std::clamp(current - target, -mostChange, mostChange);
  float aim = current - change;
  float push = (velocity + omega * change) * step;
  velocity = (velocity - omega * push) * decay;
  float result = aim + (change + push) * decay;
  if ((target > current) == (result > target)) {  // never beyond the target
    result = target;
    velocity = 0;
  }
  return result;
}

Quaternion Quaternion::AroundAxis(Vector3 axis, float degrees) {
  Vector3 unit = axis.Normalized();
  // A quaternion holds half the angle: 90 degrees around z is (0, 0, 0.707, 0.707).
  float half = degrees * degreesToRadians * 0.5f;
  float s = std::sin(half);
  return {unit.x * s, unit.y * s, unit.z * s, std::cos(half)};
}

Quaternion Quaternion::OfTurn(float degrees) {
  float half = degrees * degreesToRadians * 0.5f;
  return {0, 0, std::sin(half), std::cos(half)};
}

// Turns around z first, then x, then y. Angles() takes the turn apart in the same order.
Quaternion Quaternion::OfAngles(Vector3 degrees) {
  if (degrees.x == 0 && degrees.y == 0) return OfTurn(degrees.z);
  return AroundAxis({0, 1, 0}, degrees.y) * AroundAxis({1, 0, 0}, degrees.x) * OfTurn(degrees.z);
}

Quaternion Quaternion::Between(Vector3 from, Vector3 to) {
  Vector3 a = from.Normalized(), b = to.Normalized();
  float d = Dot(a, b);
  // For opposite directions the cross product and 1 + d both vanish, so a half turn around some
  // perpendicular axis is used. If `a` lies along x, that cross product vanishes too, and z
  // serves.
  if (d < -0.99999f) {
    Vector3 axis = Cross({1, 0, 0}, a);
    return AroundAxis(axis.LengthSquared() < 1e-6f ? Vector3{0, 0, 1} : axis, 180);
  }
  Vector3 c = Cross(a, b);
  // This has the direction of the half-angle quaternion without any trigonometry: from x to y it
  // is (0, 0, 1, 1), which normalizes to 90 degrees around z.
  return Quaternion{c.x, c.y, c.z, 1 + d}.Normalized();
}

Quaternion Quaternion::Looking(Vector3 forward, Vector3 up) {
  Vector3 f = forward.Normalized();
  if (f == Vector3{}) return {};
  Vector3 r = Cross(up, f).Normalized();
  // When `up` lies along `forward` there is no side to build on, so the shortest turn from z is
  // taken.
  if (r == Vector3{}) return Between({0, 0, 1}, f);
  Vector3 u = Cross(f, r);
  float trace = r.x + u.y + f.z;
  // r, u and f are the columns of the rotation. Each branch takes the root for the largest
  // component, so that s stays well away from 0 as a divisor. A half turn around y has trace -1
  // and u.y = 1; s is 4 and y becomes 1.
  if (trace > 0) {
    float s = std::sqrt(trace + 1) * 2;
    return {(u.z - f.y) / s, (f.x - r.z) / s, (r.y - u.x) / s, s / 4};
  }
  if (r.x > u.y && r.x > f.z) {
    float s = std::sqrt(1 + r.x - u.y - f.z) * 2;
    return {s / 4, (u.x + r.y) / s, (f.x + r.z) / s, (u.z - f.y) / s};
  }
  if (u.y > f.z) {
    float s = std::sqrt(1 + u.y - r.x - f.z) * 2;
    return {(u.x + r.y) / s, s / 4, (f.y + u.z) / s, (f.x - r.z) / s};
  }
  float s = std::sqrt(1 + f.z - r.x - u.y) * 2;
  return {(f.x + r.z) / s, (f.y + u.z) / s, s / 4, (r.y - u.x) / s};
}

Quaternion Quaternion::Normalized() const {
  float length = std::sqrt(x * x + y * y + z * z + w * w);
  return length > 1e-8f ? Quaternion{x / length, y / length, z / length, w / length} : Quaternion{};
}

Vector3 Quaternion::Angles() const {
  float sinX = 2 * (w * x - y * z);
  Vector3 radians;
  // This also catches a sine that rounding has pushed beyond 1, for which asin would give NaN.
  if (std::abs(sinX) > 0.99999f) {  // straight up or down: y and z turn alike
    radians = {std::copysign(pi / 2, sinX), std::atan2(2 * (w * y - x * z), 1 - 2 * (y * y + z * z)), 0};
  } else {
    radians = {std::asin(sinX), std::atan2(2 * (x * z + w * y), 1 - 2 * (x * x + y * y)),
               std::atan2(2 * (x * y + w * z), 1 - 2 * (x * x + z * z))};
  }
  return {WrapAngle(radians.x * radiansToDegrees), WrapAngle(radians.y * radiansToDegrees),
          WrapAngle(radians.z * radiansToDegrees)};
}

Quaternion operator*(const Quaternion& a, const Quaternion& b) {
  return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y - a.x * b.z + a.y * b.w + a.z * b.x,
          a.w * b.z + a.x * b.y - a.y * b.x + a.z * b.w, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

// Two cross products do the work of q * v * inverse(q), which holds only for a q of length 1.
Vector3 operator*(const Quaternion& q, Vector3 v) {
  Vector3 u{q.x, q.y, q.z};
  Vector3 t = Cross(u, v) * 2;
  return v + t * q.w + Cross(u, t);
}

Quaternion Slerp(Quaternion a, Quaternion b, float progress) {
  float t = Clamp01(progress);
  float d = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
  // A quaternion and its negative are the same turn; flipping one takes the shorter way.
  if (d < 0) {
    b = {-b.x, -b.y, -b.z, -b.w};
    d = -d;
  }
  float fromA = 1 - t, fromB = t;
  // Near 1 the sine comes close to 0 and cannot divide, so plain weights serve and Normalized
  // restores the length. For a turn of 90 degrees, d is 0.707 and both weights halfway are 0.541.
  if (d < 0.9995f) {
    float angle = std::acos(d), s = std::sin(angle);
    fromA = std::sin(angle * (1 - t)) / s;
    fromB = std::sin(angle * t) / s;
  }
  return Quaternion{a.x * fromA + b.x * fromB, a.y * fromA + b.y * fromB, a.z * fromA + b.z * fromB,
                    a.w * fromA + b.w * fromB}
      .Normalized();
}

float Angle(const Quaternion& a, const Quaternion& b) {
  // The absolute value treats q and -q as one turn, so the answer lies from 0 to 180. Rounding
  // above 1 would make acos give NaN.
  float d = std::min(1.0f, std::abs(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w));
  return 2 * std::acos(d) * radiansToDegrees;
}

// Scales first, then turns, then moves. The first three columns are the turned axes, each times
// its scale.
Matrix Matrix::Placed(Vector3 position, const Quaternion& q, Vector3 s) {
  Matrix r;
  float xx = q.x * q.x, yy = q.y * q.y, zz = q.z * q.z;
  r.m[0] = (1 - 2 * (yy + zz)) * s.x;
  r.m[1] = 2 * (q.x * q.y + q.w * q.z) * s.x;
  r.m[2] = 2 * (q.x * q.z - q.w * q.y) * s.x;
  r.m[4] = 2 * (q.x * q.y - q.w * q.z) * s.y;
  r.m[5] = (1 - 2 * (xx + zz)) * s.y;
  r.m[6] = 2 * (q.y * q.z + q.w * q.x) * s.y;
  r.m[8] = 2 * (q.x * q.z + q.w * q.y) * s.z;
  r.m[9] = 2 * (q.y * q.z - q.w * q.x) * s.z;
  r.m[10] = (1 - 2 * (xx + yy)) * s.z;
  r.m[12] = position.x;
  r.m[13] = position.y;
  r.m[14] = position.z;
  return r;
}

// Maps the box to -1 to 1 on every axis, with near at -1. Opposite sides must differ, as their
// distance divides.
Matrix Matrix::Orthographic(float left, float right, float bottom, float top, float near, float far) {
  Matrix r;
  r.m[0] = 2 / (right - left);
  r.m[5] = 2 / (top - bottom);
  r.m[10] = 2 / (far - near);
  r.m[12] = -(right + left) / (right - left);
  r.m[13] = -(top + bottom) / (top - bottom);
  r.m[14] = -(far + near) / (far - near);
  return r;
}

Matrix Matrix::Perspective(float verticalDegrees, float aspect, float near, float far) {
  Matrix r;
  float f = 1 / std::tan(verticalDegrees * degreesToRadians * 0.5f);
  r.m[0] = f / aspect;
  r.m[5] = f;
  r.m[10] = (far + near) / (far - near);
  // Puts z into w, so that ProjectedPoint divides by depth. With near 1 and far 3, m[10] is 2 and
  // m[14] is -3: z = 1 gives -1, z = 3 gives 1.
  r.m[11] = 1;
  r.m[14] = -2 * far * near / (far - near);
  r.m[15] = 0;
  return r;
}

Vector3 Matrix::Point(Vector3 p) const {
  return {m[0] * p.x + m[4] * p.y + m[8] * p.z + m[12], m[1] * p.x + m[5] * p.y + m[9] * p.z + m[13],
          m[2] * p.x + m[6] * p.y + m[10] * p.z + m[14]};
}

Vector3 Matrix::ProjectedPoint(Vector3 p) const {
  float w = m[3] * p.x + m[7] * p.y + m[11] * p.z + m[15];
  return Point(p) / (w != 0 ? w : 1e-6f);
}

Vector3 Matrix::Direction(Vector3 d) const {
  return {m[0] * d.x + m[4] * d.y + m[8] * d.z, m[1] * d.x + m[5] * d.y + m[9] * d.z,
          m[2] * d.x + m[6] * d.y + m[10] * d.z};
}

Matrix Matrix::Inverse() const {
  const float* a = m;
  // The s values are the 2x2 determinants of the first two columns, the c values those of the last
  // two. Both the determinant and the inverse are built from them.
  float s0 = a[0] * a[5] - a[1] * a[4], s1 = a[0] * a[6] - a[2] * a[4], s2 = a[0] * a[7] - a[3] * a[4];
  float s3 = a[1] * a[6] - a[2] * a[5], s4 = a[1] * a[7] - a[3] * a[5], s5 = a[2] * a[7] - a[3] * a[6];
  float c5 = a[10] * a[15] - a[11] * a[14], c4 = a[9] * a[15] - a[11] * a[13],
        c3 = a[9] * a[14] - a[10] * a[13];
  float c2 = a[8] * a[15] - a[11] * a[12], c1 = a[8] * a[14] - a[10] * a[12],
        c0 = a[8] * a[13] - a[9] * a[12];
  float determinant = s0 * c5 - s1 * c4 + s2 * c3 + s3 * c2 - s4 * c1 + s5 * c0;
  Matrix r;
  // A matrix with a scale of 0 has no inverse; the answer is then all zeros.
  if (determinant == 0) {
    for (float& value : r.m) value = 0;
    return r;
  }
  float f = 1 / determinant;
  r.m[0] = (a[5] * c5 - a[6] * c4 + a[7] * c3) * f;
  r.m[1] = (-a[1] * c5 + a[2] * c4 - a[3] * c3) * f;
  r.m[2] = (a[13] * s5 - a[14] * s4 + a[15] * s3) * f;
  r.m[3] = (-a[9] * s5 + a[10] * s4 - a[11] * s3) * f;
  r.m[4] = (-a[4] * c5 + a[6] * c2 - a[7] * c1) * f;
  r.m[5] = (a[0] * c5 - a[2] * c2 + a[3] * c1) * f;
  r.m[6] = (-a[12] * s5 + a[14] * s2 - a[15] * s1) * f;
  r.m[7] = (a[8] * s5 - a[10] * s2 + a[11] * s1) * f;
  r.m[8] = (a[4] * c4 - a[5] * c2 + a[7] * c0) * f;
  r.m[9] = (-a[0] * c4 + a[1] * c2 - a[3] * c0) * f;
  r.m[10] = (a[12] * s4 - a[13] * s2 + a[15] * s0) * f;
  r.m[11] = (-a[8] * s4 + a[9] * s2 - a[11] * s0) * f;
  r.m[12] = (-a[4] * c3 + a[5] * c1 - a[6] * c0) * f;
  r.m[13] = (a[0] * c3 - a[1] * c1 + a[2] * c0) * f;
  r.m[14] = (-a[12] * s3 + a[13] * s1 - a[14] * s0) * f;
  r.m[15] = (a[8] * s3 - a[9] * s1 + a[10] * s0) * f;
  return r;
}

Matrix operator*(const Matrix& a, const Matrix& b) {
  Matrix r;
  for (int column = 0; column < 4; ++column) {
    for (int row = 0; row < 4; ++row) {
      float sum = 0;
      for (int k = 0; k < 4; ++k) sum += a.m[k * 4 + row] * b.m[column * 4 + k];
      r.m[column * 4 + row] = sum;
    }
  }
  return r;
}

Curve Curve::Constant(float value) { return {{{0, value, 0, 0}}}; }

Curve Curve::Linear(float fromTime, float fromValue, float toTime, float toValue) {
  float slope = toTime > fromTime ? (toValue - fromValue) / (toTime - fromTime) : 0;
  return {{{fromTime, fromValue, slope, slope}, {toTime, toValue, slope, slope}}};
}

Curve Curve::EaseInOut(float fromTime, float fromValue, float toTime, float toValue) {
  return {{{fromTime, fromValue, 0, 0}, {toTime, toValue, 0, 0}}};
}

float Curve::At(float time) const {
  if (keys.empty()) return 0;
  // Written with a negation so that a NaN time also ends here.
  if (!(time > keys.front().time)) return keys.front().value;
  if (time >= keys.back().time) return keys.back().value;
  auto next =
      std::upper_bound(keys.begin(), keys.end(), time, [](float t, const Key& key) { return t < key.time; });
  // The two checks above leave a time from the first key up to, but not including, the last, so
  // both neighbours exist. Of two keys at the same time, the later one counts from that time on.
  const Key &a = next[-1], &b = *next;
  float length = b.time - a.time;
  if (length <= 0) return b.value;
  // Must come before the sum, where infinity times 0 would give NaN.
  if (std::isinf(a.out) || std::isinf(b.in)) return a.value;
  float t = (time - a.time) / length, t2 = t * t, t3 = t2 * t;
  // Slopes are per unit of time, while t runs from 0 to 1, hence the factor `length`. Level keys
  // (0, 0) and (2, 10) give 1.5625 at time 0.5.
  return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * length * a.out + (-2 * t3 + 3 * t2) * b.value +
         (t3 - t2) * length * b.in;
}

void Curve::Add(float time, float value) {
  auto at =
      std::upper_bound(keys.begin(), keys.end(), time, [](float t, const Key& key) { return t < key.time; });
  size_t index = size_t(keys.insert(at, {time, value, 0, 0}) - keys.begin());
  // The slope runs from the key before to the key after; at an end the key stands in for the
  // missing one. Keys (0, 0), (1, 4), (2, 2) get 4, 1 and -2. Add also replaces the slopes of both
  // neighbours.
  auto smooth = [&](size_t i) {
    const Key& before = keys[i > 0 ? i - 1 : i];
    const Key& after = keys[i + 1 < keys.size() ? i + 1 : i];
    float length = after.time - before.time;
    keys[i].in = keys[i].out = length > 0 ? (after.value - before.value) / length : 0;
  };
  if (index > 0) smooth(index - 1);
  smooth(index);
  if (index + 1 < keys.size()) smooth(index + 1);
}

namespace {

// Needs at least one key, which Gradient::At checks, and keys in order of time.
template <class Key, class Value>
auto Between(const std::vector<Key>& keys, float time, Value value) {
  if (!(time > keys.front().time)) return value(keys.front());
  for (size_t i = 1; i < keys.size(); ++i) {
    if (time < keys[i].time) {
      return Lerp(value(keys[i - 1]), value(keys[i]),
                  Progress(time - keys[i - 1].time, keys[i].time - keys[i - 1].time));
    }
  }
  return value(keys.back());
}

}  // namespace

Color Gradient::At(float time) const {
  Color color =
      colors.empty() ? Color::White() : Between(colors, time, [](const ColorKey& k) { return k.color; });
  // Replaces the opacity of the colour keys, which therefore never shows: without alpha keys the
  // result is opaque.
  color.a = alphas.empty() ? 1 : Between(alphas, time, [](const AlphaKey& k) { return k.alpha; });
  return color;
}

}  // namespace engine
