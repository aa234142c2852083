/*
 * Checks when the sign over an interactable comes, what it shows and when it goes. Show only asks
 * for the sign, which appears with the next frame, so a Hide or a player who may not interact can
 * still prevent it; ShowIndicator sets the icon at once. The fixture places her at 0, five units
 * from the lever.
 */
#include "game/world/IndicatorAction.h"

#include "engine/ui/Graphic.h"
#include "tests/support/LevelWorld.h"

using namespace VesperinYsra;
using Type = Interactable::InteractionType;

class IndicatorTest : public LevelWorld {
 public:
  IndicatorAction* sign = nullptr;

  void SetUp() override {
    LevelWorld::SetUp();
    Level(R"(
Ground: at 0 -0.5
  BoxCollider2D size=40 1
Lever: props/lever at 5 0
Canvas:
  RectTransform
  Canvas
  Sign: overlay/sign
)");
    sign = &The<IndicatorAction>("Canvas/Sign");
    Stand(0);
  }
  Interactable& Target() { return The<Interactable>("Lever"); }
  std::string Icon() const { return sign->icon->sprite->path; }
};

TEST_F(IndicatorTest, ItAppearsAtTheEndOfTheFrameUnlessSomethingSpeaksAgainstIt) {
  sign->Show(Target(), Type::Use);
  EXPECT_FALSE(sign->showing);
  Frames();
  EXPECT_TRUE(sign->showing);
  sign->Hide(false);
  EXPECT_FALSE(sign->showing);

  // Show and Hide fall into the same frame here, so Hide must also drop a sign that is still
  // waiting to appear.
  sign->Show(Target(), Type::Use);
  sign->Hide(false);
  Frames(2);
  EXPECT_FALSE(sign->showing);

  ysra->canInteract = false;
  sign->Show(Target(), Type::Use);
  Frames();
  EXPECT_FALSE(sign->showing);
  ysra->canInteract = true;
  sign->Show(Target(), Type::Use);
  Frames();
  EXPECT_TRUE(sign->showing);
}

TEST_F(IndicatorTest, ItSaysWhatCanBeDoneToFingersAndToKeys) {
  sign->ShowIndicator(Target(), Type::Talk);
  EXPECT_EQ(Icon(), "ui/signs/talk");
  sign->interactionSignMappings.pop_back();
  sign->SetInteractionType(Type::PushPull);  // unknown now: the last one stays
  EXPECT_EQ(Icon(), "ui/signs/talk");
  // This gives a mobile entry an icon that differs from the talk sign, so the change of device
  // shows in the path. The tap alone must swap it.
  sign->interactionSignMappingsMobile[4].icon = sign->interactionSignMappings[0].icon;
  input.Use(TestDevices::Kind::Touch);
  input.Tap({100, 100});
  Frames(3);
  EXPECT_EQ(Icon(), "ui/signs/examine");
}

TEST_F(IndicatorTest, ItGoesWithItsTarget) {
  sign->ShowIndicator(Target(), Type::Use);
  Destroy(Ref<SceneObject>(Target().object));
  Frames(2);
  EXPECT_FALSE(sign->showing);
}
