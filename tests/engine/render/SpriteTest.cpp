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
  // In the middle of its light the lamp has the palette's colour.
  Vector2 light = lamp->textureRect.min + Vector2(50, 380);
  EXPECT_EQ(Color32(lamp->texture->GetTexel(int(light.x), int(light.y))), Color32(0xf7, 0xc8, 0x73));

  Sprite* handle = Sprite::Named("works/lever_handle");
  ASSERT_TRUE(handle);
  EXPECT_LT(Distance(handle->pivot, {0.18f, 0.12f}), 1e-5f) << "it turns about its foot";
  EXPECT_FALSE(Sprite::Named("street/lamp_pots"));
  EXPECT_EQ(log.size(), 1u);
}

}  // namespace engine
