#include "engine/render/effects/DepthOfField.h"

#include "engine/render/Camera.h"

namespace engine {

COMPONENT(DepthOfField, Component) {
  FIELD(focalTransform);
  FIELD(focalSize);
  FIELD(enabledOnPlatform);
  FIELD(aperture);
  FIELD(nearBlur);
  FIELD(highResolution);
  FIELD(blurSampleCount);
  FIELD(maxBlur);
}

/// Units beyond the sharp depth after which things are as soft as they get, at an aperture of 1.
static constexpr float softDepth = 5;

void DepthOfField::OnCreated() {
  initialFocalSize = focalSize;
  initialAperture = aperture;
  camera = GetComponent<Camera>();
}

void DepthOfField::OnDisabled() {
  if (camera) camera->focus = {};
}

void DepthOfField::OnBeforeVisibility() {
  if (!camera) return;
  Sight sight = camera->GetSight();
  Vector3 focus = focalTransform ? focalTransform->Position() : Vector3(sight.eye.x, sight.eye.y, 0);
  camera->focus = {Dot(focus - sight.eye, sight.forward), focalSize / 2, aperture / softDepth, nearBlur,
                   maxBlur};
}

}  // namespace engine
