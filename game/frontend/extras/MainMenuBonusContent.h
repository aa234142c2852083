#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/frontend/framework/MainMenuView.h"
#include "game/services/achievements/AchievementManager.h"

namespace engine {
class AudioSource;
class RectTransform;
class ScrollView;
class Sprite;
class Texture;
}  // namespace engine

namespace VesperinYsra {

class MainMenuAchievement;

/// The gallery: a list with a panel for each achievement, and a view of the artwork that one unlocks. It
/// comes and goes behind a cover, and has a music of its own.
///
/// It stands among the options of its parent page only to know the way back. A control of its own opens it.
class MainMenuBonusContent : public MainMenuView {
 public:
  struct BonusArt {
    Ref<Sprite> thumbnail;
    AchievementManager::AchievementType achievement{};
  };

  static inline Ref<MainMenuBonusContent> Instance;
  static constexpr const char* artworkPath = "Bonus art";   ///< below content; sorted like `artwork`
  static constexpr const char* key = "Have seen Artwork_";  ///< with the number, a Persistent key

  void Show() override;
  void Hide(PostHideAction postHideAction = {}) override;
  /// Shows the artwork of an unlocked panel, which counts as seen from then on.
  void Open(MainMenuAchievement& panel);
  void ShowHideArtView(bool show, int id);
  void CloseArtView() { ShowHideArtView(false, 0); }
  void ToggleZoom();  ///< nothing while a zoom runs
  void SetLabelNotification();
  void SetBackgroundValues();  ///< one texel of the background for a unit
  void UpdateStyles() override;

  // Around both views.
  Ref<CanvasGroup> header, blackTexture;
  float BTScrollView = 0, BTArtView = 1;  ///< the opacity of blackTexture behind each view
  Ref<AudioSource> audioSource;
  Ref<EventAction> stopAmbience, startAmbience;
  Ref<SceneObject> labelNotification;  ///< "new", on the line that leads here
  Ref<CanvasGroup> fadeTexture;        ///< the cover
  float fadeTime = 0;                  ///< real seconds
  Ref<Image> backgroundRoot;
  Vector2 scrollSpeed;  ///< of its texture, in repeats a second

  // The list.
  Ref<CanvasGroup> scrollViewRoot;
  Ref<RectTransform> scrollViewContent;
  Ref<MainMenuAchievement> panelTemplate;
  Ref<Button> backButton;
  float notificationIconPulseSpeed = 1;  ///< ways in a real second
  std::vector<BonusArt> artwork;
  bool newArtViewed = false;  ///< since the gallery was opened

  // The artwork.
  Ref<CanvasGroup> artViewRoot;       ///< its opacity says which view shows
  Ref<RectTransform> artViewContent;  ///< inside the content of a scroll view
  Ref<Button> artViewBackButton, zoomButton;
  Ref<Sprite> zoomInSprite, zoomOutSprite;
  float zoomOutPadding = 0;  ///< units on each side
  float zoomTime = 0;        ///< real seconds
  float zoomInScale = 1;
  bool isZoomedIn = false;

  MainMenuBonusContent();
  ~MainMenuBonusContent() override;
  void OnCreated() override;
  void OnFirstFrame() override;
  void OnFrame() override;

 protected:
  void ExitInputActions() override;
  void SelectInputActions() override;
  void IncrementIndex() override;
  void DecrementIndex() override;

 private:
  /// Read when it is first opened: all of them together would take more memory than a level.
  struct Picture {
    std::string path;
    std::unique_ptr<Texture> texture;
    std::unique_ptr<Sprite> sprite;
  };

  Routine ShowBehindCover();
  Routine HideBehindCover(PostHideAction postHideAction);
  Routine FadeCover(float target);
  Routine ScrollBackground();
  void SpawnAchievementPanels();
  void DestroyAchievementPanels();
  void EnableDisableCanvasGroup(CanvasGroup& group, bool on) const;

  bool ShowsArt() const;
  Ref<Sprite> LoadArtwork(int id);
  void SetArtworkAndZoomOutScale();
  void ScaleArtwork(float scale, Vector2 scrollPosition);
  Routine Zoom();
  void SetZoomedIn(bool isIn);

  std::vector<Picture> artworkSprites;
  Ref<RectTransform> rootView;
  Ref<Image> artViewContentImage;
  Ref<ScrollView> artScrollView;
  float zoomOutScale = 1;
  bool isOpen = false;  ///< from the beginning of a show to the beginning of the hide
  RoutineHandle showOrHide, background, zoom;
};

}  // namespace VesperinYsra
