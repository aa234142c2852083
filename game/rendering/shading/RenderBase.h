#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/math/Curve.h"
#include "engine/math/Matrix.h"
#include "engine/render/PropertyBlock.h"
#include "game/rendering/shading/ShadeTypes.h"

namespace engine {
class Sprite;
}

namespace VesperinYsra {

struct SpriteAnimatableGroup;
struct SpriteAnimatableProp;

/// Stands beside a renderer and owns its look: values that shade events animate, each with a twin for anima
/// vision. It writes them into the renderer's own property block, never into a shared material, and switches
/// the renderer off while nothing of it can be seen.
class RenderBase : public Component {
 public:
  /// How a shade event changes a value.
  enum class SetValueType {
    main = 0,            ///< at once
    anima = 1,           ///< not at all
    forwardTarget = 2,   ///< on its way to a new value
    backwardTarget = 3,  ///< on its way back to the value before
    setDef = 4,          ///< what it is while no event holds it, at once
    animateDef = 5
  };

  /// One value of the look. It remembers what shade events made of it, so that they can be undone in reverse
  /// order; while several animate it, the last one to take it moves it.
  template <class T>
  class SpriteShadeProperty {
   public:
    T value, animaValue;         ///< the second is shown in anima vision and never animated
    T def{};                     ///< holds while no event does
    T initial{};                 ///< the default before any event changed it
    std::vector<T> HistoryVals;  ///< the newest last
    T startValue{}, targetValue{};
    Curve curve;
    int currentAnimatorID = 0;  ///< the event that took it last
    PropertyName ShaderID;

    SpriteShadeProperty(T value = {}) : value(value), animaValue(value), def(value), targetValue(value) {}

    void Init(const std::string& shaderPropName);
    void Set(T val, int callerID, SetValueType type, const Curve& curve, bool storeHistory);
    void Set(T val, int callerID, SetValueType type, bool storeHistory);
    void UpdateValue(float progress, int callerID);
    bool ReachedTargetValue() const;
    /// What holds it now, apart from effects that play around it.
    T Established() const { return HistoryVals.empty() ? def : HistoryVals.back(); }
    /// For such an effect: shows another value for a while.
    void Modulate(T shown) {
      value = shown;
      isInMotion = true;
    }
    void EndModulation() {
      value = Established();
      isInMotion = false;
    }

    void SetValue(T target, int animatorID);
    void SetDefault(T target);
    /// Unless its own does not hold any more.
    void ReplaceDefault(T own, T next);
    void AnimateDefault(T target, int animatorID);
    void SetToPrevious(int animatorID);
    void SetForwardTarget(T target, int animatorID, bool storeHistory);
    void SetBackwardTarget(int animatorID);

   private:
    bool isInMotion = false;  ///< what it shows now is nothing to return to
  };
  using SpriteFloatProperty = SpriteShadeProperty<float>;
  using SpriteColorProperty = SpriteShadeProperty<Color>;

  /// The values of one kind that a renderer has, by their key.
  template <class T>
  class PropertiesByKey {
   public:
    void Add(SpriteProps key, SpriteShadeProperty<T>& property) {
      if (!Find(key)) entries.emplace_back(key, &property);
    }
    /// Null for one that the renderer does not have.
    SpriteShadeProperty<T>* Find(SpriteProps key) const {
      for (const auto& [own, property] : entries) {
        if (own == key) return property;
      }
      return nullptr;
    }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }

   private:
    std::vector<std::pair<SpriteProps, SpriteShadeProperty<T>*>> entries;
  };
  /// How far each animated value has come, 0 to 1.
  using ProgressionPackage = std::vector<std::pair<SpriteProps, float>>;

  MaterialGroup materialGroup = MaterialGroup::Unaffected;
  bool isPacked = true;  ///< its pictures lie in an atlas: other textures are laid on by AtlasTexture_ST

  /// Before its first use; does nothing afterwards.
  void Init();
  bool IsInitialized() const { return shadePropertiesInitialized; }
  bool Owns(SpriteProps property);
  SpriteFloatProperty* FindFloat(SpriteProps key) const { return spriteFloatProperties.Find(key); }
  SpriteColorProperty* FindColor(SpriteProps key) const { return spriteColorProperties.Find(key); }

  /// Applies a group of a shade event. The caller's number tells the event from others.
  void SetValues(const SpriteAnimatableGroup& group, int callerID, SetValueType type, bool storeHistory);
  void UpdateValues(const ProgressionPackage& progressionPackage, int callerID);
  /// A level goes: where one of its own holds, the first of the others does, or what was before all of them.
  void TakeBackDefaults(const std::vector<SpriteAnimatableProp>& own,
                        const std::vector<SpriteAnimatableProp>& others);
  void FinishedAnimatingProperty(SpriteProps prop, int callerID, bool animatingDefaultValue);

  /// Brings the renderer up to date: the animated values, or also textures, fixed values and the twins.
  virtual void UpdateMaterialPropertyBlock(bool /*updateNonAnimatableProperties*/) {}
  virtual void TriggerEventAction(SpriteEventAction) {}

  /// The matrix that turns colours by hue, saturation and brightness.
  static Matrix ComputeHSV_Matrix(Vector3 hueSaturationBrightness);
  /// How a texture is laid over a sprite that is a part of an atlas: scale in x and y, then the vertical and
  /// the horizontal offset.
  static Vector4 AtlasTexture_ST(Ref<Sprite> sprite, Vector4 offsetValues);
  /// The name of a value in the shaders; hue, saturation and brightness share one.
  static const std::string& ShaderName(SpriteProps property);

  void OnBecameVisible() override;
  void OnBecameInvisible() override;

 protected:
  virtual void EnableRenderingComponentState(bool /*active*/) {}
  /// Names the values that this kind has.
  virtual void CreatePropertiesDictionaries() {}
  /// Those of the colour correction, but the tint.
  template <class Look>
  void AddColorCorrection(Look& look) {
    spriteFloatProperties.Add(SpriteProps::Hue, look.hue);
    spriteFloatProperties.Add(SpriteProps::Saturation, look.saturation);
    spriteFloatProperties.Add(SpriteProps::Brightness, look.brightness);
    spriteFloatProperties.Add(SpriteProps::Contrast, look.contrast);
    spriteFloatProperties.Add(SpriteProps::OverlayOpacity, look.overlayOpacity);
    spriteColorProperties.Add(SpriteProps::OverlayColor, look.overlayColor);
  }

  PropertiesByKey<float> spriteFloatProperties;
  PropertiesByKey<Color> spriteColorProperties;
  bool isVisible = true;  ///< until it is known

 private:
  void InitRenderProperties();
  void SwitchForOpacity(const SpriteFloatProperty& opacity, SetValueType type, float target);

  bool shadePropertiesInitialized = false;
};

}  // namespace VesperinYsra
