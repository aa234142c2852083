#pragma once

#include <array>
#include <string_view>

#include "engine/animation/internal/Pose.h"

namespace engine {

/// The bones that the cut-out parts of a person hang on.
enum class Bone : std::uint8_t {
  Hips,
  Chest,
  Head,
  Hair,
  UpperArmR,
  ForearmR,
  HandR,
  UpperArmL,
  ForearmL,
  HandL,
  ThighR,
  ShinR,
  FootR,
  ThighL,
  ShinL,
  FootL,
  CoatFront,
  CoatBack,
  Count
};

/// The bone that a part list calls "forearm right", or Count if none is called so.
Bone BoneNamed(std::string_view name);

/// Maps a part into the figure: its joint to (x, y), its own right to (xx, xy), its own up to (yx, yy).
struct BoneTransform {
  float xx = 1, xy = 0, yx = 0, yy = 1, x = 0, y = 0;
};

using Skeleton = std::array<BoneTransform, static_cast<std::size_t>(Bone::Count)>;

/// How far hair and coat lag behind the body, in degrees. It follows the way the body moves.
struct Sway {
  float coat = 0, hair = 0;
  float coatSpeed = 0, hairSpeed = 0;

  /// The body moved by this much, as its own right and up, within this time.
  void Follow(float x, float y, float seconds);
};

/// The measures of a grown person's body and the way from a pose to the places of its bones.
struct Rig {
  float thigh = 0.50f, shin = 0.47f, ankle = 0.11f;
  float heel = 0.06f, ball = 0.13f;  ///< where a tilted foot touches the ground, from the ankle
  float lowerBack = 0.20f, upperBack = 0.33f, neck = 0.115f;
  float upperArm = 0.31f, forearm = 0.29f, hand = 0.10f;
  float coatLength = 0.5f;
  bool hairIsHat = false;                           ///< then it turns with the head, and hardly sways
  float hipWidth = 0.085f, shoulderWidth = 0.175f;  ///< half of it, seen from the front

  float StandingHips() const { return thigh + shin + ankle - 0.015f; }

  /// The places of all bones in the figure's own plane; the pivot is between the feet of a standing person.
  Skeleton Solve(const Pose& pose, const Sway& sway = {}) const;

  /// Puts the feet where legs with these angles would have them: for bodies in the air.
  void PlaceLeg(Pose& pose, bool right, float thighAngle, float kneeBend, float footAngle) const;

  /// Finds the arm angles that bring the hand to where the pose holds on.
  void ReachHold(Pose& pose, bool right) const;
  /// Notes where a free hand is, so that it can glide from there to a hold.
  void RestHold(Pose& pose, bool right) const;
};

}  // namespace engine
