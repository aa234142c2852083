/*
 * Names component types and one asset type with macros, along with some of their fields; the
 * counts in XboxLiveStatsManager, for one, are not named. The only logic is the title id check on
 * PS4TitleIds.
 */
#include "game/core/platforms/OtherPlatforms.h"

#include "engine/base/Strings.h"

#include <algorithm>

namespace VesperinYsra {

COMPONENT(GogGalaxyManager, Component) {}
COMPONENT(GogOverlay, Component) {}
COMPONENT(GogStatsAndAchievements, Component) {}
COMPONENT(SteamManager, Component) {}
COMPONENT(SteamOverlay, Component) {}
COMPONENT(SteamStatsAndAchievements, Component) {}
COMPONENT(Win10Manager, Component) {}
COMPONENT(XboxOneManager, Component) {}
COMPONENT(NintendoSwitchManager, Component) {}
COMPONENT(PS4Manager, Component) {}
COMPONENT(DeviceCompatibilityChecker, Component) {}
COMPONENT(PS4RegionalButtonSprite, Component) {}
COMPONENT(XboxLiveStatsManager, Component) {}

COMPONENT(SystemRequirementsManager, Component) {
  FIELD(errorCamera);
  FIELD(errorHeadline);
  FIELD(errorMessage);
  FIELD(exitText);
  FIELD(exitButton);
  FIELD(baseGameCheck);
}

COMPONENT(PS4SwapPositionsInAsia, Component) { FIELD(otherTransform); }

COMPONENT(XboxOneUserDisplayInfo, Component) {
  FIELD(gamerPicRawImage);
  FIELD(gameDisplayName);
  FIELD(canvasGroup);
}

COMPONENT(PluginVideoPlayer, Component) { FIELD(displayMaterial); }

RECORD(PS4TitleIds, Asset) { FIELD(asianTitleIds); }

bool PS4TitleIds::IsTitleIdForAsianTerritory(const std::string& titleId) const {
  // Each listed id is a prefix, compared without regard to case: ABCD matches abcd123, since
  // substr cuts the title to four characters. A shorter title such as abc stays whole and does not
  // match. An empty list gives false.
  return std::ranges::any_of(asianTitleIds, [&](const std::string& id) {
    return EqualsIgnoreCase(id, std::string_view(titleId).substr(0, id.size()));
  });
}

}  // namespace VesperinYsra
