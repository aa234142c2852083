/*
 * Swaps two cameras as anima vision starts and ends: the one beside this component takes the
 * screen, while the main camera is switched off and pointed at a buffer. Initialize has to run
 * first, since it finds both cameras, creates the buffer and subscribes to the events of Zuvi.
 * After that, OnBeforeVisibility keeps the second camera in line with the main one, and OnPicture
 * redraws the buffer when needed.
 */
#include "game/rendering/vision/AnimaVisionCamera.h"

#include "engine/object/TypeTable.h"
#include "engine/render/Camera.h"
#include "game/rendering/vision/AnimaVisionScreenDissolve.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra::Animavision {

COMPONENT(AnimaVisionCamera, Component) {
  FIELD(animaDissolve);
  FIELD(textureFormat);
  FIELD(forceRefresh);
  OPERATION(Initialize);
}

namespace {
constexpr float bufferAspect = 16.0f / 9;

std::string SizeText(Vector2 size) {
  return "(" + std::to_string(int(size.x)) + ", " + std::to_string(int(size.y)) + ")";
}
}  // namespace

void AnimaVisionCamera::Initialize() {
  _mainCamera = animaDissolve->GetComponent<Camera>();
  _camera = GetComponent<Camera>();
  _camera->secondVariant = true;
  resolution = {float(_mainCamera->PixelWidth()), float(_mainCamera->PixelHeight())};
  CreateBuffer();
  Zuvi::Instance->AnimaVisionStarted.Add(this, &AnimaVisionCamera::AnimaVisionStarted);
  Zuvi::Instance->AnimaVisionExited.Add(this, &AnimaVisionCamera::AnimaVisionExited);
}

void AnimaVisionCamera::OnDestroyed() {
  // The buffer is freed with this component, so a main camera that still draws into it must get
  // the screen back first.
  if (_mainCamera && _mainCamera->target == normalWorldBuffer.get()) TakeScreen(false);
}

bool AnimaVisionCamera::RefreshWorldBuffers() const {
  return Zuvi::Instance && Zuvi::Instance->IsTransitioning;
}

void AnimaVisionCamera::CreateBuffer() {
  normalWorldBuffer = std::make_unique<RenderTexture>(int(resolution.x), int(resolution.y), textureFormat);
  normalWorldBuffer->name = BUFFER_NAME;
  Log::Info("regenerate with: " + SizeText(resolution), this);
}

void AnimaVisionCamera::TakeScreen(bool on) {
  _mainCamera->SetEnabled(!on);
  _mainCamera->target = on ? normalWorldBuffer.get() : nullptr;
  if (_camera) _camera->SetEnabled(on);
}

void AnimaVisionCamera::OnBeforeVisibility() {
  if (!_mainCamera) return;
  transform->SetPosition(_mainCamera->transform->Position());
  transform->SetRotation(_mainCamera->transform->Rotation());
  _camera->fieldOfView = _mainCamera->fieldOfView;
  _camera->farPlane = _mainCamera->farPlane;
  _camera->nearPlane = _mainCamera->nearPlane;
}

void AnimaVisionCamera::OnPicture(RenderTexture& from, RenderTexture& to) {
  to.CopyFrom(from);
  if (!_mainCamera) return;
  const bool isResized = from.Size() != resolution;
  if (isResized) {
    Log::Info("prev " + SizeText(resolution) + "current " + SizeText(from.Size()), this);
    resolution = from.Size();
    CreateBuffer();
    // CreateBuffer has just freed the texture that the camera was pointed at.
    _mainCamera->target = normalWorldBuffer.get();
  }
  // A new buffer has no picture yet, so a resize always draws. Otherwise the last picture stays
  // until Zuvi is transitioning or forceRefresh is set.
  if (!isResized && !RefreshWorldBuffers() && !forceRefresh) return;
  _mainCamera->SetAspect(bufferAspect);
  _mainCamera->Draw();
  _mainCamera->SetAspect(0);
}

}  // namespace VesperinYsra::Animavision
