/*
 * Checks cameras by the pictures they leave and by the calls that components receive while they
 * draw. Pictures are compared as rows of letters, top row first; at the fixture's size of 6 by 4
 * pixels one unit of the world covers one pixel. Onlooker logs callbacks as characters and can run
 * code in the middle of a frame, which is how the tests nest cameras, free a target or change a
 * colour at an awkward moment. Paints acts as an image effect and Fails as a renderer that throws.
 */
#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/render/effects/Bloom.h"
#include "engine/render/effects/ColorCurves.h"
#include "engine/render/effects/DepthOfField.h"
#include "engine/render/effects/MotionBlur.h"
#include "tests/engine/render/SmallPicture.h"
#include "tests/engine/ui/Parts.h"

namespace engine {
namespace {

/// Notes what it is told, and does something on the occasion.
class Onlooker : public Component {
 public:
  // One character for each call, in order, so a whole history can be compared at once: "+d-" means
  // came into view, was about to be drawn, left the view.
  std::string seen;
  // May be empty; Note then just logs the call.
  std::function<void()> onVisible, onInvisible, onWillDraw, onBefore, onAfter;

  void OnBecameVisible() override { Note("+", onVisible); }
  void OnBecameInvisible() override { Note("-", onInvisible); }
  void OnWillDraw(Camera&) override { Note("d", onWillDraw); }
  void OnBeforeDrawing() override { Note("(", onBefore); }
  void OnAfterDrawing() override { Note(")", onAfter); }

 private:
  // The character is added before the call runs, so whatever the call sets off is logged behind
  // it.
  void Note(const char* what, const std::function<void()>& call) {
    seen += what;
    if (call) call();
  }
};
COMPONENT(Onlooker, Component) {}

/// Adds a colour to the picture.
class Paints : public Component {
 public:
  Color color;
  // Copies the picture first, because to must hold the whole result, then lays one stretched texel
  // over the left half with the "Glow" material. On a picture 6 wide that is x 0 to 3, where green
  // added to red gives yellow.
  void OnPicture(RenderTexture& from, RenderTexture& to) override {
    Material add("Glow");
    to.CopyFrom(from);
    Texture plain(1, 1, Color32(color));
    to.Draw(plain, {{0, 0}, {to.Size().x / 2, to.Size().y}}, &add);
  }
};
COMPONENT(Paints, Component) {}

/// As when something that it needs is gone.
class Fails : public Renderer {
 public:
  bool hasBounds = true;
  // The box has no size and sits at the object's place. The two exceptions of this class end in
  // different words, "bounds" and "picture", by which the test tells them apart.
  Bounds GetBounds() const override {
    if (!hasBounds) throw MissingReference("no bounds");
    return {transform->Position(), transform->Position()};
  }
  void Draw(DrawList&, const Camera&) override { throw MissingReference("no picture"); }
};
COMPONENT(Fails, Renderer) {}

}  // namespace

class Cameras : public SmallPicture {};

TEST_F(Cameras, TellWhoIsSeenBeforeTheyDraw) {
  auto& sprite = Put('r', {1, 0});
  auto& witness = sprite.object->AddComponent<Onlooker>();
  witness.onVisible = [&] { sprite.color = paints.at('g'); };
  EXPECT_EQ(Frame().back(), ".g....") << "what the callback changed shows at once";
  sprite.transform->SetPosition({20, 0, 0});
  Frame();
  sprite.transform->SetPosition({2, 0, 0});
  Frame();
  sprite.SetEnabled(false);
  Frame();
  // Frame by frame: seen and drawn at x 1, gone at 20, seen and drawn at 2, gone when disabled.
  // Being out of view brings no "d".
  EXPECT_EQ(witness.seen, "+d-+d-");
}

TEST_F(Cameras, DrawByDepthLayerAndArea) {
  Put('r', {0, 0}, 6, 4);
  // Blue is nearer than red, so it covers red for a camera that shows layer 5.
  auto& hidden = Put('b', {0, 0, -1}, 6, 4);
  hidden.object->SetLayer(5);
  auto& second = SceneObject::Create("Second").AddComponent<Camera>();
  second.transform->SetPosition({3, 2, -10});
  second.isOrthographic = true;
  second.orthographicSize = 2;
  // The right half of the width and the lower half of the height: columns 3 to 5 of the two bottom
  // rows. With size 2 the whole 6 by 4 scene is squeezed into these 3 by 2 pixels.
  second.area = {{0.5f, 0}, {1, 0.5f}};
  second.depth = 1;
  camera->layers.bits = ~(1u << 5);
  EXPECT_EQ(Frame(), (Rows{"rrrrrr", "rrrrrr", "rrrbbb", "rrrbbb"}));
  // A camera that neither clears nor shows a layer must leave the first one's picture as it is.
  second.clearing = Camera::Clearing::Nothing;
  second.layers.bits = 0;
  EXPECT_EQ(Frame(), Rows(4, "rrrrrr"));
  second.depth = -1;
  second.layers = LayerMask::All();
  EXPECT_EQ(Frame(), Rows(4, "rrrrrr")) << "the first one draws last and clears";
}

TEST_F(Cameras, LeaveNoTraceInsideOneAnother) {
  // While the first one draws, another draws the same things, in their second variant, into a texture of its
  // own.
  RenderTexture mirror(3, 4);
  auto& inner = SceneObject::Create("Inner").AddComponent<Camera>();
  // Disabled, so it takes no part in the frame and draws only when Draw is called.
  inner.SetEnabled(false);
  inner.transform->SetPosition({1.5f, 2, -10});
  inner.isOrthographic = true;
  inner.orthographicSize = 2;
  inner.target = mirror;
  inner.secondVariant = true;

  auto& sprite = Put('w', {0, 0}, 2, 2);
  PropertyBlock block;
  // The sprite is red in the ordinary variant and green in the second. A variant leaking from one
  // camera into the other would show as the wrong letter in either picture.
  block.SetColor("_ColorTint", paints.at('r'));
  block.SetColor("_AV_ColorTint", paints.at('g'));
  sprite.SetPropertyBlock(block);
  Put('b', {4, 0}, 2, 4);
  Rows alone = Frame();
  auto& witness = sprite.object->AddComponent<Onlooker>();
  auto& beside = camera->object->AddComponent<Onlooker>();
  // The inner camera cuts in at three points: before the outer one draws, while it prepares the
  // sprite, and after it has finished. Target, variant and view must be restored each time for the
  // picture to equal the one taken alone.
  witness.onWillDraw = beside.onBefore = beside.onAfter = [&] { inner.Draw(); };
  EXPECT_EQ(Frame(), alone);
  EXPECT_EQ(alone, (Rows{"....bb", "....bb", "rr..bb", "rr..bb"}));
  // The inner view spans x 0 to 3, so the blue sprite at 4 is outside it.
  EXPECT_EQ(Letters(mirror), (Rows{"...", "...", "gg.", "gg."}));
  // The onlooker sits on the main camera and hears of that camera's drawing only, however often
  // the inner one drew in between.
  EXPECT_EQ(beside.seen, "()");
}

TEST_F(Cameras, TellOneThatTookThePlaceOfAnother) {
  auto& sprite = Put('r', {0, 0});
  auto& first = sprite.object->AddComponent<Paints>();
  Frame();
  Destroy(first);
  Frame();
  auto& second = sprite.object->AddComponent<Onlooker>();
  Frame();
  // Paints does not handle OnWillDraw and Onlooker does, so anything remembered about the old
  // component must not be applied to the new one. There is no "+", since the sprite has been in
  // view from the first frame.
  EXPECT_EQ(second.seen, "d");
}

TEST_F(Cameras, ShowTheRestWhenOnePartFails) {
  std::map<std::string, int> errors;
  Log::SetOutput(false);
  // Counts messages by their last word. In a line without a space, rfind gives npos, and adding 1
  // wraps to 0, so the whole line is the key.
  Log::SetListener([&](LogLevel, const std::string& line) { ++errors[line.substr(line.rfind(' ') + 1)]; });
  auto& fails = SceneObject::Create("Fails").AddComponent<Fails>();
  fails.transform->SetPosition({1, 1, 0});
  MakeCanvas().object->AddComponent<Image>().color = paints.at('r');
  SceneObject::Create("Canvas without a place").AddComponent<Canvas>();
  for (const bool hasBounds : {true, false}) {
    fails.hasBounds = hasBounds;
    for (int frame = 0; frame < 2; ++frame) EXPECT_EQ(Frame(), Rows(4, "rrrrrr"));
  }
  // Draw is reached in the two frames with bounds and fails in both; without bounds it is not
  // reached at all.
  EXPECT_EQ(errors["picture"], 2);
  EXPECT_GT(errors["bounds"], 0);
  // The listener refers to the local map and must be gone before the test returns.
  Log::SetListener({});
  Log::SetOutput(true);
}

TEST_F(Cameras, LeaveTheScreenAloneWhenTheirTextureIsFreed) {
  Put('r', {0, 0}, 6, 4);
  auto target = std::make_unique<RenderTexture>(2, 2);
  auto& second = SceneObject::Create("Second").AddComponent<Camera>();
  second.depth = 1;
  second.target = target.get();
  second.background = paints.at('b');
  // The texture disappears after the camera has been chosen to draw but before it does. Taking the
  // lost target for "no target" would clear the screen to blue, as depth 1 comes after the first
  // camera.
  second.object->AddComponent<Onlooker>().onBefore = [&] { target.reset(); };
  EXPECT_EQ(Frame(), Rows(4, "rrrrrr"));
}

TEST_F(Cameras, RememberWhatIsOnlySeenByHand) {
  auto& far = Put('r', {50, 0});
  auto& witness = far.object->AddComponent<Onlooker>();
  RenderTexture target(4, 4);
  auto& inner = SceneObject::Create("Inner").AddComponent<Camera>();
  inner.SetEnabled(false);
  inner.target = target;
  inner.isOrthographic = true;
  inner.transform->SetPosition({50, 0, -10});
  auto& beside = camera->object->AddComponent<Onlooker>();
  beside.onAfter = [&] { inner.Draw(); };
  // The main camera does not see x 50, and the inner one sees it only after the main one is done.
  // The sprite must still count as visible from frame to frame, without "-+" in between.
  Frame(), Frame(), Frame();
  EXPECT_EQ(witness.seen, "+ddd");
  beside.onAfter = nullptr;
  Frame(), Frame();
  // Two frames without the drawing by hand bring a single "-".
  EXPECT_EQ(witness.seen, "+ddd-");
}

TEST_F(Cameras, RunImageEffectsInOrder) {
  Put('r', {0, 0}, 6, 4);
  camera->object->AddComponent<Paints>().color = paints.at('g');
  auto& curves = camera->object->AddComponent<ColorCurves>();
  EXPECT_EQ(Frame(), Rows(4, "yyyrrr"));
  // The curves come after Paints on the object and so remove the green that it added. In the other
  // order the yellow half would remain.
  curves.green = Curve::Constant(0);
  EXPECT_EQ(Frame(), Rows(4, "rrrrrr"));
  curves.SetEnabled(false);
  EXPECT_EQ(Frame(), Rows(4, "yyyrrr"));
}

TEST_F(Cameras, ShineAndSoften) {
  // Ten pixels to a unit: the sprite covers columns 20 to 39, so column 18 lies just outside its
  // edge and column 1 far from it.
  Window::SetSize(60, 40);
  auto& sprite = Put('w', {2, 0}, 2, 4);
  auto& bloom = camera->object->AddComponent<Bloom>();
  bloom.radius = 0.1f;
  Frame();
  auto at = [](int x) { return Screen::Current().GetTexel(x, 20).r; };
  EXPECT_GT(at(18), 0.05f) << "shines over its edge";
  EXPECT_LT(at(1), 0.05f);
  bloom.SetEnabled(false);

  // Twenty texels over 2 units make one texel per pixel, starting at column 20. Even texels are
  // black, so column 24 is black and 25 white. In height, a twentieth of a unit times 80 fills the
  // 4 units.
  Texture stripes(20, 1, Color32(255, 255, 255));
  stripes.hasMipMaps = true;
  for (int x = 0; x < 20; x += 2) stripes.SetTexel(x, 0, Color::Black());
  const std::unique_ptr<Sprite> striped = Sprite::Of(stripes, 20, {0, 0});
  sprite.sprite = striped.get();
  sprite.transform->SetLocalScale({2, 80, 1});
  auto& focus = camera->object->AddComponent<DepthOfField>();
  focus.aperture = 1;
  focus.maxBlur = 0.2f;
  Frame();
  EXPECT_GT(at(25) - at(24), 0.9f) << "in focus";
  sprite.transform->SetPosition({2, 0, 30});
  // Keeps the sprite within reach at its new distance. If it were cut away, both columns would be
  // equally dark and the check for low contrast would pass for the wrong reason.
  camera->farPlane = 100;
  Frame();
  EXPECT_LT(at(25) - at(24), 0.1f) << "far behind it";
}

TEST_F(Cameras, LeaveATraceOfFastThings) {
  auto& sprite = Put('w', {0, 0});
  auto& blur = camera->object->AddComponent<MotionBlur>();
  blur.strength = 0.625f;
  Frame();
  sprite.transform->SetPosition({2, 0, 0});
  // W is a dimmed white: one frame after the move the old place still shows and the new one has
  // not reached full strength.
  EXPECT_EQ(Frame().back(), "W.W...");
  for (int i = 0; i < 5; ++i) Frame();
  EXPECT_EQ(Frame().back(), "..w...");
  blur.SetEnabled(false);
  sprite.transform->SetPosition({4, 0, 0});
  // The sprite moves while the effect is off. Blending with the picture kept from before would
  // show a second spot at x 2.
  Frame();
  blur.SetEnabled(true);
  EXPECT_EQ(Frame().back(), "....w.") << "what was there before it was switched off has left no trace";
  sprite.transform->SetPosition({2, 0, 0});
  for (int i = 0; i < 5; ++i) Frame();
  blur.filterType = MotionBlur::FilterType::Camera;
  EXPECT_EQ(Frame().back(), "..w...") << "the camera stands still";
}

TEST_F(Cameras, ThatShowNothingAnswerWithNumbers) {
  // A view without size invites a division by zero. NaN is unequal to itself, so it would fail the
  // comparison below.
  camera->orthographicSize = camera->fieldOfView = 0;
  for (const bool isOrthographic : {true, false}) {
    camera->isOrthographic = isOrthographic;
    const Vector3 middle = camera->WorldToViewport(camera->transform->Position() + Vector3(0, 0, 1));
    EXPECT_EQ(middle, Vector3(0.5f, 0.5f, 1));
  }
}

TEST_F(Cameras, ConvertBetweenPlaces) {
  camera->isOrthographic = false;
  camera->fieldOfView = 1.5f;
  camera->transform->SetPosition({3, 4, -500});
  camera->transform->SetAngles({1, 2, 0});
  Vector3 point{4, 5, 10};
  Vector3 viewport = camera->WorldToViewport(point);
  EXPECT_LT(Distance(camera->ViewportToWorld(viewport), point), 0.01f);
  EXPECT_LT(Distance(camera->ScreenToWorld(camera->WorldToScreen(point)), point), 0.01f);
  Vector3 corner = camera->ViewportToWorld({1, 1, 100}), middle = camera->ViewportToWorld({0.5f, 0.5f, 100});
  // For 1.5 degrees at distance 100 the height is 200 times tan(0.75°), about 2.618. The width is
  // 1.5 times that, 3.927, and half the diagonal is about 2.36, the way from the middle to a
  // corner.
  float height = 2 * 100 * std::tan(0.75f * degreesToRadians);
  EXPECT_NEAR(camera->ViewSize(100).y, height, 1e-3f);
  EXPECT_NEAR(Distance(corner, middle), Vector2(height * 1.5f, height).Length() / 2, 1e-3f);
}

}  // namespace engine
