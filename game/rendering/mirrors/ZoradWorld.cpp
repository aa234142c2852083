/*
 * Moves a second camera along with the gameplay camera inside fixed boundaries, and switches its
 * drawing on and off. The first frame enters the world under its scene's name and leaves it idle.
 * The first visible mirror then starts the drawing and the last one to go stops it, while the
 * environment calls switch it directly.
 */
#include "game/rendering/mirrors/ZoradWorld.h"

#include "engine/object/TypeTable.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "game/camera/CameraInGame.h"

namespace VesperinYsra {

COMPONENT(ZoradWorld, RenderBuffer) {
  FIELD(ActiveEnvironment);
  FIELD(fixedZposition);
  FIELD(lowerLeftBoundary);
  FIELD(upperRightBoundary);
  FIELD(smoothTime);
  FIELD(zoradSprite);
  STATE(mirrorCount);
}

void ZoradWorld::OnFirstFrame() {
  RenderBuffer::OnFirstFrame();
  sceneName = object->GetScene()->name;
  Instances[sceneName] = this;
  if (CameraInGame::Instance) {
    offsetBuffer = transform->Position() - CameraInGame::Instance->transform->Position();
  }
  // The corners are turned into world space once, before the camera starts to move; converted
  // later, they would travel along with it.
  lowerLeftBoundary = transform->ToWorld(lowerLeftBoundary);
  upperRightBoundary = transform->ToWorld(upperRightBoundary);
  StopRendering();
}

void ZoradWorld::OnDestroyed() {
  const auto registered = Instances.find(sceneName);
  // If another world has since registered under the same scene name, its entry must stay.
  if (registered != Instances.end() && registered->second.Get() == this) Instances.erase(registered);
}

void ZoradWorld::StartRendering() {
  setGlobalShader = true;
  // OnDisabled may have dropped the texture. StopRendering keeps it, so an ordinary restart uses
  // it again.
  if (!renderTexture) CreateRT();
  OwnCamera().target = renderTexture.get();
  OwnCamera().SetEnabled(true);
}

void ZoradWorld::StopRendering() {
  setGlobalShader = false;
  OwnCamera().SetEnabled(false);
  OwnCamera().target = nullptr;
}

void ZoradWorld::RegisterMirror() {
  if (mirrorCount++ == 0) StartRendering();
}

void ZoradWorld::UnregisterMirror() {
  if (--mirrorCount == 0) StopRendering();
}

void ZoradWorld::StartRenderingEnvironment(Ref<SceneObject> environment) {
  // The old one goes off first, so that an environment passed in twice still ends up active.
  if (ActiveEnvironment) ActiveEnvironment->SetActive(false);
  ActiveEnvironment = environment;
  environment->SetActive(true);
  StartRendering();
}

void ZoradWorld::StopRenderingEnvironment() {
  if (ActiveEnvironment) ActiveEnvironment->SetActive(false);
  ActiveEnvironment = nullptr;
  StopRendering();
}

void ZoradWorld::OnLateFrame() {
  const CameraInGame* camera = CameraInGame::Instance.Get();
  if (!camera) return;
  OwnCamera().SetAspect(camera->cameraRef->Aspect());  // mirrors show its picture as large as the screen
  const Vector3 from = transform->Position();
  // Half the view at the sprite's depth keeps the picture's edges inside the boundaries: with
  // corners at x 0 and 40 and a view 10 wide, the camera stays between 5 and 35. Without a sprite,
  // only its centre is held inside.
  const Vector2 half =
      zoradSprite ? OwnCamera().ViewSize(std::abs(zoradSprite->Position().z - from.z)) * 0.5f : Vector2();
  const Vector3 follow = camera->transform->Position() + offsetBuffer;
  const auto move = [&](float now, float goal, float& speed) {
    return SmoothDamp(now, goal, speed, smoothTime, Time::Delta());
  };
  transform->SetPosition(
      {move(from.x, Clamp(follow.x, lowerLeftBoundary.x + half.x, upperRightBoundary.x - half.x), velocity.x),
       move(from.y, Clamp(follow.y, lowerLeftBoundary.y + half.y, upperRightBoundary.y - half.y), velocity.y),
       fixedZposition ? from.z : move(from.z, follow.z, velocity.z)});
}

}  // namespace VesperinYsra
