#pragma once

#include <string>

#include "engine/math/Color.h"
#include "game/frontend/framework/MainMenuItem.h"

namespace engine {
class Image;
}

namespace VesperinYsra {

class MenuUIText;

/// A panel of the gallery: an achievement, and the artwork that it unlocks.
class MainMenuAchievement : public MainMenuItem {
 public:
  int id = 0;  ///< the artwork's number, from 1
  Ref<SceneObject> lockedGraphic, unlockedGraphic;
  Ref<Image> thumbnail;
  Ref<Button> artButton;
  Ref<SceneObject> notification;  ///< pulses until the artwork was seen
  /// Switched off in the template: they read their words when they are switched on.
  Ref<MenuUIText> textLocked, textTitle, textDescription;
  Color headlineColor, subtextColor;

  void SetPanel(int number, bool unlocked);
  /// Marks the artwork as seen.
  void SaveKey();
  static bool WasSeen(int number);
  /// In its own colours, or all in the regular one.
  void SetHighlighted(bool isHighlighted, Color regular);

 private:
  Routine NotificationIconPulse(Ref<Transform> icon);

  RoutineHandle pulse;
};

}  // namespace VesperinYsra
