/*
 * Moves a diary marker between hidden, visible and focused by sending its mover to the point that
 * the state's command names. AnimateState executes that command, SetState places the mover there
 * at once; both record the state even without a mover.
 */
#include "game/narrative/diary/Bookmark.h"

#include "engine/ui/RectTransform.h"
#include "game/circuits/movers/ConnectedObject.h"

namespace VesperinYsra {

RECORD(Bookmark) {
  FIELD(hideCommand);
  FIELD(showCommand);
  FIELD(focusCommand);
  FIELD(state);
}
RECORD(Postit, Bookmark) {}

Bookmark::Bookmark() {
  // Hidden gets point 0, Visible 1, Focused 2.
  for (const State each : {State::Hidden, State::Visible, State::Focused}) GetCommand(each).index = int(each);
}

ConnectedObjectCommand& Bookmark::GetCommand(State ofState) {
  return ofState == State::Hidden ? hideCommand : ofState == State::Visible ? showCommand : focusCommand;
}

void Bookmark::AnimateState(State newState) {
  state = newState;
  ConnectedObjectCommand& command = GetCommand(state);
  // Only showCommand needs a mover assigned; the others borrow it here, anew each time.
  command.connectedObject = ConnectedObject();
  if (command.connectedObject) command.Exec();
}

void Bookmark::SetState(State newState) {
  state = newState;
  const Ref<Circuit::ConnectedObject> mover = ConnectedObject();
  if (!mover) return;
  mover->PlaceOn(GetCommand(state).index);
  // A rectangle follows its transform only once it has been laid out.
  if (const Ref<RectTransform> rect = mover->Object->object->GetComponent<RectTransform>())
    rect->anchoredPosition = mover->Object->LocalPosition();
}

}  // namespace VesperinYsra
