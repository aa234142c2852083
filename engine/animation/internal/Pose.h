#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace engine {

/// Which side of a person the audience sees. The same poses serve all three.
enum class FigureView : std::uint8_t { Side, Front, Back };

/// One attitude of a cut-out person who faces right.
///
/// Lengths are in units, angles in degrees. An arm or a leg at 0 hangs straight down; forward and up is
/// positive. Elbows and knees bend with positive angles. The back leans forward with positive angles. Feet
/// are given as places on the ground, so that they stay where they were put while the body moves above them.
struct Pose {
  enum Channel : int {
    HipsX,
    HipsY,  // the hips, away from where they are in a straight stand
    Lean,
    Chest,
    Head,  // lower back, bend of the upper back, look up (+) or down (-)
    ArmR,
    ElbowR,
    HandR,
    OutR,  // right is the side nearer to the audience; Out lifts the arm sideways
    ArmL,
    ElbowL,
    HandL,
    OutL,
    FootRX,
    FootRY,
    FootRTurn,  // toes up (+) stands on the heel, heel up (-) stands on the ball
    FootLX,
    FootLY,
    FootLTurn,
    HoldRX,
    HoldRY,
    HoldR,  // where the hand holds on, and how much it does (0 to 1)
    HoldLX,
    HoldLY,
    HoldL,
    Coat,
    Hair,   // swing beyond what the body gives them
    Width,  // 1 is the full width; less shows the paper from an angle
    Spin,   // turns the whole person about the hips, forward (+)
    Shut,   // from a half on, the eyes are shut
    ChannelCount
  };

  std::array<float, ChannelCount> value{};
  FigureView view = FigureView::Side;
  bool turned = false;  ///< faces the other way than the object, as in the second half of a turn

  Pose() { value[Width] = 1; }
  float& operator[](Channel channel) { return value[channel]; }
  float operator[](Channel channel) const { return value[channel]; }

  /// The channels of a part of the body, as bits: "body", "arms", "far_arm", "legs" or "head". 0 for any other name.
  static std::uint32_t PartsNamed(std::string_view name);

  /// The same attitude with right and left exchanged.
  Pose Swapped() const;
  /// Moves the whole person: hips, feet and what the hands hold.
  void Move(float x, float y);
  /// The same picture on an object that faces the other way.
  void Mirror();
};

}  // namespace engine
