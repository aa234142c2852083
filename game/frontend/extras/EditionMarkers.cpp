/*
 * Registers the marker types with their fields, and chooses the picture of the end screen.
 */
#include "game/frontend/extras/EditionMarkers.h"

#include "engine/object/TypeTable.h"
#include "game/services/localization/LocalizationManager.h"

namespace VesperinYsra {

COMPONENT(DemoObject, Component) {
  FIELD(steamDemo);
  FIELD(switchDemo);
  FIELD(ps4Demo);
  FIELD(conferenceDemo);
  FIELD(xboxDemo);
}
COMPONENT(ConDemo_BuildRestarter, Component) { FIELD(demoRestartTimeMin); }
COMPONENT(ConDemo_TrailerPlayer, Component) {
  FIELD(startScreenCanvas);
  FIELD(trailerName);
  FIELD(playAfter);
  FIELD(trailerIsPlaying);
}
COMPONENT(NonDemoObject, Component) {}
COMPONENT(SteamDemo_Ending, Component) {}
COMPONENT(SwitchDemo_EndScreen, Component) {
  FIELD(japaneseImage);
  FIELD(localizedImage);
}

void SwitchDemo_EndScreen::OnFirstFrame() {
  // An exact comparison: every other language name gets the localized picture. The choice is made
  // once, so a later change of language does not swap the pictures.
  const bool isJapanese = LocalizationManager::Instance->currentLanguage.name == "Japanese";
  japaneseImage->SetActive(isJapanese);
  localizedImage->SetActive(!isJapanese);
}

}  // namespace VesperinYsra
