/*
 * Turns a pose into the places of a person's bones. Solve builds the spine up from the hips, fits
 * each leg to its given foot, hangs the arms from the shoulders, lays the coat over the thighs,
 * and at last spins, narrows or mirrors the finished skeleton. Later steps read what earlier ones
 * placed, so their order matters. PlaceLeg, ReachHold and RestHold convert between angles and
 * places within a pose, with the same geometry as Solve, so that the results agree. Sway carries
 * the springs of hair and coat from frame to frame, and Solve adds their angles.
 */
#include "engine/animation/internal/Rig.h"

#include <algorithm>
#include <cmath>

#include "engine/math/Vector.h"

namespace engine {
namespace {

/// A limb's end when it hangs from the origin and is lifted forward by the angle.
Vector2 Hanging(float length, float degrees) {
  return {std::sin(degrees * degreesToRadians) * length, -std::cos(degrees * degreesToRadians) * length};
}
/// A back's upper end when it stands on the origin and leans forward by the angle.
Vector2 Standing(float length, float degrees) {
  return {std::sin(degrees * degreesToRadians) * length, std::cos(degrees * degreesToRadians) * length};
}
Vector2 Turned(Vector2 p, float degrees) {
  const float c = std::cos(degrees * degreesToRadians), s = std::sin(degrees * degreesToRadians);
  return {p.x * c - p.y * s, p.x * s + p.y * c};
}

/// The angles of two joined limbs, hanging from the origin, whose end shall reach the target.
struct Bend {
  float upper, joint;
};
Bend ReachWithTwo(Vector2 target, float upper, float lower, bool jointForward) {
  // Keeps the triangle possible: a thigh of 0.50 and a shin of 0.47 reach from 0.031 to 0.9695. A
  // target farther away is pointed at with a nearly straight limb. The lower bound also keeps the
  // division in corner away from zero when both limbs are equally long.
  const float distance =
      Clamp(std::hypot(target.x, target.y), std::abs(upper - lower) + 0.001f, upper + lower - 0.0005f);
  const float toward = std::atan2(target.x, -target.y) * radiansToDegrees;
  const auto corner = [](float near1, float near2, float far) {
    return std::acos(Clamp((near1 * near1 + near2 * near2 - far * far) / (2 * near1 * near2), -1.f, 1.f)) *
           radiansToDegrees;
  };
  // The law of cosines gives the triangle's inner angles. A straight limb has 180 degrees at its
  // joint, hence the subtraction for the bend.
  const float atRoot = corner(upper, distance, lower);
  const float bend = 180 - corner(upper, lower, distance);
  // The lower limb hangs at upper - joint for a knee and at upper + joint for an elbow. Two limbs
  // of length 1 with a target 1.414 straight below give a knee 45 and 90, so the shin hangs at
  // -45; an elbow gets -45 and 90, so the forearm hangs at 45.
  return jointForward ? Bend{toward + atRoot, bend} : Bend{toward - atRoot, bend};
}

struct Spine {
  Vector2 hips, waist, shoulders, neck;
};
Spine SpineOf(const Rig& rig, const Pose& pose) {
  Spine spine;
  // A straight stand has the hips 0.015 lower than the legs could carry them, which leaves the
  // knees slightly bent and the feet within reach.
  spine.hips = {pose[Pose::HipsX], rig.StandingHips() + pose[Pose::HipsY]};
  spine.waist = spine.hips + Standing(rig.lowerBack, pose[Pose::Lean]);
  const float chest = pose[Pose::Lean] + pose[Pose::Chest];
  spine.shoulders = spine.waist + Standing(rig.upperBack, chest);
  spine.neck = spine.shoulders + Standing(rig.neck, chest);
  return spine;
}

/// Where the ankle is above a foot that stands, on its sole, its heel or its ball.
Vector2 AnkleOver(const Rig& rig, float x, float y, float turn) {
  // The foot tilts about the point that stays on the ground: the heel behind the ankle or the ball
  // before it. At 0 degrees both give the same ankle, so nothing jumps when the tilt changes sign.
  const float touching = turn > 0 ? -rig.heel : rig.ball;
  return Vector2{x + touching, y} + Turned({-touching, rig.ankle}, turn);
}

BoneTransform Place(Vector2 joint, float degrees, float stretch = 1) {
  // Degrees count counterclockwise. The stretch acts along the part's own up, so a limb gets
  // shorter but not thinner.
  const float c = std::cos(degrees * degreesToRadians), s = std::sin(degrees * degreesToRadians);
  return {c, s, -s * stretch, c * stretch, joint.x, joint.y};
}

}  // namespace

Bone BoneNamed(std::string_view name) {
  constexpr std::string_view names[] = {
      "hips",       "chest",          "head",         "hair",      "upper arm right", "forearm right",
      "hand right", "upper arm left", "forearm left", "hand left", "thigh right",     "shin right",
      "foot right", "thigh left",     "shin left",    "foot left", "coat front",      "coat back"};
  // The names stand in the order of Bone. An unknown name ends at the array's end, index 18, which
  // is Bone::Count.
  return static_cast<Bone>(std::find(std::begin(names), std::end(names), name) - std::begin(names));
}

void Sway::Follow(float x, float y, float seconds) {
  if (seconds <= 0) return;
  // A long frame is taken in small steps: the springs are stiff.
  const int steps = std::clamp(static_cast<int>(std::ceil(seconds * 90)), 1, 12);
  // A frame of 1/60 second makes two steps of 1/120. Beyond 12/90 second the number stays at 12
  // and the steps grow longer instead.
  const float step = seconds / steps, speedX = x / seconds, speedY = y / seconds;
  const float coatGoal = Clamp(-speedX * 4.5f + speedY * 2.5f, -42.f, 30.f);
  // With more than 50 degrees, the tie of a ponytail would come out at the forehead.
  const float hairGoal = Clamp(-speedX * 5.5f + speedY * 5.f, -50.f, 45.f);
  for (int i = 0; i < steps; ++i) {
    // The speeds are renewed before the positions, which keeps springs this stiff steadier than
    // the other order. The damping is below the critical value (11 against about 21 for the coat),
    // so both swing past their goal before they settle.
    coatSpeed += ((coatGoal - coat) * 110 - coatSpeed * 11) * step;
    hairSpeed += ((hairGoal - hair) * 90 - hairSpeed * 8) * step;
    coat += coatSpeed * step;
    hair += hairSpeed * step;
  }
}

Skeleton Rig::Solve(const Pose& pose, const Sway& sway) const {
  const Spine spine = SpineOf(*this, pose);
  const float chest = pose[Pose::Lean] + pose[Pose::Chest];
  const bool side = pose.view == FigureView::Side;
  // Seen from the front, her right hand is on the audience's left.
  const float across = pose.view == FigureView::Front ? -1.f : 1.f;

  Skeleton skeleton;
  const auto bone = [&](Bone b) -> BoneTransform& { return skeleton[static_cast<std::size_t>(b)]; };

  // A limb between two joints. From the front or back only its height and sideways part are seen.
  const auto limb = [&](Bone b, Vector2 from, float degrees, float length, float out, float sideways) {
    const Vector2 end = Hanging(length, degrees);
    if (side) {
      // Seen from the side, an arm lifted sideways comes towards the eye and looks shorter, down
      // to 0.3 of its length so that it does not vanish.
      bone(b) = Place(from, degrees, std::max(std::cos(out * degreesToRadians), 0.3f));
      return;
    }
    const float dx = std::sin(out * degreesToRadians) * length * sideways,
                dy = end.y * std::cos(out * degreesToRadians);
    // A limb swung 60 degrees forward is seen from the front at half its length, still pointing
    // down. The shortest is again 0.3.
    const float seen = std::max(std::hypot(dx, dy), length * 0.3f);
    bone(b) = Place(from, std::atan2(dx, -dy) * radiansToDegrees, seen / length);
  };
  const auto flat = [&](Vector2 p, float sideways) {
    return side ? p : Vector2{spine.hips.x + sideways, p.y};
  };

  const auto back = [&](Vector2 from, float lean) {
    // Leaning forward is clockwise, hence the minus. From the front or back a lean only lowers the
    // part: 60 degrees leave half its height.
    return side ? Place(from, -lean) : Place(flat(from, 0), 0, std::cos(lean * degreesToRadians));
  };
  bone(Bone::Hips) = back(spine.hips, pose[Pose::Lean]);
  bone(Bone::Chest) = back(spine.waist, chest);
  const float head = side ? pose[Pose::Head] - chest * 0.15f : 0;
  bone(Bone::Head) = Place(flat(spine.neck, 0), head);
  const float hair = hairIsHat ? head + sway.hair * 0.15f
                     : side    ? pose[Pose::Head] * 0.5f + pose[Pose::Hair] + sway.hair
                               : sway.hair * 0.15f;
  bone(Bone::Hair) = Place(flat(spine.neck, 0), hair);

  float legAngles[2];
  for (const bool right : {true, false}) {
    // The sums below rely on the order of the channels: after the arm come elbow, hand and out,
    // after a place's x its y, and then the turn or the strength of the hold.
    const int arm = right ? Pose::ArmR : Pose::ArmL, foot = right ? Pose::FootRX : Pose::FootLX;
    const int hold = right ? Pose::HoldRX : Pose::HoldLX;
    const float sideways = (right ? 1.f : -1.f) * across;
    const auto pick = [right](Bone r, Bone l) { return right ? r : l; };

    // Legs: the feet are given, the knees follow and always bend forward.
    const float turn = pose.value[foot + 2];
    const Vector2 ankleAt = AnkleOver(*this, pose.value[foot], pose.value[foot + 1], turn);
    const Bend leg = ReachWithTwo(ankleAt - spine.hips, thigh, shin, true);
    const Vector2 knee = spine.hips + Hanging(thigh, leg.upper);
    // The ankle is worked out again from the angles, because the given foot may be out of reach.
    // The foot then stays on the shin instead of coming off.
    const Vector2 ankleNow = knee + Hanging(shin, leg.upper - leg.joint);
    legAngles[right] = leg.upper;
    limb(pick(Bone::ThighR, Bone::ThighL), flat(spine.hips, hipWidth * sideways), leg.upper, thigh, 0,
         sideways);
    limb(pick(Bone::ShinR, Bone::ShinL), flat(knee, hipWidth * sideways), leg.upper - leg.joint, shin, 0,
         sideways);
    bone(pick(Bone::FootR, Bone::FootL)) = Place(flat(ankleNow, hipWidth * sideways), side ? turn : 0);

    // Arms.
    float upper = pose.value[arm], elbow = pose.value[arm + 1];
    const float held = pose.value[hold + 2];
    if (held > 0) {
      const Vector2 target{pose.value[hold], pose.value[hold + 1]};
      // The hold lies in the palm, 0.6 of the hand beyond the wrist: 0.29 + 0.06 = 0.35 from the
      // elbow.
      const Bend reach = ReachWithTwo(target - spine.shoulders, upperArm, forearm + hand * 0.6f, false);
      // The arm takes the short way round: from 170 to -170 the difference is 20, not -340.
      // Without this a partial hold would swing it through the whole circle.
      float difference = std::remainder(reach.upper - upper, 360.f);
      upper += difference * held;
      elbow += (reach.joint - elbow) * held;
    }
    const float out = pose.value[arm + 3];
    const Vector2 shoulder = flat(spine.shoulders, shoulderWidth * sideways);
    limb(pick(Bone::UpperArmR, Bone::UpperArmL), shoulder, upper, upperArm, out, sideways);
    const auto endOf = [&](Bone b, float length) {
      const BoneTransform& t = bone(b);
      // Uses the stretched axis of the bone already placed, so the next part joins where this one
      // visibly ends. The parent must therefore be placed first.
      return Vector2{t.x - t.yx * length, t.y - t.yy * length};
    };
    limb(pick(Bone::ForearmR, Bone::ForearmL), endOf(pick(Bone::UpperArmR, Bone::UpperArmL), upperArm),
         upper + elbow, forearm, out, sideways);
    limb(pick(Bone::HandR, Bone::HandL), endOf(pick(Bone::ForearmR, Bone::ForearmL), forearm),
         upper + elbow + pose.value[arm + 2], hand, out, sideways);
  }

  // The skirts of the coat lie on the legs and hang where no leg carries them.
  const float front = std::max(legAngles[0], legAngles[1]), rear = std::min(legAngles[0], legAngles[1]);
  const float swing = pose[Pose::Coat] + sway.coat;
  const Vector2 belt = flat(spine.hips, 0);
  if (side) {
    // Near the ground it spreads instead of sinking in.
    const float floor = std::min(pose[Pose::FootRY], pose[Pose::FootLY]);
    // The angle at which the hem just touches the ground: hips 0.25 above it and a coat of 0.5
    // give 60 degrees. A standing person gets 0.
    const float spread = std::acos(Clamp((spine.hips.y - floor) / coatLength, 0.1f, 1)) * radiansToDegrees;
    // With both thighs raised, it lies on the lap and is sat upon.
    constexpr float lapBegins = 55, fullLap = 78, belowLap = 18;
    const float lap = SmoothStep(0, 1, Clamp((rear - lapBegins) / (fullLap - lapBegins), 0.f, 1.f));
    // The highest of three supports wins. A front thigh at 50 with the rear one at 0 and no swing
    // gives 31, against -4 and -10 when standing.
    const float frontAngle = std::max({front * 0.62f + swing * 0.35f, rear * 0.5f - 4, spread - 10});
    bone(Bone::CoatFront) = Place(belt, Lerp(frontAngle, rear, lap));
    // Behind somebody who sits on the ground, it gathers instead of lying flat.
    constexpr float widestSpread = 55;
    const float backSpread = std::min(spread, widestSpread);
    // Past 55 degrees the angle stays and the length shrinks, so that the hem keeps its height. A
    // spread of 70 gives 0.342 / 0.574, about 0.6.
    const float gathered = std::cos(spread * degreesToRadians) / std::cos(backSpread * degreesToRadians);
    const float backAngle = std::min(std::min(rear * 0.75f, 4.f) + swing, -backSpread);
    bone(Bone::CoatBack) = Place(belt, Lerp(backAngle, rear - belowLap, lap), gathered);
  } else {
    bone(Bone::CoatFront) = bone(Bone::CoatBack) = Place(belt, swing * 0.1f);
  }

  // The whole person: spun about the hips, narrowed and turned.
  const float spin = side ? -pose[Pose::Spin] : 0;
  const float c = std::cos(spin * degreesToRadians), s = std::sin(spin * degreesToRadians);
  // A negative width mirrors the figure. It is applied after the spin, since the paper narrows
  // across the view and not along the spun body.
  const float width = pose[Pose::Width] * (pose.turned ? -1 : 1);
  const float middle = spine.hips.x;
  for (BoneTransform& t : skeleton) {
    if (spin != 0) {
      const Vector2 at = spine.hips + Vector2{(t.x - spine.hips.x) * c - (t.y - spine.hips.y) * s,
                                              (t.x - spine.hips.x) * s + (t.y - spine.hips.y) * c};
      t = {t.xx * c - t.xy * s, t.xx * s + t.xy * c, t.yx * c - t.yy * s, t.yx * s + t.yy * c, at.x, at.y};
    }
    t.xx *= width;
    t.yx *= width;
    t.x = middle + (t.x - middle) * width;
  }
  return skeleton;
}

void Rig::PlaceLeg(Pose& pose, bool right, float thighAngle, float kneeBend, float footAngle) const {
  const Spine spine = SpineOf(*this, pose);
  const Vector2 ankleAt = spine.hips + Hanging(thigh, thighAngle) + Hanging(shin, thighAngle - kneeBend);
  const float turn = thighAngle - kneeBend + footAngle;
  // With the foot at 0, AnkleOver gives just the ankle's offset from it, and taking that away
  // leads back to the foot. The hips must be set before. A thigh at 40, a knee of 60 and a foot of
  // 10 give a turn of -10.
  const Vector2 sole = ankleAt - AnkleOver(*this, 0, 0, turn);
  const int foot = right ? Pose::FootRX : Pose::FootLX;
  pose.value[foot] = sole.x;
  pose.value[foot + 1] = sole.y;
  pose.value[foot + 2] = turn;
}

void Rig::ReachHold(Pose& pose, bool right) const {
  const int arm = right ? Pose::ArmR : Pose::ArmL, hold = right ? Pose::HoldRX : Pose::HoldLX;
  const Vector2 target{pose.value[hold], pose.value[hold + 1]};
  // Hips, lean and chest must be final, as they place the shoulders. The strength of the hold is
  // neither read nor changed.
  const Bend reach =
      ReachWithTwo(target - SpineOf(*this, pose).shoulders, upperArm, forearm + hand * 0.6f, false);
  pose.value[arm] = reach.upper;
  pose.value[arm + 1] = reach.joint;
}

void Rig::RestHold(Pose& pose, bool right) const {
  const int arm = right ? Pose::ArmR : Pose::ArmL, hold = right ? Pose::HoldRX : Pose::HoldLX;
  // Measures to the same point of the palm as ReachHold, so that a hold which begins here does not
  // move the hand.
  const Vector2 at = SpineOf(*this, pose).shoulders + Hanging(upperArm, pose.value[arm]) +
                     Hanging(forearm + hand * 0.6f, pose.value[arm] + pose.value[arm + 1]);
  pose.value[hold] = at.x;
  pose.value[hold + 1] = at.y;
}

}  // namespace engine
