#pragma once

#include <vector>

#include "engine/object/TypeTable.h"
#include "game/common/Engine.h"

namespace engine {
class Animator;
}

namespace VesperinYsra {

class GridNPC;
class NPCStateBase;
class StaticNPC;

/// Makes the figure of a member of the cast show what happens to him, so that no level has to wire it: his legs
/// follow his speed, whoever moves him, and while he is emptied he stays where he is, grey. It lies beside his
/// animator, on or below his StaticNPC.
class Person : public Component {
 public:
  AnimatorStateName restState = "Stand";  ///< what he does while he does not move; see docs/people.md
  AnimatorStateName carryState;           ///< of the layer Carry: how his far arm holds what he carries
  Ref<NPCStateBase> emptiedState;         ///< a hold for somebody who walks
  std::vector<Ref<SceneObject>> shownWhileFull;

  bool IsEmptied() const { return isEmptied; }
  void SetRestState(const std::string& state);

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnLateFrame() override;

 private:
  bool ShouldBeEmptied() const;
  bool IsBeingRestored() const;
  void SetEmptied(bool emptied);
  void StopWhatHeDoes(GridNPC& walker);
  void GoOn(GridNPC& walker);
  void ShowAtOnce();
  float LoopStart() const;  ///< differs from place to place, so that neighbours do not move alike
  void ShowColour(float amount);
  void ShowSpeed();

  Ref<StaticNPC> npc;
  Ref<Animator> animator;
  bool isEmptied = false;
  Ref<NPCStateBase> interrupted, beforeInterrupted;  ///< what he did when he was emptied, and before that
  bool wasOnlyLocked = false;                        ///< and full, when he was switched off
  float colour = 1;                                  ///< 0 is grey
  RoutineHandle fade;
  bool isShown = false;  ///< since he was switched on
  double shownSince = 0;
  Vector3 lastPlace;  ///< seen from his parent, so that being carried is no walk
  Ref<Transform> lastParent;
  float speed = 0;
};

}  // namespace VesperinYsra
