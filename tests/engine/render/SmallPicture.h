#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <string>
#include <vector>

#include "engine/app/Window.h"
#include "engine/object/SceneObject.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/time/FrameLoop.h"

namespace engine {

/// The colours that tests paint with, by a letter each. Pictures are written as rows of letters, top row
/// first.
inline const std::map<char, Color> paints{
    {'.', {0, 0, 0}},       {'r', {1, 0, 0}},       {'g', {0, 1, 0}},       {'b', {0, 0, 1}},
    {'w', {1, 1, 1}},       {'y', {1, 1, 0}},       {'p', {1, 0, 1}},       {'c', {0, 1, 1}},
    {'R', {0.5f, 0, 0}},    {'G', {0, 0.5f, 0}},    {'B', {0, 0, 0.5f}},    {'W', {0.5f, 0.5f, 0.5f}},
    {'P', {0.5f, 0, 0.5f}}, {'Y', {0.5f, 0.5f, 0}}, {'C', {0, 0.5f, 0.5f}},
};

/// A texture as letters, '?' for other colours. A sixteenth is as near as colours have to be.
inline std::vector<std::string> Letters(const Texture& texture) {
  std::vector<std::string> rows;
  std::span<const Color32> texels = texture.Texels();
  for (int y = texture.Height(); y-- > 0;) {
    std::string& row = rows.emplace_back();
    for (int x = 0; x < texture.Width(); ++x) {
      Color color = texels[size_t(y * texture.Width() + x)];
      char found = '?';
      for (const auto& [letter, paint] : paints)
        if (std::abs(paint.r - color.r) + std::abs(paint.g - color.g) + std::abs(paint.b - color.b) <
            1 / 16.0f)
          found = letter;
      row += found;
    }
  }
  return rows;
}

/// A picture of a few pixels, each one unit wide, with the world's zero in its lower left corner.
class SmallPicture : public testing::Test {
 protected:
  static constexpr int width = 6, height = 4;

  static void SetUpTestSuite() { Window::Open("test", width, height, Window::Mode::Hidden); }
  static void TearDownTestSuite() { Window::Close(); }

  void SetUp() override {
    camera = SceneObject::Create("Camera").AddComponent<Camera>();
    camera->transform->SetPosition({width / 2.0f, height / 2.0f, -10});
    camera->isOrthographic = true;
    camera->orthographicSize = height / 2.0f;
  }
  void TearDown() override {
    Window::SetSize(width, height);
    FrameLoop::Reset();
  }

  /// A plain rectangle with its lower left corner at a place.
  SpriteRenderer& Put(char paint, Vector3 place, float wide = 1, float high = 1) {
    auto& renderer = SceneObject::Create(std::string(1, paint)).AddComponent<SpriteRenderer>();
    static Texture white(1, 1, Color32(255, 255, 255));
    static std::unique_ptr<Sprite> sprite = Sprite::Of(white, 1, {0, 0});
    renderer.sprite = sprite.get();
    renderer.color = paints.at(paint);
    renderer.transform->SetPosition(place);
    renderer.transform->SetLocalScale({wide, high, 1});
    return renderer;
  }

  std::vector<std::string> Frame() {
    FrameLoop::Run(1 / 60.0);
    return Letters(Screen::Current());
  }

  using Rows = std::vector<std::string>;
  Ref<Camera> camera;
};

}  // namespace engine
