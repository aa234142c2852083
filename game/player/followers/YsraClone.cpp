/*
 * Shows doubles of the player in two ways. One component copies her position, scale and figure in
 * each late frame. The other shows a single pose and runs actions when she enters its zone, leaves
 * it, or matches the pose there. Its trigger calls keep inCollider, and its late frame joins that
 * flag with her animator's state and the way she faces.
 */
#include "game/player/followers/YsraClone.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/Animator.h"
#include "engine/animation/Figure.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"

namespace VesperinYsra {

COMPONENT(YsraClone, Component) {
  FIELD(offSet);
  FIELD(scaleFactor);
}

COMPONENT(YsraClone_FrameListener, Component) {
  FIELD(clip);
  FIELD(place);
  FIELD(faceRight);
  FIELD(actionsOnTriggerEnter);
  FIELD(actionsOnTriggerExit);
  FIELD(actionsOnSpriteMatched);
  STATE(inCollider);
}

namespace {

constexpr const char* herClips = "Ysra";

const ContentRule<YsraClone> needsFigure([](const YsraClone& self, ContentReport& report) {
  if (!self.GetComponent<Figure>()) report.Add("a double needs a Figure");
});

const ContentRule<YsraClone_FrameListener> complete([](const YsraClone_FrameListener& self,
                                                       ContentReport& report) {
  if (!self.GetComponent<BoxCollider2D>()) report.Add("it needs a BoxCollider2D for its zone");
  if (!Animator::FindClip(herClips, self.clip)) report.Add("Ysra has no clip \"" + self.clip + "\"", "clip");
});

// Just her circle collider counts, so that colliders of another shape on her cannot set or clear
// inCollider.
bool IsLegsOfPlayer(const Collider2D& collider) {
  return collider.GetComponent<PlayerBehaviour>() && dynamic_cast<const CircleCollider2D*>(&collider);
}

}  // namespace

void YsraClone::OnLateFrame() {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  if (!player) return;
  transform->SetPosition(player->transform->Position() + Vector3{offSet.x, offSet.y, 0});
  transform->SetLocalScale(player->transform->LocalScale() * scaleFactor);
  GetComponent<Figure>()->StandLike(*player->spriteRenderer.As<Figure>());
}

void YsraClone_FrameListener::OnCreated() {
  object->SetLayer(Layers::Number("Trigger"));
  GetComponent<BoxCollider2D>()->isTrigger = true;
  const Ref<Figure> figure = GetComponent<Figure>();
  const auto motion = Animator::FindClip(herClips, clip);
  if (figure && motion) figure->Show(*motion, place);
}

void YsraClone_FrameListener::OnTriggerEnter(Collider2D&, Collider2D& other) {
  if (!IsLegsOfPlayer(other)) return;
  GameAction::ActivateAllGameActions(actionsOnTriggerEnter);
  inCollider = true;
}

// An inactive object runs no exit actions, so being switched off in OnLateFrame does not count as
// her leaving.
void YsraClone_FrameListener::OnTriggerExit(Collider2D&, Collider2D& other) {
  if (!IsLegsOfPlayer(other) || !object->IsActiveInHierarchy()) return;
  GameAction::ActivateAllGameActions(actionsOnTriggerExit);
  inCollider = false;
}

void YsraClone_FrameListener::OnLateFrame() {
  const Ref<PlayerBehaviour> player = PlayerBehaviour::Instance;
  // Asked even while she is outside the zone, because IsInPose also notes the time left for the
  // next frame.
  const bool isInPose = player && IsInPose(*player);
  if (!inCollider || !isInPose || player->facingRight != faceRight) return;
  GameAction::ActivateAllGameActions(actionsOnSpriteMatched);
  object->SetActive(false);
  inCollider = false;
}

bool YsraClone_FrameListener::IsInPose(const PlayerBehaviour& player) {
  constexpr float rounding = 1e-4f;
  const AnimatorState state = player.characterAnimator->GetState();
  const float toPose = std::exchange(secondsToPose, INFINITY);
  // Near its end, a long frame steps over the pose into the next clip.
  if (!state.Is(clip)) return toPose <= Time::Delta();
  // A clip that does not loop is held at 1, so a pose at its end still matches once it has
  // finished. With place 0.9, time 0.85 and a length of 2 s, sincePlace is about -0.05 and
  // secondsToPose about 0.1; if the next frame takes 0.12 s and finds another clip, the pose
  // counts as passed.
  float sincePlace =
      (state.loops ? state.normalizedTime : std::min(state.normalizedTime, 1.0f)) - place + rounding;
  if (sincePlace < 0) {
    secondsToPose = -sincePlace * state.length;
    return false;
  }
  if (state.loops) sincePlace = std::fmod(sincePlace, 1.0f);
  return sincePlace <= Time::Delta() / state.length + 2 * rounding;
}

}  // namespace VesperinYsra
