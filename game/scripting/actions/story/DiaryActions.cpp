// Actions on the diary, on documents and on the gallery of verdicts.

#include <algorithm>

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentNames.h"
#include "engine/scene/ObjectBuilder.h"
#include "engine/scene/Scene.h"
#include "game/core/saves/SaveManager.h"
#include "game/core/saves/SceneRestore.h"
#include "game/narrative/diary/Diary.h"
#include "game/narrative/reader/ReadingUI.h"
#include "game/scripting/EventAction.h"
#include "game/services/achievements/AchievementManager.h"
#include "game/world/props/BrandingGalleryItem.h"

namespace VesperinYsra {

static bool IsCollected(const std::string& collectableName) {
  return std::ranges::count(FindDiary()->CollectiblesTab()->GetUnlockedEntries(), collectableName) > 0;
}

// --- The names in the book

static constexpr const char *pageKind = "diary page", *keepsakeKind = "keepsake";
using DiaryPageName = ContentName<&pageKind>;
using KeepsakeName = ContentName<&keepsakeKind>;

template <class Page, class AddNames>
static std::vector<std::string> NamesInDiary(AddNames addNames) {
  std::vector<std::string> names;
  for (const Ref<Page>& page : Template::Named("diary/Diary").GetComponentsInChildren<Page>(true))
    addNames(*page, names);
  return names;
}
static const ContentNames pages(pageKind, [](const Component*) {
  return NamesInDiary<StoryPage>(
      [](const StoryPage& page, auto& names) { names.push_back(page.object->name); });
});
static const ContentNames keepsakes(keepsakeKind, [](const Component*) {
  return NamesInDiary<CollectablePage>([](const CollectablePage& page, auto& names) {
    for (const auto& each : page.collectables) {
      if (each.object) names.push_back(each.object->name);
    }
  });
});

// --- Actions

/// Works on the diary only once that is restored. Before, it would save an empty book over the player's.
class DiaryAction : public EventAction {
 protected:
  virtual void UseDiary() = 0;
  bool IsDiaryRestored() const {
    return !SceneRestore::IsPending(object->GetScene()->name) || SceneRestore::IsFinishing();
  }

 private:
  void ActivationTime() final {
    if (IsDiaryRestored()) return UseDiary();
    SceneRestore::Defer(*this, [this] { UseDiary(); });
  }
};
COMPONENT(DiaryAction, EventAction) {}

class EventAction_DiaryEntry : public DiaryAction {
 public:
  enum class Action { UnlockPage = 0, EnableBookmark = 1, DisableBookmark = 2 };

  DiaryPageName diaryPage;
  Action action = Action::UnlockPage;

 private:
  void UseDiary() override {
    GraphicsManager& overlay = *GraphicsManager::Instance;
    switch (action) {
      case Action::UnlockPage:
        overlay.NewDiaryEntry(diaryPage);
        break;
      case Action::EnableBookmark:
        overlay.NewBookmarkEntry(diaryPage);
        break;
      case Action::DisableBookmark:
        overlay.RemoveBookmark(diaryPage);
        break;
      default:
        throw std::out_of_range("action");
    }
    SaveManager::Instance->SaveDiary();
    ActionCompleted();
  }
};
COMPONENT(EventAction_DiaryEntry, DiaryAction) {
  FIELD(diaryPage);
  FIELD(action);
}

/// Picks up a keepsake. For one that was found before it does nothing, and is never done.
class EventAction_CollectableEntry : public DiaryAction {
 public:
  Ref<SceneObject> collectableInteractable;  ///< hidden when it was found before
  Ref<SceneObject> collectableGraphics;      ///< hidden when it is picked up
  KeepsakeName collectableName;

  /// Each time: while its place was switched off, nobody looked.
  void OnEnabled() override { StartRoutine(HideIfFoundBefore()); }

 private:
  Routine HideIfFoundBefore() {
    co_await NextFrame();
    co_await Until([this] { return IsDiaryRestored(); });
    if (collectableInteractable && !wasPickedUp && IsCollected(collectableName))
      collectableInteractable->SetActive(false);
  }
  void UseDiary() override {
    if (IsCollected(collectableName)) return EndUnfinished();
    wasPickedUp = true;
    if (collectableGraphics) collectableGraphics->SetActive(false);
    GraphicsManager::Instance->NewCollectable(collectableName);
    if (AchievementManager::Instance) AchievementManager::Instance->RegisterCollectedMemento();
    SaveManager::Instance->SaveCollectables();
    ActionCompleted();
  }

  bool wasPickedUp = false;
};
COMPONENT(EventAction_CollectableEntry, DiaryAction) {
  FIELD(collectableInteractable);
  FIELD(collectableGraphics);
  FIELD(collectableName);
}

class EventAction_CollectableCheck : public DiaryAction {
 public:
  KeepsakeName collectableName;
  GameFlow::GameActions isCollectedActions, notCollectedActions;

 private:
  void UseDiary() override {
    ActivateAllGameActions(IsCollected(collectableName) ? isCollectedActions : notCollectedActions);
    ActionCompleted();
  }
  GameFlow::GameActions AlsoStarts() const override {
    return GameFlow::Joined(isCollectedActions, notCollectedActions);
  }
};
COMPONENT(EventAction_CollectableCheck, DiaryAction) {
  FIELD(collectableName);
  FIELD(isCollectedActions);
  FIELD(notCollectedActions);
}

/// Whether the diary can be opened. It is not saved.
class EventAction_EnableDisableDiary : public EventAction {
 public:
  bool activate = false;

 protected:
  void ActivationTime() override {
    FindDiary()->isAccessible = activate;
    ActionCompleted();
  }
};
COMPONENT(EventAction_EnableDisableDiary, EventAction) { FIELD(activate); }

/// Shows the verdicts of this profile, in the order in which it had them.
class EventAction_InitializeBrandingGallery : public EventAction {
 public:
  std::vector<Ref<BrandingGalleryItem>> galleryItems;

 protected:
  void ActivationTime() override {
    const SaveSlot* slot = SaveManager::Instance->ActiveSaveSlot();
    for (size_t i = 0; i < galleryItems.size(); ++i) {
      if (slot && i < slot->unlockedBrandings.size()) {
        galleryItems[i]->Setup(GameManager::JudgementResult(slot->unlockedBrandings[i]));
      } else {
        galleryItems[i]->Disable();
      }
    }
    ActionCompleted();
  }
};
COMPONENT(EventAction_InitializeBrandingGallery, EventAction) { FIELD(galleryItems); }

/// Opens or closes a document, in the reader above it or else in that of the scene. Never done.
class EventAction_ReadingController : public EventAction {
 public:
  Ref<Reading> reading;
  bool activationState = false;  ///< true opens

  bool EverCompletes() const override { return false; }

 protected:
  void ActivationTime() override {
    Ref<ReadingUI> reader = reading ? reading->GetComponentInParent<ReadingUI>() : nullptr;
    if (!reader) reader = ReadingUI::Instances[object->GetScene()->name];
    if (reader) activationState ? reader->StartReading(reading) : reader->StopReading();
  }
};
COMPONENT(EventAction_ReadingController, EventAction) {
  FIELD(reading);
  FIELD(activationState);
}

}  // namespace VesperinYsra
