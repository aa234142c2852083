/*
 * Saves the game's progress when something enters the checkpoint's trigger. While it exists, it is
 * registered with the GameManager under a key made of scene and object name. A save has to wait
 * until loading, fading and restoring are over, so OnTriggerEnter either saves at once or starts a
 * single routine that does it later.
 */
#include "game/core/levels/CheckPoint.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/Scene.h"
#include "game/core/GameManager.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SceneRestore.h"

namespace VesperinYsra {

COMPONENT(CheckPoint, Interactable) { FIELD(playerFacingRight); }

static const ContentRule<CheckPoint> liesInAnArea([](const CheckPoint& self, ContentReport& report) {
  for (const Transform* above = self.transform; above; above = above->Parent()) {
    if (above->object->GetComponent<LevelArea>()) return;
  }
  // Only scenes with a LevelAreaManager are held to this; others have no areas to start in. One
  // report is enough, so the first match returns.
  for (const SceneObject* root : self.object->GetScene()->Roots()) {
    if (root->GetComponentsInChildren<LevelAreaManager>(true).empty()) continue;
    return report.Add("it lies below no LevelArea, so \"Continue\" does not know in which area to start");
  }
});

// Object "Door" in scene "Cave" gives "Cave_Door", so names need to be unique only within a scene.
std::string CheckPoint::Key() const { return object->GetScene()->name + "_" + object->name; }

std::string CheckPoint::levelArea() const {
  return parentLevelArea ? parentLevelArea->object->name : "Missing Level Area";
}

void CheckPoint::OnCreated() {
  Interactable::OnCreated();
  parentLevelArea = GetComponentInParent<LevelArea>();
  GameManager* game = GameManager::Instance.Get();
  if (game && !game->RegisterCheckPoint(Key(), this)) {
    Log::Error(
        "Two checkpoints of this scene have the name " + object->name + ": only the first can be found again",
        this);
  }
}

void CheckPoint::OnDestroyed() {
  if (GameManager* game = GameManager::Instance.Get()) game->RemoveCheckPoint(Key(), *this);
  Interactable::OnDestroyed();
}

void CheckPoint::OnTriggerEnter(Collider2D& own, Collider2D& other) {
  Interactable::OnTriggerEnter(own, other);
  // A player who is put here by a restore sets off the trigger too, and that is no new progress.
  if (playerIsRestoredHere && SceneLoadingManager::IsLoadingOrFading) return;
  // The waiting routine will save anyway, so entering again does not start a second one.
  if (saving.IsRunning()) return;
  if (MaySave()) return Save();
  saving = StartRoutine(SaveAfterLoading());
}

bool CheckPoint::MaySave() const {
  return !SceneLoadingManager::IsLoadingOrFading && !SceneRestore::IsPending(object->GetScene()->name);
}

void CheckPoint::Save() {
  if (GameManager* game = GameManager::Instance.Get()) game->SetCheckPoint(this, levelArea(), true, "");
}

Routine CheckPoint::SaveAfterLoading() {
  co_await Until([this] { return MaySave(); });
  Save();
}

}  // namespace VesperinYsra
