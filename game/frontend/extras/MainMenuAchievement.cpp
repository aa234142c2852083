/*
 * Fills one panel of the gallery and keeps track of whether its artwork was seen. SetPanel comes
 * first, since it sets the number that the other steps rely on. A press of the art button goes to
 * the gallery's Open, which calls SaveKey back to record the view and end the pulse. The record is
 * kept by SaveManager, so it outlives the panel.
 */
#include "game/frontend/extras/MainMenuAchievement.h"

#include <algorithm>

#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/core/saves/SaveManager.h"
#include "game/frontend/extras/MainMenuBonusContent.h"
#include "game/frontend/framework/MenuWidgets.h"

namespace VesperinYsra {

COMPONENT(MainMenuAchievement, MainMenuItem) {
  FIELD(lockedGraphic);
  FIELD(unlockedGraphic);
  FIELD(thumbnail);
  FIELD(artButton);
  FIELD(notification);
  FIELD(textLocked);
  FIELD(textTitle);
  FIELD(textDescription);
  FIELD(headlineColor);
  FIELD(subtextColor);
  STATE(id);
}

constexpr float largestPulse = 1.2f, smallestPulse = 0.9f;

static MainMenuBonusContent& Gallery() { return *MainMenuBonusContent::Instance; }

// Number 7 gives "Have seen Artwork_7".
static std::string SeenKey(int number) { return MainMenuBonusContent::key + std::to_string(number); }

bool MainMenuAchievement::WasSeen(int number) {
  return SaveManager::Instance->GetValue(SeenKey(number), KeyValueData::KeyType::Persistent) != 0;
}

void MainMenuAchievement::SetPanel(int number, bool unlocked) {
  id = number;
  // Panel numbers count from 1 and the vector from 0; at() throws for a number without an entry.
  thumbnail->sprite = Gallery().artwork.at(size_t(id - 1)).thumbnail;
  // Number 7 gives "Ach_07t" and "Ach_07d", number 12 "Ach_12t" and "Ach_12d".
  const std::string textId = (id < 10 ? "Ach_0" : "Ach_") + std::to_string(id);
  textTitle->id = textId + "t";
  textDescription->id = textId + "d";
  artButton->Clicked.Add(this, [this] { Gallery().Open(*this); });
  if (WasSeen(id)) {
    notification->SetActive(false);
  } else {
    pulse = StartRoutine(NotificationIconPulse(notification->GetTransform()));
  }
  lockedGraphic->SetActive(!unlocked);
  unlockedGraphic->SetActive(unlocked);

  // Whoever knows the end of the story may read what is left to earn.
  const bool isRevealed = unlocked || std::ranges::any_of(SaveManager::Instance->masterSaveData.saveSlots,
                                                          &SaveSlot::isCompleted);
  // Has to follow the setting of the ids, which the texts need when they are switched on.
  textTitle->object->SetActive(isRevealed);
  textDescription->object->SetActive(isRevealed);
  textLocked->object->SetActive(!isRevealed);
  textComponent = (isRevealed ? textTitle : textLocked)->GetComponent<Text>();
}

void MainMenuAchievement::SaveKey() {
  // A second view changes nothing, and leaves newArtViewed alone so that closing the gallery
  // doesn't save needlessly.
  if (WasSeen(id)) return;
  SaveManager::Instance->SetKeyValue(SeenKey(id), 1, KeyValueData::KeyType::Persistent);
  Gallery().newArtViewed = true;
  notification->SetActive(false);
  pulse.Stop();
}

void MainMenuAchievement::SetHighlighted(bool isHighlighted, Color regular) {
  for (const Ref<Image>& image : GetComponentsInChildren<Image>()) {
    if (image->object->name != "Art button") image->color = isHighlighted ? headlineColor : regular;
  }
  for (const Ref<Text>& text : GetComponentsInChildren<Text>()) {
    const Color own = text->object->name == "Text (Title)" ? headlineColor : subtextColor;
    text->color = isHighlighted ? own : regular;
  }
}

// Runs until SaveKey stops it. Each leg starts from the scale the icon has, so the turns join
// without a jump; a speed of 2 makes a leg last half a second.
Routine MainMenuAchievement::NotificationIconPulse(Ref<Transform> icon) {
  for (bool grows = true;; grows = !grows) {
    const float start = icon->LocalScale().x;
    co_await Tween(1 / Gallery().notificationIconPulseSpeed, Time::UnscaledClock(), [&](float progress) {
      const float scale = SmoothStep(start, grows ? largestPulse : smallestPulse, progress);
      icon->SetLocalScale({scale, scale, scale});
    });
  }
}

}  // namespace VesperinYsra
