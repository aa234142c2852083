/*
 * Checks textures, property blocks and materials without drawing. The texture tests open a window
 * in a mode that shows and draws nothing, while the others use plain tests with no fixture at all.
 * Texels are compared as bytes, and blocks and materials through the getters that match their
 * setters.
 */
#include <filesystem>

#include "engine/app/Window.h"
#include "engine/render/Material.h"
#include "engine/render/Texture.h"
#include "tests/support/World.h"

namespace engine {

/// Nothing is drawn in any of these.
class Textures : public World {
  void SetUp() override {
    World::SetUp();
    Window::Open("test", 64, 32, Window::Mode::Nothing);
  }
  void TearDown() override {
    Window::Close();
    World::TearDown();
  }
};

TEST_F(Textures, AreReadAndWrittenLowestRowFirst) {
  Texture texture(2, 2);
  texture.SetTexel(0, 0, {1, 0, 0});
  texture.SetTexel(1, 1, {0, 0, 1, 0.5f});
  EXPECT_EQ(texture.Texels()[0], Color32(255, 0, 0));
  // Texel (1, 1) has index 1 * 2 + 1 = 3, and an alpha of 0.5 is 127.5 of 255, rounded up to 128.
  EXPECT_EQ(texture.Texels()[3], Color32(0, 0, 255, 128));
  EXPECT_EQ(Color32(texture.GetTexel(-5, -5)), Color32(255, 0, 0))
      << "beyond the border lies its nearest texel";

  std::string path = testing::TempDir() + "texture.png";
  ASSERT_TRUE(texture.Save(path));
  auto copy = Texture::Read(path);
  ASSERT_TRUE(copy);
  EXPECT_TRUE(std::ranges::equal(copy->Texels(), texture.Texels()));
  // Only the path is given; asking for the width has to bring in the file. That must happen before
  // the file is removed below.
  Texture asset;
  asset.path = path;
  EXPECT_EQ(asset.Width(), 2);
  EXPECT_EQ(asset.Texels()[3], Color32(0, 0, 255, 128));
  std::filesystem::remove(path);
  EXPECT_FALSE(Texture::Read(path));
}

TEST_F(Textures, WorkWhereNothingIsDrawn) {
  RenderTexture picture(3, 2);
  picture.Clear(Color::White());
  picture.CopyFrom(Texture(1, 1));
  // Three by two texels, even after copying from a texture of a single one.
  EXPECT_EQ(picture.Texels().size(), 6u);
  EXPECT_EQ(picture.Texels()[0], Color32(0, 0, 0, 0));
  TemporaryTexture small(1, 1);
  EXPECT_EQ(small->Width(), 1);
}

TEST(PropertyBlocks, KeepWhatIsNotWritten) {
  PropertyBlock block;
  block.SetFloat("_Opacity", 0.5f);
  block.SetMatrix("_First", Matrix::Placed({1, 2, 3}, {}, {1, 1, 1}));
  block.SetMatrix("_Second", Matrix::Placed({4, 5, 6}, {}, {1, 1, 1}));
  PropertyBlock copy = block;
  copy.SetColor("_ColorTint", {1, 0, 0});
  // _Second was set after _First and must still be found once _First is gone. The original block
  // keeps both, as the copy has values of its own.
  copy.Remove("_First");
  EXPECT_EQ(copy.GetFloat("_Opacity"), 0.5f);
  EXPECT_EQ(copy.GetMatrix("_Second").Position(), Vector3(4, 5, 6));
  EXPECT_FALSE(copy.Has("_First"));
  EXPECT_EQ(block.GetMatrix("_First").Position(), Vector3(1, 2, 3));
  EXPECT_FALSE(block.Has("_ColorTint"));
}

TEST(PropertyBlocks, SwallowWritesToNumberZero) {
  PropertyBlock block;
  block.SetFloat(0, 3);
  block.SetTexture("", nullptr);
  EXPECT_TRUE(block.IsEmpty());
  EXPECT_EQ(block.GetFloat(0), 0);
}

TEST(PropertyBlocks, TakeATextureThatIsGoneAsNotSet) {
  PropertyBlock block;
  {
    // The inner scope destroys the texture while the block lives on. The block doesn't keep it
    // alive, and must answer as if it had never been set.
    Texture texture(1, 1);
    block.SetTexture("_MaskTex", texture);
    EXPECT_TRUE(block.Has("_MaskTex"));
    EXPECT_TRUE(block.GetTexture("_MaskTex"));
  }
  EXPECT_FALSE(block.Has("_MaskTex"));
  EXPECT_FALSE(block.GetTexture("_MaskTex"));
}

TEST(Materials, CopyTheirPresentValues) {
  Material material("Sprite");
  material.numbers["_Contrast"] = 2;
  material.SetTextureScale("_MaskTex", {2, 3});
  material.SetTextureOffset("_MaskTex", {0.5f, 0});
  material.SetKeyword("UNLIT", true);
  auto copy = material.Clone();
  copy->SetFloat("_Contrast", 3);
  EXPECT_EQ(material.GetFloat("_Contrast"), 2);
  // Scale and offset share one vector: x and y hold the scale 2, 3 and z and w the offset 0.5, 0.
  EXPECT_EQ(copy->GetVector("_MaskTex_ST"), (Vector4{2, 3, 0.5f, 0}));
  EXPECT_TRUE(copy->HasKeyword("UNLIT"));
}

}  // namespace engine
