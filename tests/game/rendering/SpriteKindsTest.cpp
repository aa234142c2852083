// Every value of every kind of sprite can be seen. The test draws each at two settings in both worlds, and leaves
// that sheet in the temporary folder, as sprite-kinds.png.
#include "engine/app/Window.h"
#include "engine/render/Camera.h"
#include "engine/render/PropertyBlock.h"
#include "engine/scene/Assets.h"
#include "engine/scene/ContentCheck.h"
#include "game/rendering/sprites/SpriteBase.h"
#include "tests/support/ContentWorld.h"

using namespace VesperinYsra;

namespace {

// The values are bits: the test asks for 1 << world, with world 0 the normal one and 1 anima
// vision, so they cannot be renumbered freely.
enum Worlds { Normal = 1, Anima = 2, Both = 3 };

// The settings are texts as they stand in a scene file. The field may carry further assignments in
// front, because Cell appends "=" and the setting to it: "isFlickering=true flickerStrength"
// becomes "isFlickering=true flickerStrength=0.2".
struct Value {
  std::string field, first, second;
  Worlds seenIn = Both;
};

// An empty material is left out of the scene text, so that the renderer keeps the one it has by
// itself.
struct Kind {
  std::string component, material, sprite;
  std::string usual;  ///< fields that all its settings share
  std::vector<Value> values;
};

// Must stay above kinds, which copies it while it is being initialised; objects of one file are
// set up in the order of their definition.
const std::string noise = "tiling/noise";

/// A shade value in the normal world, and its twin.
std::vector<Value> WithTwins(const std::vector<Value>& values) {
  std::vector<Value> both;
  for (const Value& v : values) {
    // {"opacity", "1", "0.4"} becomes opacity=(value=1) against opacity=(value=0.4), expected in
    // the normal world alone, and the same with animaValue for anima vision. The test thereby also
    // shows that neither half leaks into the other world.
    both.push_back({v.field, "(value=" + v.first + ")", "(value=" + v.second + ")", Normal});
    both.push_back({v.field, "(animaValue=" + v.first + ")", "(animaValue=" + v.second + ")", Anima});
  }
  return both;
}

// A new field needs a row here, with two settings far enough apart to be told from each other in a
// small picture. The usual fields make the others visible: an overlay colour needs some overlay
// opacity to show. A row's own assignments follow the usual ones on the same line and have to win
// over them, as where isFlickering=false is turned to true.
const std::vector<Kind> kinds{
    {"SpriteBase", "", "house/window", "", {{"fogStrength", "0", "3"}}},
    {"SpriteColorCorrected", "", "house/window", "overlayOpacity=(value=0.3 animaValue=0.3)",
     WithTwins({{"opacity", "1", "0.4"},
                {"colorTint", "#ffffff", "#ff4040"},
                {"overlayColor", "#ffffff", "#ff0000"},
                {"overlayOpacity", "0", "0.7"},
                {"hue", "0", "150"},
                {"saturation", "0", "3"},
                {"brightness", "1", "0.3"},
                {"contrast", "1", "2.5"}})},
    {"SpriteAdditive", "sprite-additive", "house/window", "", {{"additiveDegree", "0.5", "2"}}},
    {"SpriteBumped",
     "sprite-bumped",
     "house/window",
     "normalTexture=" + noise,
     {{"normalTexture", noise, "ramp-up"},
      {"normalStrength", "0", "4"},
      {"lightParams", "1 1 1 0", "2 1 0.3 0"}}},
    {"SpriteDissolve",
     "sprite-dissolve",
     "house/window",
     "dissolveTexture=" + noise + " dissolveParams=0.4 0.1 0 0",
     {{"dissolveParams", "0.1 0.1 0 0", "0.6 0.1 0 0"},
      {"dissolveTexture", noise, "ramp-up"},
      {"borderColor", "#ff0000", "#00ffff"}}},
    {"SpriteFlatlit", "sprite-flatlit", "house/window", "", {{"lightAttenuation", "0", "8"}}},
    {"SpriteHollowkin",
     "sprite-hollowkin",
     "house/armchair",
     "",
     {{"outlineParams", "0 0 0.02 3", "0 0 0.2 3", Anima},
      {"outlineParams", "0 0 0.15 3", "0 4 0.15 3", Anima},
      {"outlineLowpassColor", "#ffffff", "#000000", Anima},
      {"outlineHighpassColor", "#ffffff", "#000000", Anima},
      {"colorDistortionTex", noise, "ramp-up", Anima},
      {"fogStrength", "0", "3"}}},
    {"SpriteLightDetail",
     "sprite-light-detail",
     "house/window",
     "detailTexture=" + noise + " noiseTexture=ramp-up flowMap=ramp-right",
     {{"detailTexture", "ramp-up", "ramp-right"},
      {"detailTint", "#ffffff", "#400000"},
      {"detailParams", "0 0 0 10", "1 0 0 10"},
      {"detailST", "0 0 0 0", "0 0 0.3 0.3"},
      {"flowSpeed", "0", "200"},
      {"lightExposure", "0.1", "2"}}},
    {"SpriteMasked",
     "sprite-masked",
     "house/window",
     "maskTexture=ramp-up",
     {{"maskTexture", "ramp-up", "ramp-right"},
      {"maskInvert", "false", "true"},
      {"maskOpacity", "(value=1)", "(value=0.2)"}}},
    {"SpriteMirror",
     "sprite-mirror",
     "house/window",
     "",
     {{"mirrorTint", "#ffffff", "#ff0000"},
      {"mirrorBlurOffset", "0", "60"},
      {"reflectionAmount", "0", "0.7"}}},
    {"SpriteMirrorZorad",
     "sprite-mirror-zorad",
     "house/window",
     "dissolveTexture=" + noise + " dissolveParams=0.2 0.1 0 0",
     {{"mirrorBlurOffset", "0", "60"},
      {"reflectionAmount", "0", "0.7"},
      {"dissolveParams", "0 0.1 0 0", "0.6 0.1 0 0"},
      {"borderColor", "#ff0000", "#00ffff"}}},
    {"SpriteRainyWindow",
     "sprite-rainy-window",
     "house/window",
     "",
     {{"rainParams", "1 1 0.1 0", "3 3 0.1 0.8"},
      {"rainTexture", noise, "ramp-up"},
      {"rainTint", "#ffffff", "#000000"},
      {"windowTint", "#0000ff", "#ffff00"}}},
    {"SpriteRefracted",
     "sprite-refracted",
     "house/window",
     "colorOffsetTexture=" + noise,
     {{"distortionAmplitude", "0", "150"}, {"colorOffsetAmount", "0", "40"}}},
    {"SpriteAnimaHint", "sprite-anima-hint", "works/cylinder_full", "", WithTwins({{"opacity", "1", "0.4"}})},
    {"SpriteAnimaHintFlickering",
     "sprite-anima-hint",
     "works/cylinder_full",
     "isFlickering=false fillExposure=1 exposureOverLifetime=1 flickerGradient=#ffffff",
     {{"fillExposure", "0.3", "3"},
      {"outlineAdditive", "0", "8"},
      {"highpassColor", "#ffffff", "#000040"},
      {"lowpassColor", "#000000", "#ffffff"},
      {"hazeColor", "#ffffff", "#ff0000"},
      {"colorDistortion", noise, "ramp-up"},
      {"isFlickering=true flickerStrength", "0.2", "3"},
      {"isFlickering=true flickerGradient", "#ffffff", "#400000"}}},
    {"SpriteAnimaFlickerPipe",
     "sprite-anima-fillable",
     "works/cylinder_full",
     "isFlickering=false fillExposure=1 exposureOverLifetime=1 flickerGradient=#ffffff",
     {{"fillAmount", "0.1", "0.9"},
      {"fillExposure", "0.2", "1"},
      {"isFlickering=true flickerStrength", "0.2", "1"},
      {"fillAmount=0.5 fillTex", "ramp-up", "ramp-right"},
      {"fillAmount=0.5 refractionTex=" + noise + " refractionAmount", "0", "150"},
      {"fillAmount=0 highlightOverLifetime=#ffff00 isHighlighted", "false", "true"}}},
};

class SpriteKindsTest : public ContentWorld {
 public:
  static constexpr int cellPixels = 56, columns = 16;
  // The side of a cell in the scene, drawn on cellPixels pixels. The camera and the target both
  // take their size from the same rows and columns, so these two numbers set the scale, about 16.5
  // pixels to a unit.
  static constexpr float cellUnits = 3.4f;

  void SetUp() override {
    ContentWorld::SetUp();
    Window::Open("test", columns * cellPixels, 10 * cellPixels, Window::Mode::Hidden);
  }
  void TearDown() override {
    // The scene goes before the window, the reverse of SetUp, so that whatever it holds for
    // drawing is released while the window is still open.
    ContentWorld::TearDown();
    Window::Close();
  }

  static std::string Cell(const Kind& kind, const Value& value, const std::string& setting, int cell) {
    // The cells fill the rows from left to right, and the rows go upwards. Cell 17 stands in
    // column 1 of row 1: x = 1.5 * 3.4 = 5.1, the middle of the cell, and y = 3.4 + 0.1 = 3.5,
    // just above its lower edge. The division of the two integers drops the remainder on purpose.
    const std::string place = std::to_string((float(cell % columns) + 0.5f) * cellUnits) + " " +
                              std::to_string(float(cell / columns) * cellUnits + 0.1f);
    return "Cell" + std::to_string(cell) + ": at " + place + " 30\n  SpriteRenderer sprite=" + kind.sprite +
           (kind.material.empty() ? "" : " material=materials/" + kind.material) + "\n  " + kind.component +
           " " + kind.usual + " " + value.field + "=" + setting + "\n";
  }
};

TEST_F(SpriteKindsTest, EachValueCanBeSeenInTheWorldsInWhichItApplies) {
  // Both settings are drawn in turn in the same cell, so that nothing else differs.
  std::vector<std::pair<const Kind*, const Value*>> cells;
  // The pointers lead into kinds, which is constant and lives as long as the program.
  for (const Kind& kind : kinds) {
    for (const Value& value : kind.values) cells.emplace_back(&kind, &value);
  }
  // Rounds up, so that a row that is not full still gets its place: 17 cells need (17 + 15) / 16 =
  // 2 rows.
  const int rows = (int(cells.size()) + columns - 1) / columns, width = columns * cellPixels,
            height = rows * cellPixels;
  std::vector<Color32> pictures[2][2];  // by setting and world
  for (const int setting : {0, 1}) {
    // Both passes begin with a fresh loop and run the same two frames. What moves with time thus
    // stands at the same point in both, and a difference can come from the setting alone.
    FrameLoop::Reset();
    std::string scene =
        "Air: AmbientLight ambient=#9098b0\nFog: props/fog with look=1\n"
        "Sun: at -20 40 0 Light color=#ffc080 intensity=1.6 range=130\n";
    for (int cell = 0; cell < int(cells.size()); ++cell) {
      const auto [kind, value] = cells[size_t(cell)];
      scene += Cell(*kind, *value, setting ? value->second : value->first, cell);
    }
    Load(scene);
    // The mirrors need something with a pattern to reflect, or their blur and reflection could not
    // be seen. Set again in each pass, after the scene is loaded.
    for (const char* world : {"_MirrorWorld", "_ZoradWorld"})
      GlobalShading::SetTexture(world, Assets::Find<Texture>(noise));
    RenderTexture target(width, height);
    auto& camera = Make<Camera>("Camera");
    camera.isOrthographic = true;
    // Half the height of the grid, so the picture covers it exactly; the width fits because the
    // target has the proportions of columns to rows. The position below puts the lower left corner
    // of the grid into the corner of the picture.
    camera.orthographicSize = float(rows) * cellUnits / 2;
    camera.transform->SetPosition({columns * cellUnits / 2, camera.orthographicSize, -10});
    camera.target = target;
    Frames(2);
    for (const int world : {0, 1}) {
      // One scene serves both worlds: the camera alone changes its variant, and no frame passes
      // between the two drawings.
      camera.secondVariant = world == 1;
      camera.Draw();
      const std::span<const Color32> texels = target.Texels();
      // A copy is needed, since the next drawing goes into the same target.
      pictures[setting][world].assign(texels.begin(), texels.end());
    }
  }

  // On the sheet each value has four pictures: its settings side by side, the normal world above.
  Texture sheet(2 * width, 2 * height);
  const std::span<Color32> onSheet = sheet.WriteTexels();
  for (int cell = 0; cell < int(cells.size()); ++cell) {
    const int left = cell % columns * cellPixels, bottom = cell / columns * cellPixels;
    for (const int world : {0, 1}) {
      int differing = 0;
      for (int i = 0; i < cellPixels * cellPixels; ++i) {
        const int x = i % cellPixels, y = i / cellPixels;
        const size_t at = size_t((bottom + y) * width + left + x);
        const Color32 a = pictures[0][world][at], b = pictures[1][world][at];
        // The comparison binds more tightly than +=, so each texel adds 0 or 1. It counts when its
        // three channels together differ by more than 9, which keeps rounding out; alpha is not
        // looked at.
        differing += std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > 9;
        // The sheet is twice as wide and high, so a cell begins at twice its left and bottom. Rows
        // count from below: the normal world, 0, is moved up by cellPixels, and anima vision lies
        // beneath it.
        const size_t to = size_t((2 * bottom + (1 - world) * cellPixels + y) * 2 * width + 2 * left + x);
        onSheet[to] = a, onSheet[to + cellPixels] = b;
      }
      const auto [kind, value] = cells[size_t(cell)];
      const std::string what = kind->component + "." + value->field + (world ? " in anima vision" : "");
      if (value->seenIn & (1 << world)) {
        // More than 20 of the 56 * 56 = 3136 texels must change. In a world where the value does
        // not apply, not one may.
        EXPECT_GT(differing, 20) << what;
      } else {
        EXPECT_EQ(differing, 0) << what;
      }
    }
  }
  // The checks above do not stop the test, so the sheet is written even when a value fails and can
  // be looked at to see why.
  sheet.Save(testing::TempDir() + "sprite-kinds.png");
}

TEST_F(SpriteKindsTest, TheCheckerNamesAKindWithoutItsMaterial) {
  File("scenes/Test.scene", "Wall:\n  SpriteRenderer sprite=house/window\n  SpriteMasked\n");
  const std::vector<std::string> mistakes = ContentCheck::Run();
  // The list may hold other mistakes, so those that name the shader are counted: this one must be
  // told, and told once.
  EXPECT_EQ(
      std::ranges::count_if(
          mistakes, [](const std::string& each) { return each.find("shader SpriteMasked") != each.npos; }),
      1);
}

}  // namespace
