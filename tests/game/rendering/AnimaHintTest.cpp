// Sprites that show anima: pulses, blinks, pipes.
#include "engine/render/Camera.h"
#include "game/rendering/sprites/SpriteAnimaHint.h"
#include "tests/support/World.h"

using namespace VesperinYsra;

namespace {

class AnimaHintTest : public World {
 public:
  SpriteAnimaFlickerPipe* pipe = nullptr;

  void SetUp() override {
    World::SetUp();
    SceneObject& object = SceneObject::Create("Pipe");
    // The object is off while its parts are added and set, so that they first wake with these
    // values.
    object.SetActive(false);
    object.AddComponent<SpriteRenderer>();
    pipe = &object.AddComponent<SpriteAnimaFlickerPipe>();
    pipe->isFlickering = false;
    pipe->flickerInterval = 0.5f;
    pipe->highlightOverLifetime.colors = {{0, Color(1, 1, 0)}};
    object.SetActive(true);
  }
  PropertyBlock Shown() const { return pipe->GetRenderer()->GetPropertyBlock(); }
};

TEST_F(AnimaHintTest, ItPulsesUntilItIsStopped) {
  pipe->TriggerEventAction(SpriteEventAction::StartFlicker);
  // Fifteen frames are about a quarter of a second, half of the interval of 0.5, so the strength
  // stands near 0.5.
  Frames(15);
  EXPECT_EQ(Shown().GetFloat("_Flickering"), 1);
  EXPECT_NEAR(Shown().GetFloat("_FlickerStrength"), 0.5f, 0.05f);
  // A second start must not leave a pulse of its own behind: the one stop that follows has to hold
  // the strength still.
  pipe->TriggerEventAction(SpriteEventAction::StartFlicker);
  pipe->TriggerEventAction(SpriteEventAction::StopFlicker);
  const float last = Shown().GetFloat("_FlickerStrength");
  Frames(5);
  EXPECT_EQ(Shown().GetFloat("_FlickerStrength"), last);
  pipe->UpdateMaterialPropertyBlock(false);
  EXPECT_EQ(Shown().GetFloat("_Flickering"), 0);
}

TEST_F(AnimaHintTest, ItBlinksWhileItCanBeUsed) {
  pipe->TriggerEventAction(SpriteEventAction::ToggleHighlight);
  EXPECT_EQ(Shown().GetColor("_HighlightColor"), Color(1, 1, 0));
  pipe->TriggerEventAction(SpriteEventAction::ToggleHighlight);
  EXPECT_EQ(Shown().GetColor("_HighlightColor"), Color::Clear());
  // An object that is off does not take up the highlight.
  pipe->object->SetActive(false);
  pipe->TriggerEventAction(SpriteEventAction::BecomeInteractable);
  EXPECT_FALSE(pipe->isHighlighted);
}

TEST_F(AnimaHintTest, SwitchedOffAndOnItGoesOnPulsingAndAPipeHasCome) {
  pipe->highlightOverLifetime.alphas = {{0, 0}, {1, 1}};
  Frames();
  pipe->StartFlickering();
  pipe->StartHighlightBlinking();
  // Switching the object off in the middle of this must settle the pipe at once, because no frame
  // would finish it.
  pipe->StartEmptyingPipe(1);
  pipe->object->SetActive(false);
  EXPECT_EQ(pipe->pipeState, PipeState::Empty) << "the next pipe waits for this";
  // On an object that is off, filling and emptying reach their end state without any frames.
  pipe->StartFillingPipe(1);
  EXPECT_EQ(pipe->pipeState, PipeState::Full);
  pipe->StartEmptyingPipe(1);
  pipe->object->SetActive(true);
  // The pulse and the blink begin anew when the object wakes: after a quarter of a second the
  // strength is 0.5 again and the alpha, which rises from 0 to 1, is 0.25.
  Frames(15);
  EXPECT_NEAR(Shown().GetFloat("_FlickerStrength"), 0.5f, 0.05f);
  EXPECT_NEAR(Shown().GetColor("_HighlightColor").a, 0.25f, 0.05f);
  EXPECT_EQ(Shown().GetFloat("_FillAmount"), 0);
}

TEST_F(AnimaHintTest, APipeFillsAndLetsTheNextOneBeginEarly) {
  // The state changes before the fill is done: at 2 the whole way takes about 30 frames and 0.8 of
  // it is 24, which lies between the checks at 22 and 26 frames.
  pipe->fa_max = 0.8f;
  pipe->fillMagnitude = 1;
  pipe->StartEmptyingPipe(2);
  Frames(22);
  EXPECT_EQ(pipe->pipeState, PipeState::Emptying);
  Frames(4);
  EXPECT_EQ(pipe->pipeState, PipeState::Empty);
  EXPECT_GT(pipe->fillAmount, 0);
  Frames(6);
  EXPECT_EQ(pipe->fillAmount, 0);

  pipe->StartFillingPipe(2);
  Frames(15);
  EXPECT_EQ(pipe->pipeState, PipeState::Filling);
  const float half = pipe->fillAmount;
  // Turning round in the middle goes on from the amount reached; a fresh start from full would
  // show more than half here.
  pipe->StartEmptyingPipe(2);
  Frames();
  EXPECT_LT(pipe->fillAmount, half);
  EXPECT_EQ(Shown().GetFloat("_FillAmount"), pipe->fillAmount);
}

}  // namespace
