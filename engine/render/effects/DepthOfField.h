#pragma once

#include "engine/render/Material.h"

namespace engine {

class Camera;

/// Image effect: what is nearer or farther than the thing in focus gets soft.
class DepthOfField : public Component {
 public:
  Ref<Transform> focalTransform;  ///< what is in focus; without one, the plane where z is 0
  float focalSize = 4;            ///< depth that is sharp, in units
  bool enabledOnPlatform = true;  ///< otherwise whoever switches it off for a while leaves it off
  float aperture = 0.5f;          ///< how soon the rest gets soft, 0 to 1
  bool nearBlur = true;           ///< also softens what is in front
  bool highResolution = false;
  int blurSampleCount = 1;  ///< 0 to 2
  float maxBlur = 0.012f;   ///< radius of the softest parts, as a part of the picture's height

  /// Those of the scene data, from before anybody changed them.
  float InitialFocalSize() const { return initialFocalSize; }
  float InitialAperture() const { return initialAperture; }

  void OnCreated() override;
  void OnDisabled() override;
  void OnBeforeVisibility() override;
  void OnPicture(RenderTexture& from, RenderTexture& to) override;

 private:
  Ref<Camera> camera;
  Material material{"DepthOfField"};
  float initialFocalSize = 0, initialAperture = 0;
};

}  // namespace engine
