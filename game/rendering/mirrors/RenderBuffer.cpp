/*
 * Gives a second camera a texture to draw into and hands that texture out, on request through
 * GetBufferContent or after drawing as a global shader texture. The texture belongs to this
 * component, while the camera holds only a plain pointer to it, so the two must change together.
 * Disabling drops the texture, and enabling makes it again only if there was one.
 */
#include "game/rendering/mirrors/RenderBuffer.h"

#include "engine/object/TypeTable.h"
#include "engine/render/Camera.h"
#include "engine/render/PropertyBlock.h"
#include "engine/scene/ContentCheck.h"
#include "game/camera/CameraInGame.h"

namespace VesperinYsra {

COMPONENT(RenderBuffer, Component) {
  FIELD(setGlobalShader);
  FIELD(globalShaderTarget);
  FIELD(useCustomResolution);
  FIELD(resolution);
  FIELD(textureFormat);
  FIELD(copyPropertiesFromCamera);
  FIELD(originalCamera);
  FIELD(useReplacementShader);
}

COMPONENT(CameraMirrorWorld, RenderBuffer) { STATE(rendsCount); }

static const ContentRule<RenderBuffer> standsBesideACamera([](const RenderBuffer& self,
                                                              ContentReport& report) {
  if (!self.GetComponent<Camera>()) report.Add("it needs a Camera beside it");
});

Camera& RenderBuffer::OwnCamera() {
  if (!ownCamera) ownCamera = GetComponent<Camera>();
  return *ownCamera;
}

void RenderBuffer::OnCreated() {
  // A camera set in the content wins over the gameplay camera. With neither, CreateRT takes
  // `resolution` as it stands.
  if (!originalCamera && CameraInGame::Instance) originalCamera = CameraInGame::Instance->cameraRef;
  if (useReplacementShader) OwnCamera().secondVariant = true;
}

void RenderBuffer::OnFirstFrame() { CreateRT(); }

void RenderBuffer::CreateRT() {
  if (!useCustomResolution && originalCamera) {
    // The size is written back into `resolution`, where RegenerateRT compares it later: after a
    // source of 1920 by 1080, a change to 1280 by 720 makes a new texture.
    resolution = {float(originalCamera->PixelWidth()), float(originalCamera->PixelHeight())};
  }
  renderTexture = std::make_unique<RenderTexture>(int(resolution.x), int(resolution.y), textureFormat);
  renderTexture->name = (globalShaderTarget.empty() ? object->name : globalShaderTarget) + "_RT";
  OwnCamera().target = renderTexture.get();
}

void RenderBuffer::RegenerateRT() {
  if (useCustomResolution || !originalCamera) return;
  if (resolution != Vector2(float(originalCamera->PixelWidth()), float(originalCamera->PixelHeight())))
    CreateRT();
}

void RenderBuffer::CopyCamProperties(const Camera& from) {
  transform->SetPosition(from.transform->Position());
  transform->SetRotation(from.transform->Rotation());
  OwnCamera().fieldOfView = from.fieldOfView;
  OwnCamera().SetAspect(from.Aspect());  // the texture may have another shape
}

RenderTexture* RenderBuffer::GetBufferContent(bool redraw) {
  if (copyPropertiesFromCamera && originalCamera) CopyCamProperties(*originalCamera);
  // Without `redraw` the caller gets the last picture, or null if no texture exists at the moment.
  if (redraw) {
    renderTexture ? RegenerateRT() : CreateRT();
    OwnCamera().Draw();
  }
  return renderTexture.get();
}

void RenderBuffer::OnAfterDrawing() {
  if (MustPublish() && !globalShaderTarget.empty()) {
    GlobalShading::SetTexture(globalShaderTarget, renderTexture.get());
  }
}

// A camera without a target would paint over the screen.
void RenderBuffer::OnEnabled() {
  // At the first enabling the flag is still false, so the first texture is left to OnFirstFrame.
  if (std::exchange(hasDroppedTexture, false)) CreateRT();
}

void RenderBuffer::OnDisabled() {
  hasDroppedTexture = renderTexture != nullptr;
  // Cleared before the texture is freed, or the camera would keep a pointer to a dead target.
  OwnCamera().target = nullptr;
  renderTexture.reset();
}

}  // namespace VesperinYsra
