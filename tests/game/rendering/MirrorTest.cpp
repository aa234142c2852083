// Mirrors, and the worlds that are drawn for them.
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/Sprite.h"
#include "game/camera/CameraInGame.h"
#include "game/rendering/mirrors/SpriteMirror.h"
#include "game/rendering/mirrors/ZoradWorld.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

namespace {

/// Beside the gameplay camera.
struct Witness : Component {
  // Holds what the latest drawing found, since it is written anew before each one.
  bool seesMirrorWorld = false;
  void OnBeforeDrawing() override {
    seesMirrorWorld = bool(GlobalShading::Values().GetTexture("_MirrorWorld"));
  }
};
COMPONENT(Witness, Component) {}

class MirrorTest : public World {
 public:
  Texture texture{8, 8, {255, 255, 255}};
  std::unique_ptr<Sprite> picture = Sprite::Of(texture);
  CameraMirrorWorld* world = nullptr;

  void SetUp() override {
    World::SetUp();
    SceneObject& rig = SceneObject::Create("Rig");
    // The rig sleeps until both cameras are linked, so that the gameplay camera wakes with its
    // mirror world.
    rig.SetActive(false);
    SceneObject& eye = SceneObject::Create("Camera", &rig.GetTransform());
    eye.AddComponent<Camera>();
    eye.GetTransform().SetPosition({0, 0, -10});
    auto& camera = eye.AddComponent<CameraInGame>();
    camera.useKeepAlive = false;
    SceneObject& mirrored = SceneObject::Create("Mirror", &rig.GetTransform());
    // The camera for the mirrored picture starts disabled; the component beside it decides when it
    // is drawn.
    mirrored.AddComponent<Camera>().SetEnabled(false);
    world = &mirrored.AddComponent<CameraMirrorWorld>();
    world->globalShaderTarget = "_MirrorWorld";
    world->setGlobalShader = world->copyPropertiesFromCamera = true;
    camera.mirrorWorld = world;
    rig.SetActive(true);
  }

  // Makes a sprite at the height of the camera. The renderer has its picture before T is added, so
  // T finds both when it wakes on this active object.
  template <class T>
  T& MakeSprite(float x) {
    SceneObject& object = SceneObject::Create("Sprite");
    object.GetTransform().SetPosition({x, 0, 0});
    object.AddComponent<SpriteRenderer>().sprite = picture.get();
    return object.AddComponent<T>();
  }
};

TEST_F(MirrorTest, TheWorldIsDrawnWhileAReflectorIsSeen) {
  // Without a reflector in view there must be no texture for the shaders.
  Frames(2);
  EXPECT_FALSE(GlobalShading::Values().GetTexture("_MirrorWorld"));
  auto& reflector = MakeSprite<SpriteReflector>(1);
  auto& mirror = MakeSprite<SpriteMirror>(1);
  mirror.mirrorOffset = {0.5f, 0.25f, 0};
  Frames(2);
  // Only the reflector counts here; the mirror beside it shows the world but does not ask for it.
  EXPECT_EQ(world->rendsCount, 1);
  const Ref<Texture> shown = GlobalShading::Values().GetTexture("_MirrorWorld");
  ASSERT_TRUE(shown);
  EXPECT_EQ(shown->name, "_MirrorWorld_RT");
  // At x 1 the horizontal offset comes out between 0 and the 0.5 that was set, while the vertical
  // one stays at the full 0.25.
  const Vector4 offset = mirror.GetRenderer()->GetPropertyBlock().GetVector("_offset");
  EXPECT_GT(offset.x, 0);
  EXPECT_LT(offset.x, 0.5f);
  EXPECT_EQ(offset.y, 0.25f);
  auto& other = MakeSprite<SpriteReflector>(0);
  Frames(2);
  EXPECT_EQ(world->rendsCount, 2);
  Destroy(other.object);  // as when its level is unloaded
  // One reflector is destroyed and the other leaves the view; both ways must lower the count, or
  // the world would be drawn for nobody.
  reflector.transform->SetPosition({1000, 0, 0});
  Frames(2);
  EXPECT_EQ(world->rendsCount, 0);
}

TEST_F(MirrorTest, AFirstPictureAfterFramesThatNobodySawHasItToo) {
  auto& witness = CameraInGame::Instance->object->AddComponent<Witness>();
  MakeSprite<SpriteReflector>(0);
  // While nobody watches, nothing is drawn and the witness is not asked. The first picture
  // afterwards must already find the texture, so the mirrored world has to be ready before the
  // gameplay camera draws.
  Screen::SetWatched(false);
  Frames(3);
  EXPECT_FALSE(witness.seesMirrorWorld);
  Screen::SetWatched(true);
  Frames();
  EXPECT_TRUE(witness.seesMirrorWorld);
}

TEST_F(MirrorTest, ASquareBufferHoldsTheWholeScreen) {
  // The buffer is square, but the camera keeps the aspect of the gameplay camera, so the whole
  // screen is squeezed into it and not cut at the sides.
  world->resolution = {64, 64};
  MakeSprite<SpriteReflector>(0);
  Frames(2);
  EXPECT_EQ(world->OwnCamera().target->Size(), Vector2(64, 64));
  EXPECT_EQ(world->OwnCamera().Aspect(), CameraInGame::Instance->cameraRef->Aspect());
}

TEST_F(MirrorTest, ABufferThatIsSwitchedOnAgainHasItsTexture) {
  Frames();
  world->object->SetActive(false);
  // The texture is let go with the object and has to be there again as soon as it is switched on,
  // before any frame.
  EXPECT_FALSE(world->OwnCamera().target);
  world->object->SetActive(true);
  EXPECT_TRUE(world->OwnCamera().target);
}

TEST_F(MirrorTest, ALoadMayTakeTheCameraBeforeTheMirrors) {
  MakeSprite<SpriteReflector>(0);
  MakeSprite<SpriteMirror>(0);
  Frames(2);
  // The root takes the gameplay camera and the mirrored one along, while the reflector and the
  // mirror live on. They have to run without either and log nothing.
  Destroy(Ref<SceneObject>(CameraInGame::Instance->transform->Root().object));
  Frames(3);
  EXPECT_EQ(log, std::vector<std::string>());
}

TEST_F(MirrorTest, TheOtherWorldIsDrawnForAsLongAsSomebodyLooksIn) {
  SceneObject& place = SceneObject::Create("Other world");
  place.SetActive(false);
  place.AddComponent<Camera>();
  auto& other = place.AddComponent<ZoradWorld>();
  // Set while the object is off, so the component wakes with its name for the shaders.
  other.globalShaderTarget = "_ZoradWorld";
  place.SetActive(true);
  Frames();
  Camera& camera = other.OwnCamera();
  EXPECT_FALSE(camera.IsEnabled());
  auto& first = MakeSprite<SpriteMirrorZorad>(0);
  auto& second = MakeSprite<SpriteMirrorZorad>(1);
  Frames(2);
  EXPECT_TRUE(camera.IsEnabled());
  // The second mirror still looks in, so the camera must stay on; only when the last one leaves
  // may it stop.
  first.transform->SetPosition({1000, 0, 0});
  Frames(2);
  EXPECT_TRUE(camera.IsEnabled());
  second.transform->SetPosition({1000, 0, 0});
  Frames(2);
  EXPECT_FALSE(camera.IsEnabled());

  // Back in view, so that the other world is destroyed while a mirror is looking into it.
  second.transform->SetPosition({0, 0, 0});
  Frames(2);
  Destroy(Ref<SceneObject>(&place));
  Frames(2);
  // The list is static, so an entry left behind would reach into later tests.
  EXPECT_TRUE(ZoradWorld::Instances.empty());
  EXPECT_EQ(log, std::vector<std::string>());
}

}  // namespace
