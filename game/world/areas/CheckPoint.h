#pragma once

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

class LevelArea;

/// A place to come back to. Whoever enters its trigger makes it the latest one, and the game is saved.
class CheckPoint : public Interactable {
 public:
  bool playerFacingRight = false;  ///< after coming back
  Ref<LevelArea> parentLevelArea;
  bool playerIsRestoredHere = false;  ///< arriving during the load is no progress

  /// The name of the area to start in, or "Missing Level Area".
  std::string levelArea() const;

  void OnCreated() override;
  void OnDestroyed() override;
  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;

 private:
  std::string Key() const;
  bool MaySave() const;  ///< not while a load runs
  void Save();
  Routine SaveAfterLoading();

  RoutineHandle saving;
};

}  // namespace VesperinYsra
