/*
 * Holds one animatable value and works out how it moves between what callers ask for. Set sorts a
 * request by its type: it jumps to a value, starts a motion or changes the default, and
 * UpdateValue then carries a motion from startValue to targetValue along the curve. The caller
 * that last claimed the value is kept in currentAnimatorID, and progress from others is ignored.
 * HistoryVals is a stack of established values that steps back pop; a new default shows only while
 * it is empty.
 */
#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/rendering/shading/RenderBase.h"

namespace VesperinYsra {

RECORD(RenderBase::SpriteFloatProperty) {
  FIELD(value);
  FIELD(animaValue);
}

RECORD(RenderBase::SpriteColorProperty) {
  FIELD(value);
  FIELD(animaValue);
}

template <class T>
void RenderBase::SpriteShadeProperty<T>::Init(const std::string& shaderPropName) {
  // A copy of a renderer begins its own history.
  HistoryVals.clear();
  startValue = targetValue = def = initial = value;
  ShaderID = shaderPropName;
}

template <class T>
void RenderBase::SpriteShadeProperty<T>::Set(T val, int callerID, SetValueType type, const Curve& newCurve,
                                             bool storeHistory) {
  curve = newCurve;
  Set(val, callerID, type, storeHistory);
}

template <class T>
void RenderBase::SpriteShadeProperty<T>::Set(T val, int callerID, SetValueType type, bool storeHistory) {
  switch (type) {
    // In motion with an empty history, value is only a halfway point, so def is remembered
    // instead. At rest at 1, a jump to 0.5 leaves the history as 1, 0.5, and one step back pops
    // the 0.5.
    case SetValueType::main:
      // What it was before is what the first step back leads to.
      if (HistoryVals.empty()) HistoryVals.push_back(isInMotion ? def : value);
      SetValue(val, callerID);
      break;
    case SetValueType::anima:
      break;
    case SetValueType::forwardTarget:
      SetForwardTarget(val, callerID, storeHistory);
      break;
    case SetValueType::backwardTarget:
      SetBackwardTarget(callerID);
      break;
    case SetValueType::setDef:
      SetDefault(val);
      break;
    case SetValueType::animateDef:
      AnimateDefault(val, callerID);
      break;
  }
}

template <class T>
void RenderBase::SpriteShadeProperty<T>::SetValue(T target, int animatorID) {
  currentAnimatorID = animatorID;
  value = targetValue = target;
  isInMotion = false;
  HistoryVals.push_back(target);
}

template <class T>
void RenderBase::SpriteShadeProperty<T>::SetDefault(T target) {
  def = target;
  if (HistoryVals.empty()) value = target;
}

// The default changes only while it still is `own`, so one that another caller has set since then
// stays.
template <class T>
void RenderBase::SpriteShadeProperty<T>::ReplaceDefault(T own, T next) {
  if (def == own) SetDefault(next);
}

template <class T>
void RenderBase::SpriteShadeProperty<T>::SetToPrevious(int animatorID) {
  currentAnimatorID = animatorID;
  if (!HistoryVals.empty()) HistoryVals.pop_back();
  value = targetValue = Established();
  isInMotion = false;
}

template <class T>
void RenderBase::SpriteShadeProperty<T>::AnimateDefault(T target, int animatorID) {
  def = target;
  if (!HistoryVals.empty()) {
    // Its event begins to count anew, also for a fade that it interrupts.
    if (animatorID == currentAnimatorID) startValue = value;
    return;
  }
  currentAnimatorID = animatorID;
  targetValue = target;
  startValue = value;
  isInMotion = true;
}

template <class T>
void RenderBase::SpriteShadeProperty<T>::SetForwardTarget(T target, int animatorID, bool storeHistory) {
  currentAnimatorID = animatorID;
  targetValue = target;
  startValue = value;
  isInMotion = true;
  if (storeHistory) HistoryVals.push_back(target);
}

template <class T>
void RenderBase::SpriteShadeProperty<T>::SetBackwardTarget(int animatorID) {
  currentAnimatorID = animatorID;
  startValue = value;
  if (HistoryVals.empty()) {
    Log::Info("Sprite Extension History error: Stack empty.");
    return;
  }
  HistoryVals.pop_back();
  targetValue = Established();
  isInMotion = true;
}

// Progress is clamped to 0 and 1 for the curve, and 1 or more also ends the motion. From 1 to 0 on
// a straight curve, progress 0.25 gives 0.75.
template <class T>
void RenderBase::SpriteShadeProperty<T>::UpdateValue(float progress, int callerID) {
  if (callerID != currentAnimatorID) return;
  if (progress >= 1) isInMotion = false;
  if (ReachedTargetValue()) return;
  value = Lerp(startValue, targetValue, curve.At(Clamp01(progress)));
}

template <>
bool RenderBase::SpriteShadeProperty<float>::ReachedTargetValue() const {
  return IsApproximately(value, targetValue);
}

template <>
bool RenderBase::SpriteShadeProperty<Color>::ReachedTargetValue() const {
  return IsApproximately(value.r, targetValue.r) && IsApproximately(value.g, targetValue.g) &&
         IsApproximately(value.b, targetValue.b) && IsApproximately(value.a, targetValue.a);
}

// The member bodies stand in a source file, so other code can link only against these two types.
// The specialisations above must come before them.
template class RenderBase::SpriteShadeProperty<float>;
template class RenderBase::SpriteShadeProperty<Color>;

}  // namespace VesperinYsra
