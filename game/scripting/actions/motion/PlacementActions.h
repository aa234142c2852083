#pragma once

#include "game/scripting/EventAction.h"

// Actions that put things in a place, below a parent, or the other way round. All but the one behind a fade
// complete at once.

namespace VesperinYsra {

class StaticNPC;

/// Puts an object on a marker; the player also into the level area that belongs there.
class EventAction_PlaceObjectAtPosition : public EventAction {
 public:
  bool usePlayer = false;
  bool detectLevelAreaFromGround = false;  ///< instead of the area above the marker
  bool detectIgnoredGround = false;        ///< also ground that she does not touch at present
  bool resetToIdle = false;                ///< ends all that she does, and every lock
  bool facingRight = false;
  Ref<SceneObject> obj;
  Ref<Transform> newPosition;
  bool useZPosition = true;

  bool FreesPlayer() const override { return usePlayer && resetToIdle; }

 private:
  void ActivationTime() override;
  void Place(Transform& placed) const;
  void PlacePlayer(PlayerBehaviour& player);
  void StartAreaOfMarker();
};

/// Locks the player, moves her behind a fade, and gives her back. Her level area stays as it is.
class EventAction_SwitchLocation : public EventAction {
 public:
  Ref<Transform> newPlayerPosition;
  bool useFading = true;
  float screenFadeOutDuration = 1, screenFadeInDuration = 1;  ///< seconds; they also pass without fading

 private:
  void ActivationTime() override { StartRoutine(TransportPlayer()); }
  Routine TransportPlayer();
};

/// Below a parent, a body is kinematic; without one it is dynamic.
class EventAction_ParentObject : public EventAction {
 public:
  enum class ParentingAction { Parent = 0, Unparent = 1 };

  ParentingAction action = ParentingAction::Parent;
  Ref<Transform> obj, parent;

 private:
  void ActivationTime() override;
};

class EventAction_ParentPlayer : public EventAction {
 public:
  enum class ParentingAction { Parent = 0, Unparent = 1 };

  ParentingAction action = ParentingAction::Parent;
  Ref<Transform> obj;  ///< the new parent

  bool EverCompletes() const override { return action == ParentingAction::Unparent || obj; }

 private:
  void ActivationTime() override;
};

class EventAction_FlipObject : public EventAction {
 public:
  bool flipYsra = false;
  bool smoothFlip = true;  ///< she turns with her animation
  Ref<SceneObject> targetObject;

 private:
  void ActivationTime() override;
};

class EventAction_FlipNPC : public EventAction {
 public:
  enum class Action { Flip = 0, FaceYsra = 1, AlwaysFaceYsra = 2, StopFacingYsra = 3 };

  Ref<StaticNPC> npc;
  Action action = Action::Flip;

 private:
  void ActivationTime() override;
};

/// Sets the sign of an object's x scale.
class EventAction_FaceDirection : public EventAction {
 public:
  Ref<Transform> character;
  bool faceRight = true;

 private:
  void ActivationTime() override;
};

}  // namespace VesperinYsra
