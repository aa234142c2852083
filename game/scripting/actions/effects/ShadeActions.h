#pragma once

#include <vector>

#include "engine/math/Curve.h"
#include "game/common/Flags.h"
#include "game/rendering/shading/ShadeTypes.h"
#include "game/rendering/sorting/RenderInSortingLayer.h"
#include "game/scripting/EventAction.h"

namespace engine {
class Material;
}

// Actions for light, for the look of things, and for what is drawn before what.

namespace VesperinYsra {

class EventAction_Sound_SetRtpc;
class LightController;
class ModularLoopSequence;
class RenderBase;
class RuntimeSpriteSorter;
class ShadeProceduralAnimation;

/// Moves somebody in depth, or into another sorting layer. Done at once, also while the move goes on.
class EventAction_ChangeSortingLayer : public EventAction {
 public:
  bool useNPC = false;  ///< otherwise it is about the player
  Ref<SceneObject> targetObject;
  Ref<SceneObject> relativeTo;  ///< none: the target itself
  bool useZPosition = true;
  float zOffset = 0;
  float speed = 1;  ///< units a second
  bool instant = true;
  bool setSortingLayer = false;
  RenderInSortingLayer::SortingLayer newSortingLayer = RenderInSortingLayer::SortingLayer::SkyBackground;
  int sortingOrder = 0;

 protected:
  void ActivationTime() override;

 private:
  static void MoveInDepth(SceneObject& target, float z);
  Routine MoveToZPosition(Ref<SceneObject> target, float z);

  /// The last move of each target, whoever started it.
  static inline Global<RoutinePerTarget> transitionRoutines;
};

/// Switches lights on and off, and lets them glow and flicker.
class EventAction_AnimateLight : public EventAction {
 public:
  enum class LightAnimations {
    LerpToStartSettings = 1,
    Intensity = 2,
    Range = 4,
    StartLight = 8,
    StopLight = 16  ///< then all others are left out
  };

  LightAnimations lightAnimations = LightAnimations::Intensity;
  std::vector<Ref<LightController>> lightControllers;
  Curve intensityCurve = Curve::Linear(0, 0, 1, 1);
  float intensityTime = 1;
  bool intensityLoop = false;
  Curve rangeCurve = Curve::Linear(0, 0, 1, 1);
  float rangeTime = 1;
  bool rangeLoop = false;
  Curve toggleLightCurve = Curve::Linear(0, 0, 1, 1);
  float toggleTime = 1;
  Ref<EventAction_Sound_SetRtpc> rtpcEventAction;  ///< its parameter follows the lights

 protected:
  void ActivationTime() override;
};

FLAGS(EventAction_AnimateLight::LightAnimations);

/// Switches pulsing and flickering looks on and off.
class EventAction_SpriteExtensionAnimator : public EventAction {
 public:
  struct RenderAnimation {
    Ref<ShadeProceduralAnimation> animation;
    bool state = false;
  };
  std::vector<RenderAnimation> animations;

 protected:
  void ActivationTime() override;
};

/// Never done.
class EventAction_ChangeMaterialLayers : public EventAction {
 public:
  std::vector<Ref<RenderBase>> affectedObjects;
  MaterialGroup groupsToAdd{}, groupsToRemove{};  ///< a group in both is removed

  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;
};

class EventAction_ToggleAutomaticSorter : public EventAction {
 public:
  enum class Mode { On = 0, Off = 1 };
  Mode mode = Mode::On;
  bool usePlayer = true;
  Ref<RuntimeSpriteSorter> runtimeSorter;  ///< the player's own when `usePlayer`

 protected:
  void ActivationTime() override;
};

/// Changes the speed of landscapes that go by. Never done.
class EventAction_AnimateModularLoop : public EventAction {
 public:
  enum class Action { StartSpeedInterpolation = 0, StopSpeedInterpolation = 1 };
  Action action = Action::StartSpeedInterpolation;
  std::vector<Ref<ModularLoopSequence>> loopSequences;
  float targetSpeed = 50;
  float acceleration = 10;

  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override;
};

class EventAction_ChangePlayerMaterial : public EventAction {
 public:
  Ref<Material> newMaterial;

 protected:
  void ActivationTime() override;
};

class EventAction_SetPlayerShadowValues : public EventAction {
 public:
  float alpha = 1;
  float duration = 0.2f;

 protected:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
