/*
 * Loads one sample scene at a given window size, writes the texts of one language into it and
 * walks its tree of parts to check the layout. The word tables map paths below "Screen" to texts,
 * and ExpectTidy compares the rectangles of the parts after a few frames. It needs no reference
 * pictures, since it checks only containment, overlap and text size. When the environment names a
 * folder, the result is also saved as a picture.
 */
#include <cstdlib>
#include <map>

#include "engine/app/Window.h"
#include "engine/render/Screen.h"
#include "engine/scene/Content.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "tests/support/World.h"

namespace engine {
namespace {

using Words = std::map<std::string, std::string>;

// The keys are paths in the scene without the leading "Screen/". Both tables must have the same
// keys, or a part would keep the scene's own text in one of the languages.
const Words english{
    {"Title", "The Lamplighter's Daughter"},
    {"Menu/Continue/Label", "Continue"},
    {"Menu/New/Label", "New game"},
    {"Menu/Settings/Label", "Settings"},
    {"Menu/Extras/Label", "Extras"},
    {"Menu/Leave/Label", "Leave the game"},
    {"Panel/Music/Label", "Music"},
    {"Panel/Brightness/Label", "Brightness"},
    {"Panel/Subtitles/Label", "Subtitles"},
    {"Panel/Subtitles/Choice/Value", "On"},
    {"Log/View/Lines/Words",
     "Keeper: The lamps went out at nine, one after the other, and nobody had touched them.\n"
     "Ysra: Then somebody took what burns in them.\nKeeper: You sound as if you had seen it before.\n"
     "Ysra: Once. In a house without doors.\nKeeper: Go on, then. Up the stairs, and mind the third one."},
};
// Many of these are longer than their English counterparts, such as "Spielstand fortsetzen" for
// "Continue", and so they test the widths harder.
const Words german{
    {"Title", "Die Tochter des Laternenanzünders"},
    {"Menu/Continue/Label", "Spielstand fortsetzen"},
    {"Menu/New/Label", "Neues Spiel beginnen"},
    {"Menu/Settings/Label", "Einstellungen"},
    {"Menu/Extras/Label", "Zusatzinhalte"},
    {"Menu/Leave/Label", "Spiel verlassen"},
    {"Panel/Music/Label", "Musiklautstärke"},
    {"Panel/Brightness/Label", "Bildschirmhelligkeit"},
    {"Panel/Subtitles/Label", "Untertitel anzeigen"},
    {"Panel/Subtitles/Choice/Value", "Eingeschaltet"},
    {"Log/View/Lines/Words",
     "Wächter: Um neun Uhr sind die Laternen ausgegangen, eine nach der anderen, und niemand hat sie "
     "berührt.\n"
     "Ysra: Dann hat jemand genommen, was in ihnen brennt.\nWächter: Das klingt, als hättest du es schon "
     "einmal "
     "gesehen.\nYsra: Einmal. In einem Haus ohne Türen.\nWächter: Dann geh. Die Treppe hinauf, und Vorsicht "
     "bei "
     "der dritten Stufe."},
};

struct Shape {
  const char* name;
  int width, height;
};

/// The picture's area that a part covers.
Rect PixelsOf(const RectTransform& part) {
  // Corners 0 and 2 lie opposite each other and serve as minimum and maximum, which describes the
  // area only as long as the part is not rotated.
  const std::array<Vector3, 4> corners = part.Corners();
  return {corners[0], corners[2]};
}

/// Everything lies inside of what holds it, side by side, and every text has room for all of its lines.
void ExpectTidy(const RectTransform& part) {
  // Half a pixel of leeway keeps rounding from counting as standing out.
  const Rect whole = PixelsOf(part).Grown(0.5f);
  if (const Ref<Text> text = part.GetComponent<Text>()) {
    // The natural height belongs to the full font size and is scaled to the size shown: 40 at size
    // 20, shown at 15, makes 30.
    const float height = *text->NaturalHeight(part.Width()) / float(text->fontSize) * text->ShownSize();
    // Text with bestFit shrinks to fit, so its height is not checked. The next line limits the
    // shrinking instead: size 20 must still be shown at 12 or more.
    EXPECT_LE(text->bestFit ? 0 : height, part.Height() + 0.5f) << part.object->Path();
    EXPECT_GE(text->ShownSize(), float(text->fontSize) * 0.6f) << part.object->Path() << " is hard to read";
  }
  // What lies inside these controls may reach beyond them, so the walk ends here.
  if (part.GetComponent<Slider>() || part.GetComponent<ScrollView>()) return;
  std::vector<Rect> neighbours;
  for (Transform* child : part.transform->Children()) {
    const RectTransform& below = *child->object->GetComponent<RectTransform>();
    const Ref<Graphic> graphic = below.GetComponent<Graphic>();
    // This passes over everything below the part as well, as the walk goes down only at the end of
    // the loop.
    if (graphic && graphic->color.a == 0) continue;  // only a margin for fingers
    const Rect area = PixelsOf(below);
    EXPECT_TRUE(whole.Contains(area.min) && whole.Contains(area.max))
        << child->object->Path() << " stands out";
    // Only earlier siblings are in the list, so each pair is compared once. The area is shrunk by
    // half a pixel, so that parts may touch.
    for (const Rect& neighbour : neighbours) {
      EXPECT_FALSE(neighbour.Overlaps(area.Grown(-0.5f))) << child->object->Path() << " overlaps a neighbour";
    }
    neighbours.push_back(area);
    ExpectTidy(below);
  }
}

/// One screen with every control, on screens of three shapes and in two languages. With YSRA_PICTURES=FOLDER
/// it leaves its pictures there.
class SampleScreen : public World, public testing::WithParamInterface<std::tuple<Shape, const Words*>> {
 protected:
  // The window and the laid-over content were set up outside the world, so they are seen to after
  // it has been taken down.
  void TearDown() override {
    World::TearDown();
    Content::Refresh();
    Window::Close();
  }
};

TEST_P(SampleScreen, NothingOverlapsOrIsCutOff) {
  const auto& [shape, words] = GetParam();
  const char* folder = std::getenv("YSRA_PICTURES");
  Window::Open("test", shape.width, shape.height, folder ? Window::Mode::Hidden : Window::Mode::Nothing);
  Content::LayOver("tests/content");
  Scenes::LoadNow("SampleScreen");
  for (const auto& [path, text] : *words) {
    // Nothing checks the result of the search, so each path in the tables has to exist in the
    // scene and carry a Text.
    SceneObject::FindByPath("Screen/" + path)->GetComponent<Text>()->text = text;
  }
  // The layout gets a few frames to follow the new texts before it is measured.
  Frames(3);
  ExpectTidy(*SceneObject::FindByPath("Screen")->GetComponent<RectTransform>());
  EXPECT_EQ(log, std::vector<std::string>{});
  if (folder) {
    // The language is told by the address of the table, so the parameters must point to these very
    // objects.
    const char* language = words == &german ? "-de" : "-en";
    Screen::Current().Save(std::string(folder) + "/screen-" + shape.name + language + ".png");
  }
}

// Three shapes and two languages make six tests. The name of a shape becomes part of the file
// name, as in "screen-4x3-de.png".
INSTANTIATE_TEST_SUITE_P(Shapes, SampleScreen,
                         testing::Combine(testing::Values(Shape{"4x3", 1024, 768}, Shape{"16x9", 1280, 720},
                                                          Shape{"19.5x9", 1560, 720}),
                                          testing::Values(&english, &german)));

}  // namespace
}  // namespace engine
