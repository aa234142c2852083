// The tips that teach using things, the diary, looking about and talking. Unless they say otherwise, a script
// shows and hides them.

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/narrative/dialogue/PlayingDialogEvent.h"
#include "game/narrative/tutorial/TutorialView.h"
#include "game/narrative/tutorial/Tutorial_Tip.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/world/IndicatorAction.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

/// Shows together with the sign over anything that can be used.
class Tutorial_Interact : public Tutorial_Tip {
 public:
  void OnFrame() override {
    // Before it looks at the sign, which the same press may have taken away.
    if (active && Pressed(InputNames::interact)) return Done();
    ShowIf(GraphicsManager::Instance->indicatorAction->showing);
  }
};
COMPONENT(Tutorial_Interact, Tutorial_Tip) {}

/// Waits until the diary can be opened and no other tip is read, and never comes to one who has opened it.
class Tutorial_Diary : public Tutorial_Tip {
 public:
  void Show() override {
    if (!wasOpened && !waiting.IsRunning()) waiting = StartRoutine(ShowInTime());
  }
  void Hide() override {
    waiting.Stop();
    Tutorial_Tip::Hide();
  }
  void OnFrame() override {
    if (active && Pressed(InputNames::pause)) return Done();  // bound to the same controls as "Menu"
    if (GameManager::InDiary() && !std::exchange(wasOpened, true)) Hide();
  }

 private:
  Routine ShowInTime() {
    co_await Until([] {
      return GameManager::DiaryIsAccessible() && !Zuvi::IsWorldWaiting() &&
             !TutorialView::Instance->currentTutorialTip;
    });
    Tutorial_Tip::Show();
  }

  bool wasOpened = false;
  RoutineHandle waiting;
};
COMPONENT(Tutorial_Diary, Tutorial_Tip) {}

class Tutorial_BalconyExit : public Tutorial_Tip {
 public:
  void OnFrame() override {
    if (active && Pressed(InputNames::back)) Done();
  }
};
COMPONENT(Tutorial_BalconyExit, Tutorial_Tip) {}

class Tutorial_BalconyMoveCursor : public Tutorial_Tip {
 public:
  void OnFrame() override {
    constexpr float clearPush = 0.5f;
    if (std::abs(Axis(InputNames::horizontal)) > clearPush ||
        std::abs(Axis(InputNames::vertical)) > clearPush)
      Done();
  }
};
COMPONENT(Tutorial_BalconyMoveCursor, Tutorial_Tip) {}

// --- Talks

/// Done when an answer is picked.
class Tutorial_ChooseReply : public Tutorial_Tip {
 public:
  Ref<PlayingDialogEvent> dialog;

  void Show() override {
    Tutorial_Tip::Show();
    dialog->DialogSwitched.RemoveAll(this);
    dialog->DialogSwitched.Add(this, [this](auto&&...) {
      dialog->DialogSwitched.RemoveAll(this);
      Done();
    });
    // A question that is withdrawn gets no answer.
    dialog->CompletionOfWhole().RemoveAll(this);
    dialog->CompletionOfWhole().Add(this, [this](auto&&...) { Hide(); });
  }
};
COMPONENT(Tutorial_ChooseReply, Tutorial_Tip) { FIELD(dialog); }
static const ContentRule<Tutorial_ChooseReply> hasQuestion([](const Tutorial_ChooseReply&,
                                                              ContentReport& report) {
  report.Need("dialog");
});

class Tutorial_RemainSilent : public Tutorial_ChooseReply {};
COMPONENT(Tutorial_RemainSilent, Tutorial_ChooseReply) {}

/// Shows in its area, and is done when the talk begins.
class Tutorial_Talk : public Tutorial_TipOnEntry {
 public:
  Ref<PlayingDialogEvent> dialog;

  void OnFirstFrame() override {
    Tutorial_TipOnEntry::OnFirstFrame();
    dialog->StartedPlaying.Add(this, [this](auto&&...) {
      StopListening();
      dialog->StartedPlaying.RemoveAll(this);
      Done();
    });
  }
};
COMPONENT(Tutorial_Talk, Tutorial_TipOnEntry) { FIELD(dialog); }
static const ContentRule<Tutorial_Talk> hasTalk([](const Tutorial_Talk&, ContentReport& report) {
  report.Need("dialog");
});

/// Done when any of its talks begins.
class Tutorial_Timer : public Tutorial_Tip {
 public:
  std::vector<Ref<PlayingDialogEvent>> dialogs;

  void OnFirstFrame() override {
    for (const Ref<PlayingDialogEvent>& dialog : dialogs)
      dialog->StartedPlaying.Add(this, [this](auto&&...) { OnTalkBegan(); });
  }

 private:
  void OnTalkBegan() {
    for (const Ref<PlayingDialogEvent>& dialog : dialogs) {
      if (dialog) dialog->StartedPlaying.RemoveAll(this);
    }
    Done();
  }
};
COMPONENT(Tutorial_Timer, Tutorial_Tip) { FIELD(dialogs); }

class Tutorial_Consequences : public Tutorial_Tip {};
COMPONENT(Tutorial_Consequences, Tutorial_Tip) {}

}  // namespace VesperinYsra
