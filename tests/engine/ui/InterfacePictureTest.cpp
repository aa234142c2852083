/*
 * Builds a sample screen in English and German for three shapes of screen and checks that it stays
 * tidy. After a few frames in a hidden window, ExpectTidy walks down the tree of parts and
 * compares the pixels each one covers with its parent and its neighbours, and the room of each
 * text with its lines. No reference picture is needed; pictures are saved only on request, for
 * people to look at.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/render/Picture.h"
#include "engine/render/Window.h"
#include "engine/time/FrameLoop.h"
#include "tests/engine/ui/SampleScreen.h"

namespace engine {
namespace {

const SampleWords english{
    "The Lamplighter's Daughter",
    {"Continue", "New game", "Settings", "Extras", "Leave the game"},
    "Music",
    "Brightness",
    "Subtitles",
    "On",
    "Keeper: The lamps went out at nine, one after the other, and nobody had touched them.\n"
    "Ysra: Then somebody took what burns in them.\nKeeper: You sound as if you had seen it before.\n"
    "Ysra: Once. In a house without doors.\nKeeper: Go on, then. Up the stairs, and mind the third one.",
    "Ελληνικά · Русский · हिन्दी · العربية · Français"};
// Many of these are longer than their English counterparts, as "Spielstand fortsetzen" is for
// "Continue", which puts the room for each text to the test.
const SampleWords german{
    "Die Tochter des Laternenanzünders",
    {"Spielstand fortsetzen", "Neues Spiel beginnen", "Einstellungen", "Zusatzinhalte", "Spiel verlassen"},
    "Musiklautstärke",
    "Bildschirmhelligkeit",
    "Untertitel anzeigen",
    "Eingeschaltet",
    "Wächter: Um neun Uhr sind die Laternen ausgegangen, eine nach der anderen, und niemand hat sie "
    "berührt.\n"
    "Ysra: Dann hat jemand genommen, was in ihnen brennt.\nWächter: Das klingt, als hättest du es schon "
    "einmal "
    "gesehen.\nYsra: Einmal. In einem Haus ohne Türen.\nWächter: Dann geh. Die Treppe hinauf, und Vorsicht "
    "bei der "
    "dritten Stufe.",
    "Ελληνικά · Русский · हिन्दी · العربية · Français"};

struct Screen {
  const char* name;
  int width, height;
};

/// The picture's area that a part covers.
Rect PixelsOf(const RectTransform& part) {
  // Corner 0 is the lower left one and corner 2 the upper right one, which makes them the least
  // and greatest point of the area.
  const std::array<Vector3, 4> corners = part.Corners();
  return {corners[0], corners[2]};
}

/// Everything lies inside of what holds it, side by side, and every text has room for all of its lines.
void ExpectTidy(const RectTransform& part) {
  // Half a pixel of tolerance, so that rounded positions do not count as standing out.
  const Rect whole = PixelsOf(part).Grown(0.5f);
  if (const Ref<Text> text = part.GetComponent<Text>()) {
    // The natural height belongs to the font size that was set and is brought to the size shown:
    // 60 at size 20 becomes 45 at a shown size of 15.
    const float height = *text->NaturalHeight(part.Width()) / float(text->fontSize) * text->ShownSize();
    // Text with bestFit shrinks until it fits, so its height is not compared. The next check sets
    // the limit instead: a font size of 20 may not shrink below 12.
    EXPECT_LE(text->bestFit ? 0 : height, part.Height() + 0.5f) << part.object->Path();
    EXPECT_GE(text->ShownSize(), float(text->fontSize) * 0.6f) << part.object->Path() << " is hard to read";
  }
  // Parts inside these two may overlap or stand out by design, such as content that is longer than
  // its view, so the walk ends here.
  if (part.GetComponent<Slider>() || part.GetComponent<ScrollView>()) return;
  std::vector<Rect> neighbours;
  for (Transform* child : part.transform->Children()) {
    const RectTransform& below = *child->object->GetComponent<RectTransform>();
    const Rect area = PixelsOf(below);
    EXPECT_TRUE(whole.Contains(area.min) && whole.Contains(area.max))
        << child->object->Path() << " stands out";
    // Comparing with the earlier children is enough to meet each pair once. The area is shrunk by
    // half a pixel, so parts that merely touch do not overlap.
    for (const Rect& neighbour : neighbours) {
      EXPECT_FALSE(neighbour.Overlaps(area.Grown(-0.5f))) << child->object->Path() << " overlaps a neighbour";
    }
    neighbours.push_back(area);
    ExpectTidy(below);
  }
}

class SampleScreen : public testing::TestWithParam<std::tuple<Screen, const SampleWords*>> {
 protected:
  // This fixture does not build on World, so it has to clear the scene's loop and the window
  // itself before the next shape opens its own.
  void TearDown() override {
    FrameLoop::Reset();
    Window::Close();
  }
};

TEST_P(SampleScreen, NothingOverlapsOrIsCutOff) {
  const auto& [screen, words] = GetParam();
  Window::Open("test", screen.width, screen.height, Window::Mode::Hidden);
  const Canvas& canvas = MakeSampleScreen(*words);
  // Layout may need more than one frame until sizes and positions agree.
  for (int i = 0; i < 3; ++i) FrameLoop::Run(1 / 60.0);
  ExpectTidy(*canvas.GetComponent<RectTransform>());
  // Saved only when the variable names a folder, which must end without a slash; the files are
  // called, for example, screen-4x3-de.png.
  if (const char* folder = std::getenv("YSRA_PICTURES")) {
    Picture::Current().Save(std::string(folder) + "/screen-" + screen.name +
                            (words == &german ? "-de" : "-en") + ".png");
  }
}

// Three shapes times two languages make six tests.
INSTANTIATE_TEST_SUITE_P(Shapes, SampleScreen,
                         testing::Combine(testing::Values(Screen{"4x3", 1024, 768}, Screen{"16x9", 1280, 720},
                                                          Screen{"19.5x9", 1560, 720}),
                                          testing::Values(&english, &german)));

}  // namespace
}  // namespace engine
