#pragma once

#include <string>
#include <vector>

#include "game/frontend/framework/MainMenuView.h"
#include "game/services/movies/MovieName.h"

// The entries of the main menu that lead out of it. Each looks at the active profile when it first runs, and
// takes itself out of the menu where it makes no sense.

namespace engine {
class ScrollView;
}

namespace VesperinYsra {

class EventAction;

/// Goes on at the checkpoint of the active profile, or begins its story where there is none.
class MainMenuContinue : public MainMenuItem {
 public:
  static inline Ref<MainMenuContinue> Instance;
  void Select() override;
  void OnCreated() override { Instance = this; }
  void OnFirstFrame() override;
};

class MainMenuNewGame : public MainMenuItem {
 public:
  static inline Ref<MainMenuNewGame> Instance;
  void Select() override;
  void OnCreated() override { Instance = this; }
  void OnFirstFrame() override;
};

/// The bridge between the chapters, for who has finished the story.
class MainMenuChapterSelect : public MainMenuItem {
 public:
  SceneName chapterSelectScene;
  void Select() override;
  void OnFirstFrame() override;
};

class MainMenuCreateNewProfile : public MainMenuItem {
 public:
  void Select() override;
};

/// Phones end their programs themselves.
class MainMenuExitGame : public MainMenuItem {
 public:
  void Select() override;
  void OnFirstFrame() override;
};

// --- For the makers

/// One save file of a developer.
class MainMenuLoadCustomSave : public MainMenuItem {
 public:
  std::string fullPath;
  void Select() override;
};

/// A list of such files: those in a folder, and in the folders below it.
class MainMenuLoadCustomSaveChapter : public MainMenuView {
 public:
  Ref<MainMenuLoadCustomSave> loadCustomSaveMenuItem;
  std::string folderName;  ///< below the folder for custom saves

  void Show() override;
  void OnFirstFrame() override;

 protected:
  void IncrementIndex() override;
  void DecrementIndex() override;

 private:
  void ScrollToSelection();
  Ref<ScrollView> scrollArea;
};

/// Adds a scene and takes the start screen away, without any save.
class MainMenuPlayScene : public MainMenuItem {
 public:
  SceneName sceneName;
  void Select() override;

 private:
  Routine Play();
  bool startLoading = false;
};

/// A piece of the game to try out: a level with another one beside it.
class MainMenuPlayDemo : public MainMenuItem {
 public:
  SceneName sceneToLoad, extraScene;
  float fadeToBlackDuration = 3;  ///< real seconds, as the next two
  float loadingIndicatorFadeIn = 0.2f, loadingIndicatorFadeOut = 0.5f;
  Ref<Image> blackBackground;
  Ref<CanvasGroup> loadingIndicator;
  Ref<EventAction> startAmbianceEvent, stopAmbianceEvent;

  void Select() override;
  void OnFirstFrame() override;

 private:
  Routine Play();
};

/// Plays films, one after the other.
class MainMenuPlayMovie : public MainMenuItem {
 public:
  std::vector<MovieName> movieNames;
  void Select() override { StartRoutine(Play()); }

 private:
  Routine Play();
};

}  // namespace VesperinYsra
