#pragma once

#include "game/narrative/dialogue/PlayingEvent.h"

namespace VesperinYsra {

/// An area in which she is reminded of a talk or a thought: once, when she has been here for a minute since it was last
/// said, whoever said it. One that is still to come by itself comes now, and is repeated a minute later.
class Reminder : public Interactable {
 public:
  Reminder() { isTrigger = true; }

  Ref<PlayingEvent> remark;  ///< the repetition
  float silence = 60;        ///< seconds

  void StartActivation(Ref<PlayerBehaviour> caller) override;
  void StartActivationOnExit(Ref<PlayerBehaviour>) override { isHere = false; }
  void OnFrame() override;
  void OnDisabled() override { isHere = false; }

 private:
  bool IsRemark(const Ref<PlayingEvent>& other) const;
  Ref<PlayingEvent> NextToSay() const;

  bool isHere = false;
  float silentFor = 0;
};

}  // namespace VesperinYsra
