/*
 * Draws interfaces into a picture of six by four pixels and compares it with rows of letters, one
 * letter for a pixel. Areas are given in units from the lower left corner, while rows are written
 * from the top, so the last row is y 0. Most tests add parts with Fill, change one property and
 * draw again with Frame; the last one calls the camera itself, to show that drawing does not
 * depend on a frame having run.
 */
#include "engine/time/Time.h"
#include "tests/engine/render/SmallPicture.h"
#include "tests/engine/ui/Parts.h"

namespace engine {

/// Interfaces of a few pixels, each one unit wide.
class CanvasPicture : public SmallPicture {
 protected:
  void SetUp() override {
    SmallPicture::SetUp();
    canvas = MakeCanvas();
    // With a reference size equal to the picture's, one unit is one pixel and the areas in the
    // tests can be read off the rows.
    canvas->referenceSize = {width, height};
  }
  // The area counts from the parent's lower left corner, as both anchors are {0, 0}. The letter
  // also becomes the object's name, by which a test can tell which part was hit.
  Image& Fill(Component& parent, char paint, Rect area) {
    const std::string name(1, paint);
    auto& image =
        Part(parent, name, {0, 0}, {0, 0}, area.Center(), area.Size()).object->AddComponent<Image>();
    image.color = paints.at(paint);
    return image;
  }
  Ref<Canvas> canvas;
};

TEST_F(CanvasPicture, CoversFadesAndHidesInTheOrderOfTheScene) {
  Fill(*canvas, 'r', {{0, 0}, {3, 4}});
  Image& half = Fill(*canvas, 'b', {{2, 2}, {5, 4}});
  half.object->AddComponent<CanvasGroup>().alpha = 0.5f;
  // Relative to its parent at (2, 2) this is the pixel from (5, 3) to (6, 4), outside the blue
  // area. It still fades with the group and shows as G in the top right corner. P is the blue
  // mixed with the red below it, B the blue over nothing.
  Image& within = Fill(half, 'g', {{3, 1}, {4, 2}});
  Fill(*canvas, 'w', {{5, 0}, {6, 1}}).SetEnabled(false);
  Fill(*canvas, 'y', {{0, 0}, {1, 1}}).object->SetActive(false);
  EXPECT_EQ(Frame(), (Rows{
                         "rrPBBG",
                         "rrPBB.",
                         "rrr...",
                         "rrr...",
                     }))
      << "what lies in a faded part is mixed with it";
  // The front is that of the list of children, which is drawn first. The blue part therefore ends
  // up beneath the red one, and the mixed pixel turns into plain red.
  half.transform->MoveToFront();
  within.SetEnabled(false);
  EXPECT_EQ(Frame()[0], "rrrBB.");
}

TEST_F(CanvasPicture, FillsPicturesPartly) {
  Image& image = Fill(*canvas, 'r', {{0, 0}, {4, 4}});
  image.kind = Image::Kind::Filled;
  struct Case {
    Image::Fill fill;
    float amount;
    Rows picture;
  };
  using Fill = Image::Fill;
  // The area is four by four pixels and the amounts are quarters, so no pixel is half covered. The
  // round fills start at the top: a quarter clockwise is the upper right square, a quarter
  // counterclockwise the upper left one.
  for (const Case& row : std::initializer_list<Case>{
           {Fill::FromLeft, 0, {"......", "......", "......", "......"}},
           {Fill::FromLeft, 0.25f, {"r.....", "r.....", "r.....", "r....."}},
           {Fill::FromTop, 0.5f, {"rrrr..", "rrrr..", "......", "......"}},
           {Fill::FromRight, 0.5f, {"..rr..", "..rr..", "..rr..", "..rr.."}},
           {Fill::Clockwise, 0.25f, {"..rr..", "..rr..", "......", "......"}},
           {Fill::Clockwise, 0.75f, {"..rr..", "..rr..", "rrrr..", "rrrr.."}},
           {Fill::CounterClockwise, 0.25f, {"rr....", "rr....", "......", "......"}},
           {Fill::CounterClockwise, 1, {"rrrr..", "rrrr..", "rrrr..", "rrrr.."}},
       }) {
    image.fill = row.fill;
    image.fillAmount = row.amount;
    EXPECT_EQ(Frame(), row.picture) << int(row.fill) << " at " << row.amount;
  }
}

TEST_F(CanvasPicture, KeepsTheBordersOfAStretchedPicture) {
  Texture texture(3, 3, paints.at('g'));
  // Red goes into the left column and the bottom row only, so that the picture shows whether each
  // border stays on its side.
  for (int i = 0; i < 3; ++i) texture.SetTexel(0, i, paints.at('r')), texture.SetTexel(i, 0, paints.at('r'));
  // Without point filtering, red and green would blend where the middle is stretched, and those
  // pixels would match no plain letter.
  texture.filter = Texture::Filter::Point;
  auto sprite = Sprite::Of(texture);
  sprite->border = {0.01f, 0.01f, 0.01f, 0.01f};
  Image& image = Fill(*canvas, 'w', {{0, 0}, {6, 4}});
  image.sprite = sprite.get();
  image.kind = Image::Kind::Sliced;
  // Stretched as a whole, the three texels would spread over six pixels and make the red column
  // two wide. As a border it keeps its one pixel, and only the green grows.
  EXPECT_EQ(Frame(), (Rows{"rggggg", "rggggg", "rggggg", "rrrrrr"}));
}

TEST_F(CanvasPicture, CutsWhatStandsOutOfAScrollView) {
  Image& view = Fill(*canvas, 'b', {{1, 1}, {5, 3}});
  auto& scroll = view.object->AddComponent<ScrollView>();
  // In the canvas this is (3, -1) to (7, 2), which would reach only the lower row of the view. Red
  // is expected in both rows, because the scroll view lifts the content until its top meets the
  // view's own. What stands out on the right and below is cut.
  Image& content = Fill(view, 'r', {{2, -2}, {6, 1}});
  scroll.content = content.GetRect();
  EXPECT_EQ(Frame(), (Rows{
                         "......",
                         ".bbrr.",
                         ".bbrr.",
                         "......",
                     }));
}

TEST_F(CanvasPicture, LiesAmongTheSpritesOfItsCamera) {
  // The sorting orders 1, 2 and 3 put the canvas between the two sprites: green covers red, and
  // blue covers green.
  auto& behind = Put('r', {0, 0, 500}, 6, 4);
  behind.sortingOrder = 1;
  auto& before = Put('b', {2, 0, 5}, 2, 4);
  before.sortingOrder = 3;
  Fill(*canvas, 'g', {{1, 0}, {5, 2}});
  canvas->camera = camera;
  canvas->sortingOrder = 2;
  EXPECT_EQ(Frame(), (Rows{"rrbbrr", "rrbbrr", "rgbbgr", "rgbbgr"}));
  // A canvas inside sorts its part apart.
  Image& above = Fill(*canvas, 'y', {{3, 0}, {4, 1}});
  // Order 4 lifts this part above the blue sprite, although the canvas around it stays below at 2.
  above.object->AddComponent<Canvas>().sortingOrder = 4;
  EXPECT_EQ(Frame()[3], "rgbygr");
  canvas->SetEnabled(false);
  EXPECT_EQ(Frame()[3], "rrbbrr") << "the inner one with it";
  canvas->SetEnabled(true);
  // Without a camera the canvas lies over all sprites, whatever its sorting order, so the blue no
  // longer covers the green.
  canvas->camera = nullptr;
  EXPECT_EQ(Frame(), (Rows{"rrbbrr", "rrbbrr", "rggggr", "rggygr"}));

  // Another camera does not see what belongs to this one.
  canvas->camera = camera;
  camera->isOrthographic = false;
  camera->transform->SetPosition({3, 2, -600});
  behind.transform->SetPosition({0, 0, 0});
  before.transform->SetPosition({2, 0, 0});
  // At a distance of 600 this angle, about 0.38 degrees, shows 2 units up and 2 down, the same
  // four as before. The sprites were moved to z 0 for this, where that measure holds, so the
  // expected row stays the same.
  camera->fieldOfView = 2 * std::atan(2 / 600.0f) * radiansToDegrees;
  EXPECT_EQ(Frame()[3], "rgbygr") << "in perspective, too";
  RenderTexture other(width, height);
  auto& second = SceneObject::Create("Second").AddComponent<Camera>();
  second.target = other;
  second.transform->SetPosition({3, 2, -50});
  second.isOrthographic = true;
  second.orthographicSize = 2;
  Frame();
  // The second camera looks at the same place and finds both sprites, but neither the canvas nor
  // the one inside it.
  EXPECT_EQ(Letters(other)[3], "rrbbrr");
}

TEST_F(CanvasPicture, StandsInTheWorldLikeASign) {
  canvas->isInWorld = true;
  canvas->GetComponent<RectTransform>()->size = {20, 10};
  // 20 by 10 units at a scale of 0.1 are 2 by 1 in the world. Around (3, 1.5) that covers x 2 to 4
  // and y 1 to 2, two pixels of the third row.
  canvas->transform->SetPosition({3, 1.5f, 0});
  canvas->transform->SetLocalScale({0.1f, 0.1f, 1});
  Fill(*canvas, 'g', {{0, 0}, {20, 10}});
  Fill(*canvas, 'r', {{10, 0}, {20, 10}});
  EXPECT_EQ(Frame(), (Rows{"......", "......", "..gr..", "......"}));
  camera->object->SetTag("MainCamera");
  EXPECT_EQ(Canvas::PartUnder({2.5f, 1.5f})->object->name, "g");
  // One unit higher is above the sign, so nothing is found.
  EXPECT_FALSE(Canvas::PartUnder({2.5f, 2.5f}));
}

TEST_F(CanvasPicture, IsUpToDateInADrawingByHand) {
  RenderTexture target(width, height);
  camera->target = target;
  canvas->camera = camera;
  auto& column = canvas->object->AddComponent<ColumnLayout>();
  column.childAlignment = Alignment::LowerLeft;
  Image& first = Fill(*canvas, 'r', {{0, 0}, {2, 1}});
  Fill(*canvas, 'g', {{0, 0}, {3, 1}});
  Frame();
  // From here on no frame runs. Each Draw has to bring the layout up to date itself, or the
  // picture would show the sizes of the last frame.
  Time::SetScale(0);
  first.GetRect()->size = {4, 2};
  camera->Draw();
  EXPECT_EQ(Letters(target), (Rows{"......", "rrrr..", "rrrr..", "ggg..."}));
  // The object must be missing from the very next drawing, even though no frame has passed since
  // it was destroyed.
  Destroy(first.object);
  camera->Draw();
  EXPECT_EQ(Letters(target), (Rows{"......", "......", "......", "ggg..."}));
}

}  // namespace engine
