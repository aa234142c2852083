/*
 * Checks how a LightController fades a lamp on and off and animates its intensity and range. The
 * fixture sets intensity 2 and range 8 before it adds the controller, so these are the full values
 * to which the curves are applied. The tests start a switch or an animation, let frames pass and
 * read the light itself. Some turn the object off on the way, to see what is finished, kept or
 * begun again.
 */
#include "engine/render/Light.h"
#include "game/rendering/light/LightController.h"
#include "game/scripting/actions/effects/ShadeActions.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

namespace {

class LightControllerTest : public World {
 public:
  Light* light = nullptr;
  LightController* controller = nullptr;
  const Curve linear = Curve::Linear(0, 0, 1, 1);

  void SetUp() override {
    World::SetUp();
    light = &Make<Light>("Lamp");
    light->intensity = 2;
    light->range = 8;
    controller = &light->object->AddComponent<LightController>();
  }
};

TEST_F(LightControllerTest, ItFadesInRealTimeFromWhereItIs) {
  Time::SetScale(0.1f);
  controller->ToggleLight(true, linear, 1);
  Frames(30);
  // Half of a real second gives half of 2, although the game's time runs at a tenth; the lamp
  // therefore began dark.
  EXPECT_NEAR(light->intensity, 1, 0.05f);
  controller->ToggleLight(false, linear, 1);
  Frames(10);
  EXPECT_LT(light->intensity, 0.5f);
  Frames(25);
  EXPECT_EQ(light->intensity, 0);
  controller->ToggleLight(true, linear, 0);
  Frames(2);
  EXPECT_EQ(light->intensity, 2);
  EXPECT_EQ(light->range, 8);
}

TEST_F(LightControllerTest, AFadeEndsWhenItsObjectIsSwitchedOff) {
  // The order matters: the second round fades out the lamp that the first left on. Both must jump
  // to their end when the object goes off.
  for (const bool on : {true, false}) {
    controller->ToggleLight(on, linear, 1);
    Frames(30);
    light->object->SetActive(false);
    light->object->SetActive(true);
    Frames(2);
    EXPECT_EQ(light->intensity, on ? 2 : 0);
    EXPECT_EQ(light->range, on ? 8 : 0);
  }
}

TEST_F(LightControllerTest, AGlowWaitsForTheSwitch) {
  controller->StartAnimatingIntensity(Curve::Constant(0.5f), 1, true);
  controller->ToggleLight(true, linear, 0.5f);
  Frames(2);
  // This glow comes while the switch is running and has to wait. After 12 of about 30 frames the
  // lamp is near 0.8; the glow would show 0.5 * 2 = 1 at once.
  controller->StartAnimatingIntensity(Curve::Constant(0.5f), 1, true);
  Frames(10);
  EXPECT_LT(light->intensity, 0.9f);
  Frames(120);
  EXPECT_EQ(light->intensity, 1);
  Time::SetScale(0);
  Frames(2);
  EXPECT_EQ(light->intensity, 1);

  // Switching off ends it, whatever else the action names.
  auto& off = Make<EventAction_AnimateLight>("Off");
  using Animations = EventAction_AnimateLight::LightAnimations;
  off.lightAnimations = Animations::StopLight | Animations::Intensity;
  off.toggleTime = 0.1f;
  // The empty entry has to be passed over, so that the controller behind it is still reached.
  off.lightControllers = {nullptr, controller};
  off.Activate();
  Frames(20);
  EXPECT_EQ(light->intensity, 0);
}

TEST_F(LightControllerTest, OnlyALoopBeginsAgainWhenItsRoomIsSwitchedOn) {
  for (const bool loops : {true, false}) {
    SCOPED_TRACE(loops);
    controller->StartAnimatingIntensity(linear, 1, loops);
    controller->StartAnimatingRange(linear, 1, loops);
    Frames(30);
    light->object->SetActive(false);
    light->object->SetActive(true);
    Frames(12);
    // After 12 of about 60 frames a loop that began anew is at 0.2 of the full values, 0.4 and
    // 1.6. The other stays where it was cut off, at half: 1 and 4.
    EXPECT_NEAR(light->intensity, loops ? 0.4f : 1, 0.1f);
    EXPECT_NEAR(light->range, loops ? 1.6f : 4, 0.4f);
  }
  controller->StartAnimatingIntensity(linear, 1, true);
  light->object->SetActive(false);
  // This ends the loop while the object is off, so waking must not bring it back.
  controller->ToggleLight(false, linear, 0);
  light->object->SetActive(true);
  const float intensity = light->intensity;
  Frames(12);
  EXPECT_EQ(light->intensity, intensity) << "it was ended meanwhile";
}

}  // namespace
