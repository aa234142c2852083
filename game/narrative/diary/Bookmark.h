#pragma once

#include "game/circuits/movers/ConnectedObjectCommand.h"

namespace VesperinYsra {

/// A marker that sticks out of the book. Its mover has a point for each state.
struct Bookmark {
  enum class State { Hidden = 0, Visible = 1, Focused = 2 };

  /// Unless the scene says otherwise, each leads to the point with its state's number. All three move the
  /// connected object of `showCommand`.
  ConnectedObjectCommand hideCommand, showCommand, focusCommand;
  State state = State::Hidden;

  Bookmark();

  void Hide() { AnimateState(State::Hidden); }
  void Show() { AnimateState(State::Visible); }
  void Focus() { AnimateState(State::Focused); }
  void AnimateState(State newState);
  /// At once.
  void SetState(State newState);
  ConnectedObjectCommand& GetCommand(State ofState);
  Ref<Circuit::ConnectedObject> ConnectedObject() const { return showCommand.connectedObject; }
};

/// The marker that every page has.
struct Postit : Bookmark {};

}  // namespace VesperinYsra
