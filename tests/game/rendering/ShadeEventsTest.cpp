// How shade events change the look of things and bring it back.
#include <cmath>

#include "engine/render/Camera.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "game/rendering/light/ColorCorrectionHelper.h"
#include "game/rendering/shading/LocalSpriteShadeManager.h"
#include "game/rendering/shading/ShadeProceduralAnimation.h"
#include "game/rendering/sprites/SpriteKinds.h"
#include "game/scripting/actions/effects/EventAction_MaterialVfx.h"
#include "game/scripting/actions/flow/FlowActions.h"
#include "tests/support/World.h"

using namespace VesperinYsra;
using SetValueType = RenderBase::SetValueType;

namespace {

// Each test starts with a camera, one manager and one sprite, front, which AddEvent makes the
// subscriber of the events it adds. The tests check two places: the value that the component
// holds, and the property block of its renderer.
class ShadeEventsTest : public World {
 public:
  LocalSpriteShadeManager* manager = nullptr;
  SpriteColorCorrected* front = nullptr;
  SpriteRenderer* renderer = nullptr;
  // Owned here, since the renderers are handed no more than picture.get(). SetUp has to fill it
  // before the first MakeSprite.
  std::unique_ptr<Sprite> picture;
  Texture texture{8, 8, {255, 255, 255}};

  void SetUp() override {
    World::SetUp();
    picture = Sprite::Of(texture);
    Make<Camera>("Camera").transform->SetPosition({0, 0, -10});
    manager = &Make<LocalSpriteShadeManager>("Shades");
    front = &MakeSprite<SpriteColorCorrected>("Front");
    renderer = front->GetRenderer();
  }

  template <class T>
  T& MakeSprite(std::string_view name) {
    SceneObject& object = SceneObject::Create(name);
    object.AddComponent<SpriteRenderer>().sprite = picture.get();
    return object.AddComponent<T>();
  }

  // Returns the group itself, not a copy, so that a test can add actions or exchange the
  // subscribers before it plays the event. Use it at once: it lives inside the manager's list,
  // which another AddEvent may regrow.
  SpriteAnimatableGroup& AddEvent(const std::string& name, SpriteProps type, float target, float seconds) {
    SpriteShadeEvent& event = manager->shadeEvents.emplace_back();
    event.eventName = name;
    SpriteAnimatableGroup& group = event.groups.emplace_back();
    group.subscribers = {front};
    group.properties.push_back({.type = type, .targetValue = target, .animationTime = seconds});
    return group;
  }
  // The last two flags stay off here. The fourth argument sets the state at once, as an initial
  // state, and the fifth makes the target a new default; tests that need either call TriggerEvent
  // themselves.
  void Play(const std::string& name, AnimationDirection direction = AnimationDirection::Forward) {
    manager->TriggerEvent(name, direction, true, false, false);
  }
  // Reads the renderer's property block instead of the component, which shows that the value has
  // arrived where drawing takes it from.
  float Shown(PropertyName name) const { return renderer->GetPropertyBlock().GetFloat(name); }
};

TEST_F(ShadeEventsTest, TheFrontOfAHouseFadesAwayAndComesBack) {
  AddEvent("HideFront", SpriteProps::Opacity, 0, 0.5f);
  Frames();
  EXPECT_EQ(Shown("_Opacity"), 1);

  Play("HideFront");
  // At 60 frames a second the fade of 0.5 s takes 30 frames, so after 14 it is about halfway.
  Frames(14);
  EXPECT_NEAR(Shown("_Opacity"), 0.5f, 0.03f);
  Play("HideFront");  // it is in effect already
  // 14 + 18 = 32 frames are enough for one fade of 30. Had the second call begun the fade anew, 18
  // frames would not bring the opacity to 0.
  Frames(18);
  EXPECT_EQ(front->opacity.value, 0);
  EXPECT_FALSE(renderer->IsEnabled()) << "what cannot be seen is not drawn";
  EXPECT_TRUE(manager->IsInEffect("HideFront"));

  Play("HideFront", AnimationDirection::Backward);
  // No frame has run since the call, so TriggerEvent itself has to switch the renderer on.
  // Otherwise the first steps of the way back would be lost.
  EXPECT_TRUE(renderer->IsEnabled()) << "before anything of it can be seen";
  Frames(35);
  EXPECT_EQ(Shown("_Opacity"), 1);
  EXPECT_FALSE(manager->IsInEffect("HideFront"));
}

TEST_F(ShadeEventsTest, TurningBackHalfwayGoesOnFromThere) {
  AddEvent("HideFront", SpriteProps::Opacity, 0, 0.5f);
  Play("HideFront");
  Frames(15);
  const float halfway = front->opacity.value;
  Play("HideFront", AnimationDirection::Backward);
  Frames();
  // One frame of an even fade over 30 frames moves the value by about 0.033. The tolerance of 0.05
  // admits such a step, but no jump to either end.
  EXPECT_NEAR(front->opacity.value, halfway, 0.05f);
  Frames(35);
  EXPECT_EQ(front->opacity.value, 1);
  EXPECT_TRUE(renderer->IsEnabled());
}

TEST_F(ShadeEventsTest, ANewDefaultDuringAFadeGoesOnFromThere) {
  AddEvent("HideFront", SpriteProps::Opacity, 0, 0.5f);
  Play("HideFront");
  Frames(15);
  const float halfway = front->opacity.value;
  // The same event comes a second time, now as a new default, while its first run is still moving
  // the value. It must go on from where it is and still end at 0.
  manager->TriggerEvent("HideFront", AnimationDirection::Forward, true, false, true);
  Frames();
  EXPECT_NEAR(front->opacity.value, halfway, 0.05f);
  Frames(35);
  EXPECT_EQ(front->opacity.value, 0);
}

TEST_F(ShadeEventsTest, ItGoesOnWhileTimeStandsStill) {
  AddEvent("Dim", SpriteProps::Brightness, 0.2f, 0.5f);
  // At a scale of 0 scaled time adds nothing, so reaching 0.2 within 32 frames shows that the fade
  // counts unscaled time.
  Time::SetScale(0);
  Play("Dim");
  Frames(32);
  EXPECT_FLOAT_EQ(front->brightness.value, 0.2f);
}

TEST_F(ShadeEventsTest, TheLastOfTwoEventsMovesAValue) {
  AddEvent("Dark", SpriteProps::Brightness, 0, 1);
  AddEvent("Bright", SpriteProps::Brightness, 3, 0.25f);
  Play("Dark");
  // Dark needs 60 frames and has had 10 when Bright begins, which needs 15. The 60 frames after
  // that let both run out, so a result of 3 means that the older event no longer writes the value.
  Frames(10);
  Play("Bright");
  Frames(60);
  EXPECT_FLOAT_EQ(front->brightness.value, 3);
  // Dark was cut off long before its end, yet the way back leads to 0: what counts is the target
  // of the earlier event, not the value it had reached.
  Play("Bright", AnimationDirection::Backward);
  Frames(20);
  EXPECT_FLOAT_EQ(front->brightness.value, 0) << "what the first one had made of it";
  // Undoes what is still in effect without a call to the manager by name. Dark takes its full
  // second on the way back, hence 65 frames for 60.
  LocalSpriteShadeManager::ClearAllVfxStacks();
  Frames(65);
  EXPECT_NEAR(front->brightness.value, 1, 1e-5f);
  EXPECT_FALSE(manager->IsInEffect("Dark"));
}

TEST_F(ShadeEventsTest, WhatIsUndoneOnceTooOftenHappensTheNextTime) {
  // With a duration of 0 the events take hold within the three frames they are given, so that the
  // order of the calls is all that matters here.
  AddEvent("Dark", SpriteProps::Brightness, 0, 0);
  AddEvent("Bright", SpriteProps::Brightness, 3, 0);
  Play("Dark");
  Frames(3);
  // Bright was never played, so there is nothing to undo. The call must neither disturb what Dark
  // made of the value nor swallow the next forward play of Bright.
  Play("Bright", AnimationDirection::Backward);
  Frames(3);
  EXPECT_EQ(front->brightness.value, 0);
  Play("Bright");
  Frames(3);
  EXPECT_EQ(front->brightness.value, 3);
}

TEST_F(ShadeEventsTest, AnInitialStateHoldsAtOnceAlsoForWhatWasNeverSeen) {
  AddEvent("HideFront", SpriteProps::Opacity, 0, 0.5f);
  manager->TriggerEvent("HideFront", AnimationDirection::Forward, true, true, false);
  // The test runs no frame before or after the trigger, so the value and the renderer must both be
  // set inside the call, even for a sprite that has not had an update yet.
  EXPECT_EQ(front->opacity.value, 0);
  EXPECT_FALSE(renderer->IsEnabled());
  // An initial state counts as played: undoing it leads back to the default of 1.
  Play("HideFront", AnimationDirection::Backward);
  Frames(35);
  EXPECT_EQ(front->opacity.value, 1);
}

TEST_F(ShadeEventsTest, AnInitialStateSetOnTheWayBackStillLeadsBack) {
  AddEvent("HideFront", SpriteProps::Opacity, 0, 0.5f);
  Play("HideFront");
  Frames(35);
  // She is put somewhere else in the house: all is undone, and set again for the room in which she stands.
  LocalSpriteShadeManager::ClearAllVfxStacks();
  manager->TriggerEvent("HideFront", AnimationDirection::Forward, true, true, false);
  // The clearing has just begun a way back to 1. These frames would let it finish if the initial
  // state had not replaced it, and the front would show again.
  Frames(35);
  EXPECT_EQ(front->opacity.value, 0);
  EXPECT_FALSE(renderer->IsEnabled());
  Play("HideFront", AnimationDirection::Backward);
  Frames(35);
  EXPECT_EQ(front->opacity.value, 1);
  EXPECT_TRUE(renderer->IsEnabled());
}

TEST_F(ShadeEventsTest, ADefaultWaitsUntilNoEventHoldsTheValue) {
  AddEvent("Grey", SpriteProps::Saturation, 0, 0);
  AddEvent("Pale", SpriteProps::Saturation, 0.5f, 0);
  Play("Grey");
  // Grey holds the value at 0 when the new default arrives, so nothing changes yet. Once Grey is
  // undone, the way back ends at 0.5 instead of the old default.
  manager->TriggerEvent("Pale", AnimationDirection::Forward, true, false, true);
  Frames(3);
  EXPECT_EQ(front->saturation.value, 0);
  Play("Grey", AnimationDirection::Backward);
  Frames(3);
  EXPECT_EQ(front->saturation.value, 0.5f);
  // A default does not count as an event in effect, although it was given by an event's name.
  EXPECT_FALSE(manager->IsInEffect("Pale"));
}

TEST_F(ShadeEventsTest, ActionsRunAtItsBeginningAndEnd) {
  auto& begin = Make<EventAction_SelfComplete>("Begin");
  auto& end = Make<EventAction_SelfComplete>("End");
  std::string order;
  begin.ActionIsDone.Add(&begin, [&](GameAction&) { order += 'b'; });
  end.ActionIsDone.Add(&end, [&](GameAction&) { order += 'e'; });
  SpriteAnimatableGroup& group = AddEvent("HideFront", SpriteProps::Opacity, 0, 0.1f);
  group.onStartAnimating = &begin;
  group.onEndAnimating = &end;
  Play("HideFront");
  // The first action runs inside the trigger call, before any frame. The second has to wait for
  // the fade of 0.1 s, which is six frames.
  EXPECT_EQ(order, "b");
  Frames(10);
  EXPECT_EQ(order, "be");
}

TEST_F(ShadeEventsTest, DeadRenderersAndUnknownNamesAreNoTrouble) {
  ExpectError("Could not find ShadeEvent HideFrnt");
  auto& gone = MakeSprite<SpriteBase>("Gone");
  AddEvent("HideFront", SpriteProps::Opacity, 0, 0.1f).subscribers = {&gone, front};
  Play("HideFront");
  // The event has begun, but no frame has moved it when one of its two subscribers is destroyed.
  // The fade must still finish for front, and gone must not be used below this line.
  Destroy(Ref<SceneObject>(gone.object));
  Frames(10);
  EXPECT_EQ(front->opacity.value, 0);
  // Looked at before the misspelt name is played, so that the one message counted below can come
  // from nothing else.
  EXPECT_TRUE(log.empty());
  Play("HideFrnt");
  ASSERT_EQ(log.size(), 1u);
  EXPECT_NE(log[0].find("Could not find ShadeEvent HideFrnt"), std::string::npos);
}

TEST_F(ShadeEventsTest, ScriptsPlayThemInPairsAndAsInitialState) {
  AddEvent("HideFront", SpriteProps::Opacity, 0, 0);
  AddEvent("DimYard", SpriteProps::Brightness, 0.5f, 0);
  auto& walkIn = Make<EventAction_MaterialVfx>("WalkIn");
  // A Switch plays the first event in the action's direction and the second in the opposite one.
  // Walking in therefore plays HideFront and undoes DimYard, which is why DimYard is played
  // beforehand; Backward exchanges the two.
  walkIn.sqType = EventAction_MaterialVfx::SequeceType::Switch;
  walkIn.localEvent1 = "HideFront";
  walkIn.localEvent2 = "DimYard";
  Play("DimYard");
  Frames(3);
  walkIn.Activate();
  Frames(3);
  EXPECT_TRUE(manager->IsInEffect("HideFront"));
  EXPECT_FALSE(manager->IsInEffect("DimYard"));
  walkIn.direction = AnimationDirection::Backward;
  walkIn.Activate();
  Frames(3);
  EXPECT_FALSE(manager->IsInEffect("HideFront"));
  EXPECT_TRUE(manager->IsInEffect("DimYard"));

  auto& start = Make<EventAction_MaterialVfx>("Start");
  start.localEvent1 = "HideFront";
  start.TriggerAsInitialState();
  EXPECT_EQ(front->opacity.value, 0);
  // The flag must not stay set after the call, or later activations would count as an initial
  // state too.
  EXPECT_FALSE(start.isInitialState);
}

TEST_F(ShadeEventsTest, APulsePlaysAroundWhatEventsMadeOfAValue) {
  AddEvent("Half", SpriteProps::Opacity, 0.5f, 0);
  Frames();
  auto& pulse = Make<ShadeProceduralAnimation>("Pulse");
  pulse.sprites = {front};
  // The pulse multiplies what events made of the value: 1 * 0.5 = 0.5 without an event, and 0.5 *
  // 0.5 = 0.25 once Half is in effect. The constant curve makes the result the same at every
  // moment.
  pulse.modules.push_back({.property = SpriteProps::Opacity, .curve = Curve::Constant(0.5f), .time = 1});
  Frames();
  EXPECT_FLOAT_EQ(front->opacity.value, 0.5f);
  Play("Half");
  Frames(3);
  EXPECT_FLOAT_EQ(front->opacity.value, 0.25f);
  pulse.SetEnabled(false);
  // Switching the pulse off gives back the value without its factor at once, with no frame in
  // between.
  EXPECT_FLOAT_EQ(front->opacity.value, 0.5f);
  Play("Half", AnimationDirection::Backward);
  Frames(3);

  pulse.SetEnabled(true);
  Frames();
  // The pulse shows 0.5 at this moment while the value beneath it is 1. If the event remembered
  // what is shown, its way back would end at 0.5.
  manager->TriggerEvent("Half", AnimationDirection::Forward, true, true, false);
  pulse.SetEnabled(false);
  Play("Half", AnimationDirection::Backward);
  Frames(3);
  EXPECT_FLOAT_EQ(front->opacity.value, 1) << "not what the pulse made of it";
}

TEST_F(ShadeEventsTest, StepsBackFollowTheHistory) {
  struct Case {
    const char* what;
    // Step i is one call to Set with targets[i]. A step back takes its goal from the history, so
    // its 0 is a mere filler, as is anima in the places after the last real step.
    SetValueType steps[3];
    float targets[3];
    float expected;  ///< after the last step came to its end
    size_t left;     ///< in the history
  };
  using enum SetValueType;
  // In the third case 0.5 and then 0.2 are set over the default of 1; the step back drops 0.2 and
  // leaves 0.5 with one entry. In the fourth the default changes from 1 to 0.8 beneath an event,
  // and the step back ends there.
  const Case cases[] = {
      {"an animation leads back to the default", {forwardTarget, backwardTarget, anima}, {0.5f, 0, 0}, 1, 0},
      {"a set value to the one before it", {main, backwardTarget, anima}, {0.3f, 0, 0}, 1, 1},
      {"the newest goes first", {forwardTarget, forwardTarget, backwardTarget}, {0.5f, 0.2f, 0}, 0.5f, 1},
      {"a new default counts at the end", {forwardTarget, setDef, backwardTarget}, {0.5f, 0.8f, 0}, 0.8f, 0},
      {"without a history nothing moves", {backwardTarget, anima, anima}, {0, 0, 0}, 1, 0},
  };
  for (const Case& c : cases) {
    RenderBase::SpriteFloatProperty opacity = 1;
    opacity.Init("_Opacity");
    for (int i = 0; i < 3; ++i) {
      opacity.Set(c.targets[i], i, c.steps[i], Curve::Linear(0, 0, 1, 1), true);
      // The two animated kinds need an update to arrive. Taking each to its end here lets the next
      // step begin from a finished value.
      if (c.steps[i] == forwardTarget || c.steps[i] == backwardTarget) opacity.UpdateValue(1, i);
    }
    EXPECT_FLOAT_EQ(opacity.value, c.expected) << c.what;
    EXPECT_EQ(opacity.HistoryVals.size(), c.left) << c.what;
  }
  RenderBase::SpriteFloatProperty opacity = 1;
  for (const float step : {0.5f, 0.2f}) opacity.Set(step, 1, main, true);
  // No UpdateValue follows: 0.5 must be there as soon as the call returns.
  opacity.SetToPrevious(1);
  EXPECT_EQ(opacity.value, 0.5f) << "at once";
}

TEST_F(ShadeEventsTest, AtlasesAndColoursAreComputedAsTheShadersExpect) {
  ExpectError("packed tightly");
  Texture atlas(200, 100);
  const auto part = Sprite::Of(atlas, 100, {}, {{50, 20}, {100, 70}});
  part->isPacked = true;
  // The part runs from (50, 20) to (100, 70), so it is 50 texels wide and high: 200 / 50 = 4 and
  // 100 / 50 = 2. The offsets are -20 / 50 = -0.4 and -50 / 50 = -1, the vertical one first, so
  // their order must be kept.
  EXPECT_EQ(RenderBase::AtlasTexture_ST(part.get(), {}), (Vector4{4, 2, -0.4f, -1}));
  EXPECT_EQ(RenderBase::AtlasTexture_ST(nullptr, {1, 2, 3, 4}), Vector4());
  part->isTightlyPacked = true;
  EXPECT_EQ(RenderBase::AtlasTexture_ST(part.get(), {}), Vector4());
  // The tightly packed sprite is the one that is reported. A null sprite also gives a zero vector,
  // but silently.
  EXPECT_EQ(log.size(), 1u);

  const Matrix plain = RenderBase::ComputeHSV_Matrix({0, 1, 1});
  const Matrix grey = RenderBase::ComputeHSV_Matrix({70, 0, 0.5f});
  const Vector3 color{0.2f, 0.6f, 0.4f};
  EXPECT_LT(Distance(plain.Point(color), color), 0.002f);
  const Vector3 dark = grey.Point(color);
  // Without saturation the three channels become the same weighted sum, 0.4576 for this colour,
  // and the value of 0.5 halves it to 0.2288. The hue of 70 has no effect on a grey.
  EXPECT_NEAR(dark.x, 0.5f * (0.299f * 0.2f + 0.587f * 0.6f + 0.114f * 0.4f), 1e-5f);
  EXPECT_TRUE(Near(dark.x, dark.y) && Near(dark.y, dark.z));

  // The numbers fit a sine for each channel, a third of a cycle apart, swinging by 2/3 around 1/3:
  // 1/3 + 2/3 * 0.866 = 0.911 for the second and 1/3 - 0.577 = -0.244 for the third.
  const Vector4 channels = SineColorChannels(0, 3);
  EXPECT_NEAR(channels.x, 0.333f, 0.001f);
  EXPECT_NEAR(channels.y, 0.911f, 0.001f);
  EXPECT_NEAR(channels.z, -0.244f, 0.001f);
  EXPECT_EQ(SineColorChannels(5, 0), channels) << "no period, no cycle";
}

TEST_F(ShadeEventsTest, EachKindTellsItsShader) {
  auto& masked = MakeSprite<SpriteMasked>("Masked");
  masked.maskTexture = &texture;
  masked.maskInvert = true;
  auto& bumped = MakeSprite<SpriteBumped>("Bumped");
  bumped.isPacked = false;
  bumped.packedST = {1, 2, 3, 4};
  bumped.fogStrength = 0.25f;
  Frames();
  const PropertyBlock mask = masked.GetRenderer()->GetPropertyBlock();
  EXPECT_EQ(mask.GetTexture("_MaskTex").Get(), &texture);
  EXPECT_EQ(mask.GetFloat("_MaskInvert"), 1);
  EXPECT_EQ(mask.GetFloat("_MaskOpacity"), 1);
  const PropertyBlock bump = bumped.GetRenderer()->GetPropertyBlock();
  // A sprite that is not packed sends zeros in place of its packedST.
  EXPECT_EQ(bump.GetVector("_Packed_ST"), Vector4());
  EXPECT_FALSE(bump.Has("_BumpMap")) << "the material's own stays";
  EXPECT_EQ(bump.GetFloat("_FogStrength"), 0.25f);

  EXPECT_TRUE(ColorCorrectionHelper::SpriteHasDefaultColorCorrection(masked));
  // So small a hue already counts as a change, so a tolerance in the comparison has to stay below
  // 0.0001.
  masked.hue.value = 0.0001f;
  EXPECT_FALSE(ColorCorrectionHelper::SpriteHasDefaultColorCorrection(masked));
}

}  // namespace
