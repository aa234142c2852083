// Entries of the debug menu that play the films.

#include <filesystem>

#include "engine/object/TypeTable.h"
#include "engine/platform/Platform.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/debug/menu/DebugViewItemSubmenu.h"
#include "game/debug/menu/DebugViewList.h"
#include "game/frontend/start/StartScreenManager.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"

namespace VesperinYsra {

/// Starts its film, or stops the one that plays.
class DebugViewItemPlayMovie : public DebugViewItem {
 public:
  std::string movieName;

  void Activate() override {
    DebugViewItem::Activate();
    GraphicsManager& overlay = *GraphicsManager::Instance;
    if (overlay.moviePlayer->isPlaying) return overlay.moviePlayer->StopMovie();
    if (StartScreenManager::Instance) StartScreenManager::Instance->StopMenuMusicAndAmbiance();
    overlay.PlayMovie(movieName, PlaybackFinishedCallBack);
  }
  static void PlaybackFinishedCallBack() {
    if (StartScreenManager::Instance) StartScreenManager::Instance->StartMenuMusicAndAmbiance();
  }
};
COMPONENT(DebugViewItemPlayMovie, DebugViewItem) { FIELD(movieName); }

class DebugViewItemSubmenuPlayMovies : public DebugViewItemSubmenu {
 public:
  Ref<DebugViewItemPlayMovie> itemTemplate;

  void Expand() override {
    ExpandWith([this] {
      const std::filesystem::path folder = Folders::Content() / "Movies" / GamePlatform::GetMoviesFolder();
      for (const std::filesystem::path file : MultiPlatformIO::Directory::GetFiles(folder))
        Add(itemTemplate, file.stem()).movieName = file.stem();
    });
  }
};
COMPONENT(DebugViewItemSubmenuPlayMovies, DebugViewItemSubmenu) { FIELD(itemTemplate); }

}  // namespace VesperinYsra
