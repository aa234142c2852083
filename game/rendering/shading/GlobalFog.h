#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/math/Curve.h"
#include "engine/render/Texture.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

class GlobalShadeTracker;

/// One look of a fog: its colours from near to far. Their opacity says how much they cover.
struct GlobalFogLUT {
  static constexpr int resolution_X = 512, resolution_Y = 1;

  int id = 0;
  std::string name = "Unnamed";
  Gradient gradient;
  Vector3 settings{0, 10, 1};  ///< where it begins and ends, measured from the tracker, and its strength

  float start() const { return settings.x; }
  float end() const { return settings.y; }
  float opacity() const { return settings.z; }
};

/// The looks that a fog can change between.
class GlobalFogDataSet : public Asset {
 public:
  int currentIndex = 0;
  std::vector<GlobalFogLUT> luts;
};

}  // namespace VesperinYsra

namespace VesperinYsra::GLFog {

/// One of the fogs of a level. It tells the shaders its colours and distances, and can fade to another look.
class GlobalFog : public Component {
 public:
  Ref<GlobalShadeTracker> tracker;
  Ref<GlobalFogDataSet> fogdata;
  std::string lookupShaderProperty, parametersShaderProperty;  ///< the names it publishes under
  int activeLookupIndex = 0;                                   ///< the `id` of its look

  /// Fades to the look with this `id`, in scaled time.
  void StartLerping(int targetIndex, float lerpTime, bool instant);
  void UpdateGlobals();
  /// Fades in from the fog that published under its names until now.
  void GlideFromPredecessor();
  bool IsLerping() const { return isLerping; }

  void OnCreated() override;
  void OnDisabled() override;
  void OnDeactivated() override;

 private:
  const GlobalFogLUT* Find(std::optional<int> id) const;
  Routine GlobalFogLerp(float lerpTime);
  void Bake(const GlobalFogLUT& look);
  /// Each from its texel and its place, 0 to 1.
  template <class ColorAt>
  void SetColors(ColorAt colorAt);
  void ReachTarget();
  void BlendWithPredecessor();

  std::optional<int> targetLookupIndex;
  bool isLerping = false;
  RoutineHandle lerping;
  Vector3 startSettings, lerpedSettings;
  std::unique_ptr<Texture> currentTexture;
  Vector4 parameters;  ///< as they were last published
  double glideBegan = 0;
  std::unique_ptr<Texture> glideTexture;  ///< published in place of its own while it fades in
};

}  // namespace VesperinYsra::GLFog
