#pragma once

#include <string>
#include <vector>

#include "engine/math/Color.h"
#include "game/common/Engine.h"
#include "game/services/movies/MovieName.h"

namespace engine {
class AudioClip;
class Image;
class RectTransform;
class SceneOperation;
class ScrollView;
class Text;
}  // namespace engine

namespace VesperinYsra {

class MoviePlayer;

/// A plain start menu that needs nothing else of the front end: after any key, a list of scenes and a list of
/// languages. It loads a scene past the scene loader, and plays the intro itself.
class StartMenu : public Component {
 public:
  enum class MenuList { Levels = 0, Language = 1 };

  // The title. All times are seconds of game time.
  Ref<Text> startText;  ///< with an animator
  float fadeTime = 1;

  // The lists.
  std::vector<SceneName> sceneNames;  ///< the first one is offered as "New Game"
  Ref<ScrollView> levelsList;
  Ref<RectTransform> languageListParent;
  Ref<Text> languageTitle;
  Ref<Text> menuOptionsTemplate;
  Ref<RectTransform> levelPicker, languagePicker;  ///< frames that glide to the selected entry
  Ref<RectTransform> startRect;                    ///< not used
  std::vector<Ref<Image>> menuBackgrounds;
  float levelSelectBackgroundAlpha = 0.4f;
  Color verticalSliceFontColor{1, 1, 1, 0};
  Color unselectedItemColor, selectedItemColor;            ///< of the languages, once one is chosen
  std::vector<Ref<SceneObject>> activateObjectsOnNewGame;  ///< only switched off here

  // Into a level.
  Ref<AudioClip> selectLevelSound;
  Ref<Image> fadeScreen;
  float fadeScreenTime = 2;
  Ref<MoviePlayer> moviePlayer;
  MovieName introMovieName;
  float delayIntroMovieForSeconds = 3;
  Ref<SceneObject> skipButton;

  MenuList activeMenuList = MenuList::Levels;
  int levelIndex = 0, languageIndex = 0;
  bool started = false;  ///< the lists take input

  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  using Entries = std::vector<Ref<Text>>;

  Text& AddEntry(Entries& entries, const RectTransform& parent, const std::string& name);
  void UpdateLevelList();
  void UpdateLanguageList();
  void SwitchTo(MenuList list);
  int ReadStep(float repeatDelay);  ///< 1 for down, -1 for up, or 0
  void ResumeSwitch() { waitForItemSwitch = false; }
  Routine BringMenuIn();
  Routine FadeLists(bool in);
  Routine LoadLevel(std::string sceneName);
  Routine PlayIntro();

  Entries menuOptions, languageOptions;
  Vector2 scrollListTarget{0, 1};
  Ref<SceneOperation> asyncLoad;
  bool wait = false;  ///< the title goes out, or a level was chosen
  bool startingLevel = false;
  bool waitForItemSwitch = false;
};

}  // namespace VesperinYsra
