/*
 * Loads scenes written as text and looks at the objects they make, then writes objects back and
 * compares the text. Gadget has a field of nearly every kind a file can hold, Key stands for
 * shared records, and Glow is a second component to add, remove or switch off. Templates and keys
 * are written before the scene that names them. Mistakes are tested through the start of their
 * messages, line number first.
 */
#include "engine/scene/Assets.h"
#include "engine/scene/ObjectBuilder.h"
#include "engine/scene/ObjectWriter.h"
#include "tests/support/ContentWorld.h"

using namespace engine;

namespace {

// The values are bits with gaps between them, so names can be joined: Right|Top is 4 | 8 = 12.
// Left is 0 and adds nothing.
enum class Side { Left, Right = 4, Top = 8 };
struct Step {
  Ref<SceneObject> target;
  float delay = 0;
  std::vector<int> order;
};
RECORD(Step) {
  FIELD(target);
  FIELD(delay);
  FIELD(order);
}
class Key : public Asset {
 public:
  std::string variable;
  int value = 1;
  Ref<Key> next;
};
RECORD(Key, Asset) {
  FIELD(variable);
  FIELD(value);
  FIELD(next);
}

class Gadget : public Component {
 public:
  bool isOn = false;
  // Holds 0 to 255: a file may say 200, while 256 must be refused and not wrap round to 0.
  uint8_t count = 1;
  float speed = 1;
  std::string text = "none";
  Vector3 offset;
  Color color;
  Side side = Side::Left;
  LayerMask layers;
  Ref<Gadget> partner;
  Ref<Transform> spot;
  Ref<SceneObject> thing;
  Ref<Key> key;
  std::vector<Ref<Gadget>> partners;
  std::vector<Step> steps;
  std::map<std::string, int> stock;
  Curve curve;
  Gradient gradient;
  // Not registered as a field, so no file sets it. It tells a template, which stays at 0, from an
  // object that came to life, which has 1.
  int created = 0;
  void OnCreated() override { ++created; }
};
// The order counts: fields are written in this order, and the test that writes a scene back
// compares the whole text. A field added here must also leave that text unchanged while it has its
// default.
COMPONENT(Gadget, Component) {
  FIELD(isOn);
  FIELD(count);
  FIELD(speed);
  FIELD(text);
  FIELD(offset);
  FIELD(color);
  FIELD(side);
  FIELD(layers);
  FIELD(partner);
  FIELD(spot);
  FIELD(thing);
  FIELD(key);
  FIELD(partners);
  FIELD(steps);
  FIELD(stock);
  FIELD(curve);
  FIELD(gradient);
}
class Glow : public Component {
 public:
  float range = 1;
};
COMPONENT(Glow, Component) { FIELD(range); }

class SceneFile : public ContentWorld {
 public:
  // Follows the result without looking, so it is for objects that must exist. Tests that expect
  // none ask FindByPath themselves.
  static SceneObject& At(std::string_view path) { return *SceneObject::FindByPath(path); }
  static Gadget& GadgetAt(std::string_view path) { return *At(path).GetComponent<Gadget>(); }
};

}  // namespace

TEST_F(SceneFile, ReadsObjectsWithTheirPlacesAndFields) {
  Load(R"(
# A yard at night
Yard: at 1 2 5 turned 90 scaled 2 tag Player
  Gadget isOn=true speed=2.5 side=Left|Right   # the rest has lines of its own
    count = 200
    text = Pull the lever, please
    offset = 1 -2
    color = #ff0000 0.5
    layers = all but Default
    spot = Door
    thing = /Lamps/Left lamp
    partner = Door:Gadget:2
    partners = Door:Gadget, Door:Gadget:2
    stock = (soup=3 "old bread"=1)
    steps =
      - target=Door delay=1
        order = 3, 2, 1
      - delay=2
    curve = linear 0:0 2:4
    gradient = 0:#000000 1:#ffffff alpha 0:0 1:1
  Door: off at 3 0
    Gadget
    Gadget off
Lamps:
  "Left lamp": at 0 1
)");
  SceneObject& yard = At("Yard");
  EXPECT_EQ(yard.GetTransform().Position(), Vector3(1, 2, 5));
  EXPECT_NEAR(yard.GetTransform().Angles().z, 90, 0.001);
  EXPECT_TRUE(yard.HasTag("Player"));
  EXPECT_FALSE(At("Yard/Door").IsActiveSelf());
  Gadget& gadget = GadgetAt("Yard");
  EXPECT_EQ(gadget.created, 1);
  EXPECT_TRUE(gadget.isOn);
  EXPECT_EQ(gadget.count, 200);
  // Left|Right is 0 | 4.
  EXPECT_EQ(int(gadget.side), 4);
  EXPECT_EQ(gadget.text, "Pull the lever, please");
  // The file gives two numbers, and z stays 0.
  EXPECT_EQ(gadget.offset, Vector3(1, -2, 0));
  EXPECT_EQ(gadget.color, Color(1, 0, 0, 0.5f));
  // Default is the lowest bit, so "all but Default" sets all the others.
  EXPECT_EQ(gadget.layers.bits, ~1u);
  // A plain name is looked up below the object that holds the field, whereas "/Lamps/Left lamp"
  // starts from the scene's roots. The Transform is found from the object's path alone.
  EXPECT_EQ(gadget.spot->object, &At("Yard/Door"));
  EXPECT_EQ(gadget.thing.Get(), &At("Lamps/Left lamp"));
  // Components of one class are counted from 1, so Door:Gadget:2 is the second, the one that is
  // off. Without a number the first is meant.
  EXPECT_FALSE(gadget.partner->IsEnabled());
  ASSERT_EQ(gadget.partners.size(), 2u);
  EXPECT_TRUE(gadget.partners[0]->IsEnabled());
  EXPECT_EQ(gadget.stock["old bread"], 1);
  ASSERT_EQ(gadget.steps.size(), 2u);
  EXPECT_EQ(gadget.steps[0].target.Get(), &At("Yard/Door"));
  EXPECT_EQ(gadget.steps[0].order, (std::vector<int>{3, 2, 1}));
  EXPECT_EQ(gadget.steps[1].delay, 2);
  EXPECT_FLOAT_EQ(gadget.curve.At(1), 2);
  EXPECT_FLOAT_EQ(gadget.gradient.At(0.5f).a, 0.5f);
}

TEST_F(SceneFile, CopiesOfTemplatesAreChangedWhereTheyStand) {
  File("props/lamp.object", R"(
let range = 2
Lamp: scaled 2
  Glow range={range}
  Arm:
    Bulb:
      Gadget thing=/ partner=../Switch
      Gadget
    Switch:
      Gadget
)");
  // A template made from another: it hands 7 to the lamp's range, changes an object inside it and
  // adds a Foot. The scene below then changes the result once more.
  File("props/post.object", R"(
Post: props/lamp with range=7
  Arm/Switch:
    Gadget text=inner
  + Foot: at 0 -1
)");
  Load(R"(
Street:
  A: props/lamp at 1 1
  B: props/post at 2 0 layer Default
    Glow off
    - Arm/Switch:
    Arm/Bulb: at 0 3
      Gadget partner=../../../A/Arm/Switch
      - Gadget 2
      + Glow range=9
)");
  EXPECT_EQ(At("Street/A").GetComponent<Glow>()->range, 2);
  // Inside a template "/" means the root of the copy, here Street/A, and not the root of the
  // scene.
  EXPECT_EQ(GadgetAt("Street/A/Arm/Bulb").thing.Get(), &At("Street/A"));
  EXPECT_EQ(GadgetAt("Street/A/Arm/Bulb").partner.Get(), &GadgetAt("Street/A/Arm/Switch"));
  SceneObject& bulb = At("Street/B/Arm/Bulb");
  EXPECT_EQ(At("Street/B").GetComponent<Glow>()->range, 7);
  EXPECT_FALSE(At("Street/B").GetComponent<Glow>()->IsEnabled());
  EXPECT_EQ(At("Street/B").GetTransform().LocalScale().x, 2);
  EXPECT_FALSE(SceneObject::FindByPath("Street/B/Arm/Switch"));
  EXPECT_TRUE(SceneObject::FindByPath("Street/B/Foot"));
  EXPECT_EQ(bulb.GetTransform().LocalPosition().y, 3);
  // The template gives the bulb two Gadgets, and "- Gadget 2" takes away the second.
  EXPECT_EQ(bulb.GetComponents<Gadget>().size(), 1u);
  // From the bulb the three steps up lead to Arm, B and Street, and from there down into A. B's
  // own Switch has been removed, so the template's "../Switch" would have nothing to point at.
  EXPECT_EQ(bulb.GetComponent<Gadget>()->partner.Get(), &GadgetAt("Street/A/Arm/Switch"));
  EXPECT_EQ(bulb.GetComponent<Glow>()->range, 9);
}

TEST_F(SceneFile, RowsAreRepeatedAndConstantsFilledIn) {
  Load(R"(
let storey = 4.5
Stairs: at 1 {storey * 2}
  repeat 3 by 0.5 0.25
    Step{n}: at 10 0
      Gadget text=s{n} speed={n * storey}
  repeat 2 as row by 0 1
    repeat 2 by 1
      Seat{row}{n}: at 0 0 Glow range={row + n}
)");
  EXPECT_EQ(At("Stairs").GetTransform().Position(), Vector3(1, 9));
  // Counting starts at 1 and the first copy isn't moved, so the third is moved twice: 10 + 2 * 0.5
  // = 11 and 0 + 2 * 0.25 = 0.5.
  EXPECT_EQ(At("Stairs/Step3").GetTransform().LocalPosition(), Vector3(11, 0.5f));
  EXPECT_EQ(GadgetAt("Stairs/Step2").text, "s2");
  EXPECT_EQ(GadgetAt("Stairs/Step2").speed, 9);
  // The outer repeat moves the second row by 0 1 and the inner one its second seat by 1 0; the two
  // moves add up.
  EXPECT_EQ(At("Stairs/Seat22").GetTransform().LocalPosition(), Vector3(1, 1));
  EXPECT_EQ(At("Stairs/Seat22").GetComponent<Glow>()->range, 4);
}

TEST_F(SceneFile, FieldsPointAtTemplatesToCopyAndAtSharedRecords) {
  File("props/spark.object", "Spark:\n  Gadget thing=/ key=keys/two\n");
  File("keys/one.Key", "variable = one\nnext = keys/two\n");
  // The three keys form a ring, one to two to three and back to one, partly in a file of its own
  // and partly in a list of records. Loading has to end all the same.
  File("keys.records", "two: Key\n  value = 2\n  next = three\nthree: Key\n  next = keys/one\n");
  Load("A:\n  Gadget thing=@props/spark key=keys/one partner=@props/spark\n");
  Gadget& gadget = GadgetAt("A");
  EXPECT_EQ(gadget.key->variable, "one");
  EXPECT_EQ(gadget.key->next->value, 2);
  EXPECT_EQ(gadget.key->next->next->next.Get(), gadget.key.Get());
  // "@" points at the template itself, which is never started and doesn't stand in the scene.
  EXPECT_EQ(gadget.partner->created, 0);
  EXPECT_FALSE(SceneObject::FindByPath("Spark"));

  SceneObject& copy = Copy(*gadget.thing);
  EXPECT_EQ(copy.GetComponent<Gadget>()->created, 1);
  // A copy's references to its own root lead to the copy, while the key stays the same shared
  // record.
  EXPECT_EQ(copy.GetComponent<Gadget>()->thing.Get(), &copy);
  EXPECT_EQ(copy.GetComponent<Gadget>()->key.Get(), gadget.key->next.Get());
  EXPECT_EQ(&Template::Named("props/spark"), gadget.thing.Get());

  gadget.key->value = 50;
  gadget.key->next = nullptr;
  // Keys are shared, so changes made in play would outlast the scene. Restoring brings back what
  // the files say; one.Key sets no value, which means the default 1.
  Assets::RestoreAll();
  EXPECT_EQ(gadget.key->value, 1);
  EXPECT_TRUE(gadget.key->next);
  EXPECT_TRUE(log.empty()) << log.front();
}

TEST_F(SceneFile, WhatIsWrittenReadsBackTheSame) {
  File("props/spark.object", "Spark:\n");
  File("keys/one.Key", "");
  // Already in the writer's own form: fields in registered order, defaults left out. The exception
  // is the quoted Door, whose quotes aren't needed.
  const std::string text = R"(Yard: at 1 2.5 -3 turned 90 scaled 2 2 1 tag Player off
  Gadget off
    isOn = true
    text = "a # b, \"c\"\n{d}"
    color = night 0.5
    side = Right|Top
    layers = Default|Player
    partner = /Street/Lamp:Gadget:2
    thing = @props/spark
    key = keys/one
    partners = [/Street/Lamp:Gadget:2, .:Gadget]
    steps = [(target=Door delay=1 order=[1, 2]), (target=none delay=0 order=[])]
    stock = ("old bread"=1 soup=2)
    curve = 0:0:0:1 1:1:hold:hold
    gradient = 0:night 1:#102030 alpha 0:1 1:0
  "Door": layer NPC
    Knob:
Street:
  Lamp:
    Gadget
    Gadget
)";
  Load(text);
  std::string written = WriteObjects(Scenes::Active());
  // Six characters, the name with both quotes, give way to the bare name before comparing.
  EXPECT_EQ(written, std::string(text).replace(text.find("\"Door\""), 6, "Door"));
}

TEST_F(SceneFile, MistakesAreNamedWithTheirLine) {
  File("props/lamp.object", "Lamp:\n  Bulb:\n");
  // A snake within a snake would never end, so it must be refused while it is read.
  File("props/snake.object", "Snake:\n  Tail: props/snake\n");
  struct {
    const char* text;
    const char* mistake;
  } const cases[] = {
      {"A:\n  Gadgt\n", "2: there is no class of components named \"Gadgt\"; did you mean Gadget?"},
      {"A:\n  Gadget\n    sped = 1\n", "3: Gadget has no field \"sped\"; did you mean speed?"},
      {"A:\n  Gadget speed=fast\n", "2: \"fast\" is not a number"},
      {"A:\n  Gadget count=256\n", "2: this number is too large for its field"},
      {"A:\n  Gadget side=Lift\n", "2: there is no value \"Lift\"; did you mean Left?"},
      {"A:\n  Gadget partner=../B\nB:\n", "2: \"../B\" is no Gadget"},
      {"A:\n  Gadget thing=../Bo\nBob:\n",
       "2: \"../Bo\" leads nowhere: the scene has no \"Bo\"; did you mean Bob?"},
      {"A:\n  Gadget key=keys/none\n", "2: content has no Key \"keys/none\""},
      {"A:\n  Gadget thing=@props/lump\n", "2: there is no template \"props/lump\""},
      {"A:\n  Gadget layers=Grund\n", "2: content/layers has no layer \"Grund\""},
      {"A:\n  Gadget\n   Gadget\n", "3: expected a field, like \"name = value\""},
      {"A:\n    Gadget\n  Gadget\n", "3: this line stands between two levels"},
      {"A: props/lamp\n  Bulp:\n", "2: the template has no \"Bulp\"; did you mean Bulb?"},
      {"A: props/lamp\n  Glow\n", "2: the template has no such Glow on \"A\"; + before it adds one"},
      {"A: at {storey} 1\n", "1: there is no constant \"storey\" here"},
      {"repeat 3\n  A:\n    Gadgt\n", "3: there is no class"},
      {"A:\n  Gadget text=\"open\n", "2: a quote is not closed"},
  };
  for (auto& [text, mistake] : cases) {
    std::string found = Mistake(text);
    // Only the beginning is compared, so a case may stop early, as "3: there is no class" does.
    EXPECT_TRUE(found.starts_with(mistake)) << text << found;
  }
  try {
    Load("A: props/snake\n");
    // Reached only if the load didn't throw.
    ADD_FAILURE();
  } catch (const std::exception& error) {
    EXPECT_TRUE(std::string(error.what()).find("snake.object:1: this template contains itself; used at ") !=
                std::string::npos)
        << error.what();
  }
}
