#pragma once

#include "game/scripting/EventAction.h"

namespace VesperinYsra {

/// An action that moves a thing, which the save remembers. After "Continue", what had arrived when she reached her
/// checkpoint is in its place at once. What moved later, or was still moving, begins again with her there, when the
/// picture comes. In a level that she has left and comes back to, all is in its place.
class MoveAction : public EventAction {
 public:
  void Activate(Ref<PlayerBehaviour> caller = nullptr) override { Start(false, caller); }
  void ActionCompleted() override;
  bool ShouldSerializeData() const override { return oneShot || MovesThings(); }
  void Serialize(SerializedDataContainer& container) override;

  /// False where it moves the player, or never ends: then it is an action like any other.
  virtual bool MovesThings() const { return true; }
  /// She has reached a checkpoint: what has arrived by now stays in its place.
  void SettleAtCheckpoint() { hasMovedSince = hasMovedSince && IsOnItsWay(); }
  /// What a step that is over has moved when it began. Nothing else follows again.
  static void RepeatOn(const Ref<GameAction>& target);
  /// Before a restored story switches such actions off: those that wait for the picture do their work at once.
  static void PutInPlaceBelow(const SceneObject& parent);

 protected:
  virtual Ref<Transform> MovedThing() const { return nullptr; }
  template <class T>
  static Ref<Transform> PlaceOf(const Ref<T>& thing) {
    return thing ? Ref<Transform>(thing->transform) : nullptr;
  }
  /// It may be under way and stand at a stop.
  virtual bool IsOnItsWay() const { return IsUnderWay(); }
  bool atOnce = false;  ///< in ActivationTime: put the thing in its place, without the way there

 private:
  void Start(bool isRepetition, Ref<PlayerBehaviour> caller = nullptr);
  void Restore(bool isRepetition);
  void EndWaiting();
  void BeginInPlace();
  void PutInPlace();
  Routine BeginWithPicture();

  bool hasMovedSince = false;  ///< since her latest checkpoint
  /// What followed it has happened: only moves follow again, and nothing a used one.
  bool isRepeated = false;
};

}  // namespace VesperinYsra
