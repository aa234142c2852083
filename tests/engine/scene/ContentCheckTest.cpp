/*
 * Runs the content check over small files written for each test and compares its whole list of
 * mistakes, text and order included. The classes registered here bring rules of their own, so
 * mistakes come both from the reader and from those rules. The last test leaves the check aside
 * and feeds damaged scene text straight to the parser and the builder, which must either build it
 * or refuse it with a line.
 */
#include "engine/scene/ContentCheck.h"

#include <random>

#include "engine/scene/ObjectBuilder.h"
#include "tests/support/ContentWorld.h"

using namespace engine;

namespace {

struct TestCall {
  std::string operation;
  float delay = 0;
};
RECORD(TestCall) {
  FIELD(operation);
  FIELD(delay);
}
// The plus turns the lambda into a plain function pointer. A call without an operation is passed
// over, so an entry with just a delay is no mistake; any other name must be an operation of some
// class.
const ContentRule<TestCall> operationsExist(+[](const TestCall& call, ContentReport& report) {
  if (!call.operation.empty()) report.NeedOperation(call.operation);
});

class Recipe : public Asset {
 public:
  int guests = 1;
  TestCall call;
};
RECORD(Recipe, Asset) {
  FIELD(guests);
  FIELD(call);
}
const ContentRule<Recipe> somebodyEats(+[](const Recipe& recipe, ContentReport& report) {
  if (recipe.guests < 1) report.Add("nobody eats", "guests");
});

class Stove : public Component {
 public:
  float heat = 0;
  Ref<Recipe> recipe;
  Ref<Stove> neighbour;
  std::vector<TestCall> calls;
  Curve curve;
  Gradient gradient;
  Color color;
  void Ignite() {}
};
COMPONENT(Stove, Component) {
  FIELD(heat);
  FIELD(recipe);
  FIELD(neighbour);
  FIELD(calls);
  FIELD(curve);
  FIELD(gradient);
  FIELD(color);
  OPERATION(Ignite);
}
// Exactly 300 still passes. The tests use 20 and 7 for stoves that are right, and 400 and 500 for
// those that are too hot.
const ContentRule<Stove> notTooHot(+[](const Stove& stove, ContentReport& report) {
  if (stove.heat > 300) report.Add("this is too hot", "heat");
});

class Checker : public ContentWorld {
 public:
  void SetUp() override {
    ContentWorld::SetUp();
    File("props/stove.object", R"(let heat = 20
Stove:
  Stove heat={heat}
    recipe = recipes/soup
  Flame: at 0 1 turned 20 scaled 2
    Stove neighbour=/
)");
    File("recipes/soup.Recipe", "guests = 3\n");
  }
  /// Those in the test's own files, without the folder.
  std::vector<std::string> Mistakes() {
    // An empty ending lists all content, also what doesn't belong to the test. Just the files
    // found inside the test's folder are kept, since mistakes elsewhere would upset the exact
    // comparison.
    std::vector<std::string> files = Content::List("");
    std::erase_if(files, [&](const std::string& file) {
      return !Content::Find(file).string().starts_with(folder.string());
    });
    std::vector<std::string> mistakes = ContentCheck::Run(files);
    for (std::string& mistake : mistakes) {
      EXPECT_TRUE(mistake.starts_with(folder.string())) << mistake;
      // The extra character is the slash after the folder, which leaves paths like
      // "props/stove.object:3".
      mistake.erase(0, folder.string().size() + 1);
    }
    return mistakes;
  }
};

}  // namespace

TEST_F(Checker, NamesEveryMistakeOnce) {
  // The first line is wrong only through the value it hands to the template, so that mistake is
  // named at the template's line with the scene's line as its user. The Stove below the missing
  // template of C gets no message of its own.
  File("scenes/Kitchen.scene", R"(A: props/stove with heat=500
B: props/stove
  Stove
    calls =
      - operation=Ignite
      - operation=Extinguish
    neighbour = ../C
  Flam:
C: props/stov
  Stove
)");
  File("recipes/none.Recipe", "guests = 0\ncall = operation=Vanish\n");
  File("recipes.records", "bread: Recipe\n  gusts = 2\n");
  File("props/broken.object", "Broken:\n  Stove neighbour=../A\n");
  // The expected order is by path and then by line. "recipes.records" precedes
  // "recipes/none.Recipe" because a dot sorts before a slash.
  EXPECT_EQ(Mistakes(),
            (std::vector<std::string>{
                "props/broken.object:2: \"../A\" leads out of the template",
                "props/stove.object:3: Stove: this is too hot; used at " + folder.string() +
                    "/scenes/Kitchen.scene:1",
                "recipes.records:2: Recipe has no field \"gusts\"; did you mean guests?",
                "recipes/none.Recipe:1: nobody eats",
                "recipes/none.Recipe:2: no class has an operation \"Vanish\"",
                "scenes/Kitchen.scene:6: Stove: no class has an operation \"Extinguish\"",
                "scenes/Kitchen.scene:7: \"../C\" is no Stove",
                "scenes/Kitchen.scene:8: the template has no \"Flam\"; did you mean Flame?; + before it adds "
                "an object",
                "scenes/Kitchen.scene:9: there is no template \"props/stov\" (content/props/stov.object); "
                "did you mean props/stove?",
            }));
}

TEST_F(Checker, NamesTheLineThatMadeATemplateWrong) {
  // The oven is wrong by itself; the range only where somebody heats it too much.
  File("props/oven.object", "Oven: props/stove with heat=400\n");
  // The value is handed on twice: heat=500 replaces the 20 of the range, which passes it to the
  // stove as the stove's own heat.
  File("props/range.object", "let heat = 20\nRange:\n  Left: props/stove with heat={heat}\n");
  File("scenes/Canteen.scene", "A: props/oven\nB: props/range with heat=500\n");
  File("scenes/Kitchen.scene", "A: props/oven\nB: props/range with heat=500\nC: props/range with heat=hot\n");
  const std::string here = "; used at " + folder.string() + "/";
  EXPECT_EQ(Mistakes(),
            (std::vector<std::string>{
                "props/stove.object:3: \"hot\" is not a number" + here + "scenes/Kitchen.scene:3",
                "props/stove.object:3: Stove: this is too hot" + here + "props/oven.object:1, and 2 more",
            }));
}

/// Files that somebody mangled load, or are refused with file and line; nothing crashes or hangs.
TEST_F(Checker, KnowsWhatClipsNeed) {
  File("animators/Hob.clips", R"(clip heat 1
  on 0.5 Ignite
  on end Extinguish
  set heat 3
  set Lid.rotation 20
  set Flame.rotation 0/0/20
  set Flame.rotatoin 20
  set Flame.sprite no/picture
)");
  // A reaches the clips through this animator and B names them directly, so both ways of using a
  // clip are checked.
  File("animators/Hob.animator", "clips Hob\n");
  File("scenes/Kitchen.scene", R"(A:
  Stove
  Animator machine=Hob
  Flame:
    SpriteRenderer
B:
  Stove
  Lid:
  Flame:
    SpriteRenderer
  ClipPlayer clips=Hob clip=cool
C:
  ClipPlayer clips=Grill
)");
  EXPECT_EQ(
      Mistakes(),
      (std::vector<std::string>{
          "animators/Hob.clips:3: no class has an operation \"Extinguish\"",
          "animators/Hob.clips:7: nothing has a field \"rotatoin\"; did you mean rotation?",
          "scenes/Kitchen.scene:3: Animator: clip heat gives Flame.rotation 3 numbers, and it takes 1; "
          "angles takes three",
          "scenes/Kitchen.scene:3: Animator: clip heat sets Lid.rotation, which is not here",
          "scenes/Kitchen.scene:3: Animator: clip heat shows no/picture, which does not exist",
          "scenes/Kitchen.scene:11: ClipPlayer: clip heat gives Flame.rotation 3 numbers, and it takes 1; "
          "angles takes three",
          "scenes/Kitchen.scene:11: ClipPlayer: clip heat shows no/picture, which does not exist",
          "scenes/Kitchen.scene:11: ClipPlayer: there is no clip cool in Hob",
          "scenes/Kitchen.scene:13: ClipPlayer: there are no clips \"Grill\"",
      }));
}

TEST_F(Checker, SurvivesTenThousandMangledScenes) {
  const std::string good = R"(let step = 0.35
let wall = ember
Room: at 1 2 3 turned 10 layer Default tag Player
  Stove off heat=12.5 recipe=recipes/soup color=lamp 0.5
    neighbour = Row/Seat2:Stove
    curve = linear 0:0 1:{step * 2} 2:0
    gradient = 0:{wall} 1:night alpha 0:0 1:1
    calls =
      - operation=Ignite delay=1
      - (operation="Ignite" delay={3 / 2})
  Row: scaled 2 -1
    repeat 3 by {step} 0.25
      Seat{n}: at 0 0
        Stove heat={n * 10}
        Stove neighbour=../..
          calls = (operation=Ignite), (delay=2)
Kitchen: props/stove at 3 with heat=7   # a copy
  Flame: off
    Stove heat=3
  + Pot: props/stove
    - Flame:
  + Stove neighbour=Pot color=#ff00ff
)";
  // Bits of the file's own syntax do more harm than random letters: they open brackets that nobody
  // closes, shift levels, define a constant by itself, or give a number such as 1e99 that no float
  // can hold.
  const std::string pieces[] = {
      "repeat 9", "  ",  "\n",  "\t",    "- ",   "+ ",          ":",
      "{",        "}",   "(",   ")",     "[",    "]",           "\"",
      "@",        "/",   "..",  "=",     ",",    "#",           "1e99",
      "-1",       "nan", "at",  "Stove", "{n}",  "props/stove", "let a = {a}",
      "\xff",     "\\",  "0:0", "none",  "with", "|",           "neighbour = @props/stove\n"};
  // The fixed seed makes a failure come back on the next run.
  std::mt19937 random(7);
  // An index below count, or 0 for a count of 0, which would otherwise divide by zero.
  auto any = [&](size_t count) { return count ? random() % count : 0; };
  int loaded = 0, refused = 0;
  // The undamaged text has to load first; otherwise the refusals below would say nothing about the
  // damage.
  Load(good);
  for (int round = 0; round < 10000; ++round) {
    std::string text = good;
    for (size_t changes = 1 + any(2); changes > 0; --changes) {
      // Lies below the size, so each change starts inside the text. Lengths that reach past the
      // end are cut short by erase and substr.
      size_t at = any(text.size());
      switch (any(5)) {
        case 0:
          text.erase(at, 1 + any(12));
          break;
        case 1:
          text.insert(at, pieces[any(std::size(pieces))]);
          break;
        case 2:
          text[at] = char(any(256));
          break;
        case 3:
          text.insert(at, text.substr(any(text.size()), any(60)));
          break;
        case 4:
          text.resize(at);
          break;
      }
      // Cutting at 0 or erasing everything leaves nothing, and a second change still needs a
      // character to work on.
      if (text.empty()) text = " ";
    }
    // Only ContentError counts as a refusal. Any other exception leaves the loop and fails the
    // test.
    try {
      auto plan = ObjectPlan::OfText(TextFile::Parse("Mangled.scene", text));
      Scene scene("Mangled");
      std::vector<Asset*> uses;
      ObjectBuilder(plan, scene, uses, false).Finish();
      ++loaded;
    } catch (const ContentError& error) {
      ++refused;
      // A refusal without a line fails too, and prints the text that caused it.
      ASSERT_GT(error.line, 0) << error.what() << "\n" << text;
    }
  }
  // Both bounds matter: a reader that refused everything would miss the first, and one that
  // accepted everything the second.
  EXPECT_GT(loaded, 100);
  EXPECT_GT(refused, 1000);
}
