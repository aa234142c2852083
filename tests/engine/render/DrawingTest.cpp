/*
 * Checks what reaches the screen when sprites, meshes, lines, lights and fog are drawn. A test
 * places coloured things in a view of 6 by 4 units, runs a frame and compares the pixels as rows
 * of letters, top row first, with capitals for the darker shades. Others look at the effort
 * instead: which textures are held, how many pixels are shaded, how many calls are made. Sorting
 * layers, the texture of a shared sheet and the counting of pixels outlive a scene, so the tests
 * that change them put them back.
 */
#include <SDL2/SDL.h>

#include <filesystem>

#include "engine/animation/Figure.h"
#include "engine/app/Window.h"
#include "engine/base/Background.h"
#include "engine/render/DrawCost.h"
#include "engine/render/Light.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/SkinnedSprite.h"
#include "engine/render/internal/GraphicsDevice.h"
#include "tests/engine/render/SmallPicture.h"
#include "tests/engine/ui/Parts.h"

namespace engine {

class Drawing : public SmallPicture {};

TEST_F(Drawing, PutsSpritesInOrder) {
  // Each pair overlaps in the middle of its row; what must win there is drawn first where that is possible.
  SortingLayers::Define({"Back", "Default", "Front"});
  // The rows go from the strongest rule to the weakest, and the loser is favoured by a weaker one.
  // Here blue is nearer and has order 9, yet the layer "Front" wins; in the next row the order
  // beats the distance, and then the distance beats the place in the scene.
  auto& layerWins = Put('r', {0, 3, 5}, 2);
  layerWins.sortingLayer = "Front";
  Put('b', {1, 3, -5}, 2).sortingOrder = 9;

  Put('r', {0, 2, 5}, 2).sortingOrder = 2;
  Put('b', {1, 2, -5}, 2).sortingOrder = 1;

  Put('r', {0, 1, 1}, 2);  // nearer
  Put('b', {1, 1, 3}, 2);

  Put('b', {1, 0}, 2);
  Put('r', {0, 0}, 2);  // later in the scene
  EXPECT_EQ(Frame(), (Rows{
                         "rrb...",
                         "rrb...",
                         "rrb...",
                         "rrb...",
                     }));
  // The layers are static, so later tests would otherwise sort by these three.
  SortingLayers::Define({"Default"});
}

TEST_F(Drawing, FollowsPlacesAmongSiblings) {
  auto &first = Put('r', {0, 0}), &second = Put('b', {0, 0});
  EXPECT_EQ(Frame().back(), "b.....");
  // The front of the list of siblings is drawn first and so ends up underneath: blue goes below
  // red.
  second.transform->MoveToFront();
  EXPECT_EQ(Frame().back(), "r.....");
  // The order follows the whole tree, not just one list of siblings. As a child of the camera, red
  // must still come after blue, which was moved ahead.
  first.transform->SetParent(camera->transform);
  EXPECT_EQ(Frame().back(), "r.....");
}

TEST_F(Drawing, LeavesOutAPersonOrImageWhosePictureIsMissing) {
  Put('r', {0, 0}, 6, 4);
  Sprite& sheet = *Sprite::Named("figures/ysra");
  // Named hands out a shared sprite, so the missing picture is staged on the sheet itself. Both
  // the person and the image must then draw nothing, rather than a plain area over the red.
  const Ref<Texture> page = std::exchange(sheet.texture, nullptr);
  Figure& person = SceneObject::Create("Person").AddComponent<Figure>();
  person.sprite = sheet;
  person.transform->SetPosition({3, 1, 0});
  MakeCanvas().object->AddComponent<Image>().sprite = sheet;
  EXPECT_EQ(Frame(), Rows(4, "rrrrrr"));
  // EXPECT_EQ goes on after a failure, so this line is reached and later tests find the sheet
  // whole.
  sheet.texture = page;
}

TEST_F(Drawing, HoldsASeldomPictureOnlyWhileItIsShown) {
  Sprite& cover = *Sprite::Named("diary/cover");
  const auto isHeld = [&] {
    return std::ranges::count(DrawCost::Textures(), cover.texture->path, &HeldTexture::path) > 0;
  };
  SpriteRenderer& book = Put('w', {3, 2});
  book.sprite = &cover;
  // The size is known although the texture is not held yet, so asking for it must not load the
  // picture for good.
  EXPECT_GT(cover.texture->Width(), 1);
  EXPECT_FALSE(isHeld());
  Background::SetExact(true);
  // The reference for the end of the test: after being held, released and held again, the picture
  // must look the same.
  const Rows shown = Frame();
  Background::SetExact(false);
  for (const bool isShown : {true, false, true}) {
    book.SetEnabled(isShown);
    // 200 frames are a little over 3 seconds of game time, enough for an unseen texture to be let
    // go. Waiting after each frame makes the result independent of how fast the background work
    // runs.
    for (int frame = 0; frame < 200; ++frame) FrameLoop::Run(1 / 60.0), Background::WaitForAll();
    EXPECT_EQ(isHeld(), isShown);
  }
  EXPECT_EQ(Frame(), shown);
}

TEST_F(Drawing, ReadsSeldomSceneryBeforeItComesIntoView) {
  camera->object->SetTag("MainCamera");
  Sprite& cover = *Sprite::Named("diary/cover");
  // The small scale keeps the picture from reaching into view when it stands at 8, two units past
  // the edge. It must be loaded there while still invisible.
  SpriteRenderer& house = Put('w', {0, 2}, 0.01f, 0.01f);
  house.sprite = &cover;
  // The picture ends at 6.
  for (const auto& [x, isNear] : {std::pair(20.0f, false), {8.0f, true}, {20.0f, false}}) {
    house.transform->SetPosition({x, 2, 0});
    for (int frame = 0; frame < 200; ++frame) FrameLoop::Run(1 / 60.0), Background::WaitForAll();
    EXPECT_FALSE(house.IsVisible());
    EXPECT_EQ(std::ranges::count(DrawCost::Textures(), cover.texture->path, &HeldTexture::path) > 0, isNear);
  }
}

TEST_F(Drawing, MixesWhatIsHalfClear) {
  Put('r', {0, 0}, 3);
  Put('b', {1, 0}, 2).color.a = 0.5f;
  auto& faded = Put('b', {2, 0});
  PropertyBlock block;
  faded.GetPropertyBlock(block);
  // This sprite lies on top at x 2. With opacity 0 it must leave the mixture of red and half-clear
  // blue untouched, so P stands at both 1 and 2.
  block.SetFloat("_Opacity", 0);
  faded.SetPropertyBlock(block);
  EXPECT_EQ(Frame().back(), "rPP...");
}

TEST_F(Drawing, MirrorsTurnsAndHides) {
  Texture texture(2, 1);
  texture.SetTexel(0, 0, paints.at('r'));
  texture.SetTexel(1, 0, paints.at('g'));
  // Without this the two texels would blend into each other and give no pure letters.
  texture.filter = Texture::Filter::Point;
  auto sprite = Sprite::Of(texture, 1, {0, 0});
  auto& plain = Put('w', {0, 0});
  auto& flipped = Put('w', {4, 1});
  auto& turned = Put('w', {3, 0});
  auto& gone = Put('w', {4, 3});
  for (SpriteRenderer* renderer : {&plain, &flipped, &turned, &gone}) renderer->sprite = sprite.get();
  // Mirrored about its pivot at x 4, the sprite reaches to the left: red falls on column 3 and
  // green on 2.
  flipped.flipX = true;
  // A quarter turn about x 3 makes the sprite stand in column 2, red below and green above. The
  // green meets that of the flipped one, so their order does not matter.
  turned.transform->SetAngles({0, 0, 90});
  gone.SetEnabled(false);
  EXPECT_EQ(Frame(), (Rows{
                         "......",
                         "......",
                         "..gr..",
                         "rgr...",
                     }));
}

TEST_F(Drawing, PaintsMeshesLinesAndBentSprites) {
  Mesh mesh;
  mesh.points = {{0, 0}, {0, 2}, {2, 2}, {2, 0}, {1, 0}, {1, 2}};
  // Two triangles for the left half and two for the right. Each surface takes the material of the
  // same index: the first has none and shows white, the second is blue.
  mesh.surfaces = {{0, 1, 5, 0, 5, 4}, {4, 5, 2, 4, 2, 3}};
  Material blue("Sprite");
  blue.SetColor("_ColorTint", paints.at('b'));
  auto& renderer = SceneObject::Create("Mesh").AddComponent<MeshRenderer>();
  renderer.mesh = mesh;
  renderer.materials = {nullptr, blue};

  auto& line = SceneObject::Create("Line").AddComponent<LineRenderer>();
  // With width 1 the line fills half a unit to either side: y 3 to 4 is the top row, and x 5 to 6
  // the last column.
  line.points = {{0, 3.5f}, {5.5f, 3.5f}, {5.5f, 0}};
  line.startWidth = line.endWidth = 1;
  line.startColor = line.endColor = paints.at('y');

  // A post of two units whose upper half is moved to the right.
  SceneObject &foot = SceneObject::Create("Foot"), &head = SceneObject::Create("Head");
  foot.GetTransform().SetPosition({3, 0, 0});
  head.GetTransform().SetPosition({3, 2, 0});
  Texture white(1, 1, Color32(255, 255, 255));
  auto post = Sprite::Of(white, 1, {0, 0});
  auto& bent = SceneObject::Create("Post").AddComponent<SkinnedSprite>();
  bent.sprite = post.get();
  bent.transform->SetPosition({3, 0, 0});
  bent.transform->SetLocalScale({1, 2, 1});
  bent.rows = bent.columns = 1;
  bent.bones = {foot.GetTransform(), head.GetTransform()};
  // This frame is drawn with the bones at rest, so that the move below counts as a bend from that
  // pose.
  Frame();
  // The top edge moves one unit and the foot stays, so the sides lean. At y 0.5 the post spans x
  // 3.25 to 4.25 and covers the middle of column 3; at y 1.5 it spans 3.75 to 4.75 and covers that
  // of column 4.
  head.GetTransform().SetPosition({4, 2, 0});
  Rows rows = Frame();
  EXPECT_EQ(rows[0], "yyyyyy");
  EXPECT_EQ(rows[2].substr(0, 2), "wb");
  EXPECT_EQ(rows[3].substr(0, 2), "wb");
  EXPECT_EQ(rows[3][5], 'y');
  EXPECT_EQ(rows[3][3], 'w');
  EXPECT_EQ(rows[2][4], 'w') << "the head of the post followed its bone";
  EXPECT_EQ(rows[2][2], '.');
}

TEST_F(Drawing, LightsBrightenWhatIsNear) {
  Light::SetAmbient({0.5f, 0.5f, 0.5f});
  Put('w', {0, 0}, 6);
  auto& light = SceneObject::Create("Lamp").AddComponent<Light>();
  light.transform->SetPosition({0.5f, 0.5f, 0});
  light.range = 2;
  light.intensity = 4;
  EXPECT_EQ(Frame().back().substr(0, 1), "w");
  // Column 3 has its middle 3 units from the lamp, beyond the range of 2, and keeps the ambient
  // half. Columns 1 and 2 lie in the fading part and are not checked.
  EXPECT_EQ(Frame().back().substr(3), "WWW");
  // The distance counts in depth too: 3 units behind is out of range even for the pixel straight
  // in front.
  light.transform->SetPosition({0.5f, 0.5f, 3});
  EXPECT_EQ(Frame().back(), "WWWWWW") << "it shines from too far behind";
}

TEST_F(Drawing, FogColorsByDepth) {
  // The fog is blue and differs only in alpha, from 0 to 1. The sprites at depth 0, 5 and 10 thus
  // show red, the half mixture P and pure blue, while the fourth, at 10 without fog strength,
  // stays red.
  Texture gradient(2, 1);
  gradient.SetTexel(0, 0, {0, 0, 1, 0});
  gradient.SetTexel(1, 0, {0, 0, 1, 1});
  GlobalShading::SetKeyword("GF", true);
  GlobalShading::SetTexture("_GF_Gradient_Normal", gradient);
  GlobalShading::SetVector("_GF_Params_Normal", {0, 10, 0, 1});
  Put('r', {0, 0, 0});
  Put('r', {1, 0, 5});
  Put('r', {2, 0, 10});
  auto& spared = Put('r', {3, 0, 10});
  PropertyBlock block;
  block.SetFloat("_FogStrength", 0);
  spared.SetPropertyBlock(block);
  EXPECT_EQ(Frame().back(), "rPbr..");
}

TEST_F(Drawing, ComesBackAfterTheWindowWasLost) {
  Texture texture(1, 1, Color32(0, 255, 0));
  auto sprite = Sprite::Of(texture, 1, {0, 0});
  Put('w', {1, 1}).sprite = sprite.get();
  RenderTexture target(4, 4);
  camera->target = target;
  // Puts the texture and the target to use in the first context, so that there is something to
  // lose.
  Frame();
  SDL_Event lost{.type = SDL_RENDER_DEVICE_RESET};
  SDL_PushEvent(&lost);
  camera->target = nullptr;
  // Read before the next frame, which handles the event and replaces the context. The sprite's
  // texture has to be made again there from its own texels.
  const int context = gpu::Context();
  EXPECT_EQ(Frame()[2], ".g....");
  EXPECT_NE(gpu::Context(), context);
  camera->target = target;
  Frame();
  // A target made before the loss must work in the new context as well. Being square, it shows x 1
  // to 5, which puts the sprite at 1 in its first column.
  EXPECT_EQ(Letters(target)[2], "g...");
}

TEST_F(Drawing, LightStopsAtTheWallsOfItsRoom) {
  Light::SetAmbient({0.5f, 0.5f, 0.5f});
  Put('w', {0, 0}, 6, 4);
  auto& light = SceneObject::Create("Lamp").AddComponent<Light>();
  light.transform->SetPosition({2, 1, 0});
  light.range = 100;
  SceneObject::Create("House").AddComponent<LightRoom>().area = {{0, 0}, {5, 4}};
  // The lamp at (2, 1) stands in both areas, and the smaller one holds its light: columns 1 to 3
  // of the two lower rows are bright, although the range would cover the whole view.
  SceneObject::Create("Room").AddComponent<LightRoom>().area = {{1, 0}, {4, 2}};
  EXPECT_EQ(Frame(), (Rows{"WWWWWW", "WWWWWW", "WwwwWW", "WwwwWW"}));
}

TEST_F(Drawing, LeavesOutWhatIsClearOrHiddenAndLooksTheSame) {
  Window::SetSize(384, 256);
  camera->isOrthographic = false;
  camera->fieldOfView = 2;
  camera->transform->SetPosition({0, 2, -200});
  camera->transform->SetAngles({-0.2f, 0, 3});
  const auto put = [](const char* drawing, Vector3 place, float angle) -> SpriteRenderer& {
    auto& renderer = SceneObject::Create(drawing).AddComponent<SpriteRenderer>();
    renderer.sprite = Sprite::Named(drawing);
    renderer.transform->SetPosition(place);
    renderer.transform->SetAngles({0, 0, angle});
    return renderer;
  };
  put("far/houses_a", {0, -1, 80}, 0);
  put("street/tree_bare", {1, -1, 9}, 0).flipX = true;
  put("house/wall_brick", {-2, 0, 6}, 20);
  put("house/wall_green", {3, 1, 5}, 0).color.a = 0.5f;
  PropertyBlock faded;
  faded.SetFloat("_Opacity", 0.5f);
  put("house/wall_paper", {-3, 3, 4}, 0).SetPropertyBlock(faded);
  DrawCost::SetCounting(true);
  // Draws the same scene with or without cutting and returns the pixels with the number shaded.
  // The texels are copied, since the span shows the current screen and the second run draws over
  // it.
  const auto draw = [&](bool cuts) {
    camera->cutsSprites = cuts;
    FrameLoop::Run(1 / 60.0);
    const std::span<const Color32> texels = Screen::Current().Texels();
    return std::pair{std::vector(texels.begin(), texels.end()), DrawCost::ShadedPixels()};
  };
  const auto [whole, wholePixels] = draw(false);
  const auto [cut, cutPixels] = draw(true);
  DrawCost::SetCounting(false);
  int differing = 0;
  // A difference of up to 3 steps in green passes as rounding. Of 98304 pixels, fewer than 5 may
  // differ by more.
  for (size_t i = 0; i < whole.size(); ++i) differing += std::abs(whole[i].g - cut[i].g) > 3;
  EXPECT_LT(differing, 5) << "only on a sprite's very border may a pixel fall to the other side";
  // Cutting has to save more than 13 percent of the shading, or it is not worth having.
  EXPECT_LT(cutPixels, wholePixels * 0.87);
}

TEST_F(Drawing, KeepsItsOwnResolution) {
  Put('r', {0, 0}, 3, 4);
  Window::SetSize(24, 16);
  Screen::SetResolution(12, 8);
  // The picture has 12 by 8 pixels whatever the window has, so 3 of 6 units become 6 letters.
  EXPECT_EQ(Frame(), Rows(8, "rrrrrr......"));
  // In a window of another shape it has bars, and no more pixels than the window shows.
  Window::SetSize(30, 4);
  EXPECT_EQ(Frame(), Rows(4, "rrr..."));
  // The shape 12 by 8 fits a height of 4 with a width of 6. The remaining 24 columns are split
  // into bars of 12, so the picture runs from 12 to 18.
  EXPECT_EQ(Screen::AreaInWindow(), (Rect{{12, 0}, {18, 4}}));
  Window::SetSize(6, 4);
  Screen::SetResolution(0, 0);
  EXPECT_EQ(Frame(), Rows(4, "rrr..."));
}

TEST_F(Drawing, CapturesTheFrame) {
  Put('r', {0, 0}, 1, 2);
  std::string path = testing::TempDir() + "capture.png";
  // Only asks for the capture; the frame after it writes the file. The factor 2 turns 6 by 4
  // pixels into 12 by 8.
  Screen::Capture(path, 2);
  Frame();
  auto captured = Texture::Read(path);
  // Removed before the assertion, which would leave the test early and the file behind.
  std::filesystem::remove(path);
  ASSERT_TRUE(captured);
  EXPECT_EQ(captured->Width(), 12);
  EXPECT_EQ(captured->Height(), 8);
  EXPECT_EQ(Color32(captured->GetTexel(0, 0)), Color32(255, 0, 0));
  // Texel rows count from the bottom: red covers the lower 4 of 8, so row 7 is black.
  EXPECT_EQ(Color32(captured->GetTexel(0, 7)), Color32(0, 0, 0));
}

TEST_F(Drawing, NeedsOneCallForManyPictures) {
  std::vector<std::unique_ptr<Texture>> textures;
  std::vector<std::unique_ptr<Sprite>> sprites;
  for (char paint : {'r', 'g', 'b', 'w', 'y', 'p'}) {
    textures.push_back(std::make_unique<Texture>(1, 1, Color32(paints.at(paint))));
    sprites.push_back(Sprite::Of(*textures.back(), 1, {0, 0}));
    // The sprite has just been added, so the size less one is its index and its column. The
    // vectors own their elements through pointers, so growing them does not move what the
    // renderers refer to.
    Put('w', {float(sprites.size()) - 1, 0}).sprite = sprites.back().get();
  }
  EXPECT_EQ(Frame().back(), "rgbwyp");
  // Six different textures would need six calls if each were bound by itself, so they have to be
  // drawn from a common one.
  EXPECT_EQ(DrawList::Calls(), 1);
}

}  // namespace engine
