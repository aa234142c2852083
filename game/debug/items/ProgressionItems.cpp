// The story as a tree in the debug menu: scenes, their steps, and the branches that a step waits for.

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "game/core/GameManager.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/debug/items/SaveItems.h"
#include "game/debug/menu/DebugManager.h"
#include "game/debug/menu/DebugViewItemSubmenu.h"
#include "game/debug/menu/DebugViewList.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/progression/ProgressionEvent.h"
#include "game/scripting/progression/ProgressionEventManager.h"
#include "game/world/areas/CheckPoint.h"

namespace VesperinYsra {

class DebugViewItemProgressionBranch;

/// A step of the story. Activating it jumps there.
class DebugViewItemProgressionEvent : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItemProgressionBranch> itemTemplate;
  Ref<ProgressionEvent> progressionEvent;  ///< none once its scene is unloaded

  bool HasSubmenu() const override {
    return progressionEvent && !progressionEvent->needsToBeCompletedBranches.empty();
  }
  void Activate() override;
  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  void GoToCheckpoint(CheckPoint& checkPoint);
};

class DebugViewItemProgressionBranch : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItemProgressionEvent> itemTemplate;
  ProgressionEvent::ProgressionBranch progressionBranch;

  bool HasSubmenu() const override { return bool(progressionBranch.startPoint); }
  void OnFirstFrame() override {
    DebugViewItemSubmenu::OnFirstFrame();
    for (Ref<ProgressionEvent> event = progressionBranch.startPoint; event;
         event = event->nextProgressionEvent)
      Add(itemTemplate, event->object->name).progressionEvent = event;
  }
};
COMPONENT(DebugViewItemProgressionEvent, DebugViewItemSubmenu) { FIELD(itemTemplate); }
COMPONENT(DebugViewItemProgressionBranch, DebugViewItemSubmenu) { FIELD(itemTemplate); }

void DebugViewItemProgressionEvent::OnFirstFrame() {
  DebugViewItemSubmenu::OnFirstFrame();
  if (!progressionEvent) return;
  for (const ProgressionEvent::ProgressionBranch& branch : progressionEvent->needsToBeCompletedBranches) {
    if (branch.startPoint) Add(itemTemplate, branch.startPoint->object->name).progressionBranch = branch;
  }
}

void DebugViewItemProgressionEvent::OnFrame() {
  if (!progressionEvent) return;
  const char* state = progressionEvent->active ? "A" : progressionEvent->completed ? "C" : "";
  SetLabel(progressionEvent->object->name + (HasSubmenu() ? " >> " : " ") + state);
}

void DebugViewItemProgressionEvent::Activate() {
  DebugViewItem::Activate();
  if (!progressionEvent) return;
  if (progressionEvent->checkPoint) GoToCheckpoint(*progressionEvent->checkPoint);
  progressionEvent->CompleteEvent(false);
  const SceneObject& lists = *DebugManager::Instance->mainList->transform->Parent()->object;
  if (const auto save = lists.GetComponentInChildren<DebugViewItemCreateCustomSave>(true))
    save->OnInitialized();
}

void DebugViewItemProgressionEvent::GoToCheckpoint(CheckPoint& checkPoint) {
  PlayerBehaviour& player = *PlayerBehaviour::Instance;
  player.transform->SetPosition(checkPoint.transform->Position());
  if (player.facingRight != checkPoint.playerFacingRight) player.FlipCharacter();
  if (!checkPoint.parentLevelArea) {
    Log::Error("Checkpoint should be parented under a Level Area!", &checkPoint);
  } else if (const auto areas = LevelAreaManager::Find(progressionEvent->object->GetScene()->name)) {
    areas->Initialize(checkPoint.levelArea());
  }
  GameManager::Instance->SetCheckPoint(checkPoint, checkPoint.levelArea(), progressionEvent->isSavePoint,
                                       progressionEvent->object->name);
}

class DebugViewItemSubmenuProgressionManager : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItemProgressionEvent> itemTemplate;
  Ref<ProgressionEventManager> progressionManger;

  bool HasSubmenu() const override {
    return progressionManger && progressionManger->transform->ChildCount() > 0;
  }
  void OnFirstFrame() override {
    DebugViewItemSubmenu::OnFirstFrame();
    if (!progressionManger) return;
    for (const Transform* child : progressionManger->transform->Children()) {
      if (const auto event = child->object->GetComponent<ProgressionEvent>())
        Add(itemTemplate, event->object->name).progressionEvent = event;
    }
  }
};
COMPONENT(DebugViewItemSubmenuProgressionManager, DebugViewItemSubmenu) { FIELD(itemTemplate); }

/// The root of the tree, which is built anew each time this entry is shown.
class DebugViewItemSubmenuProgression : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItemSubmenuProgressionManager> itemTemplate;

  bool HasSubmenu() const override { return !ProgressionEventManager::Instances.empty(); }
  void OnEnabled() override {
    DebugViewItemSubmenu::OnEnabled();
    DebugViewItemSubmenu::OnFirstFrame();
    StartRoutine(ShowProgressionEvents());
  }
  void OnDisabled() override { DestroyItems(); }

 private:
  Routine ShowProgressionEvents() {
    co_await NextFrame();
    if (!subList) co_return;
    for (const auto& [sceneName, manager] : *ProgressionEventManager::Instances)
      Add(itemTemplate, sceneName).progressionManger = manager;
  }
};
COMPONENT(DebugViewItemSubmenuProgression, DebugViewItemSubmenu) { FIELD(itemTemplate); }

}  // namespace VesperinYsra
