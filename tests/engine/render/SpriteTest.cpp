#include "engine/render/Sprite.h"

#include "tests/support/World.h"

namespace engine {

class Drawings : public World {};

TEST_F(Drawings, KnowTheirSizeAndPivot) {
  ExpectError("street/lamp_pots");
  Sprite* lamp = Sprite::Named("street/lamp_post");
  ASSERT_TRUE(lamp);
  EXPECT_EQ(lamp->size, Vector2(1.2f, 4.6f));
  EXPECT_EQ(lamp->Area().min, Vector2(-0.6f, 0)) << "it stands on its place";
  EXPECT_TRUE(lamp->isPacked);
  // In the middle of its light the lamp has the palette's colour, but for the grain.
  Vector2 light = lamp->textureRect.min + Vector2(50, 380);
  const Color32 found = lamp->texture->GetTexel(int(light.x), int(light.y));
  EXPECT_LT(std::abs(found.g - 0xc8) + std::abs(found.b - 0x73), 20);
  // Its shadow lies outside its frame; a wall has none where it joins the next.
  EXPECT_GT(lamp->bleed.y, 0);
  EXPECT_GT(lamp->texture->GetTexel(int(lamp->textureRect.Center().x), int(lamp->textureRect.min.y) - 2).a,
            0.1f);
  EXPECT_EQ(Sprite::Named("house/wall_brick")->bleed, Vector4{});

  Sprite* handle = Sprite::Named("works/lever_handle");
  ASSERT_TRUE(handle);
  EXPECT_LT(Distance(handle->pivot, {0.18f, 0.12f}), 1e-5f) << "it turns about its foot";
  EXPECT_FALSE(Sprite::Named("street/lamp_pots"));
  EXPECT_EQ(log.size(), 1u);
}

}  // namespace engine
