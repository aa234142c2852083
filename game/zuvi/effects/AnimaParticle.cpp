#include "game/zuvi/effects/AnimaParticle.h"

#include "engine/math/Random.h"
#include "engine/object/TypeTable.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider2D.h"
#include "engine/render/SpriteRenderer.h"
#include "game/player/PlayerBehaviour.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(AnimaParticle, Component) {
  FIELD(curves);
  FIELD(particles);
  FIELD(destroyAtTargetAfter);
  FIELD(startPosition);
}

void SortRenderers(const SceneObject& root, const std::string& sortingLayer, int sortingOrder) {
  for (const Ref<Renderer>& renderer : root.GetComponentsInChildren<Renderer>()) {
    renderer->sortingLayer = sortingLayer;
    renderer->sortingOrder = sortingOrder;
  }
}

void SortInFrontOfPlayer(const SceneObject& root) {
  if (!PlayerBehaviour::Instance) return;
  const Renderer& body = *PlayerBehaviour::Instance->spriteRenderer;
  SortRenderers(root, body.sortingLayer, body.sortingOrder + 1);
}

Curve PickCurve(const std::vector<Curve>& curves) {
  return curves.empty() ? Curve() : curves[size_t(Random::Range(0, int(curves.size())))];
}

Vector3 MiddleOf(const Transform& point) {
  const Ref<BoxCollider2D> box = point.object->GetComponent<BoxCollider2D>();
  return box ? Vector3(box->Bounds().Center(), point.Position().z) : point.Position();
}

AnimaParticle& AnimaParticle::CopyAt(Vector3 position) const {
  return *Copy(*object, position).GetComponent<AnimaParticle>();
}

void AnimaParticle::StartFlying(Transform& startTransform, Transform& targetTransform, float time,
                                float minSizeMultiplier, float maxSizeMultiplier) {
  StartRoutine(
      Fly(startTransform, targetTransform, time, Random::Range(minSizeMultiplier, maxSizeMultiplier)));
}

Routine AnimaParticle::Fly(Ref<Transform> start, Ref<Transform> target, float time, float size) {
  const Curve height = PickCurve(curves);
  countedBy = Zuvi::Instance;
  if (countedBy) ++countedBy->AnimaParticleAmount;
  for (float progress = 0; progress < 1 && start && target;) {
    progress += Progress(Time::Delta(), time);
    const Vector3 raised = MiddleOf(*target) + Vector3(0, height.At(progress) * size);
    transform->SetPosition(Lerp(MiddleOf(*start), raised, progress));
    co_await NextFrame();
  }

  EndFlight();
  particles->Play();
  particles->emission.enabled = false;
  if (target) transform->SetParent(target.Get());
  Destroy(object, destroyAtTargetAfter);
}

void AnimaParticle::EndFlight() {
  if (const Ref<Zuvi> zuvi = std::exchange(countedBy, nullptr)) --zuvi->AnimaParticleAmount;
  if (startPosition) Destroy(startPosition->object);
}

void AnimaParticle::OnDisabled() { EndFlight(); }

}  // namespace VesperinYsra
