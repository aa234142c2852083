// The people of content/: their clips, and Ysra walking by her state machine alone.
#include <filesystem>

#include "engine/animation/Animator.h"
#include "engine/animation/ClipBook.h"
#include "engine/animation/Figure.h"
#include "engine/animation/internal/Clip.h"
#include "engine/animation/internal/Rig.h"
#include "engine/platform/Platform.h"
#include "tests/support/World.h"

using namespace engine;

namespace {

class PeopleTest : public World {};

// Adds up how far a standing foot slides over the ground. The foot's place is relative to the
// body, so it has to go back by as much as the clip's speed takes the body forward.
TEST_F(PeopleTest, FeetOnTheGroundMoveWithIt) {
  const auto book = ClipBook::Named("Ysra");
  int walked = 0;
  for (const auto& [name, clip] : book->Clips()) {
    // A clip without speed keys does not move her, and one with fewer than two poses has no pair
    // of keys to look between.
    if (clip.speed.keys.empty() || clip.poses.size() < 2) continue;
    ++walked;
    for (const int foot : {Pose::FootRX, Pose::FootLX}) {
      constexpr float step = 1 / 240.f;
      float slip = 0, worst = 0;
      std::size_t key = 0;
      for (float t = 0; t + step < clip.length; t += step) {
        while (key + 2 < clip.poses.size() && clip.poses[key + 1].time <= t) ++key;
        const Pose now = clip.PoseAt(t), next = clip.PoseAt(t + step);
        // A foot that goes over into a slide, as in braking, may leave its place.
        const bool slides = clip.poses[key].pose.value[foot + 1] > 0.002f ||
                            clip.poses[key + 1].pose.value[foot + 1] > 0.002f;
        // Both ends of the step must have the foot down. A change of turn or view between them
        // would make the two places incomparable.
        const bool stands = !slides && now.value[foot + 1] < 0.002f && next.value[foot + 1] < 0.002f &&
                            now.turned == next.turned && now.view == next.view;
        // At a speed of 2.4 a step moves the body 0.01, so a foot that goes back 0.01 adds
        // nothing. The sum runs on through one stand, so that slow drift shows too, and starts
        // again at 0 when the foot lifts.
        slip = stands ? slip + next.value[foot] - now.value[foot] + clip.speed.At(t + step / 2) * step : 0;
        worst = std::max(worst, std::abs(slip));
      }
      EXPECT_LT(worst, 0.05f) << name << (foot == Pose::FootRX ? ", right foot" : ", left foot");
    }
  }
  // Guards against a pass in which nearly all clips were skipped.
  EXPECT_GT(walked, 15);
}

// Finds the lowest point of both soles at each moment and then the highest of these over the clip.
// A large value means that both feet were off the ground together.
TEST_F(PeopleTest, WhoBrakesStandsOnAFoot) {
  const Rig rig;
  for (const char* name :
       {"Ysra_walk_stop", "Ysra_run_stop", "Ysra_sprint_stop", "Ysra_run_turn", "Ysra_sprint_turn"}) {
    const Clip& clip = *ClipBook::Named("Ysra")->Find(name);
    float highest = 0;
    for (float time = 0; time < clip.length; time += 1 / 60.f) {
      const Skeleton skeleton = rig.Solve(clip.PoseAt(time));
      float lowest = 1;
      for (const Bone foot : {Bone::FootR, Bone::FootL}) {
        const BoneTransform& ankle = skeleton[std::size_t(foot)];
        // Takes the sole at heel and ball through the foot's own axes, so a tilted foot is
        // measured where it touches. For a flat one the tilt drops out, leaving the ankle's height
        // less rig.ankle.
        for (const float toe : {-rig.heel, rig.ball})
          lowest = std::min(lowest, ankle.y + toe * ankle.xy - rig.ankle * ankle.yy);
      }
      highest = std::max(highest, lowest);
    }
    EXPECT_LT(highest, 0.04f) << name;
  }
}

TEST_F(PeopleTest, HerHairStaysBehindHerHeadInAFall) {
  Sway sway;
  // Two seconds of moving 5 a second forward and 10 down, so the hair has time to take the
  // position of a long fall.
  for (int frame = 0; frame < 120; ++frame) sway.Follow(5 / 60.f, -10 / 60.f, 1 / 60.f);
  for (const char* name : {"Ysra_fall", "Ysra_jump_forward_start", "Ysra_wingmode_jump_forward_trans"}) {
    const Clip& clip = *ClipBook::Named("Ysra")->Find(name);
    // The second half only, when the pose has left the one it began with.
    for (float time = clip.length / 2; time <= clip.length; time += 1 / 60.f) {
      const Skeleton skeleton = Rig().Solve(clip.PoseAt(time), sway);
      const auto turn = [&](Bone bone) {
        const BoneTransform& place = skeleton[std::size_t(bone)];
        // The angle of the bone's own x axis. Taking the head's from the hair's leaves how far the
        // hair is turned against the head, however she leans.
        return std::atan2(place.xy, place.xx) * radiansToDegrees;
      };
      // From here on, the tie of her ponytail comes out at the forehead.
      EXPECT_GT(turn(Bone::Hair) - turn(Bone::Head), -64) << name << " at " << time;
    }
  }
}

TEST_F(PeopleTest, EyelidFistAndPlainSleeveShowOnlyAtTheirTimes) {
  using When = FigureParts::When;
  const Ref<Figure> figure = SceneObject::Create("Ysra").AddComponent<Figure>();
  const auto shown = [&](Bone bone, const char* sheet = "figures/ysra") {
    // Collects in which cases the parts drawn for a bone are shown, so a part that is added can be
    // told from one that replaces another.
    std::vector<When> kinds;
    for (const FigureParts::Part& part : FigureParts::Named(sheet)->parts[0]) {
      if (part.bone == bone && figure->Shows(part)) kinds.push_back(part.when);
    }
    return kinds;
  };
  for (const Bone bone : {Bone::Head, Bone::HandR, Bone::ForearmR})
    EXPECT_EQ(shown(bone), std::vector{When::Usually});

  Pose pose;
  // Sets the lids and the right hand only. The left hand must keep its usual part.
  pose[Pose::Shut] = pose[Pose::HoldR] = 1;
  figure->Show(pose);
  figure->isPlain = true;
  // The lid is drawn over the usual head, while the fist and the plain sleeve take the place of
  // the usual part.
  EXPECT_EQ(shown(Bone::Head), (std::vector{When::Usually, When::Blinking}));
  EXPECT_EQ(shown(Bone::HandR), std::vector{When::Gripping});
  EXPECT_EQ(shown(Bone::HandL), std::vector{When::Usually});
  EXPECT_EQ(shown(Bone::ForearmR), std::vector{When::Plain});
  // Who is cut like her, but has no fist on his sheet, keeps his hand.
  EXPECT_EQ(shown(Bone::HandR, "figures/man"), std::vector{When::Usually});
}

TEST_F(PeopleTest, EveryMachineReadsWithoutAFault) {
  int machines = 0;
  for (const auto& file : std::filesystem::directory_iterator(Folders::Content() / "animators")) {
    if (file.path().extension() != ".animator") continue;
    EXPECT_FALSE(AnimatorMachine::Named(file.path().stem().string())->Loaded().layers[0].states.empty());
    // Counted so that a folder without machines fails instead of passing unread.
    ++machines;
  }
  EXPECT_GT(machines, 0);
  EXPECT_EQ(log, std::vector<std::string>());
}

/// What of the player her machine needs: input becomes a movement state, clips move the body, turn it and
/// make it jump.
class Walker : public Component {
 public:
  // Nothing in this class sets it. The clips drive it through the field registered below.
  float animatedSpeed = 1;
  Ref<Animator> animator;
  float stick = 0;
  float rise = 0;
  bool inAir = false;
  std::vector<std::string> states;

  int Facing() const { return transform->LocalScale().x < 0 ? -1 : 1; }
  // Clears the flag that OnFrame sets, as otherwise the machine would be asked to turn again.
  void FlipFromAnimation(bool) {
    transform->SetLocalScale({float(-Facing()), 1, 1});
    animator->SetBool("Flip", false);
  }
  // With a rise of 6 and a pull of 15 she is up after 0.4 seconds, at a height of about 1.2.
  void TriggerJump(int) {
    inAir = true;
    rise = 6;
    animator->SetInt("MovementState", 6);
  }
  void OnFrame() override {
    const float size = std::abs(stick);
    if (inAir) {
      rise -= 15 * Time::Delta();
      transform->SetPosition(Vector2{transform->Position()} +
                             Vector2{Facing() * size * 4, rise} * Time::Delta());
      if (rise < 0) animator->SetInt("MovementState", 9);
      // Landing clears inAir before the ground branch is reached, so that branch runs in the same
      // frame and replaces the falling state at once.
      if (transform->Position().y < 0) {
        transform->SetPosition(Vector2{transform->Position().x, 0});
        inAir = false;
        animator->SetFloat("LandingHeight", 1);
      }
    }
    // Tests inAir anew instead of using else, for the sake of that landing frame.
    if (!inAir) {
      animator->SetInt("MovementState", size > 0.8f ? 2 : size > 0.2f ? 18 : 0);
      // Only asks for the turn. She goes on the old way until a clip calls FlipFromAnimation,
      // which is what lets her slide first.
      if (stick * float(Facing()) < 0) animator->SetBool("Flip", true);
      // The stick has no direct part in this: on the ground her speed is the clip's alone.
      transform->SetPosition(
          Vector2{transform->Position().x + float(Facing()) * animatedSpeed * Time::Delta(), 0});
    }
    animator->SetFloat("MoveValueX", size);
  }
  void OnLateFrame() override {
    const std::string now = animator->NameOfState(animator->GetState().nameHash);
    // Notes a state when it changes, so a clip that plays for many frames is listed once but may
    // come again later.
    if (states.empty() || states.back() != now) states.push_back(now);
  }
};
// Registers the names by which clips reach the speed and the two operations.
COMPONENT(Walker, Component) {
  FIELD(animatedSpeed);
  OPERATION(FlipFromAnimation);
  OPERATION(TriggerJump);
}

TEST_F(PeopleTest, YsraWalksTurnsRunsStopsAndJumpsByHerMachineAlone) {
  SceneObject& ysra = SceneObject::Create("Ysra");
  // Kept inactive until the machine is set and the walker knows its animator, as OnFrame uses it
  // unchecked.
  ysra.SetActive(false);
  auto& walker = ysra.AddComponent<Walker>();
  auto& animator = ysra.AddComponent<Animator>();
  animator.machine = AnimatorMachine::Named("Ysra");
  walker.animator = animator;
  ysra.SetActive(true);
  Frames(30);
  // Holds the stick for a number of frames and returns the way covered, negative to the left.
  const auto play = [&](float stick, int frames) {
    const float before = ysra.GetTransform().Position().x;
    walker.stick = stick;
    Frames(frames);
    return ysra.GetTransform().Position().x - before;
  };
  EXPECT_EQ(play(0, 30), 0);
  EXPECT_GT(play(0.5f, 2), 0) << "two frames after the press she moves";
  EXPECT_NEAR(play(0.5f, 60), 1.6f, 0.25f) << "a second of walking";
  EXPECT_NEAR(play(1, 60), 4.4f, 0.4f) << "a second of running";
  // Measured from where the stick was reversed, so the way back has to make up for the slide as
  // well.
  EXPECT_LT(play(-1, 90), -2) << "she slides, turns and runs back";
  play(0, 60);
  EXPECT_EQ(play(0, 10), 0) << "she stands still again";
  // The walker has no input for a jump, so its first clip is started by hand and the machine takes
  // over from there.
  animator.Play("Ysra_jump_up_start");
  play(0, 90);
  // The whole path in order: a clip left out, repeated or slipped in between fails here even if
  // the distances were right.
  EXPECT_EQ(walker.states, (std::vector<std::string>{
                               "Ysra_idle_alert", "Ysra_walk_start", "Ysra_walk", "Ysra_run", "Ysra_run_turn",
                               "Ysra_run_start", "Ysra_run", "Ysra_run_stop", "Ysra_idle_alert",
                               "Ysra_jump_up_start", "Ysra_fall", "Ysra_land_light", "Ysra_idle_alert"}));
  EXPECT_EQ(log, std::vector<std::string>());
}

}  // namespace
