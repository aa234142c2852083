#include "game/rendering/shading/LocalSpriteShadeManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/Scene.h"
#include "game/player/PlayerBehaviour.h"
#include "game/rendering/shading/ShaderName.h"
#include "game/scripting/GameAction.h"

namespace VesperinYsra {

RECORD(SpriteAnimatableProp) {
  FIELD(type);
  FIELD(targetColor);
  FIELD(targetValue);
  FIELD(animationTime);
  FIELD(animationCurve);
}

RECORD(SpriteAnimatableGroup) {
  FIELD(groupName);
  FIELD(targetGroup);
  FIELD(onStartAnimating);
  FIELD(onEndAnimating);
  FIELD(properties);
  FIELD(subscribers);
  FIELD(affectPlayer);
}

RECORD(SpriteShadeEvent) {
  FIELD(eventName);
  FIELD(eventInfo);
  FIELD(groups);
}

COMPONENT(LocalSpriteShadeManager, Component) { FIELD(shadeEvents); }

COMPONENT(ShadeState, Component) { FIELD(shadeEventName); }

static const ContentRule<SpriteAnimatableGroup> renderersHaveWhatChanges(
    [](const SpriteAnimatableGroup& group, ContentReport& report) {
      const auto nameOf = [](SpriteProps type) { return ValueTypeOf<SpriteProps>().NameOf(int64_t(type)); };
      for (size_t i = 0; i < group.properties.size(); ++i) {
        const SpriteProps type = group.properties[i].type;
        for (size_t earlier = 0; earlier < i; ++earlier) {
          if (group.properties[earlier].type == type) {
            report.Add("the shade group \"" + group.groupName + "\" changes " + nameOf(type) + " twice");
          }
        }
        for (const Ref<RenderBase>& renderer : group.subscribers) {
          if (!renderer || renderer->Owns(type)) continue;
          report.Add("the shade group \"" + group.groupName + "\" changes " + nameOf(type) + ", which " +
                     renderer->object->Path() + " does not have");
        }
      }
    });

// --- Groups

/// Calls it for each renderer of the group that still exists.
template <class Call>
static void ForEachSubscriber(const SpriteAnimatableGroup& group, Call call) {
  for (const Ref<RenderBase>& renderer : group.subscribers) {
    if (renderer) call(*renderer);
  }
}

/// The same, and the player's at the end.
template <class Call>
static void ForEachRenderer(const SpriteAnimatableGroup& group, Call call) {
  ForEachSubscriber(group, call);
  const PlayerBehaviour* player = group.affectPlayer ? PlayerBehaviour::Instance.Get() : nullptr;
  if (player && player->renderBase) call(*player->renderBase);
}

void SpriteAnimatableGroup::InitAnimationSettings(int callerID, AnimationDirection direction,
                                                  bool storeHistory, bool setDefault) {
  using SetValueType = RenderBase::SetValueType;
  if (onStartAnimating) GameAction::ActivateAllGameActions(onStartAnimating);
  if (setDefault) {
    SetSubscribersValue(callerID, SetValueType::animateDef, false);
  } else if (direction == AnimationDirection::Forward) {
    SetSubscribersValue(callerID, SetValueType::forwardTarget, storeHistory);
  } else {
    SetSubscribersValue(callerID, SetValueType::backwardTarget, storeHistory);
  }
}

void SpriteAnimatableGroup::SetSubscribersValue(int callerID, RenderBase::SetValueType type,
                                                bool storeHistory) {
  ForEachRenderer(*this,
                  [&](RenderBase& renderer) { renderer.SetValues(*this, callerID, type, storeHistory); });
}

// --- The manager

void LocalSpriteShadeManager::OnCreated() {
  sceneName = object->GetScene()->name;
  Ref<LocalSpriteShadeManager>& registered = Instances[sceneName];
  if (registered) {
    Log::Error("there is more than one LocalSpriteShadeManager in " + sceneName, this);
  } else {
    registered = this;
  }
}

void LocalSpriteShadeManager::OnDestroyed() {
  ReleasePlayer();
  std::erase_if(*defaultEvents, [this](const auto& played) { return played.first == this; });
  const auto registered = Instances.find(sceneName);
  if (registered != Instances.end() && registered->second.Get() == this) Instances.erase(registered);
}

// She outlives it, and no event of another level leads back from its own.
void LocalSpriteShadeManager::ReleasePlayer() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!player || !player->renderBase) return;
  std::vector<SpriteAnimatableProp> own, others;  // her defaults, the newest first
  for (const auto& [manager, name] : *defaultEvents) {
    if (!manager) continue;
    std::vector<SpriteAnimatableProp>& list = manager == this ? own : others;
    for (const SpriteAnimatableGroup& group :
         manager->shadeEvents[size_t(manager->GetIndexOfEvent(name))].groups) {
      if (group.affectPlayer) list.insert(list.begin(), group.properties.begin(), group.properties.end());
    }
  }
  player->renderBase->TakeBackDefaults(own, others);
  for (const auto& [name, direction] : firedEvents) {
    const int callerID = GetIndexOfEvent(name);
    for (const SpriteAnimatableGroup& group : shadeEvents[size_t(callerID)].groups) {
      if (!group.affectPlayer) continue;
      RenderBase::ProgressionPackage ended;
      for (const SpriteAnimatableProp& property : group.properties) ended.emplace_back(property.type, 1.0f);
      player->renderBase->SetValues(group, callerID, RenderBase::SetValueType::backwardTarget, true);
      player->renderBase->UpdateValues(ended, callerID);
    }
  }
}

void LocalSpriteShadeManager::OnFrame() {
  GlobalShading::SetVector("_ChannelFactor"_shader, SineColorChannels(Time::Now(), LOOPDURATION));
  GlobalShading::SetFloat("_UnscaledTime"_shader, Time::UnscaledDelta());
}

int LocalSpriteShadeManager::GetIndexOfEvent(const std::string& name) const {
  const auto event = std::ranges::find(shadeEvents, name, &SpriteShadeEvent::eventName);
  return event == shadeEvents.end() ? -1 : int(event - shadeEvents.begin());
}

void LocalSpriteShadeManager::TriggerEvent(const std::string& eventName, AnimationDirection direction,
                                           bool storeHistory, bool isInitialState, bool setDefault) {
  // Its place in the list tells the renderers which event changes them.
  const int callerID = GetIndexOfEvent(eventName);
  if (callerID < 0) {
    Log::Error("Could not find ShadeEvent " + eventName, object);
    return;
  }
  if (setDefault) {
    const std::pair played(Ref<LocalSpriteShadeManager>(this), eventName);
    std::erase(*defaultEvents, played);
    defaultEvents.push_back(played);
  } else {
    if (!firedEvents.contains(eventName)) {
      if (direction == AnimationDirection::Backward && !isInitialState) return;  // nothing to undo
      firedEvents[eventName] = AnimationDirection::Forward;
    } else if (direction == AnimationDirection::Forward) {
      return;
    } else {
      firedEvents.erase(eventName);
    }
  }
  for (SpriteAnimatableGroup& group : shadeEvents[size_t(callerID)].groups) {
    if (isInitialState) {
      group.SetSubscribersValue(
          callerID, setDefault ? RenderBase::SetValueType::setDef : RenderBase::SetValueType::main,
          storeHistory);
      continue;
    }
    group.running.Stop();
    group.InitAnimationSettings(callerID, direction, storeHistory, setDefault);
    group.running = StartRoutine(UpdateValues(&group, callerID, setDefault));
  }
}

Routine LocalSpriteShadeManager::UpdateValues(SpriteAnimatableGroup* group, int callerID,
                                              bool animatingDefault) {
  RenderBase::ProgressionPackage progress;
  for (const SpriteAnimatableProp& property : group->properties) progress.emplace_back(property.type, 0.0f);
  while (!progress.empty()) {
    for (const SpriteAnimatableProp& property : group->properties) {
      const auto own = std::ranges::find(progress, property.type, &std::pair<SpriteProps, float>::first);
      if (own == progress.end()) continue;
      if (own->second >= 1) {
        progress.erase(own);
        ForEachSubscriber(*group, [&](RenderBase& renderer) {
          renderer.FinishedAnimatingProperty(property.type, callerID, animatingDefault);
        });
      } else {
        own->second += property.animationTime > 0 ? Time::UnscaledDelta() / property.animationTime : 1;
      }
    }
    ForEachRenderer(*group, [&](RenderBase& renderer) { renderer.UpdateValues(progress, callerID); });
    co_await NextFrame();
  }
  if (group->onEndAnimating) GameAction::ActivateAllGameActions(group->onEndAnimating);
}

void LocalSpriteShadeManager::ClearAllVfxStacks() {
  const auto managers = *Instances;
  for (const auto& [scene, manager] : managers) {
    if (!manager) continue;
    const auto inEffect = manager->firedEvents;
    for (const auto& [name, direction] : inEffect) {
      manager->TriggerEvent(name, Opposite(direction), true, false, false);
    }
  }
}

}  // namespace VesperinYsra
