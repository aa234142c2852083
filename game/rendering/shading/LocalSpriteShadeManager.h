#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/math/Curve.h"
#include "game/rendering/shading/RenderBase.h"

namespace VesperinYsra {

class GameAction;

/// One value that a shade event changes.
struct SpriteAnimatableProp {
  SpriteProps type = SpriteProps::None;
  Color targetColor;  ///< for tint and overlay colour
  float targetValue = 1;
  float animationTime = 1;  ///< seconds, also in slow motion and pauses
  Curve animationCurve = Curve::Linear(0, 0, 1, 1);
};

/// Renderers that a shade event changes alike. All of them have every value that the group lists.
struct SpriteAnimatableGroup {
  std::string groupName = "unnamed";
  MaterialGroup targetGroup = MaterialGroup::Unaffected;
  Ref<GameAction> onStartAnimating, onEndAnimating;
  std::vector<SpriteAnimatableProp> properties;
  std::vector<Ref<RenderBase>> subscribers;
  bool affectPlayer = false;

  RoutineHandle running;

  void InitAnimationSettings(int callerID, AnimationDirection direction, bool storeHistory, bool setDefault);
  void SetSubscribersValue(int callerID, RenderBase::SetValueType type, bool storeHistory);
};

/// A change of the look of many things under one name: "HideFront".
struct SpriteShadeEvent {
  std::string eventName = "unnamed";
  std::string eventInfo = "unspecified";  ///< for designers
  std::vector<SpriteAnimatableGroup> groups;
};

/// Plays the shade events of one scene, forwards and back.
class LocalSpriteShadeManager : public Component {
 public:
  /// By scene name.
  static inline Global<std::map<std::string, Ref<LocalSpriteShadeManager>>> Instances;
  static constexpr float LOOPDURATION = 3;  ///< seconds in which "_ChannelFactor" goes round

  std::vector<SpriteShadeEvent> shadeEvents;

  /// Forwards does nothing while the event is in effect; backwards undoes it. As the initial state it applies
  /// at once; as the default it changes what holds while no event does.
  void TriggerEvent(const std::string& eventName, AnimationDirection direction, bool storeHistory,
                    bool isInitialState, bool setDefault);
  /// Undoes all events in all scenes.
  static void ClearAllVfxStacks();
  int GetIndexOfEvent(const std::string& name) const;  ///< -1: none has this name
  bool IsInEffect(const std::string& eventName) const { return firedEvents.contains(eventName); }

  void OnCreated() override;
  void OnFrame() override;
  void OnDestroyed() override;

 private:
  Routine UpdateValues(SpriteAnimatableGroup* group, int callerID, bool animatingDefault);
  void ReleasePlayer();

  /// Played as the default, by whose manager; the newest last.
  static inline Global<std::vector<std::pair<Ref<LocalSpriteShadeManager>, std::string>>> defaultEvents;

  std::map<std::string, AnimationDirection> firedEvents;  ///< played and not yet played back
  std::string sceneName;
};

/// Names the shade event that shows the state of its object.
class ShadeState : public Component {
 public:
  std::string shadeEventName;
};

}  // namespace VesperinYsra
