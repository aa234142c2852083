#pragma once

#include <string>
#include <vector>

#include "game/narrative/dialogue/PlayingEvent.h"

namespace engine {
class Sprite;
}

namespace VesperinYsra {

class ThoughtText;

/// Ysra stands still and thinks. Its pages are those of the first thought whose ID its object's name contains.
class PlayingThoughtEvent : public PlayingEvent {
 public:
  struct ThoughtEventPart {
    int whenPageAppears = 0;  ///< from 0; the number of pages means the end
    Ref<EventAction> eventActionsObject;
  };

  Ref<Sprite> portraitSprite;
  std::vector<std::string> thoughts;  ///< the pages, where the language has none
  std::vector<ThoughtEventPart> thoughtEvents;

  bool IsNamedAfter(const std::string& id) const { return object->name.find(id) != std::string::npos; }
  void LoadLanguage() override;
  void StartPlayEvent() override;
  void ActionCompleted() override;
  std::string ToString() const { return "PlayingThoughtEvent"; }

  void OnDestroyed() override;

 private:
  void HandleLineSwitched(int currentLine);
  void HandleTextIsFinished(ThoughtText& thought);
  void CheckForAction(int currentLine);
  void LeaveBox();

  Ref<ThoughtText> box;  ///< while it shows this thought
};

}  // namespace VesperinYsra
