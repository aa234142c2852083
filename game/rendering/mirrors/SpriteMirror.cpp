/*
 * Feeds the shaders of mirror sprites and counts the mirrors and reflectors in view, so that the
 * worlds they show are drawn on demand. The reflection's offset is set before a draw because it
 * depends on the camera, while the fixed values are written only in a full update. Whoever is
 * counted remembers where, so that leaving the view lowers the same counter that entering it
 * raised.
 */
#include "game/rendering/mirrors/SpriteMirror.h"

#include "engine/object/TypeTable.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "game/camera/CameraInGame.h"
#include "game/rendering/mirrors/ZoradWorld.h"
#include "game/rendering/shading/ShaderName.h"

namespace VesperinYsra {

COMPONENT(SpriteMirror, SpriteColorCorrected) {
  FIELD(mirrorTint);
  FIELD(mirrorBlurOffset);
  FIELD(mirrorOffset);
  FIELD(reflectionAmount);
}

COMPONENT(SpriteMirrorZorad, SpriteMirror) {
  FIELD(packed_ST);
  FIELD(dissolveParams);
  FIELD(dissolveTexture);
  FIELD(borderColor);
}

COMPONENT(SpriteReflector, Component) {}

/// None while the player and her camera are gone.
static Ref<CameraMirrorWorld> MirrorWorld() {
  const CameraInGame* camera = CameraInGame::Instance.Get();
  return camera ? camera->mirrorWorld : nullptr;
}

// --- SpriteMirror

void SpriteMirror::OnWillDraw(Camera&) {
  const Ref<CameraMirrorWorld> world = MirrorWorld();
  if (!world) return;
  const Camera& camera = world->OwnCamera();
  const Vector3 place = transform->Position();
  // Gives 0 in the middle of the view and 1 at either edge. At viewport x 0.75 it is 0.5, so a
  // mirrorOffset.x of 0.2 shifts by 0.1; the sign then depends on the side of the camera on which
  // the mirror lies.
  const float fromMiddle = std::abs(2 * camera.WorldToViewport(place).x - 1);
  const float x = Lerp(0, mirrorOffset.x, fromMiddle) * Sign(place.x - camera.transform->Position().x);
  ChangeBlock([&](PropertyBlock& values) {
    values.SetVector("_offset"_shader, {x, mirrorOffset.y, mirrorOffset.z, 0});
  });
}

void SpriteMirror::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SpriteColorCorrected::UpdateCustomPropertiesRuntime(values, all);
  // A later change to these fields reaches the shader only with the next update that has `all`
  // set.
  if (!all) return;
  values.SetColor("_MirrorTint"_shader, mirrorTint);
  values.SetFloat("_BlurOffset"_shader, mirrorBlurOffset);
  values.SetFloat("_ReflectionAmount"_shader, reflectionAmount);
}

// --- SpriteMirrorZorad

void SpriteMirrorZorad::OnBecameVisible() {
  SpriteMirror::OnBecameVisible();
  const auto world = ZoradWorld::Instances.find(object->GetScene()->name);
  // In a scene without a registered world the mirror stays uncounted, and `registeredAt` stays
  // empty for OnBecameInvisible.
  if (world == ZoradWorld::Instances.end() || !world->second) return;
  registeredAt = world->second;
  registeredAt->RegisterMirror();
}

void SpriteMirrorZorad::OnBecameInvisible() {
  SpriteMirror::OnBecameInvisible();
  // The world can be gone before its mirrors.
  if (registeredAt) registeredAt->UnregisterMirror();
  // Emptied so that a repeated call cannot lower the count twice.
  registeredAt = nullptr;
}

void SpriteMirrorZorad::UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) {
  SpriteMirror::UpdateCustomPropertiesRuntime(values, all);
  if (!all) return;
  values.SetColor("_BorderColor"_shader, borderColor);
  if (dissolveTexture) {
    values.SetTexture("_DissolveTex"_shader, dissolveTexture);
    values.SetVector("_DissolveParams"_shader, dissolveParams);
  }
  values.SetVector("_Packed_ST"_shader, AtlasCorrected(packed_ST));
}

// --- SpriteReflector

void SpriteReflector::OnBecameVisible() {
  // Kept for the way out, because by then MirrorWorld may return another camera's world or none.
  countedBy = MirrorWorld();
  if (countedBy) ++countedBy->rendsCount;
}

void SpriteReflector::OnBecameInvisible() {
  // A load that takes the player away takes her camera first.
  if (countedBy) --countedBy->rendsCount;
  countedBy = nullptr;
}

}  // namespace VesperinYsra
