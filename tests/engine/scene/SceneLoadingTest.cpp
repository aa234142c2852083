/*
 * Follows scenes as they are loaded, replaced, held back and unloaded, frame by frame. Teller
 * writes what happens to it into a shared list, so the order of events across scenes can be
 * compared as a whole; Tape counts how often it is read ahead and whether it is still held. Loads
 * in the background are waited for by running frames until a condition holds.
 */
#include "engine/scene/Assets.h"
#include "tests/support/ContentWorld.h"

using namespace engine;

namespace {

// Shared by all Tellers and not tied to a test, so SetUp empties it. Tests empty it again after
// their preparations, to leave just the events they are about.
std::vector<std::string> told;

class Teller : public Component {
 public:
  std::string name;
  bool copiesAtEnd = false;
  Ref<Teller> neighbour;  ///< who is told that this one goes
  void OnCreated() override { told.push_back("created " + name); }
  void OnEnabled() override { told.push_back("enabled " + name); }
  void OnDisabled() override {
    // Reads the neighbour's name, which works only while the neighbour still exists.
    if (neighbour) told.push_back(name + " leaves " + neighbour->name);
  }
  void OnDestroyed() override {
    told.push_back("destroyed " + name);
    // Makes an object in the middle of the teardown; it must not outlive the scene.
    if (copiesAtEnd) SceneObject::Create("Late");
  }
};
COMPONENT(Teller, Component) {
  FIELD(name);
  FIELD(copiesAtEnd);
}

/// A file of its own kind, that is read ahead.
class Tape : public Asset {
 public:
  int reads = 0;
  bool isHeld = false;
  void ReadAhead() override { ++reads, isHeld = true; }
  void Unload() override { isHeld = false; }
};
RECORD(Tape, Asset) {}
class Player : public Component {
 public:
  Ref<Tape> tape;
};
COMPONENT(Player, Component) { FIELD(tape); }

class SceneLoading : public ContentWorld {
 public:
  void SetUp() override {
    ContentWorld::SetUp();
    told.clear();
    File("scenes/One.scene", "One:\n  Teller name=one copiesAtEnd=true\n  Player tape=tapes/both\n");
    File("scenes/Two.scene", "Two:\n  Teller name=two\n  Player tape=tapes/both\n");
    File("scenes/Three.scene", "Three:\n  Teller name=three\n  Player tape=tapes/three\n");
    File("scenes/Broken.scene", "A:\n  Nothing\n");
    File("tapes/both.Tape", "");
    File("tapes/three.Tape", "");
  }
  // Gives up after 2000 frames and then answers false, so a load that hangs fails the test. The
  // short sleeps leave time for work in the background. The condition is asked once more at the
  // end, so it must bear being asked repeatedly.
  static bool FramesUntil(const std::function<bool()>& holds) {
    for (int i = 0; i < 2000 && !holds(); ++i) {
      Frames();
      std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return holds();
  }
};

}  // namespace

TEST_F(SceneLoading, ReplacingEndsTheOldBeforeTheNewBegins) {
  Scenes::LoadNow("One");
  Make<Teller>("Kept").name = "kept";
  SceneObject::FindByPath("Kept")->KeepAcrossScenes();
  told.clear();
  Scene* newOne = nullptr;
  // The listeners belong to the kept object because it survives the replacement; one from the old
  // scene would be gone too early.
  Scenes::Unloaded.Add(SceneObject::FindByPath("Kept").Get(),
                       [](Scene& scene) { told.push_back("unloaded " + scene.name); });
  Scenes::Activated.Add(SceneObject::FindByPath("Kept").Get(), [&](Scene& scene) {
    told.push_back("active " + scene.name);
    newOne = &scene;
  });
  Ref<SceneOperation> load = Scenes::Load("Two", LoadMode::Replace);
  ASSERT_TRUE(FramesUntil([&] { return load->isDone; }));
  EXPECT_EQ(told, (std::vector<std::string>{"destroyed one", "unloaded One", "active Two", "created two",
                                            "enabled two"}));
  EXPECT_EQ(&Scenes::Active(), newOne);
  EXPECT_EQ(Scenes::All().size(), 1u);
  EXPECT_FALSE(SceneObject::FindByPath("Late"));
  EXPECT_TRUE(SceneObject::FindByPath("Kept"));
  // A finished operation goes away soon after, so isDone has to be read before these frames.
  Frames(2);
  EXPECT_FALSE(load);
}

TEST_F(SceneLoading, WhatGoesTogetherCanReferToEachOtherToTheEnd) {
  auto tellerOf = [](const char* scene) { return SceneObject::FindByPath(scene)->GetComponent<Teller>(); };
  Scenes::LoadNow("Two");
  Scenes::LoadNow("Three", LoadMode::Add);
  Make<Teller>("Last").name = "last";
  // A ring through both scenes: last knows two, two knows three and three knows last. Whatever is
  // destroyed first, somebody would miss it, so all must be disabled before any is destroyed.
  tellerOf("Last")->neighbour = tellerOf("Two");
  tellerOf("Two")->neighbour = tellerOf("Three");
  tellerOf("Three")->neighbour = tellerOf("Last");
  told.clear();
  Scenes::LoadNow("One");
  EXPECT_EQ(told, (std::vector<std::string>{"two leaves three", "last leaves two", "three leaves last",
                                            "destroyed two", "destroyed last", "destroyed three",
                                            "created one", "enabled one"}));
}

TEST_F(SceneLoading, AHeldOneThatFailsIsOver) {
  ExpectError("Missing.scene");
  Ref<SceneOperation> load = Scenes::Load("Missing", LoadMode::Add, true);
  // Nobody sets mayActivate, and the operation must end even so.
  ASSERT_TRUE(FramesUntil([&] { return load->isDone; }));
  EXPECT_TRUE(load->failed);
  Frames(2);
  EXPECT_FALSE(load);
}

TEST_F(SceneLoading, HeldOnesWaitAndOthersFinishInOrder) {
  Scenes::LoadNow("One");
  told.clear();
  Ref<SceneOperation> held = Scenes::Load("Two", LoadMode::Add, true);
  // Applies to what exists now and must not touch the Three that is asked for next.
  Scenes::Unload("Three");  // there is none yet
  Ref<SceneOperation> free = Scenes::Load("Three", LoadMode::Add);
  ASSERT_TRUE(FramesUntil([&] { return free->isDone; }));
  // A held load stops at exactly 0.9 until it may activate.
  EXPECT_TRUE(FramesUntil([&] { return held->progress == 0.9f; }));
  EXPECT_EQ(told, (std::vector<std::string>{"created three", "enabled three"}));
  auto all = Scenes::All();
  ASSERT_EQ(all.size(), 3u);
  // Two keeps its place in the order of asking. Its objects are built already, but can't yet be
  // found by path.
  EXPECT_FALSE(all[1]->isLoaded);
  EXPECT_EQ(all[1]->Roots().front()->name, "Two");
  EXPECT_FALSE(SceneObject::FindByPath("Two"));

  held->mayActivate = true;
  Frames();
  EXPECT_TRUE(held->isDone);
  EXPECT_EQ(Scenes::Active().name, "One");
  Scenes::Unload("One");
  Frames();
  // Two follows One in the list and so becomes the active scene, though Three was activated before
  // it.
  EXPECT_EQ(Scenes::Active().name, "Two");
}

TEST_F(SceneLoading, WhatIsMissingOrBrokenFailsAndLeavesTheRest) {
  ExpectError("Broken.scene:2");
  ExpectError("Missing.scene");
  Scenes::LoadNow("One");
  for (const char* name : {"Broken", "Missing"}) {
    log.clear();
    Ref<SceneOperation> load = Scenes::Load(name, LoadMode::Replace);
    ASSERT_TRUE(FramesUntil([&] { return load->isDone; }));
    EXPECT_TRUE(load->failed);
    ASSERT_EQ(log.size(), 1u);
    EXPECT_NE(log[0].find(std::string(name) + ".scene"), std::string::npos) << log[0];
  }
  // Replacing must not end the old scene until the new one has proved readable.
  EXPECT_EQ(Scenes::All().size(), 1u);
  EXPECT_TRUE(SceneObject::FindByPath("One"));
}

TEST_F(SceneLoading, FilesAreReadAheadOnceAndGivenUpWhenNobodyUsesThem) {
  // The test then counts frames instead of waiting: four are enough for each load.
  Background::SetExact(true);
  Scenes::Load("One", LoadMode::Replace);
  Frames(4);
  Ref<Tape> tape = SceneObject::FindByPath("One")->GetComponent<Player>()->tape;
  EXPECT_TRUE(tape->isHeld);
  Scenes::Load("Two", LoadMode::Replace);
  Frames(4);
  EXPECT_EQ(tape, SceneObject::FindByPath("Two")->GetComponent<Player>()->tape);
  // Both scenes name the same tape, so it is taken over at the change and not read a second time.
  EXPECT_EQ(tape->reads, 1);
  Scenes::Load("Three", LoadMode::Replace);
  Frames(4);
  ASSERT_TRUE(SceneObject::FindByPath("Three"));
  // Three uses another tape. The reference held by this test doesn't count as a use.
  EXPECT_FALSE(tape->isHeld);
}

TEST_F(SceneLoading, FilesLoadedByNameStayUntilTheyAreReleased) {
  ExpectError("tapes/missing");
  Ref<Tape> tape = Assets::Load<Tape>("tapes/both");
  ASSERT_TRUE(FramesUntil([&] { return Assets::IsReady(*tape); }));
  Scenes::LoadNow("Three");
  // No object of Three uses this tape; loading it by name is what keeps it.
  EXPECT_TRUE(tape->isHeld);
  Assets::Release(*tape);
  // After the release, the next change of scenes gives the tape up.
  Scenes::LoadNow("Three");
  EXPECT_FALSE(tape->isHeld);
  EXPECT_FALSE(Assets::Load<Tape>("tapes/missing"));
  EXPECT_EQ(log.size(), 1u);
}
