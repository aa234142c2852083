#pragma once

#include "engine/render/Material.h"

namespace engine {

/// Image effect: fast movements leave a trace.
class MotionBlur : public Component {
 public:
  enum class FilterType : uint8_t {
    Trace,   ///< of the last pictures, behind whatever moves
    Camera,  ///< along the camera's own way
  };
  FilterType filterType = FilterType::Trace;
  float strength = 0.4f;  ///< 0 to 1

  void OnPicture(RenderTexture& from, RenderTexture& to) override;
  void OnDisabled() override { last.reset(); }

 private:
  Material material{"MotionBlur"};
  std::unique_ptr<RenderTexture> last;
  Vector3 lastPlace;
};

}  // namespace engine
