/*
 * Loads a level whose air is blue and a neighbour whose air is red, and checks that the ambient
 * light and the camera's background belong to the level whose area is active.
 */
#include "game/rendering/light/AmbientLight.h"

#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "game/camera/CameraInGame.h"
#include "game/core/levels/LevelArea.h"
#include "game/player/PlayerBehaviour.h"
#include "tests/support/ContentWorld.h"

using namespace VesperinYsra;

namespace {

class AmbientLightTest : public ContentWorld {};

TEST_F(AmbientLightTest, ItBelongsToTheLevelInWhichSheStandsAndGlidesOver) {
  File("scenes/East.scene", "Air: AmbientLight ambient=#ff0000 background=#00ff00\nEastArea: LevelArea\n");
  Load(R"(Manager: managers/Manager
Ysra: people/Ysra
CameraRig: camera/CameraRig
Air: AmbientLight ambient=#0000ff background=#000000
)");
  Scenes::LoadNow("East", LoadMode::Add);
  Frames(10);
  EXPECT_EQ(Light::Ambient(), Color(0, 0, 1)) << "a neighbour that loads changes nothing";

  // The active area, not the load, starts the glide: about half way after 45 frames, all red after
  // 95.
  PlayerBehaviour::Instance->ActiveLevelArea = SceneObject::FindFirst<LevelArea>();
  Frames(45);
  EXPECT_NEAR(Light::Ambient().r, 0.5f, 0.05f);
  Frames(50);
  EXPECT_EQ(Light::Ambient(), Color(1, 0, 0));
  EXPECT_EQ(CameraInGame::Instance->cameraRef->background, Color(0, 1, 0));

  // The light found last is East's; without it the colour glides back to blue and does not jump.
  Destroy(SceneObject::FindAll<AmbientLight>().back()->object);
  Frames(3);
  EXPECT_GT(Light::Ambient().r, 0.9f);
  Frames(95);
  EXPECT_EQ(Light::Ambient(), Color(0, 0, 1));
}

}  // namespace
