#include "game/npc/characters/Person.h"

#include <cmath>

#include "engine/animation/AnimatorNeeds.h"
#include "game/core/Clocks.h"
#include "game/npc/states/NPCStateBase.h"
#include "game/rendering/sprites/SpriteKinds.h"

namespace VesperinYsra {

namespace {

constexpr float walkClipSpeed = 1.75f, runClipSpeed = 4.6f;  ///< units a second, as in people.clips
constexpr float fastestWalk = 15;                            ///< who is faster was put there
constexpr float speedChange = 30;  ///< units a second, each second; bridges the frame in which he turns
/// Seconds after he appears in which a level may still restore him as emptied.
constexpr float restoreTime = 0.5f;
constexpr float fadeTime = 1;  ///< seconds
constexpr float emptiedBrightness = 0.8f;
constexpr float emptiedEdge = 0.35f;  ///< how bright his edge is in anima vision
constexpr int carryLayer = 1;

AnimatorNeeds<Person> needs;
const AnimatorName speedParameter = needs.Parameter("Speed");
const AnimatorName walkRate = needs.Parameter("WalkRate");
const AnimatorName runRate = needs.Parameter("RunRate");
const AnimatorName emptiedParameter = needs.Parameter("Emptied");
const AnimatorName grey = needs.State("Grey");
const AnimatorName greySeated = needs.State("Grey_seated");
const AnimatorName sit = needs.State("Sit");
const AnimatorName stand = needs.State("Stand");

}  // namespace

COMPONENT(Person, Component) {
  FIELD(restState);
  FIELD(carryState);
  FIELD(emptiedState);
  FIELD(shownWhileFull);
  OPERATION(SetRestState);
  STATE(IsEmptied);
}

void Person::OnCreated() {
  npc = GetComponentInParent<StaticNPC>();
  animator = GetComponent<Animator>();
}

void Person::OnEnabled() {
  isShown = false;
  shownSince = Time::Now();
  ShowAtOnce();
  if (carryState.empty()) return;
  animator->Play(carryState, carryLayer);
  animator->SetLayerWeight(carryLayer, 1);
}

void Person::OnDisabled() {
  wasOnlyLocked = npc && npc->zuviTargetState == Zuvi::ZuviTargetState::Locked && !isEmptied;
}

void Person::ShowAtOnce() {
  animator->SetBool(emptiedParameter, isEmptied);
  if (isEmptied) {
    animator->Play(sit == AnimatorName(restState) ? greySeated : grey);
  } else {
    animator->Play(restState, LoopStart());
  }
  fade.Stop();
  ShowColour(isEmptied ? 0 : 1);
}

float Person::LoopStart() const {
  constexpr float loopsPerUnit = 7.31f;  ///< far from a whole number for any distance at which people stand
  return std::fmod(std::abs(transform->Position().x) * loopsPerUnit, 1.0f);
}

void Person::ShowColour(float amount) {
  colour = amount;
  for (const Ref<SceneObject>& shown : shownWhileFull) shown->SetActive(!isEmptied);
  const Ref<SpriteHollowkin> look = GetComponent<SpriteHollowkin>();
  if (!look) return;
  const auto set = [](RenderBase::SpriteFloatProperty& property, float value) {
    property.SetDefault(value);  // shade events may hold it meanwhile
    property.animaValue = value;
  };
  set(look->saturation, amount);
  set(look->brightness, Lerp(emptiedBrightness, 1, amount));
  const float edge = Lerp(emptiedEdge, 1, amount);
  look->outlineLowpassColor = look->outlineHighpassColor = Color{edge, edge, edge, 1};
  look->UpdateMaterialPropertyBlock(true);
}

void Person::SetRestState(const std::string& state) {
  if (!isEmptied && animator && animator->GetState().Is(restState)) animator->Play(state);
  restState = state;
}

void Person::OnLateFrame() {
  if (!npc) return;
  if (const bool emptied = ShouldBeEmptied(); emptied != isEmptied) SetEmptied(emptied);
  // A talk that ends before he is filled again is not for him.
  if (npc->StaysAsHeIs()) animator->ResetAllTriggers();
  ShowSpeed();
  if (restState != stand.text && speed == 0 && animator->GetState().Is(stand) &&
      !animator->IsInTransition()) {
    animator->Play(restState);
  }
}

bool Person::ShouldBeEmptied() const {
  using State = Zuvi::ZuviTargetState;
  const State state = npc->zuviTargetState;
  if (state == State::Locked) {
    const bool isRestored = !npc->revivable && !wasOnlyLocked && IsBeingRestored();
    return isEmptied || npc->isEmptiedForGood || isRestored;
  }
  return state == State::Instillable || state == State::InstillableWindUp;
}

bool Person::IsBeingRestored() const { return Time::Now() - shownSince < restoreTime; }

void Person::StopWhatHeDoes(GridNPC& walker) {
  interrupted = walker.activeState;
  beforeInterrupted = interrupted ? interrupted->previousState : nullptr;
  walker.ChangeState(emptiedState, false);
}

/// With what he did, or with what the level gave him to do as he was filled. Either may end by going back to the
/// state before it, which must not be the emptied one.
void Person::GoOn(GridNPC& walker) {
  if (!interrupted) return;
  if (walker.activeState == emptiedState) walker.ChangeState(interrupted, false);
  Ref<NPCStateBase>& previous = walker.activeState->previousState;
  if (previous == emptiedState)
    previous = walker.activeState == interrupted ? beforeInterrupted : interrupted;
}

void Person::SetEmptied(bool emptied) {
  const Ref<GridNPC> walker = npc.As<GridNPC>();
  if (walker && walker->isLeaping) return;  // he lands first
  npc->isGrey = npc->isEmptiedForGood = false;
  if (walker && emptiedState) emptied ? StopWhatHeDoes(*walker) : GoOn(*walker);
  npc->isGrey = isEmptied = emptied;
  if (IsBeingRestored()) return ShowAtOnce();
  animator->SetBool(emptiedParameter, emptied);
  Restart(fade, Tween(fadeTime, FrozenUnscaledClock(), [this, from = colour](float progress) {
            ShowColour(Lerp(from, isEmptied ? 0 : 1, progress));
          }));
}

void Person::ShowSpeed() {
  const Vector3 place = npc->transform->LocalPosition();
  const Ref<Transform> parent = npc->transform->Parent();
  if (isShown && parent == lastParent && Time::Delta() > 0) {
    const float measured = Distance(place, lastPlace) / Time::Delta();
    if (measured < fastestWalk) speed = MoveTowards(speed, measured, speedChange * Time::Delta());
  }
  isShown = true;
  lastPlace = place;
  lastParent = parent;
  const float size = std::abs(transform->WorldScale().x);
  animator->SetFloat(speedParameter, speed / size);
  animator->SetFloat(walkRate, speed / size / walkClipSpeed);
  animator->SetFloat(runRate, speed / size / runClipSpeed);
}

}  // namespace VesperinYsra
