/*
 * Turns the entry of the player's legs into a saved checkpoint. On creation it registers with the
 * GameManager under its key, and it is removed under the same key when destroyed. An entry saves
 * at once if no load, fade or restore is in the way, and otherwise starts a routine that saves as
 * soon as they are over.
 */
#include "game/world/areas/CheckPoint.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/scene/Scene.h"
#include "game/core/GameManager.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SceneRestore.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

COMPONENT(CheckPoint, Interactable) { FIELD(playerFacingRight); }

// A "Gate" in the scene "Cave" gives "Cave_Gate". Neither name may change between registering and
// removal, or the entry is not found.
std::string CheckPoint::Key() const { return object->GetScene()->name + "_" + object->name; }

std::string CheckPoint::levelArea() const {
  // One that is still switched off has not looked for its area.
  const Ref<LevelArea> area = parentLevelArea ? parentLevelArea : GetComponentInParent<LevelArea>();
  return area ? area->object->name : "Missing Level Area";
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
  // A crate that falls in would put her there at the next "Continue".
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!player || player->legsCollider.Get() != &other) return;
  if (playerIsRestoredHere && SceneLoadingManager::IsLoadingOrFading) return;
  // One waiting save is enough if she steps out and in again.
  if (saving.IsRunning()) return;
  if (MaySave()) return Save();
  saving = StartRoutine(SaveAfterLoading());
}

bool CheckPoint::MaySave() const {
  // The end of the load is not enough: this scene's restore must not be pending either.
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
