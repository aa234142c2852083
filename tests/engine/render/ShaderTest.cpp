/*
 * Compiles shaders in a hidden window and checks what stands in for those that are unusable. The
 * fixture opens the window after the world is set up and closes it before the world ends. The last
 * test compiles nothing: it packs property values on the CPU and compares them as plain vectors.
 */
#include "engine/render/internal/Shader.h"

#include "engine/app/Window.h"
#include "engine/platform/Platform.h"
#include "engine/render/internal/DrawList.h"
#include "engine/scene/Content.h"
#include "tests/support/World.h"

namespace engine {

class Shaders : public World {
  void SetUp() override {
    World::SetUp();
    Window::Open("test", 8, 8, Window::Mode::Hidden);
  }
  void TearDown() override {
    Window::Close();
    World::TearDown();
  }
};

TEST_F(Shaders, OfTheContentCompile) {
  const std::vector<std::string> paths = Content::List(".shader");
  EXPECT_FALSE(paths.empty());
  for (const std::string& path : paths) {
    // Cuts off "shaders/" (8 characters) and ".shader" (7), so "shaders/Glow.shader" gives "Glow".
    // A listed path must therefore lie in that folder.
    const std::string name = path.substr(8, path.size() - 8 - 7);
    const bool hasPass = Content::ReadFile(path).find("\npass") != std::string::npos;
    const bool isIncluded = std::ranges::any_of(paths, [&](const std::string& other) {
      return Content::ReadFile(other).find("\ninclude " + name + "\n") != std::string::npos;
    });
    if (!hasPass && isIncluded) continue;  // only a part of others
    const Shader& shader = Shader::Find(name);
    EXPECT_LE(shader.textures.size(), size_t(gpu::mostOtherTextures)) << path;
    for (size_t pass = 0; pass < shader.passes.size(); ++pass) {
      for (const Shader::Variant variant : shader.Variants(pass)) shader.GetProgram(pass, variant);
    }
  }
  EXPECT_EQ(log, std::vector<std::string>());
}

TEST_F(Shaders, WithoutAPassPaintLikeSprites) {
  ExpectError("has no pass");
  Shader::Define("TestCutOff", "property float _A 1\nvertex\n  float a = _A");
  const Shader& shader = Shader::Find("TestCutOff");
  ASSERT_EQ(shader.passes.size(), 1u);
  shader.GetProgram(0, shader.Variants(0).front());
}

TEST_F(Shaders, ThatCannotBeReadPaintLikeSprites) {
  const std::filesystem::path file = temporary.path / "shaders/Unreadable.shader";
  std::filesystem::create_directories(file.parent_path());
  WriteFileSafely(file, "pass\n");
  Content::LayOver(temporary.path);
  // Reading it once proves that the laid-over folder is in use before the file is swapped for a
  // directory.
  ASSERT_EQ(Content::ReadFile("shaders/Unreadable.shader"), "pass\n");
  std::filesystem::remove(file);
  std::filesystem::create_directory(file);  // opens, and fails to be read
  ExpectError("this file cannot be read");
  ExpectError("there is no shader");
  // The second round asks for the same name again, since a failed shader must keep giving usable
  // passes.
  for (int i = 0; i < 2; ++i) EXPECT_FALSE(Shader::Find("Unreadable").passes.empty());
  Content::Refresh();
}

TEST_F(Shaders, PackTheirValues) {
  Shader::Define("TestValues", R"(
property float _A 1
property float _B 2 second _C
property vector _V 1 2 3 4
property float _D 5
property float _E 6
property float _F 7
global vector _Time
pass alpha
vec4 Paint() { return _V * _A * _B * _D * _E * _F; }
)");
  const Shader& shader = Shader::Find("TestValues");
  PropertyBlock own, material;
  own.SetFloat("_A", 10);
  material.SetFloat("_A", 20);
  material.SetFloat("_B", 30);
  GlobalShading::SetFloat("_B", 40);
  GlobalShading::SetFloat("_C", 50);
  PackedValues packed;
  shader.Pack(packed, &own, material, false);
  // _A is 10 because the object's own block beats the material, and _B is 30 because the material
  // beats the global 40. _D and _E fill the places left beside them, though _V was declared in
  // between; _F opens a third vector, padded with zeros.
  EXPECT_EQ(packed.values, (std::vector<Vector4>{{10, 30, 5, 6}, {1, 2, 3, 4}, {7, 0, 0, 0}}));
  // With true, _B is taken from its second name _C, so the global 50 replaces the material's 30.
  shader.Pack(packed, &own, material, true);
  EXPECT_EQ(packed.values[0], (Vector4{10, 50, 5, 6}));
  // Neither block nor material changes here, yet the next packing has to see the new global.
  GlobalShading::SetFloat("_C", 60);
  shader.Pack(packed, &own, material, true);
  EXPECT_EQ(packed.values[0], (Vector4{10, 60, 5, 6}));
}

}  // namespace engine
