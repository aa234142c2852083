/*
 * Declares one function for each kind of animator name, state, parameter and tag, and builds the
 * shared names with them as inline constants. Source files that include the header share one
 * object per name instead of each having a copy. The constants are filled by function calls when
 * the program starts up, so a global elsewhere that uses one must stand below the include of this
 * header to be initialized after it.
 */
#pragma once

#include "engine/animation/AnimatorName.h"

namespace engine {
class AnimatorNames;
}

/// The names of Ysra's animator that several classes use. One that only a single class needs is declared in
/// its source file, with the same functions. The level checker holds all of them against her animator.
namespace VesperinYsra::YsraAnimator {

// All three return the same type, so the compiler accepts a tag where a state is expected. Whoever
// adds a name must pick the right function for its kind.
engine::AnimatorName State(const char* name);
engine::AnimatorName Parameter(const char* name);
engine::AnimatorName Tag(const char* name);
const engine::AnimatorNames& AllNames();

inline const engine::AnimatorName movementState = Parameter("MovementState");
inline const engine::AnimatorName zuviState = Parameter("ZuviState");
inline const engine::AnimatorName moveValueX = Parameter("MoveValueX");
// The text is not the variable's name with a capital letter, as it is for its neighbours. Search
// for the text, too, when the parameter is renamed.
inline const engine::AnimatorName moveValueY = Parameter("MoveValueY_raw");
inline const engine::AnimatorName landingHeight = Parameter("LandingHeight");
inline const engine::AnimatorName flip = Parameter("Flip");
inline const engine::AnimatorName facingRight = Parameter("FacingRight");
inline const engine::AnimatorName automovement = Parameter("Automovement");
inline const engine::AnimatorName ground = Parameter("Ground");
inline const engine::AnimatorName jumpLocked = Parameter("JumpLocked");
inline const engine::AnimatorName touchingObstacle = Parameter("TouchingObstacle");
inline const engine::AnimatorName touchingHittableObstacle = Parameter("TouchingHittableObstacle");
inline const engine::AnimatorName underEdge = Parameter("UnderEdge");
inline const engine::AnimatorName onStairSlope = Parameter("OnStairSlope");
inline const engine::AnimatorName climbAreaIdle = Parameter("ClimbAreaIdle");
inline const engine::AnimatorName smallAreaClimbIdle = Parameter("SmallAreaClimbIdle");
inline const engine::AnimatorName fenceClimbIdle = Parameter("FenceClimbIdle");
inline const engine::AnimatorName toIdle = Parameter("ToIdle");

inline const engine::AnimatorName idleAlert = State("Ysra_idle_alert");
inline const engine::AnimatorName walkStart = State("Ysra_walk_start");
inline const engine::AnimatorName walk = State("Ysra_walk");
inline const engine::AnimatorName run = State("Ysra_run");
inline const engine::AnimatorName runStart = State("Ysra_run_start");
inline const engine::AnimatorName runOverEdge = State("Ysra_run_over_edge");
inline const engine::AnimatorName fall = State("Ysra_fall");
inline const engine::AnimatorName zuviJammed = State("Ysra_zuvi_jammed");

inline const engine::AnimatorName idleTag = Tag("Idle");
inline const engine::AnimatorName groundMovementTag = Tag("GroundMovement");

}  // namespace VesperinYsra::YsraAnimator
