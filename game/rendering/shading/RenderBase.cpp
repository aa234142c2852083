#include "game/rendering/shading/RenderBase.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Sprite.h"
#include "game/rendering/shading/LocalSpriteShadeManager.h"

namespace VesperinYsra {

COMPONENT(RenderBase, Component) {
  FIELD(materialGroup);
  FIELD(isPacked);
}

static std::string NameOf(SpriteProps property) {
  return ValueTypeOf<SpriteProps>().NameOf(int64_t(property));
}

void RenderBase::Init() {
  if (shadePropertiesInitialized) return;
  CreatePropertiesDictionaries();
  InitRenderProperties();
  UpdateMaterialPropertyBlock(true);
  shadePropertiesInitialized = true;
}

void RenderBase::InitRenderProperties() {
  for (const auto& [key, property] : spriteFloatProperties) property->Init(ShaderName(key));
  for (const auto& [key, property] : spriteColorProperties) property->Init(ShaderName(key));
}

bool RenderBase::Owns(SpriteProps property) {
  CreatePropertiesDictionaries();
  return FindFloat(property) || FindColor(property);
}

const std::string& RenderBase::ShaderName(SpriteProps property) {
  static const std::string opacity = "_Opacity", maskOpacity = "_MaskOpacity", matrix = "COLOR_TRANSFORM_HSV",
                           colorTint = "_ColorTint", contrast = "_Contrast", overlayColor = "_OverlayColor",
                           overlayOpacity = "_OverlayOpacity", none;
  switch (property) {
    case SpriteProps::Opacity:
      return opacity;
    case SpriteProps::MaskOpacity:
      return maskOpacity;
    case SpriteProps::Hue:
    case SpriteProps::Saturation:
    case SpriteProps::Brightness:
      return matrix;
    case SpriteProps::ColorTint:
      return colorTint;
    case SpriteProps::Contrast:
      return contrast;
    case SpriteProps::OverlayColor:
      return overlayColor;
    case SpriteProps::OverlayOpacity:
      return overlayOpacity;
    case SpriteProps::None:
      break;
  }
  return none;
}

// --- Shade events

void RenderBase::SetValues(const SpriteAnimatableGroup& group, int callerID, SetValueType type,
                           bool storeHistory) {
  const auto needed = [&](auto* property, SpriteProps key) -> auto& {
    if (!property) {
      throw std::out_of_range(object->Path() + " has no " + NameOf(key) + ", which the shade group \"" +
                              group.groupName + "\" changes");
    }
    return *property;
  };
  Init();
  for (const SpriteAnimatableProp& change : group.properties) {
    if (IsColor(change.type)) {
      needed(FindColor(change.type), change.type)
          .Set(change.targetColor, callerID, type, change.animationCurve, storeHistory);
      continue;
    }
    SpriteFloatProperty& property = needed(FindFloat(change.type), change.type);
    property.Set(change.targetValue, callerID, type, change.animationCurve, storeHistory);
    if (change.type == SpriteProps::Opacity) SwitchForOpacity(property, type, change.targetValue);
  }
  if (isVisible) UpdateMaterialPropertyBlock(false);
}

void RenderBase::SwitchForOpacity(const SpriteFloatProperty& opacity, SetValueType type, float target) {
  const bool isClear = IsApproximately(opacity.value, 0);
  switch (type) {
    case SetValueType::main:
      EnableRenderingComponentState(!isClear);
      break;
    case SetValueType::anima:
      break;
    case SetValueType::forwardTarget:
    case SetValueType::backwardTarget:
      if (isClear) EnableRenderingComponentState(true);
      break;
    case SetValueType::setDef:
      if (opacity.HistoryVals.empty()) EnableRenderingComponentState(!isClear);
      break;
    case SetValueType::animateDef:
      if (opacity.HistoryVals.empty() && isClear && target > 0) EnableRenderingComponentState(true);
      break;
  }
}

void RenderBase::UpdateValues(const ProgressionPackage& progressionPackage, int callerID) {
  for (const auto& [key, progress] : progressionPackage) {
    if (SpriteFloatProperty* number = FindFloat(key)) {
      number->UpdateValue(progress, callerID);
    } else if (SpriteColorProperty* color = FindColor(key)) {
      color->UpdateValue(progress, callerID);
    }
  }
  if (isVisible) UpdateMaterialPropertyBlock(false);
}

void RenderBase::TakeBackDefaults(const std::vector<SpriteAnimatableProp>& own,
                                  const std::vector<SpriteAnimatableProp>& others) {
  for (const SpriteAnimatableProp& change : own) {
    const auto other = std::ranges::find(others, change.type, &SpriteAnimatableProp::type);
    const bool isShared = other != others.end();
    if (SpriteColorProperty* color = FindColor(change.type))
      color->ReplaceDefault(change.targetColor, isShared ? other->targetColor : color->initial);
    if (SpriteFloatProperty* number = FindFloat(change.type)) {
      number->ReplaceDefault(change.targetValue, isShared ? other->targetValue : number->initial);
      if (change.type == SpriteProps::Opacity) SwitchForOpacity(*number, SetValueType::setDef, number->def);
    }
  }
  if (isVisible) UpdateMaterialPropertyBlock(false);
}

void RenderBase::FinishedAnimatingProperty(SpriteProps prop, int callerID, bool animatingDefaultValue) {
  if (prop != SpriteProps::Opacity) return;
  const SpriteFloatProperty* opacity = FindFloat(prop);
  if (!opacity || opacity->currentAnimatorID != callerID) return;
  if (animatingDefaultValue && !opacity->HistoryVals.empty()) return;
  if (IsApproximately(opacity->value, 0)) EnableRenderingComponentState(false);
}

// --- Visibility

void RenderBase::OnBecameVisible() {
  isVisible = true;
  Init();
  UpdateMaterialPropertyBlock(false);
}

void RenderBase::OnBecameInvisible() {
  isVisible = false;
  UpdateMaterialPropertyBlock(false);
}

// --- What all kinds compute alike

Matrix RenderBase::ComputeHSV_Matrix(Vector3 hueSaturationBrightness) {
  const float angle = hueSaturationBrightness.x * degreesToRadians;
  const float v = hueSaturationBrightness.z;
  const float u = v * hueSaturationBrightness.y * std::cos(angle);
  const float w = v * hueSaturationBrightness.y * std::sin(angle);
  Matrix matrix;
  const auto row = [&](int output, float red, float green, float blue) {
    matrix.m[output] = red;
    matrix.m[4 + output] = green;
    matrix.m[8 + output] = blue;
  };
  // A turn about the grey axis, with the weights that the eye gives to the three colours.
  row(0, 0.299f * v + 0.701f * u + 0.168f * w, 0.587f * v - 0.587f * u + 0.330f * w,
      0.114f * v - 0.114f * u - 0.497f * w);
  row(1, 0.299f * v - 0.299f * u - 0.328f * w, 0.587f * v + 0.413f * u + 0.035f * w,
      0.114f * v - 0.114f * u + 0.292f * w);
  row(2, 0.299f * v - 0.300f * u + 1.250f * w, 0.587f * v - 0.588f * u - 1.050f * w,
      0.114f * v + 0.886f * u - 0.203f * w);
  return matrix;
}

Vector4 RenderBase::AtlasTexture_ST(Ref<Sprite> sprite, Vector4 offsetValues) {
  if (!sprite) return {};
  if (sprite->isPacked && sprite->isTightlyPacked) {
    Log::Error("Cannot access sprite.textureRect when the sprite is packed tightly in an atlas!",
               sprite.Get());
    return {};
  }
  const Vector2 atlas = sprite->texture->Size();
  const Rect part = sprite->textureRect;
  const float x = atlas.x / part.Width() - offsetValues.x;
  const float y = atlas.y / part.Height() - offsetValues.y;
  return {x, y, offsetValues.w - y * (part.min.y / atlas.y), offsetValues.z - x * (part.min.x / atlas.x)};
}

}  // namespace VesperinYsra
