/*
 * Builds a list of scenes and a list of languages and drives them by polling input each frame.
 * Until `started` is set, OnFrame waits for a button; after that it hands each frame to the list
 * named by activeMenuList, until a scene is chosen. Fades, loading and the intro are routines that
 * span many frames, and `wait`, `started` and `startingLevel` tell OnFrame what it may still do.
 * Entries keep the order of their sources, so one index serves both the text and the data behind
 * it.
 */
#include "game/frontend/start/StartMenu.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Text.h"
#include "game/common/InputNames.h"
#include "game/services/input/InputManager.h"
#include "game/services/localization/LocalizationManager.h"
#include "game/services/movies/MoviePlayer.h"

namespace VesperinYsra {

COMPONENT(StartMenu, Component) {
  FIELD(moviePlayer);
  FIELD(introMovieName);
  FIELD(skipButton);
  FIELD(selectLevelSound);
  FIELD(delayIntroMovieForSeconds);
  FIELD(fadeScreen);
  FIELD(fadeScreenTime);
  FIELD(startText);
  FIELD(fadeTime);
  FIELD(levelPicker);
  FIELD(languagePicker);
  FIELD(menuBackgrounds);
  FIELD(levelSelectBackgroundAlpha);
  FIELD(verticalSliceFontColor);
  FIELD(sceneNames);
  FIELD(levelsList);
  FIELD(menuOptionsTemplate);
  FIELD(startRect);
  FIELD(languageListParent);
  FIELD(languageTitle);
  FIELD(unselectedItemColor);
  FIELD(selectedItemColor);
  FIELD(activateObjectsOnNewGame);
  STATE(levelIndex);
  STATE(languageIndex);
  STATE(activeMenuList);
  STATE(started);
}

namespace {

constexpr auto menu = InputManager::InputType::Menu;
constexpr float sidewaysThreshold = 0.5f;
constexpr float levelRepeatDelay = 0.2f, languageRepeatDelay = 0.5f;  ///< seconds
constexpr float glideRate = 7;                                        ///< of the remaining way, in a second
constexpr float pauseAfterIntro = 0.1f;                               ///< seconds

const InputManager& Controls() { return *InputManager::Instance; }

// The share of the remaining way to cover in this frame: 0.02 s gives 0.14. From about 0.143 s on
// the clamp holds it at 1, so a slow frame lands on the target instead of passing it.
float GlideStep() { return Clamp01(glideRate * Time::Delta()); }

void Glide(const RectTransform& picker, const Text& entry) {
  Vector3 place = picker.transform->Position();
  place.y = Lerp(place.y, entry.transform->Position().y, GlideStep());
  picker.transform->SetPosition(place);
}

// The starting alpha is read when Fade is called, so a fade picks up from whatever the graphic
// shows at that moment.
Routine Fade(Ref<Graphic> graphic, float target, float seconds) {
  return Tween(seconds, [graphic, start = graphic->color.a, target](float progress) {
    graphic->color.a = Lerp(start, target, progress);
  });
}

}  // namespace

void StartMenu::OnFirstFrame() {
  for (const Ref<SceneObject>& sleeper : activateObjectsOnNewGame) sleeper->SetActive(false);
  for (const std::string& scene : sceneNames) {
    Text& entry = AddEntry(menuOptions, *levelsList->content, scene);
    if (menuOptions.size() == 1) entry.text = "New Game";
    if (scene.starts_with("VerticalSlice")) entry.color = verticalSliceFontColor;
  }
  for (const LocalizationManager::Language& language : *LocalizationManager::languages) {
    Text& entry = AddEntry(languageOptions, *languageListParent, language.ToString());
    if (language == LocalizationManager::Instance->currentLanguage) entry.color = {1, 1, 1, 0};
  }
}

Text& StartMenu::AddEntry(Entries& entries, const RectTransform& parent, const std::string& name) {
  Text& entry = CopyOf(*menuOptionsTemplate, parent.transform);
  entry.transform->SetLocalScale({1, 1, 1});
  entry.object->name = entry.text = name;
  entries.push_back(entry);
  return entry;
}

void StartMenu::OnFrame() {
  // This stands before the startingLevel check because the intro plays while that flag is set;
  // after it, the press could not end the movie.
  if (moviePlayer->isPlaying && Controls().GetButtonDown(InputNames::pause, menu)) moviePlayer->StopMovie();
  if (startingLevel) return;
  if (started) return activeMenuList == MenuList::Levels ? UpdateLevelList() : UpdateLanguageList();
  // `wait` lets one press start one BringMenuIn; without it, presses during the fades would start
  // more.
  if (wait || !Input::AnyButtonPressed()) return;
  wait = true;
  StartRoutine(BringMenuIn());
}

// --- The lists

void StartMenu::UpdateLevelList() {
  // Right leaves this list and left leaves the other, so a stick held to one side switches once
  // instead of flickering between them.
  if (Controls().GetAxis(InputNames::horizontal, menu) > sidewaysThreshold)
    return SwitchTo(MenuList::Language);
  if (menuOptions.empty()) return;
  const int last = int(menuOptions.size()) - 1;
  if (const int step = ReadStep(levelRepeatDelay)) {
    levelIndex += step;
    // The first entry maps to 1 and the last to 0: with five entries, index 1 gives 1 - 1/4 =
    // 0.75. A single entry would divide by zero.
    if (last > 0) scrollListTarget = {0, 1 - float(levelIndex) / float(last)};
  }
  levelIndex = std::clamp(levelIndex, 0, last);
  levelsList->SetScrollPosition(Lerp(levelsList->ScrollPosition(), scrollListTarget, GlideStep()));
  Glide(*levelPicker, *menuOptions[size_t(levelIndex)]);
  if (!Controls().GetButtonDown(InputNames::interact, menu)) return;
  wait = startingLevel = true;
  GetComponent<AudioSource>()->PlayOnce(selectLevelSound);
  StartRoutine(LoadLevel(sceneNames[size_t(levelIndex)]));
}

void StartMenu::UpdateLanguageList() {
  if (Controls().GetAxis(InputNames::horizontal, menu) < -sidewaysThreshold)
    return SwitchTo(MenuList::Levels);
  if (languageOptions.empty()) return;
  languageIndex =
      std::clamp(languageIndex + ReadStep(languageRepeatDelay), 0, int(languageOptions.size()) - 1);
  const Ref<Text> selected = languageOptions[size_t(languageIndex)];
  Glide(*languagePicker, *selected);
  if (!Controls().GetButtonDown(InputNames::interact, menu)) return;
  for (const Ref<Text>& entry : languageOptions)
    entry->color = entry == selected ? selectedItemColor : unselectedItemColor;
  // The index is passed on as it is, so GetLanguageFromIndex must count in the order of
  // LocalizationManager::languages, from which the entries were built.
  LocalizationManager::Instance->LoadLanguage(LocalizationManager::GetLanguageFromIndex(languageIndex).ID,
                                              false);
}

void StartMenu::SwitchTo(MenuList list) {
  activeMenuList = list;
  if (list == MenuList::Language) languageIndex = 0;
  levelPicker->object->SetActive(list == MenuList::Levels);
  languagePicker->object->SetActive(list == MenuList::Language);
}

// Turns a held stick into single steps. The first push counts at once, then waitForItemSwitch
// swallows input until ResumeSwitch clears it, so a delay of 0.2 s allows at most five steps a
// second. Both lists share the flag.
int StartMenu::ReadStep(float repeatDelay) {
  const float push = Controls().GetAxis(InputNames::vertical, menu);
  if (waitForItemSwitch || push == 0) return 0;
  waitForItemSwitch = true;
  CallLater(repeatDelay, &StartMenu::ResumeSwitch);
  return push < 0 ? 1 : -1;
}

// --- Coming and going

Routine StartMenu::BringMenuIn() {
  startText->GetComponent<Animator>()->SetEnabled(false);
  co_await Fade(startText, 0, fadeTime);
  co_await FadeLists(true);
  levelPicker->object->SetActive(true);
  wait = false;
}

Routine StartMenu::FadeLists(bool in) {
  // The fades start side by side and are waited for once; awaiting each in turn would bring the
  // entries in one after another.
  for (const Ref<Image>& sheet : menuBackgrounds)
    StartRoutine(Fade(sheet, in ? levelSelectBackgroundAlpha : 0, fadeTime));
  for (const Entries& entries : {menuOptions, languageOptions, Entries{languageTitle}}) {
    for (const Ref<Text>& entry : entries) StartRoutine(Fade(entry, in ? 1 : 0, fadeTime));
  }
  co_await Seconds(fadeTime);
  started = true;
}

// The load is started first and mayActivate set last, so loading can go on behind the fade and the
// intro. The name is taken by value because the routine still needs it after it has been
// suspended.
Routine StartMenu::LoadLevel(std::string sceneName) {
  asyncLoad = Scenes::Load(sceneName, LoadMode::Replace, true);
  levelPicker->object->SetActive(false);
  languagePicker->object->SetActive(false);
  StartRoutine(FadeLists(false));
  co_await Fade(fadeScreen, 1, fadeScreenTime);
  if (sceneName.starts_with("Level_1_1")) co_await PlayIntro();
  asyncLoad->mayActivate = true;
}

Routine StartMenu::PlayIntro() {
  co_await Seconds(delayIntroMovieForSeconds);
  skipButton->SetActive(true);
  moviePlayer->PlayMovie(introMovieName);
  co_await Until([this] { return !moviePlayer->isPlaying; });
  co_await Seconds(pauseAfterIntro);
}

}  // namespace VesperinYsra
