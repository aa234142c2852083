/*
 * Prepares the poses of a clip for playing and reads them at a given time. Settle moves the feet
 * with the ground and then works out the slopes at each key; PoseAt draws a cubic curve through
 * two neighbouring keys with these slopes. The keys must be in the order of their times, and
 * Settle must run before PoseAt for the slopes to fit.
 */
#include "engine/animation/internal/Clip.h"

#include <algorithm>
#include <cmath>

namespace engine {

// FNV-1a. 0 is kept for the empty name, so a hash that happens to be 0 becomes 1.
int NameHash(std::string_view name) {
  if (name.empty()) return 0;
  std::uint32_t hash = 2166136261u;
  for (const char c : name) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
  return static_cast<int>(hash ? hash : 1);
}

namespace {

/// The slope at the middle of three keys that never swings beyond them.
float Slope(float before, float spanBefore, float after, float spanAfter) {
  // At a peak, a dip or a level stretch the curve lies flat; this also keeps zeros out of the
  // divisions below. Otherwise it is a weighted harmonic mean: slopes 1 and 3 over equal spans
  // give 1.5, not 2.
  if (before * after <= 0) return 0;
  const float a = 2 * spanAfter + spanBefore, b = spanAfter + 2 * spanBefore;
  return (a + b) / (a / before + b / after);
}

/// How far the ground passes between two times.
float Distance(const Curve& speed, float from, float to) {
  constexpr int pieces = 16;
  float sum = 0;
  for (int i = 0; i < pieces; ++i) sum += speed.At(from + (to - from) * (i + 0.5f) / pieces);
  return sum * (to - from) / pieces;
}

}  // namespace

void Clip::Settle() {
  const int count = static_cast<int>(poses.size());
  if (count < 2) return;
  // In a loop the last key is the first one again.
  const int different = loops ? count - 1 : count;
  const bool travels =
      std::any_of(speed.keys.begin(), speed.keys.end(), [](auto& key) { return key.value != 0; });

  const auto stands = [&](int key, int foot) { return std::abs(poses[key].pose.value[foot + 1]) <= 0.002f; };
  for (const int foot : {Pose::FootRX, Pose::FootLX}) {
    if (!travels) break;
    const auto standing = [&](int key) { return stands((key + different) % different, foot); };
    // In a loop, the first standing key after one in the air. A foot that stands in all keys or in
    // none has no landing and keeps its places.
    int landing = 0;
    while (loops && landing < different && (!standing(landing) || standing(landing - 1))) ++landing;
    if (landing == different) continue;
    // From the landing on, each standing key takes its place from the one before. At speed 1, a
    // foot at 0.1 stands at -0.1 after 0.2 seconds.
    for (int step = 1; step < different; ++step) {
      const int key = (landing + step) % different, before = (key + different - 1) % different;
      if (!standing(key) || !standing(before)) continue;
      // Key 0 is reached here across the end of the loop, so the way is measured up to the length
      // and not back to 0.
      const float end = key == 0 ? length : poses[key].time;
      poses[key].pose.value[foot] = poses[before].pose.value[foot] - Distance(speed, poses[before].time, end);
    }
  }
  if (loops) poses.back().pose = poses.front().pose;

  const auto slopeOf = [&](int from, int channel) {
    return (poses[from + 1].pose.value[channel] - poses[from].pose.value[channel]) /
           std::max(poses[from + 1].time - poses[from].time, 1e-4f);
  };
  for (int key = 0; key < count; ++key) {
    PoseKey& here = poses[key];
    const bool first = key == 0, last = key == count - 1;
    // These are stretches, not keys: stretch i runs from key i to i + 1, and -1 means none. In a
    // loop of five keys, the first and the last key both have 3 before and 0 after, which makes
    // the seam smooth.
    const int before = first ? (loops ? count - 2 : -1) : key - 1, after = last ? (loops ? 0 : -1) : key;
    for (int channel = 0; channel < Pose::ChannelCount; ++channel) {
      float slope = 0;
      if (here.joint == PoseKey::Joint::Flow && before >= 0 && after >= 0) {
        slope = Slope(slopeOf(before, channel), poses[before + 1].time - poses[before].time,
                      slopeOf(after, channel), poses[after + 1].time - poses[after].time);
      }
      here.in[channel] = here.out[channel] = slope;
      // A stretch belongs to the key where it starts, so the joint of the previous key decides the
      // slope into this one.
      if (before >= 0 && poses[before].joint == PoseKey::Joint::Linear)
        here.in[channel] = slopeOf(before, channel);
      if (after >= 0 && here.joint == PoseKey::Joint::Linear) here.out[channel] = slopeOf(after, channel);
    }
    for (const int foot : {Pose::FootRX, Pose::FootLX}) {
      if (travels && stands(key, foot)) here.in[foot] = here.out[foot] = -speed.At(here.time);
    }
  }
  // On ground that rests, a foot that has to go elsewhere takes a small step.
  for (int key = 0; !travels && key + 1 < count; ++key) {
    for (const int foot : {Pose::FootRX, Pose::FootLX}) {
      const float way = std::abs(poses[key + 1].pose.value[foot] - poses[key].pose.value[foot]);
      if (way < 0.025f || !stands(key, foot) || !stands(key + 1, foot)) continue;
      const float lift = std::min(0.03f + way * 0.2f, 0.1f);
      // With opposite slopes at both ends, the cubic rises to a quarter of slope times span in the
      // middle, hence the 4. A way of 0.1 gives a lift of 0.05.
      poses[key].out[foot + 1] = 4 * lift / std::max(poses[key + 1].time - poses[key].time, 1e-4f);
      poses[key + 1].in[foot + 1] = -poses[key].out[foot + 1];
    }
  }
}

Pose Clip::PoseAt(float time) const {
  if (poses.empty()) return {};
  const auto next = std::upper_bound(poses.begin(), poses.end(), time,
                                     [](float t, const PoseKey& key) { return t < key.time; });
  if (next == poses.begin()) return poses.front().pose;
  const PoseKey& from = next[-1];
  if (next == poses.end() || from.joint == PoseKey::Joint::Hold) return from.pose;
  const PoseKey& to = *next;

  const float span = to.time - from.time, t = (time - from.time) / span;
  const float t2 = t * t, t3 = t2 * t;
  // Cubic Hermite weights. The slopes are per second, so they are multiplied by the span.
  const float a = 2 * t3 - 3 * t2 + 1, b = 1 - a, in = (t3 - 2 * t2 + t) * span, out = (t3 - t2) * span;
  Pose pose;
  for (int i = 0; i < Pose::ChannelCount; ++i) {
    pose.value[i] = a * from.pose.value[i] + b * to.pose.value[i] + in * from.out[i] + out * to.in[i];
  }
  pose.view = from.pose.view;
  pose.turned = from.pose.turned;
  return pose;
}

}  // namespace engine
