/*
 * Checks when components are created, enabled, disabled and destroyed, and how references, copies
 * and lookups behave around that. A Witness writes its object's name and the callback into the
 * shared list calls, and tests compare the whole list, so order counts as much as content. Family
 * builds a sleeping tree, which comes to life when the test switches it on. Destroy takes effect
 * at the end of the frame, so a test runs Frames() before it looks for what is gone.
 */
#include "tests/support/World.h"

using namespace engine;

namespace {

std::vector<std::string> calls;

class Witness : public Component {
 public:
  Ref<Witness> friendly;
  // Let a test act from inside a callback. They run after the note, so the list shows the callback
  // before whatever it causes. OnFrame writes no note, as it would fill the list with every frame.
  std::function<void()> onCreated, onEnabled, onFrame, onDisabled, onDestroyed;
  void Note(const char* what) { calls.push_back(object->name + " " + what); }
  void OnCreated() override {
    Note("created");
    if (onCreated) onCreated();
  }
  void OnEnabled() override {
    // Components must find their object already active when enabled, and already inactive when
    // disabled. A "?" marks the wrong state and makes the comparison of the lists fail.
    Note(object->IsActiveInHierarchy() ? "enabled" : "?");
    if (onEnabled) onEnabled();
  }
  void OnFirstFrame() override { Note("first"); }
  void OnFrame() override {
    if (onFrame) onFrame();
  }
  void OnDisabled() override {
    Note(object->IsActiveInHierarchy() ? "?" : "disabled");
    if (onDisabled) onDisabled();
  }
  void OnDestroyed() override {
    Note("destroyed");
    if (onDestroyed) onDestroyed();
  }
};
COMPONENT(Witness, Component) { FIELD(friendly); }

class SwitchesItselfOff : public Witness {
 public:
  void OnEnabled() override {
    Witness::OnEnabled();
    // Runs inside the sweep that is still enabling the tree.
    object->SetActive(false);
  }
};
COMPONENT(SwitchesItselfOff, Witness) {}

class IPowered {
 public:
  virtual ~IPowered() = default;
  virtual int Power() = 0;
};
INTERFACE(IPowered);
class Lamp : public Witness, public IPowered {
 public:
  int Power() override { return 7; }
};
// Names Witness alone as its base; lookups by IPowered still have to find it.
COMPONENT(Lamp, Witness) {}

class LifecycleTest : public World {
 public:
  using Calls = std::vector<std::string>;
  void SetUp() override {
    World::SetUp();
    calls.clear();
  }
  void TearDown() override {
    World::TearDown();
    calls.clear();
  }
  /// Parent with two children, switched off while it is built.
  SceneObject& Family() {
    auto& parent = SceneObject::Create("Parent");
    // Before the first component goes in, so that nothing is created while the tree is incomplete.
    parent.SetActive(false);
    parent.AddComponent<Witness>();
    SceneObject::Create("A", &parent.GetTransform()).AddComponent<Witness>();
    SceneObject::Create("B", &parent.GetTransform()).AddComponent<Witness>();
    return parent;
  }
};

TEST_F(LifecycleTest, TwoSweepsDepthFirstInsideTheCall) {
  auto& parent = Family();
  EXPECT_TRUE(calls.empty()) << "it sleeps";
  parent.SetActive(true);
  // The first sweep creates the whole tree and the second enables it, so in OnEnabled a component
  // can count on the others having been created. Both are over when SetActive returns.
  EXPECT_EQ(calls,
            (Calls{"Parent created", "A created", "B created", "Parent enabled", "A enabled", "B enabled"}));
  calls.clear();
  Frames();
  EXPECT_EQ(calls, (Calls{"Parent first", "A first", "B first"}));
  calls.clear();
  parent.SetActive(false);
  EXPECT_EQ(calls, (Calls{"Parent disabled", "A disabled", "B disabled"}));
}

TEST_F(LifecycleTest, WhatWasNeverSwitchedOnIsNeverDestroyed) {
  Destroy(Family());
  Frames();
  // OnDestroyed answers OnCreated: without the one there is no other.
  EXPECT_TRUE(calls.empty());
}

TEST_F(LifecycleTest, AnObjectMaySwitchItselfOffInItsOwnEnable) {
  auto& parent = Family();
  parent.Find("A")->AddComponent<SwitchesItselfOff>();
  parent.SetActive(true);
  // A has two components. The second switches the object off in its OnEnabled, and both are
  // disabled there and then; after that the sweep goes on to B. A is asleep when the frame comes
  // and gets no "first".
  EXPECT_EQ(calls, (Calls{"Parent created", "A created", "A created", "B created", "Parent enabled",
                          "A enabled", "A enabled", "A disabled", "A disabled", "B enabled"}));
  calls.clear();
  Frames();
  EXPECT_EQ(calls, (Calls{"Parent first", "B first"}));
}

TEST_F(LifecycleTest, AnObjectMaySwitchItselfOnAgainWhileItGoesOff) {
  auto& parent = Family();
  auto& second = parent.AddComponent<Witness>();
  parent.SetActive(true);
  // The parent goes on again while SetActive(false) is still walking the tree. Whatever the outer
  // walk has yet to reach must end up enabled too, including the second component of the parent.
  parent.GetComponent<Witness>()->onDisabled = [&] { parent.SetActive(true); };
  parent.SetActive(false);
  // The true includes inactive objects, so one that was left off is found and fails.
  for (const Ref<Witness>& witness : parent.GetComponentsInChildren<Witness>(true))
    EXPECT_TRUE(witness->IsActiveAndEnabled()) << witness->object->name;
  EXPECT_TRUE(second.IsActiveAndEnabled());
}

TEST_F(LifecycleTest, SwitchingOnWhatIsOnDoesNotHurryIt) {
  auto& parent = Family();
  const Ref<Witness> witness = parent.GetComponent<Witness>();
  // The component is already switched on but its turn to be enabled has not come. "Parent enabled"
  // must still wait until B has been created.
  witness->onCreated = [&] { witness->SetEnabled(true); };
  parent.SetActive(true);
  EXPECT_EQ(calls,
            (Calls{"Parent created", "A created", "B created", "Parent enabled", "A enabled", "B enabled"}));
}

TEST_F(LifecycleTest, WhatIsAddedOrSwitchedOnInOnCreatedIsEnabledWithTheOthers) {
  auto& parent = Family();
  const Ref<Witness> asleep = parent.Find("A")->GetComponent<Witness>();
  asleep->SetEnabled(false);
  parent.GetComponent<Witness>()->onCreated = [&] { parent.AddComponent<Witness>(); };
  parent.Find("B")->GetComponent<Witness>()->onCreated = [&] { asleep->SetEnabled(true); };
  parent.SetActive(true);
  // The added component is created on the spot, before A, and waits for the second sweep. A's
  // component is switched off but is created in its turn all the same; B's hook then switches it
  // on in time to be enabled with the rest.
  EXPECT_EQ(calls, (Calls{"Parent created", "Parent created", "A created", "B created", "Parent enabled",
                          "Parent enabled", "A enabled", "B enabled"}));
}

TEST_F(LifecycleTest, WhatIsTakenOutOfADestroyedObjectLivesOn) {
  enum class When { BeforeTheEnd, OnDisabled, OnDestroyed };
  // The children are moved out after Destroy was called, while the parent is disabled, or at the
  // very last moment in OnDestroyed.
  for (const When when : {When::BeforeTheEnd, When::OnDisabled, When::OnDestroyed}) {
    auto& parent = Family();
    parent.SetActive(true);
    const Ref<SceneObject> a = parent.Find("A"), b = parent.Find("B");
    Witness& below = Make<Witness>("Below", &a->GetTransform());
    int frames = 0;
    below.onFrame = [&] { ++frames; };
    const auto takeOut = [&] {
      for (const auto& child : {a, b}) child->GetTransform().SetParent(nullptr);
    };
    const Ref<Witness> witness = parent.GetComponent<Witness>();
    if (when == When::OnDisabled) witness->onDisabled = takeOut;
    if (when == When::OnDestroyed) witness->onDestroyed = takeOut;
    Destroy(parent);
    // B is marked for itself, so moving it out of the parent does not save it; A was doomed
    // through the parent alone.
    Destroy(b);
    if (when == When::BeforeTheEnd) takeOut();
    Frames();
    EXPECT_FALSE(b) << "it was destroyed itself";
    ASSERT_TRUE(a) << int(when);
    EXPECT_FALSE(a->IsDestroyed());
    EXPECT_TRUE(below.IsActiveAndEnabled());
    frames = 0;
    Frames(2);
    // Exactly one call per frame: the survivor was neither dropped from the frame nor entered
    // twice.
    EXPECT_EQ(frames, 2) << int(when);
    // A must still be destroyable, so nothing of the first, escaped destruction may stick to it.
    Destroy(a);
    Frames();
    EXPECT_FALSE(a);
  }
}

TEST_F(LifecycleTest, DestroyedWhileComingToLife) {
  auto& parent = Family();
  parent.GetComponent<Witness>()->onCreated = [&] { Destroy(parent.Find("A")); };
  parent.SetActive(true);
  // A was destroyed before its turn to be created, so it gets neither callback, though it is there
  // until the frame ends.
  EXPECT_EQ(calls, (Calls{"Parent created", "B created", "Parent enabled", "B enabled"}));
  Frames();
  EXPECT_FALSE(parent.Find("A"));
}

TEST_F(LifecycleTest, ReferencesEqualNoneOnceTheTargetIsGone) {
  Ref<Witness> ref = Make<Witness>();
  Ref<Witness> copy = ref;
  uint64_t number = ref.Number();
  Destroy(ref->object);
  // A second Destroy in the same frame does no harm, nor does the one of an empty reference at the
  // end.
  Destroy(ref->object);
  EXPECT_TRUE(ref);
  Frames();
  EXPECT_FALSE(ref);
  EXPECT_EQ(ref, nullptr);
  EXPECT_EQ(copy, Ref<Witness>());
  EXPECT_THROW(ref->Note("?"), MissingReference);
  // A new component gets another number, so an old reference cannot come to mean it.
  EXPECT_NE(Make<Witness>().Number(), number);
  Destroy(ref);
}

TEST_F(LifecycleTest, AnErrorEndsOneCallbackNotTheFrame) {
  ExpectError("OnFrame ended early");
  // Using an empty reference throws MissingReference. The error ends this OnFrame, is logged, and
  // the component is called again in the next frame: two frames, two entries.
  Make<Witness>("Broken").onFrame = [] { Ref<Witness>()->Note("?"); };
  int frames = 0;
  Make<Witness>("Whole").onFrame = [&] { ++frames; };
  Frames(2);
  EXPECT_EQ(frames, 2);
  ASSERT_EQ(log.size(), 2u);
  EXPECT_NE(log[0].find("Broken"), log[0].npos);
  EXPECT_NE(log[0].find("Witness"), log[0].npos);
}

TEST_F(LifecycleTest, CopiesRemapWhatPointsInside) {
  auto& outside = Make<Witness>("Outside");
  auto& parent = Family();
  auto a = parent.Find("A")->GetComponent<Witness>(), b = parent.Find("B")->GetComponent<Witness>();
  a->friendly = b;
  b->friendly = outside;
  parent.SetActive(true);
  calls.clear();
  auto& copy = Copy(parent);
  // Created and enabled for three objects: the copy of an active tree comes to life inside Copy.
  EXPECT_EQ(calls.size(), 6u);
  // A pointed at its sibling and now points at the copied sibling. B pointed outside the tree, and
  // that target stays the same.
  EXPECT_EQ(copy.Find("A")->GetComponent<Witness>()->friendly, copy.Find("B")->GetComponent<Witness>());
  EXPECT_EQ(copy.Find("B")->GetComponent<Witness>()->friendly, Ref<Witness>(outside));
}

TEST_F(LifecycleTest, ACopyMayLieInsideItsOriginal) {
  auto& parent = Family();
  // The copy hangs below a part of what is being copied. It holds the Parent, A and B, thus 3
  // components, and does not take itself in again.
  auto& copy = Copy(parent, &parent.Find("A")->GetTransform());
  EXPECT_EQ(copy.GetTransform().Parent()->object->name, "A");
  EXPECT_EQ(copy.GetComponentsInChildren<Witness>(true).size(), 3u);
}

TEST_F(LifecycleTest, LookupsFindClassesAndInterfaces) {
  auto& parent = SceneObject::Create("Parent");
  auto& child = Make<Lamp>("Lamp", &parent.GetTransform());
  EXPECT_EQ(parent.GetComponentInChildren<IPowered>()->Power(), 7);
  EXPECT_EQ(parent.GetComponentInChildren<Witness>(), Ref<Witness>(child));
  // GetComponent looks at the object itself, not at its children.
  EXPECT_FALSE(parent.GetComponent<Lamp>());
  EXPECT_EQ(child.GetComponent<Transform>(), Ref<Transform>(child.transform));
  child.object->SetActive(false);
  EXPECT_FALSE(parent.GetComponentInChildren<Lamp>());
  EXPECT_TRUE(parent.GetComponentInChildren<Lamp>(true));
  EXPECT_TRUE(SceneObject::FindAll<Lamp>(true).size() == 1 && SceneObject::FindAll<Lamp>().empty());
}

TEST_F(LifecycleTest, LookupsAnswerInStoredOrder) {
  auto& family = Family();
  family.SetActive(true);
  auto &a = *family.Find("A"), &b = *family.Find("B");
  auto& first = SceneObject::Create("First");
  for (SceneObject* object : {&b, &first, &a}) object->SetTag("Lamp");
  using Objects = std::vector<Ref<SceneObject>>;
  // Tagged in the order B, First, A, but found in the order of the hierarchy: the parent's
  // children, then First.
  EXPECT_EQ(SceneObject::FindAllByTag("Lamp"), (Objects{a, b, first}));
  first.GetTransform().SetSiblingIndex(0);
  b.GetTransform().SetSiblingIndex(0);
  EXPECT_EQ(SceneObject::FindAllByTag("Lamp"), (Objects{first, b, a}));
  const auto all = SceneObject::FindAll<Witness>();
  ASSERT_EQ(all.size(), 3u);
  // First has no Witness, so the three are Parent, B, A after B was moved to the front.
  EXPECT_EQ(all[1]->object, &b);
  first.SetActive(false);
  // First comes earlier but is inactive and is passed over.
  EXPECT_EQ(SceneObject::FindByTag("Lamp"), Ref<SceneObject>(b));
  EXPECT_FALSE(SceneObject::FindByTag("Door"));

  EXPECT_EQ(SceneObject::FindByPath("Parent/B"), Ref<SceneObject>(b));
  EXPECT_FALSE(SceneObject::FindByPath("Parent/C"));
  EXPECT_THROW(a.KeepAcrossScenes(), std::logic_error) << "it belongs to its parent's scene";
}

}  // namespace
