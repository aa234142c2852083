/*
 * Reads clips from short texts and checks the poses, events and bone positions that come out of
 * them. ClipTest puts a text into its ClipBook, asks a clip for the pose at a time and, where
 * bones matter, solves that pose with a Rig. ClipPlayerTest starts from a clip file on disk, which
 * a ClipPlayer finds by name, and watches the field and the operation of a Bell that the clip
 * drives.
 */
#include <filesystem>
#include <fstream>

#include "engine/animation/ClipBook.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/internal/Clip.h"
#include "engine/animation/internal/Rig.h"
#include "engine/scene/Content.h"
#include "tests/support/World.h"

using namespace engine;

namespace {

class ClipTest : public World {
 public:
  // The name must be one that the text defines, because the result of Find is dereferenced.
  const Clip& Read(const std::string& text, const std::string& name) {
    std::vector<std::string> faults;
    book.Read(text, "test.clips", faults);
    EXPECT_EQ(faults, std::vector<std::string>());
    return *book.Find(name);
  }
  ClipBook book;
};

constexpr const char* poses = R"(
pose stand
  footR 0.1, footL -0.1, armR 10 20
pose reach right like stand
  armR 90 0, lean 8
)";

TEST_F(ClipTest, PosesWithoutATimeStandBetweenTheirNeighbours) {
  // The third pose has no time, so it falls halfway between its neighbours: (0.5 + 2) / 2 = 1.25.
  const Clip& clip =
      Read(std::string(poses) + "clip a 2\n  stand\n  0.5 reach right\n  stand\n  stand\n", "a");
  ASSERT_EQ(clip.poses.size(), 4u);
  EXPECT_FLOAT_EQ(clip.poses[2].time, 1.25f);
  EXPECT_FLOAT_EQ(clip.poses[3].time, 2);
}

TEST_F(ClipTest, TheOtherSideNeedsNoWriting) {
  // Asking for left swaps the sides of the written pose: armR 90 arrives at ArmL and footR 0.1 at
  // footL, while lean keeps its 8.
  const Clip& clip = Read(std::string(poses) + "clip a 1\n  reach left, head 5\n", "a");
  const Pose pose = clip.PoseAt(0);
  EXPECT_FLOAT_EQ(pose[Pose::ArmL], 90);
  EXPECT_FLOAT_EQ(pose[Pose::Lean], 8);
  EXPECT_FLOAT_EQ(pose[Pose::Head], 5);
  EXPECT_FLOAT_EQ(pose[Pose::FootLX], 0.1f);
}

TEST_F(ClipTest, ClipsAreBuiltOnOthers) {
  const std::string text = std::string(poses) +
                           "clip a 1\n  stand\n  reach right\n  on 0.25 Knock\n"
                           "clip longer like a 4 back\nclip home reverse a\n";
  // Going from a length of 1 to 4 moves the event along, from 0.25 to 0.25 * 4 = 1.
  EXPECT_FLOAT_EQ(Read(text, "longer").events[0].time, 1);
  EXPECT_EQ(book.Find("longer")->PoseAt(1).view, FigureView::Back);
  EXPECT_FLOAT_EQ(book.Find("home")->PoseAt(0)[Pose::ArmR], 90);
  EXPECT_FLOAT_EQ(book.Find("home")->PoseAt(1)[Pose::ArmR], 10);
  EXPECT_TRUE(book.Find("home")->events.empty());
}

TEST_F(ClipTest, AHandThatHoldsOnStaysWhileTheBodyMoves) {
  const Clip& clip = Read(
      std::string(poses) + "clip a 1\n  stand, holdR 0.4 1.3\n  stand, holdR 0.4 1.3, hips -0.2 -0.2\n", "a");
  const Rig rig;
  const auto handAt = [&](float time) {
    const BoneTransform hand = rig.Solve(clip.PoseAt(time))[std::size_t(Bone::HandR)];
    // The held point lies in the hand, 0.6 of its length from the bone's origin against the y
    // axis.
    return Vector2{hand.x - hand.yx * rig.hand * 0.6f, hand.y - hand.yy * rig.hand * 0.6f};
  };
  for (const float time : {0.f, 0.3f, 0.6f, 1.f})
    EXPECT_LT(Distance(handAt(time), {0.4f, 1.3f}), 0.01f) << time;
}

TEST_F(ClipTest, AHatTurnsWithTheHead) {
  const Clip& clip = Read(std::string(poses) + "clip bow 1\n  stand, lean 14, chest 30, head -46\n", "bow");
  Rig rig;
  rig.hairIsHat = true;
  const Skeleton bowed = rig.Solve(clip.PoseAt(0));
  const BoneTransform &head = bowed[std::size_t(Bone::Head)], &hat = bowed[std::size_t(Bone::Hair)];
  EXPECT_FLOAT_EQ(hat.xx, head.xx);
  EXPECT_FLOAT_EQ(hat.xy, head.xy);
}

class Bell : public Component {
 public:
  float swing = 0;
  int rings = 0;
  void Ring() { ++rings; }
};
COMPONENT(Bell, Component) {
  FIELD(swing);
  OPERATION(Ring);
}

class ClipPlayerTest : public World {
 public:
  void SetUp() override {
    World::SetUp();
    folder = temporary.path;
    std::filesystem::create_directories(folder / "animators");
    std::ofstream(folder / "animators/TestBell.clips")
        << "clip swing 1\n  set swing 0:0 1:10 linear\n  on 0.5 Ring\n";
    // The stream above was a temporary, so the file is closed and complete by now.
    Content::LayOver(folder);
    SceneObject& object = SceneObject::Create("Bell");
    // Inactive while it is put together, so that the player knows its clips before it becomes
    // active.
    object.SetActive(false);
    bell = &object.AddComponent<Bell>();
    player = &object.AddComponent<ClipPlayer>();
    player->clips = "TestBell";
    object.SetActive(true);
  }
  void TearDown() override {
    Content::Refresh();
    std::filesystem::remove_all(folder);
    World::TearDown();
  }
  std::filesystem::path folder;
  Bell* bell = nullptr;
  ClipPlayer* player = nullptr;
};

TEST_F(ClipPlayerTest, PlaysForwardsAndBackwards) {
  ClipPlayer::Motion& swing = *player->Find("swing");
  ASSERT_TRUE(player->Play("swing"));
  // Half of the second that the clip lasts, so swing is halfway to 10. The next 40 frames run past
  // the end, where the last value stays.
  Frames(30);
  EXPECT_NEAR(bell->swing, 5, 0.2f);
  Frames(40);
  EXPECT_FLOAT_EQ(bell->swing, 10);
  EXPECT_FALSE(player->IsPlaying());
  EXPECT_EQ(bell->rings, 1);

  swing.speed = -2;
  player->Play("swing");
  // At speed -2, 10 frames cover 2 * 10 / 60 = 1/3 of the clip backwards from its end: 10 - 3.3 =
  // 6.7. The event is passed again on the way and rings a second time.
  Frames(10);
  EXPECT_NEAR(bell->swing, 6.7f, 0.2f);
  Frames(30);
  EXPECT_FLOAT_EQ(bell->swing, 0);
  EXPECT_EQ(bell->rings, 2);
}

TEST_F(ClipPlayerTest, ShowsAMomentWithoutPlaying) {
  ExpectError("there is no clip ring");
  ClipPlayer::Motion& swing = *player->Find("swing");
  swing.time = 0.25f;
  swing.enabled = true;
  // Applies the enabled motion at its time, 0.25 * 10 = 2.5. Once it is disabled, the later frames
  // leave that value alone.
  player->Sample();
  swing.enabled = false;
  Frames(10);
  EXPECT_FLOAT_EQ(bell->swing, 2.5f);

  EXPECT_FALSE(player->Play("ring"));
  EXPECT_EQ(log.size(), 1u);
}

}  // namespace
