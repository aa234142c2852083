#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/animation/AnimatorName.h"
#include "engine/animation/internal/Pose.h"
#include "engine/math/Curve.h"

namespace engine {

/// A motion: poses in time, values of fields in time, and calls at marked times. Clips are written in
/// `.clips` files, whose form `ClipBook` explains.
struct Clip {
  struct PoseKey {
    /// How the way through this pose goes on: flowing, after a rest, evenly, or not before the next key.
    enum class Joint { Flow, Stop, Linear, Hold };

    float time = 0;
    Pose pose;
    Joint joint = Joint::Flow;
    std::array<float, Pose::ChannelCount> in{}, out{};  ///< slopes before and after
  };
  /// A field of a component on the animated object or a child: "Handle.rotation", "Lamp.Light.range".
  struct FieldTrack {
    std::string path;
    std::vector<Curve> numbers;  ///< one for each part of the value: 1 for a number, 4 for a colour
    /// As written: for pictures and other values that only change.
    std::vector<std::pair<float, std::string>> words;
  };
  struct Event {
    float time = 0;
    std::string operation;
    std::string argument;
  };

  std::string name;
  float length = 1;
  bool loops = false;
  float blend = 0.12f;  ///< seconds in which a body glides into it, where the state machine gives none
  std::vector<PoseKey> poses;
  std::vector<FieldTrack> fields;
  std::vector<Event> events;  ///< in the order of their times
  Curve speed;                ///< how fast the ground passes below the feet

  /// Joins the poses smoothly and lets the feet on the ground move with it. After any change of the keys.
  void Settle();

  /// The attitude at a time between 0 and the length.
  Pose PoseAt(float time) const;
};

}  // namespace engine
