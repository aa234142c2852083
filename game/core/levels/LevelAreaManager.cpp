#include "game/core/levels/LevelAreaManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/levels/LevelAreaBridge.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/actions/effects/EventAction_MaterialVfx.h"

namespace VesperinYsra {

COMPONENT(LevelAreaManager, Component) {
  FIELD(areas);
  FIELD(bridges);
}

Ref<LevelAreaManager> LevelAreaManager::Find(const std::string& sceneName) {
  const auto manager = Instances.find(sceneName);
  return manager == Instances.end() ? nullptr : manager->second;
}

void LevelAreaManager::OnCreated() {
  sceneName = object->GetScene()->name;
  if (std::erase_if(areas, [](const Ref<LevelArea>& area) { return !area; }) > 0) {
    Log::Error("An entry of areas is empty", this);
  }
  Ref<LevelAreaManager>& registered = Instances[sceneName];
  if (registered) {
    Log::Error("There are more than one Level Area Manager in this scene: " + sceneName, this);
  } else {
    registered = this;
  }
}

void LevelAreaManager::OnDestroyed() {
  if (Find(sceneName).Get() == this) Instances.erase(sceneName);
}

void LevelAreaManager::SetPlayerActiveArea(Ref<LevelArea> area) {
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (player) player->ActiveLevelArea = area;
  for (const Ref<LevelAreaBridge>& bridge : bridges) {
    if (bridge) bridge->ActiveAreaChanged(area);
  }
  if (player) player->ActiveAreaChanged(area);
}

bool LevelAreaManager::Initialize(const std::string& startingLevelAreaName) {
  const auto area = std::ranges::find_if(areas, [&](const Ref<LevelArea>& candidate) {
    return candidate && candidate->object->name == startingLevelAreaName;
  });
  if (area == areas.end()) {
    Log::Error("Could not find Level Area called " + startingLevelAreaName, this);
    return false;
  }
  Initialize(*area);
  return true;
}

void LevelAreaManager::StartFromGround() {
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!player) return;
  for (const Ref<LevelArea>& area : areas) area->IgnoreCollision(false);
  player->touchedGroundAfterAwake = false;
}

void LevelAreaManager::RecoverCollisionStateForPlayer() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!player || !player->ActiveLevelArea) return;
  for (const auto& [scene, manager] : *Instances) {
    if (!manager) continue;
    for (const Ref<LevelArea>& area : manager->areas) {
      if (area && area->IsIgnored()) area->IgnoreCollision(true);
    }
    for (const Ref<LevelAreaBridge>& bridge : manager->bridges) {
      if (bridge) bridge->ActiveAreaChanged(player->ActiveLevelArea);
    }
  }
}

void LevelAreaManager::Initialize(Ref<LevelArea> startingLevelArea) {
  for (const Ref<LevelArea>& area : areas) area->IgnoreCollision(area != startingLevelArea);
  SetPlayerActiveArea(startingLevelArea);

  for (const Ref<LevelArea>& area : areas) {
    for (const LevelAreaTransition& transition : area->transitions) {
      if (!transition.destinationArea) continue;
      std::vector<Ref<LevelArea>>& incoming = transition.destinationArea->incomingAreas;
      if (!std::ranges::count(incoming, area)) incoming.push_back(area);
    }
  }

  transitionPaths.clear();
  AreaTransitionsPath path;
  path.processedAreas.push_back(startingLevelArea);
  PopulateAreaTransitionsPath(*startingLevelArea, path);
  for (const AreaTransitionsPath& finished : transitionPaths) finished.InitializeVfxEvents();
}

void LevelAreaManager::PopulateAreaTransitionsPath(LevelArea& current, AreaTransitionsPath& path) {
  // The first way in goes on with this path; every other one branches off from here.
  const AreaTransitionsPath start = path;
  for (size_t i = 0; i < current.incomingAreas.size(); ++i) {
    const Ref<LevelArea> incoming = current.incomingAreas[i];
    AreaTransitionsPath branch = start;
    AreaTransitionsPath& way = i == 0 ? path : branch;
    if (std::ranges::count(way.processedAreas, incoming)) continue;
    way.TrackIncomingArea(current, incoming);
    PopulateAreaTransitionsPath(*incoming, way);
  }
  transitionPaths.push_back(path);
}

static const LevelAreaTransition* FindWay(const LevelArea& from, const LevelArea& to) {
  for (const LevelAreaTransition& transition : from.transitions) {
    if (transition.destinationArea.Get() == &to) return &transition;
  }
  return nullptr;
}

/// The effects of a way that lead forward.
static std::vector<Ref<EventAction_MaterialVfx>> ForwardEffects(const LevelAreaTransition* way) {
  std::vector<Ref<EventAction_MaterialVfx>> effects;
  if (!way) return effects;
  for (const Ref<EventAction_MaterialVfx>& effect : way->vfxEvents) {
    if (!effect) {
      Log::Error("MaterialVfx in " + way->name + " is null");
    } else if (effect->direction == AnimationDirection::Forward) {
      effects.push_back(effect);
    }
  }
  return effects;
}

void LevelAreaManager::AreaTransitionsPath::TrackIncomingArea(const LevelArea& current,
                                                              Ref<LevelArea> incoming) {
  processedAreas.push_back(incoming);
  for (const Ref<EventAction_MaterialVfx>& effect : ForwardEffects(FindWay(*incoming, current))) {
    const auto opposite = std::ranges::find_if(
        forwardEventsInReverse,
        [&](const Ref<EventAction_MaterialVfx>& other) { return other->CallsSameEventAs(*effect); });
    if (opposite != forwardEventsInReverse.end()) {
      forwardEventsInReverse.erase(opposite);
    } else {
      stackedVfx.insert(stackedVfx.begin(), effect);
    }
  }
  for (const Ref<EventAction_MaterialVfx>& effect : ForwardEffects(FindWay(current, *incoming))) {
    forwardEventsInReverse.push_back(effect);
  }
}

void LevelAreaManager::AreaTransitionsPath::InitializeVfxEvents() const {
  for (const Ref<EventAction_MaterialVfx>& effect : stackedVfx) effect->TriggerAsInitialState();
}

}  // namespace VesperinYsra
