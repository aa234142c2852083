// The small visual components, and the looks of skinned meshes.
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "engine/render/SkinnedSprite.h"
#include "engine/ui/Graphic.h"
#include "game/rendering/effects/AnimatableSpriteUV.h"
#include "game/rendering/effects/IgnoreParentFlipping.h"
#include "game/rendering/effects/ParticleAnimationProperty.h"
#include "game/rendering/effects/ParticleMotion.h"
#include "game/rendering/effects/UIExtension.h"
#include "game/rendering/effects/UpdateParticlesUnscaledTime.h"
#include "game/rendering/shading/LocalSpriteShadeManager.h"
#include "game/rendering/sprites/SkinnedMesh.h"
#include "tests/support/GameWorld.h"

using namespace VesperinYsra;

namespace {

class EffectsTest : public GameWorld {
 public:
  Texture texture{8, 8, {255, 255, 255}};
  std::unique_ptr<Sprite> picture = Sprite::Of(texture);

  void SetUp() override {
    GameWorld::SetUp();
    Make<Camera>("Camera").transform->SetPosition({0, 0, -10});
  }
};

TEST_F(EffectsTest, ParticlesPauseWhileFrozenOrUnseenAndOnlyThatPauseIsEnded) {
  auto& system = Make<ParticleSystem>();
  // Without a speed of their own the particles stay at the system, so its position decides whether
  // they are seen.
  system.main.startSpeed = 0;
  system.object->AddComponent<UpdateParticlesUnscaledTime>();
  Frames(3);
  EXPECT_TRUE(system.IsPlaying() && system.main.useUnscaledTime);
  // Unscaled time alone would let the particles run on while she reads; the component has to pause
  // them.
  Game().IsReading = true;
  Frames();
  EXPECT_TRUE(system.IsPaused());
  Game().IsReading = false;
  Frames();
  EXPECT_TRUE(system.IsPlaying());

  // The component may end only a pause that it began, so this one must outlast the frames that
  // follow.
  system.Pause();
  Frames(2);
  EXPECT_TRUE(system.IsPaused()) << "a script's pause holds";
  system.Play();
  // This is far outside the view of the camera at the origin, so the component pauses the system
  // itself.
  system.transform->SetPosition({100, 0, 0});
  Frames(2);
  EXPECT_TRUE(system.IsPaused());
  // The system is paused already, yet this call has to turn the component's pause into the
  // script's, or coming back into view would start it again.
  system.Pause();
  system.transform->SetPosition({0, 0, 0});
  Frames(2);
  EXPECT_TRUE(system.IsPaused()) << "also one that came while nobody saw them";
}

TEST_F(EffectsTest, ParticlesAreDrawnToTheirTargetWhileTheSystemEmits) {
  auto& system = Make<ParticleSystem>();
  // Nothing is emitted but the one particle below, so index 0 is always that one, and its lifetime
  // of 100 outlasts the test.
  system.emission.rate = 0;
  system.transform->SetPosition({5, 0, 0});
  system.Emit(Particle{.remaining = 100, .lifetime = 100});
  auto& pull = system.object->AddComponent<DirectionalParticals>();
  pull.target = SceneObject::Create("Target").GetTransform();
  pull.speed = 30;
  // With emission off the pull rests, so the particle does not move during the first 30 frames.
  system.emission.enabled = false;
  Frames(30);
  EXPECT_EQ(system.Particles()[0].position.x, 0);
  system.emission.enabled = true;
  Frames(30);
  // Particle positions are relative to the system: the target at world 0 is -5 as seen from a
  // system at 5.
  EXPECT_NEAR(system.Particles()[0].position.x, -5, 0.01f);
}

TEST_F(EffectsTest, SparksStayWithinTheirAngles) {
  auto& system = Make<ParticleSystem>();
  system.object->AddComponent<SparkDirection>().angleMax = 8;
  // Nothing is expected of this one by name; it only has to live through the same sixty frames.
  Make<RainFollowing>("Rain without a camera");
  std::set<float> angles;
  for (int frame = 0; frame < 60; ++frame) {
    Frames();
    angles.insert(system.shape.angle);
  }
  // The upper limit is left out: a maximum of 8 gives whole angles up to 7, and 5 is the lowest by
  // default. Sixty draws are enough for all three to turn up.
  EXPECT_EQ(angles, (std::set<float>{5, 6, 7}));
}

TEST_F(EffectsTest, ASettingFollowsItsCurveAndStopsAtItsTarget) {
  // Half way from 10 to 20 is 15 without smoothing. With it the curve gives 2 at 0.5, which would
  // lead to 10 + 10 * 2 = 30, so the result is held at the target of 20.
  ParticleFloatProperty rate{.smoothingCurve = Curve::Linear(0, 0, 1, 4), .target = 20};
  EXPECT_FLOAT_EQ(rate.GetInterpolatedValue(10, 0.5f), 15);
  rate.useSmoothing = true;
  EXPECT_FLOAT_EQ(rate.GetInterpolatedValue(10, 0.5f), 20);
}

TEST_F(EffectsTest, AChildStaysUprightAndUnmirrored) {
  Transform& parent = SceneObject::Create("Parent").GetTransform();
  auto& scaled = Make<IgnoreParentFlipping>("Scaled", &parent);
  // This child undoes a mirroring scale; the one below keeps the default type and is checked
  // against a turned parent.
  scaled.flippingType = IgnoreParentFlipping::FlippingType::Scale;
  auto& turned = Make<IgnoreParentFlipping>("Turned", &parent);
  parent.SetLocalScale({-1, 1, 1});
  Frames();
  EXPECT_EQ(scaled.transform->WorldScale().x, 1);
  parent.SetAngles({0, 180, 0});
  Frames();
  EXPECT_NEAR(turned.transform->Right().x, 1, 1e-4f);
}

TEST_F(EffectsTest, ASheetShowsTheFrameOfItsIndex) {
  using enum AnimatableSpriteUV::TraversalMode;
  // The index is cut to a whole number and wraps round the four sprites: 4.7 becomes 4 and then 0,
  // and -1 becomes 3, the second column of the second row. Horizontal fills a row first, Vertical
  // a column, so 2 is the top of the second column there.
  const struct {
    AnimatableSpriteUV::TraversalMode mode;
    float index;
    Vector2 offset;
  } cases[] = {{Horizontal, 1, {0.5f, 0}},
               {Horizontal, -1, {0.5f, -0.25f}},
               {Horizontal, 4.7f, {0, 0}},
               {Vertical, 1.9f, {0, -0.25f}},
               {Vertical, 2, {0.5f, 0}}};
  auto& mesh = Make<SkinnedSprite>();
  auto& frames = mesh.object->AddComponent<AnimatableSpriteUV>();
  // One step of 100 pixels is 0.5 of the width of 200 and 0.25 of the height of 400; rows further
  // down have negative offsets.
  frames.originalSpriteSheetSize = {200, 400};
  frames.uvOffsetInPixels = {100, 100};
  frames.totalNumberOfSprites = 4;
  frames.numberOfSpritesPerSlice = 2;
  for (const auto& each : cases) {
    frames.traversalMode = each.mode;
    frames.currentSpriteIndex = each.index;
    Frames();
    EXPECT_EQ(mesh.partOffset, each.offset) << each.index;
  }
}

TEST_F(EffectsTest, AnImageHasItsOwnMaterialForAsLongAsItsExtensionLives) {
  auto& image = Make<Image>();
  image.sprite = picture.get();
  auto& extension = image.object->AddComponent<UIExtension>();
  EXPECT_FALSE(image.material->Values().Has("_Specular"));
  extension.normalMap = &texture;
  extension.contrast = 2;
  extension.UpdateMaterialProperties(true);
  EXPECT_EQ(image.material->GetFloat("_Contrast"), 2);
  EXPECT_EQ(image.material->GetVector("_MainBump_ST"), (Vector4{1, 1, 0, 0}));
  // The list is static and shared by all extensions, so an entry that outlived its image would
  // also be counted by later tests.
  EXPECT_EQ(UIExtension::UImaterials.size(), 1u);
  Destroy(image.object);
  Frames();
  EXPECT_TRUE(UIExtension::UImaterials.empty());
}

TEST_F(EffectsTest, AShadeEventFadesASkinnedMeshAndLeavesItsRendererOn) {
  auto& mesh = Make<SkinnedSprite>();
  mesh.sprite = picture.get();
  auto& look = mesh.object->AddComponent<SkinnedMeshColorCorrected>();
  auto& shades = Make<LocalSpriteShadeManager>();
  SpriteAnimatableGroup& group = shades.shadeEvents.emplace_back().groups.emplace_back();
  group.properties = {{.type = SpriteProps::Opacity, .targetValue = 0, .animationTime = 0.1f},
                      {.type = SpriteProps::Contrast, .targetValue = 2, .animationTime = 0.1f}};
  group.subscribers = {&look};
  // Nothing names the event above, so this matches the name that it has by default.
  shades.TriggerEvent("unnamed", AnimationDirection::Forward, true, false, false);
  // Twelve frames are about 0.2 seconds, enough for animations of 0.1.
  Frames(12);
  EXPECT_TRUE(mesh.IsEnabled());
  EXPECT_EQ(mesh.GetPropertyBlock().GetFloat("_Opacity"), 0);
  EXPECT_EQ(mesh.GetPropertyBlock().GetFloat("_Contrast"), 2);
  EXPECT_FALSE(mesh.GetPropertyBlock().Has("_AV_Opacity")) << "it names no sprite";
  EXPECT_FALSE(mesh.GetPropertyBlock().Has("_SineColorChannels")) << "anima vision is off";
  // Once the look names a sprite, a forced update also writes its texture and the opacity that was
  // missing before.
  look.sprite = picture.get();
  look.UpdateMaterialPropertyBlock(true);
  EXPECT_EQ(mesh.GetPropertyBlock().GetFloat("_AV_Opacity"), 1);
  EXPECT_EQ(mesh.GetPropertyBlock().GetTexture("_MainTex").Get(), &texture);
}

}  // namespace
