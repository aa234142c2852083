#pragma once

#include "game/common/Engine.h"

namespace VesperinYsra::GLFog {
class GlobalFog;
}

namespace VesperinYsra {

/// The three fogs of a level: that of the normal world, that of anima vision, and that on all that carries
/// anima. While several levels are loaded, the oldest manager counts.
class GlobalShadeManager : public Component {
 public:
  static constexpr const char* GF_KEYWORD = "GF";
  static constexpr const char* GF_PROPERTY_GRADIENT_NORMAL = "_GF_Gradient_Normal";
  static constexpr const char* GF_PROPERTY_PARAMS_NORMAL = "_GF_Params_Normal";
  static constexpr const char* GF_PROPERTY_GRADIENT_ANIMA = "_GF_Gradient_Anima";
  static constexpr const char* GF_PROPERTY_PARAMS_ANIMA = "_GF_Params_Anima";
  static constexpr const char* GF_PROPERTY_GRADIENT_OBJECTS = "_GF_Gradient_Objects";
  static constexpr const char* GF_PROPERTY_PARAMS_OBJECTS = "_GF_Params_Objects";

  static inline Ref<GlobalShadeManager> Instance;
  static bool HasInstance() { return bool(Instance); }

  bool useGlobalFog = true;
  Ref<GLFog::GlobalFog> normalWorld, animaWorld, animaObjects;

  /// Tells the shaders. The gameplay camera asks for it before it draws.
  void UpdateGlobals();
  void ToggleGlobalFog();

  void OnCreated() override;
  void OnDestroyed() override;

 private:
  void TakeOver();
};

}  // namespace VesperinYsra
