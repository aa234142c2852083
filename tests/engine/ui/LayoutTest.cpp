/*
 * Places parts on a canvas and checks where they end up, in units from its lower left corner. The
 * tests cover anchors, moves from either side, rows, columns and grids, and text that sizes its
 * column or shrinks to its part. Changes take effect either in the next frame or at once through
 * Settle, and both ways are used here, partly with time standing still.
 */
#include "engine/render/Screen.h"
#include "tests/engine/ui/Parts.h"
#include "tests/support/World.h"

namespace engine {
namespace {

class InterfaceLayout : public World {
 protected:
  void SetUp() override {
    World::SetUp();
    Screen::SetResolution(800, 600);
    canvas = MakeCanvas();
    canvas->referenceSize = {400, 300};  // two pixels a unit
  }
  /// Where it is on the canvas, from the lower left corner, in units.
  static Rect On(const RectTransform& part) {
    // Corners are in pixels, two to a unit. This also holds for the wider screen of the first
    // test, because its height stays at 600.
    const auto corners = part.Corners();
    return {Vector2(corners[0]) / 2, Vector2(corners[2]) / 2};
  }
  static void ExpectAt(const RectTransform& part, Rect expected) {
    const Rect found = On(part);
    EXPECT_TRUE(Distance(found.min, expected.min) < 0.01f && Distance(found.max, expected.max) < 0.01f)
        << part.object->name << " is at " << found.min.x << ", " << found.min.y << " to " << found.max.x
        << ", " << found.max.y;
  }

  Ref<Canvas> canvas;
};

TEST_F(InterfaceLayout, HangsPartsOnTheirAnchors) {
  // The anchor is the upper right corner at (400, 300). Moved by (-10, -20), the pivot lies at
  // (390, 280), and with a pivot of {1, 1} the part extends 40 to the left and 30 down from there.
  RectTransform& corner = Part(*canvas, "corner", {1, 1}, {1, 1}, {-10, -20}, {40, 30});
  corner.pivot = {1, 1};
  // Between separated anchors the size is added to the space they span: 400 - 20 = 380 wide and
  // 150 high, centred, so 10 units stay free on either side.
  RectTransform& stretched = Part(*canvas, "stretched", {0, 0}, {1, 0.5f}, {0, 0}, {-20, 0});
  RectTransform& inner = Part(stretched, "inner", {0.5f, 0.5f}, {0.5f, 0.5f}, {10, 0}, {20, 20});
  ExpectAt(corner, {{350, 250}, {390, 280}});
  ExpectAt(stretched, {{10, 0}, {390, 150}});
  ExpectAt(inner, {{200, 65}, {220, 85}});

  // A wider screen gives room, and nothing grows.
  Screen::SetResolution(1000, 600);
  // At 1000 by 600 the canvas is 500 units wide. The corner moves along by 100 and the stretched
  // part grows by 100, while the scale stays the same.
  canvas->Settle();
  ExpectAt(corner, {{450, 250}, {490, 280}});
  ExpectAt(stretched, {{10, 0}, {490, 150}});
}

TEST_F(InterfaceLayout, FollowsWhicheverWasMoved) {
  RectTransform& part = Part(*canvas, "part", {20, 20});
  Frames();
  // The position is in pixels from the lower left corner, the anchored one in units from the
  // centre: (100 - 400) / 2 = -150 and (80 - 300) / 2 = -110.
  part.transform->SetPosition(Vector2{100, 80});
  Frames();
  EXPECT_EQ(part.anchoredPosition, Vector2(-150, -110));
  // Now the other side is changed, and 5 units must arrive as 10 pixels instead of being
  // overwritten by the old position.
  part.anchoredPosition.x += 5;
  Frames();
  EXPECT_EQ(part.transform->Position(), Vector3(110, 80, 0));
}

TEST_F(InterfaceLayout, PlacesRowsColumnsAndGrids) {
  RectTransform& row = Part(*canvas, "row", {0, 0}, {0, 0}, {100, 50}, {200, 100});
  auto& rowLayout = row.object->AddComponent<RowLayout>();
  rowLayout.padding = {10, 10, 0, 0};
  rowLayout.spacing = 5;
  rowLayout.childAlignment = Alignment::MiddleLeft;
  RectTransform& fixed = Part(row, "fixed", {30, 20});
  RectTransform& hidden = Part(row, "hidden", {30, 20});
  RectTransform& greedy = Part(row, "greedy", {10, 40});
  // Takes a share of the free width but none of the height. The row is 200 wide: after 10 of
  // padding, 30 for the fixed part and 5 of spacing it begins at 45 and ends at 190. The hidden
  // part takes neither room nor spacing.
  greedy.object->AddComponent<LayoutElement>().share = {1, 0};
  hidden.object->SetActive(false);
  ExpectAt(fixed, {{10, 40}, {40, 60}});
  ExpectAt(greedy, {{45, 30}, {190, 70}});

  Destroy(fixed.object);
  canvas->Settle();
  // With the fixed part gone, its width and the spacing go to the greedy one, which now begins at
  // the padding.
  ExpectAt(greedy, {{10, 30}, {190, 70}});

  RectTransform& grid = Part(*canvas, "grid", {0, 0}, {0, 0}, {300, 100}, {100, 200});
  auto& gridLayout = grid.object->AddComponent<GridLayout>();
  // The grid is 100 wide, so two cells and a gap fit (40 + 10 + 40 = 90) and a third does not.
  // Cell 1 begins at 250 + 50 = 300, and cell 2 opens the next row, 30 + 10 lower.
  gridLayout.cellSize = {40, 30};
  gridLayout.spacing = {10, 10};
  for (int i = 0; i < 3; ++i) Part(grid, "cell " + std::to_string(i));
  canvas->Settle();
  ExpectAt(*grid.transform->Child(1).object->GetComponent<RectTransform>(), {{300, 170}, {340, 200}});
  ExpectAt(*grid.transform->Child(2).object->GetComponent<RectTransform>(), {{250, 130}, {290, 160}});
  EXPECT_EQ(grid.transform->Child(0).object->GetComponent<RectTransform>()->anchoredPosition.y,
            grid.transform->Child(1).object->GetComponent<RectTransform>()->anchoredPosition.y);
}

TEST_F(InterfaceLayout, GrowsWithItsTextAlsoWhileTimeStandsStill) {
  RectTransform& column = Part(*canvas, "column", {0, 1}, {0, 1}, {100, -50}, {100, 10});
  // With the pivot at its upper edge, the column grows downwards from a fixed top.
  column.pivot = {0.5f, 1};
  column.object->AddComponent<ColumnLayout>().stretches = true;
  column.object->AddComponent<FitToContent>();
  Text& text = Write(Part(column, "text"), "one", 20);
  // The height of one line is the measure for the checks below, which therefore do not depend on
  // the font's exact size.
  const float line = column.Height();
  Time::SetScale(0);
  text.text = "one\ntwo";
  Frames();
  EXPECT_NEAR(column.Height(), line * 2, 1);
  text.text = "a sentence that needs several lines in so narrow a column";
  // No frame runs between the new text and this call, so Settle alone has to measure the text and
  // fit the column to it.
  column.Settle();
  EXPECT_GT(column.Height(), line * 4);
  EXPECT_FLOAT_EQ(column.Height(), text.GetRect()->Height());
}

TEST_F(InterfaceLayout, ShrinksTextUntilItFitsWithoutBreakingWords) {
  RectTransform& part = Part(*canvas, "text", {150, 40});
  Text& text = Write(part, "Einstellungen", 40);
  text.bestFit = true;
  EXPECT_LT(text.ShownSize(), 40);
  // A single long word could fit the width by breaking in two; it has to get smaller instead.
  EXPECT_EQ(text.LineCount(), 1);
  const float shrunk = text.ShownSize();
  text.text = "Ja";
  // The size is worked out anew for each text, so a short word after a long one grows again.
  EXPECT_GT(text.ShownSize(), shrunk);
}

}  // namespace
}  // namespace engine
