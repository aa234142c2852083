#include "game/narrative/thoughts/Reminder.h"

#include "engine/object/TypeTable.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/narrative/thoughts/PlayingThoughtEvent.h"
#include "game/player/PlayerBehaviour.h"

namespace VesperinYsra {

COMPONENT(Reminder, Interactable) {
  FIELD(remark);
  FIELD(silence);
}

/// She stands or walks, and nobody talks: a line would cut that off, and a thought would take her hands off something.
static bool MayBeReminded() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  return player && player->StateUpdateAllowed() && player->currentState == player->groundState &&
         !DialogManager::Instance->IsConversing();
}

void Reminder::StartActivation(Ref<PlayerBehaviour>) {
  isHere = true;
  silentFor = 0;
}

void Reminder::OnFrame() {
  if (!isHere || !remark || remark->used) return;
  const bool isSaid = IsRemark(GameManager::Instance->CurrentPlayingEvent.As<PlayingEvent>());
  silentFor = isSaid ? 0 : silentFor + Time::Delta();
  if (silentFor < silence || !MayBeReminded()) return;
  const Ref<PlayingEvent> next = NextToSay();
  next->object->SetActive(true);
  next->Activate();
}

bool Reminder::IsRemark(const Ref<PlayingEvent>& other) const {
  const Ref<PlayingDialogEvent> own = remark.As<PlayingDialogEvent>(), talk = other.As<PlayingDialogEvent>();
  const Ref<PlayingThoughtEvent> thought = other.As<PlayingThoughtEvent>();
  return own ? talk && talk->groupID == own->groupID : thought && thought->IsNamedAfter(remark->object->name);
}

Ref<PlayingEvent> Reminder::NextToSay() const {
  for (const Ref<PlayingEvent>& event : SceneObject::FindAll<PlayingEvent>()) {
    const bool isToCome = (event->isTrigger || event->oneShot) && !event->used && event->IsEnabled();
    if (isToCome && IsRemark(event) && !event->GetComponentInParent<Reminder>()) return event;
  }
  return remark;
}

}  // namespace VesperinYsra
