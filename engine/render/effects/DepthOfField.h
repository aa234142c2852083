#pragma once

#include "engine/object/TypeTable.h"

namespace engine {

class Camera;

/// Beside a camera: drawings nearer or farther than the thing in focus get soft. They are read from smaller mip
/// maps, which costs no pass over the screen.
class DepthOfField : public Component {
 public:
  Ref<Transform> focalTransform;  ///< what is in focus; without one, the plane where z is 0
  float focalSize = 4;            ///< depth that is sharp, in units
  bool enabledOnPlatform = true;  ///< otherwise whoever switches it off for a while leaves it off
  float aperture = 0.5f;          ///< how soon the rest gets soft, 0 to 1
  bool nearBlur = true;           ///< also softens what is in front
  bool highResolution = false;    ///< quality settings; they change nothing
  int blurSampleCount = 1;
  float maxBlur = 0.012f;  ///< radius of the softest parts, as a part of the picture's height

  /// Those of the scene data, from before anybody changed them.
  float InitialFocalSize() const { return initialFocalSize; }
  float InitialAperture() const { return initialAperture; }

  void OnCreated() override;
  void OnDisabled() override;
  void OnBeforeVisibility() override;

 private:
  Ref<Camera> camera;
  float initialFocalSize = 0, initialAperture = 0;
};

}  // namespace engine
