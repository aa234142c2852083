#include "game/scripting/progression/ProgressionEvent.h"

#include "engine/base/Log.h"
#include "engine/base/Strings.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/Scene.h"
#include "game/core/GameManager.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/levels/LevelInfoResources.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/core/saves/SceneRestore.h"
#include "game/scripting/MoveAction.h"
#include "game/scripting/progression/ProgressionEventManager.h"
#include "game/services/achievements/AnalyticsManager.h"
#include "game/world/areas/CheckPoint.h"

namespace VesperinYsra {

RECORD(ProgressionEvent::ProgressionBranch) { FIELD(startPoint); }

COMPONENT(ProgressionEvent, ProgressionEventObject) {
  FIELD(isRoot);
  FIELD(isSavePoint);
  FIELD(completeCondition);
  FIELD(allMustBeCompleted);
  FIELD(needsToBeCompletedGA);
  FIELD(needsToBeCompletedBranches);
  FIELD(activateObjectsWhenActiveEvent);
  FIELD(enableObjectsWhenActiveEvent);
  FIELD(disableObjectsWhenActiveEvent);
  FIELD(activateObjectsWhenCompleted);
  FIELD(enableObjectsWhenCompleted);
  FIELD(disableObjectsWhenCompleted);
  FIELD(activateObjectsOnLoad);
  FIELD(checkPoint);
  FIELD(nextProgressionEvent);
  FIELD(gameStatesOnComplete);
  FIELD(gameStatesOnActive);
  FIELD(gameStatesOnLoad);
  FIELD(gameConditionsOnComplete);
  FIELD(gameConditionsOnActive);
  FIELD(gameConditionsOnLoad);
  FIELD(keyValueSettersOnComplete);
  FIELD(keyValueSettersOnActive);
  FIELD(keyValueSettersOnLoad);
  STATE(active);
  STATE(completed);
}

Global<std::string> ProgressionEvent::s_latestCompletedPEName;

namespace {

using Objects = std::vector<Ref<SceneObject>>;

void SwitchOn(const Objects& objects) {
  for (Ref<SceneObject> target : Objects(objects)) {
    if (!target) continue;
    target->SetActive(true);
    LevelArea::RecoverCollisionStateForObject(*target);
  }
}

void SwitchOff(const Objects& objects) {
  for (Ref<SceneObject> target : Objects(objects)) {
    if (!target) continue;
    MoveAction::PutInPlaceBelow(*target);
    target->SetActive(false);
  }
}

/// A link from an event to one that leads to it, as its next event or as the start of a branch.
struct Ring {
  ProgressionEvent* from;
  Ref<ProgressionEvent>* link;

  std::string Mistake() const { return "the story leads back to " + Quote((*link)->object->name); }
};

/// `isOnTheWay` knows every event that was looked at.
void FindRings(ProgressionEvent& event, std::map<ProgressionEvent*, bool>& isOnTheWay,
               std::vector<Ring>& rings) {
  isOnTheWay[&event] = true;
  std::vector<Ref<ProgressionEvent>*> links{&event.nextProgressionEvent};
  for (auto& branch : event.needsToBeCompletedBranches) links.push_back(&branch.startPoint);
  for (Ref<ProgressionEvent>* link : links) {
    if (!*link) continue;
    const auto known = isOnTheWay.find(link->Get());
    if (known == isOnTheWay.end()) {
      FindRings(**link, isOnTheWay, rings);
    } else if (known->second) {
      rings.push_back({&event, link});
    }
  }
  isOnTheWay[&event] = false;
}

std::vector<Ring> RingsBehind(const std::vector<Ref<ProgressionEvent>>& events) {
  std::map<ProgressionEvent*, bool> isOnTheWay;
  std::vector<Ring> rings;
  for (const Ref<ProgressionEvent>& event : events) {
    if (!isOnTheWay.contains(event.Get())) FindRings(*event, isOnTheWay, rings);
  }
  return rings;
}

const ContentSceneRule storyEnds([](const Scene& scene, ContentReport& report) {
  for (const Ring& ring : RingsBehind(scene.FindAll<ProgressionEvent>())) {
    const bool isNext = ring.link == &ring.from->nextProgressionEvent;
    report.AddFor(*ring.from, ring.Mistake(), isNext ? "nextProgressionEvent" : "needsToBeCompletedBranches");
  }
});

const ContentSceneRule stepsAreJoined([](const Scene& scene, ContentReport& report) {
  std::map<const ProgressionEvent*, const ProgressionEvent*> before;
  for (const Ref<ProgressionEvent>& step : scene.FindAll<ProgressionEvent>()) {
    before.emplace(step->nextProgressionEvent.Get(), step.Get());
    for (const auto& branch : step->needsToBeCompletedBranches)
      before.emplace(branch.startPoint.Get(), step.Get());
  }
  for (const Ref<ProgressionEventManager>& story : scene.FindAll<ProgressionEventManager>()) {
    const ProgressionEvent* above = nullptr;
    for (const Ref<ProgressionEvent>& step : story->GetComponentsInChildren<ProgressionEvent>(true)) {
      const auto earlier = before.find(step.Get());
      if (step->isRoot && earlier != before.end()) {
        report.AddFor(
            *step, Quote(earlier->second->object->name) + " leads to it: only a first step has isRoot=true",
            "isRoot");
      } else if (!above && !step->isRoot) {
        report.AddFor(*step, "the story begins with this step, the uppermost: it needs isRoot=true");
      } else if (!step->isRoot && earlier == before.end()) {
        report.AddFor(*above,
                      "no step leads to " + Quote(step->object->name) +
                          ": this one, or another, needs it as nextProgressionEvent",
                      "nextProgressionEvent");
      }
      above = step.Get();
    }
  }
});

}  // namespace

void ProgressionEvent::CutRings() {
  for (const Ring& ring : RingsBehind({this})) {
    Log::Error(ring.Mistake() + ", and ends here instead", ring.from);
    *ring.link = nullptr;
  }
}

void ProgressionEvent::OnEnabled() {
  if (completed) return;
  if (completeCondition == CompleteCondition::GameAction) {
    for (auto& needed : needsToBeCompletedGA) {
      if (needed) needed->ObjectIsCompleted.Add(this, &ProgressionEvent::HandleObjectIsCompleted);
    }
    return;
  }
  CutRings();
  for (ProgressionBranch& branch : needsToBeCompletedBranches) {
    if (!branch.startPoint) continue;
    branch.endPoint = FindEndPoint(branch.startPoint);
    branch.endPoint->ObjectIsCompleted.Add(this, &ProgressionEvent::HandleObjectIsCompleted);
  }
}

void ProgressionEvent::HandleObjectIsCompleted(ProgressionEventObject& done) {
  if (completed) return;
  if (SceneRestore::IsPending(object->GetScene()->name)) {
    return SceneRestore::Defer(*this, [this, done = Ref<ProgressionEventObject>(done)] {
      if (done) HandleObjectIsCompleted(*done);
    });
  }
  if (completeCondition == CompleteCondition::GameAction) {
    for (auto& needed : needsToBeCompletedGA) {
      if (needed) needed->ObjectIsCompleted.Remove(this, &ProgressionEvent::HandleObjectIsCompleted);
    }
  } else if (allMustBeCompleted) {
    done.ObjectIsCompleted.Remove(this, &ProgressionEvent::HandleObjectIsCompleted);
    if (!CheckForCompletedCondition(needsToBeCompletedBranches)) return;
  } else {  // the first branch wins
    for (ProgressionBranch& branch : needsToBeCompletedBranches) {
      if (!branch.endPoint) continue;
      branch.endPoint->ObjectIsCompleted.Remove(this, &ProgressionEvent::HandleObjectIsCompleted);
      if (branch.endPoint.Get() != &done) DeactivateProgressionEventsRecursively(branch.startPoint);
    }
  }
  CompleteEvent(false);
}

bool ProgressionEvent::CheckForCompletedCondition(const std::vector<ProgressionBranch>& branches) {
  for (const ProgressionBranch& branch : branches) {
    if (branch.endPoint && !branch.endPoint->completed) return false;
  }
  return true;
}

void ProgressionEvent::DeactivateProgressionEventsRecursively(Ref<ProgressionEvent> event) {
  for (; event; event = event->nextProgressionEvent) {
    event->active = false;
    if (event->completeCondition != CompleteCondition::BranchingProgressionEvent) continue;
    for (ProgressionBranch& branch : event->needsToBeCompletedBranches) {
      DeactivateProgressionEventsRecursively(branch.startPoint);
    }
  }
}

Ref<ProgressionEvent> ProgressionEvent::FindEndPoint(Ref<ProgressionEvent> start) {
  while (start->nextProgressionEvent) start = start->nextProgressionEvent;
  return start;
}

void ProgressionEvent::CompleteEvent(bool loadedFromFile) {
  const std::string name = object->name;
  Log::Info("Complete PE " + name + " --- fromSave = " + (loadedFromFile ? "True" : "False"));
  active = false;
  completed = true;
  if (loadedFromFile) {
    for (const Ref<GameAction>& target : activateObjectsWhenActiveEvent) MoveAction::RepeatOn(target);
  }
  SwitchOff(disableObjectsWhenCompleted);
  SwitchOn(enableObjectsWhenCompleted);
  TriggerActionsOnComplete();

  if (!loadedFromFile) {
    GameManager* game = GameManager::Instance.Get();
    const Ref<CheckPoint> latest = game ? game->LatestCheckPoint : nullptr;
    ActionCompleted();
    if (nextProgressionEvent) nextProgressionEvent->ActivateEvent(false);
    // A fork that ends with this event, or a next event that completes at once, has set a later one.
    if (checkPoint && game && game->LatestCheckPoint == latest)
      game->SetCheckPoint(checkPoint, checkPoint->levelArea(), isSavePoint, name);
    const Scene& scene = *object->GetScene();
    if (auto saves = SaveManager::Instance) {
      saves->MarkCompletedEvent(*this);
      saves->SaveProgression(scene.name, isSavePoint);
      auto manager = ProgressionEventManager::Of(scene.name);
      if (manager && manager->lastProgressionEvent.Get() == this) BeginNextLevel(scene);
    }
  }

  if (completeCondition != CompleteCondition::BranchingProgressionEvent) s_latestCompletedPEName = name;
  AnalyticsManager::SendEvent(name);
}

void ProgressionEvent::BeginNextLevel(const Scene& scene) {
  if (!SceneLoadingManager::Instance || !SceneLoadingManager::Instance->IsGameplayScene(scene.name)) return;
  const std::string next = SceneLoadingManager::Instance->levelInfoResources->GetNextLevelName(scene);
  auto nextManager = ProgressionEventManager::Of(next);
  // One that is still to be restored will see by itself that this story has ended.
  if (!nextManager || SceneRestore::IsPending(next)) return;
  nextManager->SetupInitialState();
  SaveManager::Instance->SaveProgression(next, isSavePoint);
}

void ProgressionEvent::ActivateEvent(bool fromSave) {
  Log::Info("Activate PE " + object->name + " --- fromSave = " + (fromSave ? "True" : "False"));
  active = !completed;  // the player may have run ahead of the story
  SwitchOn(enableObjectsWhenActiveEvent);
  SwitchOff(disableObjectsWhenActiveEvent);
  TriggerActionsOnActive();
  if (fromSave || completeCondition != CompleteCondition::BranchingProgressionEvent) return;
  for (ProgressionBranch& branch : needsToBeCompletedBranches) {
    if (branch.startPoint) branch.startPoint->ActivateEvent(false);
  }
}

void ProgressionEvent::TriggerActionsOnComplete() {
  GameAction::ActivateAllGameActions(activateObjectsWhenCompleted);
  GameFlow::ActivateFollowers(gameStatesOnComplete, gameConditionsOnComplete, keyValueSettersOnComplete);
}

void ProgressionEvent::TriggerActionsOnActive() {
  GameAction::ActivateAllGameActions(activateObjectsWhenActiveEvent);
  GameFlow::ActivateFollowers(gameStatesOnActive, gameConditionsOnActive, keyValueSettersOnActive);
}

void ProgressionEvent::TriggerActionsOnLoad() {
  GameAction::ActivateAllGameActions(activateObjectsOnLoad);
  GameFlow::ActivateFollowers(gameStatesOnLoad, gameConditionsOnLoad, keyValueSettersOnLoad);
}

}  // namespace VesperinYsra
