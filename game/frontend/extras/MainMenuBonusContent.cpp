/*
 * Runs the gallery, whose Show and Hide each start a routine that closes the cover, changes what
 * is behind it and opens it again. Showing lists the picture files and spawns a panel for each
 * entry of artwork; hiding drops both. A chosen panel goes through Open to ShowHideArtView, which
 * loads the picture, fits it into the view and leaves it to Zoom. The opacity of artViewRoot
 * decides which of the two views gets the input. Panels, artwork and artworkSprites are matched by
 * order alone: panel 3 uses index 2 in both lists.
 */
#include "game/frontend/extras/MainMenuBonusContent.h"

#include <algorithm>
#include <cmath>

#include "engine/audio/AudioSource.h"
#include "engine/base/Log.h"
#include "engine/scene/Content.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/saves/SaveManager.h"
#include "game/frontend/extras/MainMenuAchievement.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

RECORD(MainMenuBonusContent::BonusArt) {
  FIELD(thumbnail);
  FIELD(achievement);
}
COMPONENT(MainMenuBonusContent, MainMenuView) {
  FIELD(header);
  FIELD(blackTexture);
  FIELD(BTScrollView);
  FIELD(BTArtView);
  FIELD(audioSource);
  FIELD(stopAmbience);
  FIELD(startAmbience);
  FIELD(labelNotification);
  FIELD(fadeTexture);
  FIELD(fadeTime);
  FIELD(backgroundRoot);
  FIELD(scrollSpeed);
  FIELD(scrollViewRoot);
  FIELD(scrollViewContent);
  FIELD(panelTemplate);
  FIELD(backButton);
  FIELD(notificationIconPulseSpeed);
  FIELD(artwork);
  FIELD(artViewRoot);
  FIELD(artViewContent);
  FIELD(artViewBackButton);
  FIELD(zoomButton);
  FIELD(zoomInSprite);
  FIELD(zoomOutSprite);
  FIELD(zoomOutPadding);
  FIELD(zoomTime);
  FIELD(zoomInScale);
  OPERATION(CloseArtView);
  OPERATION(ToggleZoom);
  STATE(isZoomedIn);
}

constexpr Vector2 middle{0.5f, 0.5f};

static void ActivateInMainMenu(const Ref<EventAction>& action) {
  if (action && SceneLoadingManager::IsInMainMenu()) GameAction::ActivateAllGameActions(action);
}

static void ShowButton(Button& button, bool show) {
  button.object->SetActive(show);
  button.interactable = show;
}

// Both are defined here because Picture holds unique_ptrs to Texture and Sprite, which the header
// only declares; deleting them needs the full types.
MainMenuBonusContent::MainMenuBonusContent() = default;
MainMenuBonusContent::~MainMenuBonusContent() = default;

void MainMenuBonusContent::OnCreated() {
  MainMenuView::OnCreated();
  Instance = this;
  rootView = artViewRoot->GetComponent<RectTransform>();
  artViewContentImage = artViewContent->GetComponent<Image>();
  artScrollView = artViewRoot->GetComponentInChildren<ScrollView>();
}

void MainMenuBonusContent::OnFirstFrame() {
  MainMenuView::OnFirstFrame();
  EnableDisableCanvasGroup(*scrollViewRoot, false);
  EnableDisableCanvasGroup(*artViewRoot, false);
  SetLabelNotification();
  if (parentMenuView) parentMenuView->RemoveOption(this);
}

void MainMenuBonusContent::EnableDisableCanvasGroup(CanvasGroup& group, bool on) const {
  group.alpha = on ? 1 : 0;
  // The header only changes its opacity, while the other groups also stop taking input when they
  // are hidden.
  if (&group != header.Get()) group.interactable = group.blocksTouches = on;
}

// --- Coming and going

void MainMenuBonusContent::Show() {
  // A repeated call ends here. The flag falls again as soon as Hide begins, not when the cover has
  // opened.
  if (std::exchange(isOpen, true)) return;
  object->SetActive(true);  // taking it out of its parent's options switched it off
  Restart(showOrHide, ShowBehindCover());
}

void MainMenuBonusContent::Hide(PostHideAction postHideAction) {
  if (!std::exchange(isOpen, false)) return;
  SetIsActive(false);
  Restart(showOrHide, HideBehindCover(std::move(postHideAction)));
}

Routine MainMenuBonusContent::ShowBehindCover() {
  co_await FadeCover(1);
  ActivateInMainMenu(stopAmbience);
  MainMenuView::Show();
  for (const std::string& path : Content::List(".jpg")) {
    if (path.starts_with(artworkPath)) artworkSprites.push_back({.path = path});
  }
  Restart(background, ScrollBackground());
  CloseArtView();
  // CloseArtView has just made the button pressable through ShowButton, so this must come after
  // it. The button stays off until the cover is gone.
  backButton->interactable = false;
  SpawnAchievementPanels();
  const GameSettings& settings = GameManager::GameSettings();
  // The two settings multiply: music at 0.5 and master at 0.8 play at 0.4.
  audioSource->volume = settings.MusicVolume() * settings.MasterVolume();
  audioSource->Play();
  co_await FadeCover(0);
  backButton->interactable = true;
}

Routine MainMenuBonusContent::HideBehindCover(PostHideAction postHideAction) {
  backButton->interactable = false;
  co_await FadeCover(1);
  audioSource->Stop();
  MainMenuView::Hide(std::move(postHideAction));
  // The image lets go of its sprite before the list that owns the sprite is cleared.
  artViewContentImage->sprite = nullptr;
  artworkSprites.clear();
  Scenes::ReleaseUnusedAssets();
  background.Stop();
  EnableDisableCanvasGroup(*scrollViewRoot, false);
  DestroyAchievementPanels();
  // Saves once for a whole visit, and only if SaveKey recorded something. The label is worked out
  // again because the last new artwork may have been seen.
  if (std::exchange(newArtViewed, false)) {
    SaveManager::Instance->SaveBackupData();
    SetLabelNotification();
  }
  co_await Seconds(fadeDuration, Time::RealClock());
  // The next Show switches it on again, by way of CloseArtView.
  backButton->object->SetActive(false);
  ActivateInMainMenu(startAmbience);
  co_await FadeCover(0);
}

Routine MainMenuBonusContent::FadeCover(float target) {
  return Tween(fadeTime, Time::UnscaledClock(), [this, start = fadeTexture->alpha, target](float progress) {
    fadeTexture->alpha = SmoothStep(start, target, progress);
  });
}

Routine MainMenuBonusContent::ScrollBackground() {
  for (;;) {
    const double now = Time::RealNow();
    // Only the fraction of a repeat matters. It is taken in double, because a float would lose
    // precision as the clock grows. A speed of 0.25 at 10 seconds gives 2.5 repeats and an offset
    // of 0.5.
    const auto offset = [now](float speed) { return float(std::fmod(double(speed) * now, 1)); };
    backgroundRoot->material->SetTextureOffset("_MainTex", {offset(scrollSpeed.x), offset(scrollSpeed.y)});
    co_await NextFrame();
  }
}

void MainMenuBonusContent::SetBackgroundValues() {
  const Vector2 area = backgroundRoot->GetRect()->Area().Size(),
                tile = backgroundRoot->sprite->texture->Size();
  // An area 1920 wide with a tile 256 wide gives 7.5 repeats across.
  backgroundRoot->material->SetTextureScale("_MainTex", {area.x / tile.x, area.y / tile.y});
  backgroundRoot->material->SetTextureOffset("_MainTex", {});
}

// --- The list

void MainMenuBonusContent::SpawnAchievementPanels() {
  for (const BonusArt& art : artwork) {
    MainMenuAchievement& panel = CopyOf(*panelTemplate, scrollViewContent->transform);
    options.push_back(panel);
    // The size is read after the push, so the first panel gets number 1.
    panel.SetPanel(int(options.size()),
                   AchievementManager::Instance->CheckUnlockedAchievement(art.achievement));
  }
  UpdateStyles();
}

void MainMenuBonusContent::DestroyAchievementPanels() {
  // Walks a copy of the child list, since destroying a panel may change the original. It takes
  // every child of the content, whether or not it is among the options.
  for (Transform* panel : std::vector(scrollViewContent->transform->Children())) {
    Destroy(Ref<SceneObject>(panel->object));
  }
  options.clear();
  selectedItemIndex = 0;
}

// With touch input each panel counts as highlighted, otherwise just the selected one. The list
// then scrolls along with the selection.
void MainMenuBonusContent::UpdateStyles() {
  if (options.empty()) return;
  const bool isTouched = InputManager::Instance->IsUsingTouchInput();
  for (const Ref<MainMenuItem>& option : options) {
    const bool isHighlighted = isTouched || option == SelectedItem();
    option.As<MainMenuAchievement>()->SetHighlighted(isHighlighted, regularFontStyle.color);
  }
  // The first panel scrolls to 1 and the last to 0: index 1 of 5 is 0.25 of the way down, so the
  // position is 0.75. Fewer than two panels would divide by zero.
  const float down = options.size() < 2 ? 0 : float(selectedItemIndex) / float(options.size() - 1);
  scrollViewRoot->GetComponent<ScrollView>()->SetScrollPosition({0, 1 - down});
}

// Looks for an artwork that is unlocked but not yet seen, and stops at the first one. Locked
// artwork doesn't count.
void MainMenuBonusContent::SetLabelNotification() {
  bool hasNew = false;
  for (size_t i = 0; i < artwork.size() && !hasNew; ++i) {
    hasNew = AchievementManager::Instance->CheckUnlockedAchievement(artwork[i].achievement) &&
             !MainMenuAchievement::WasSeen(int(i) + 1);
  }
  labelNotification->SetActive(hasNew);
}

// --- Input

bool MainMenuBonusContent::ShowsArt() const { return artViewRoot->alpha != 0; }

// While an artwork shows, the selection in the hidden list stays where it is.
void MainMenuBonusContent::IncrementIndex() {
  if (!ShowsArt()) MainMenuView::IncrementIndex();
}

void MainMenuBonusContent::DecrementIndex() {
  if (!ShowsArt()) MainMenuView::DecrementIndex();
}

void MainMenuBonusContent::SelectInputActions() {
  if (const auto panel = SelectedItem().As<MainMenuAchievement>()) Open(*panel);
}

// From the artwork this leads back to the list; from the list the base class handles it.
void MainMenuBonusContent::ExitInputActions() {
  ShowsArt() ? CloseArtView() : MainMenuView::ExitInputActions();
}

void MainMenuBonusContent::OnFrame() {
  MainMenuView::OnFrame();
  const InputManager& input = *InputManager::Instance;
  if (options.empty() || input.IsUsingTouchInput() || artViewRoot->alpha != 1) return;
  constexpr auto menu = InputManager::InputType::Menu;
  if (input.GetButtonDown(InputNames::zuvi, menu)) ToggleZoom();
  // The push is scaled by the frame's time, so a push of 1 held for half a second moves the
  // position by 0.5 at any frame rate.
  const Vector2 push{input.GetAxis(InputNames::horizontal, menu), input.GetAxis(InputNames::vertical, menu)};
  if (push != Vector2())
    artScrollView->SetScrollPosition(artScrollView->ScrollPosition() + push * Time::UnscaledDelta());
}

// --- The artwork

void MainMenuBonusContent::Open(MainMenuAchievement& panel) {
  // Presses are ignored while the gallery closes, while another artwork shows, and on a panel
  // whose unlocked graphic is off.
  if (!isOpen || ShowsArt() || !panel.unlockedGraphic->IsActiveInHierarchy()) return;
  panel.SaveKey();
  ShowHideArtView(true, panel.id);
}

void MainMenuBonusContent::ShowHideArtView(bool show, int id) {
  const Ref<Sprite> sprite = show ? LoadArtwork(id) : nullptr;
  // Checked before anything is switched, so a picture that can't be loaded leaves the list
  // showing.
  if (show && !sprite) return;
  // A zoom still running would scale the content on top of what is set below. Stopping it midway
  // leaves zoomButton off; SetZoomedIn turns it on again at the next opening.
  zoom.Stop();
  EnableDisableCanvasGroup(*scrollViewRoot, !show);
  EnableDisableCanvasGroup(*header, !show);
  ShowButton(*backButton, !show);
  EnableDisableCanvasGroup(*artViewRoot, show);
  ShowButton(*artViewBackButton, show);
  blackTexture->alpha = show ? BTArtView : BTScrollView;
  artViewContentImage->sprite = sprite;
  if (!show) return;
  SetZoomedIn(false);
  SetArtworkAndZoomOutScale();
}

// Keeps the texture and sprite in artworkSprites, so opening the same picture again in one visit
// doesn't read the file twice. A number outside the list, or a file that can't be read, is logged
// and gives null.
Ref<Sprite> MainMenuBonusContent::LoadArtwork(int id) {
  Picture* picture = id >= 1 && id <= int(artworkSprites.size()) ? &artworkSprites[size_t(id - 1)] : nullptr;
  if (picture && !picture->texture) picture->texture = Texture::Read(picture->path);
  if (!picture || !picture->texture) {
    Log::Error("content/" + std::string(artworkPath) + " has no picture number " + std::to_string(id), this);
    return nullptr;
  }
  if (!picture->sprite) picture->sprite = Sprite::Of(*picture->texture);
  return picture->sprite.get();
}

void MainMenuBonusContent::SetArtworkAndZoomOutScale() {
  const Vector2 size = artViewContentImage->sprite->textureRect.Size();
  artViewContent->size = size;
  // The smaller ratio makes the whole picture fit. In a view of 1920 by 1080 with a padding of 40,
  // a picture of 3000 by 2000 gets the smaller of 0.61 and 0.5, so 0.5.
  zoomOutScale = std::min((rootView->Width() - 2 * zoomOutPadding) / size.x,
                          (rootView->Height() - 2 * zoomOutPadding) / size.y);
  ScaleArtwork(zoomOutScale, middle);
}

void MainMenuBonusContent::ScaleArtwork(float scale, Vector2 scrollPosition) {
  artViewContent->transform->SetLocalScale({scale, scale, scale});
  // A scroll view knows nothing of scales: its content is a frame around the artwork, no smaller than the view.
  const Vector2 size = artViewContent->size * scale;
  // A picture of 3000 by 2000 at scale 0.5 covers 1500 by 1000, so in a view of 1920 by 1080 the
  // frame keeps the size of the view.
  artScrollView->content->size = {std::max(size.x, rootView->Width()), std::max(size.y, rootView->Height())};
  artScrollView->SetScrollPosition(scrollPosition);
}

void MainMenuBonusContent::ToggleZoom() {
  if (ShowsArt() && !zoom.IsRunning()) zoom = StartRoutine(Zoom());
}

Routine MainMenuBonusContent::Zoom() {
  zoomButton->interactable = false;
  // Counts from full size, or from the fitted scale if that is larger. With zoomInScale 1.5, a
  // fitted scale of 0.5 leads to 1.5 and one of 2 leads to 3.
  const float zoomedIn = std::max(zoomOutScale, 1.0f) * zoomInScale;
  const float from = isZoomedIn ? zoomedIn : zoomOutScale, to = isZoomedIn ? zoomOutScale : zoomedIn;
  // Zooming out starts from where the player has scrolled to, zooming in from the middle.
  const Vector2 position = isZoomedIn ? artScrollView->ScrollPosition() : middle;
  co_await Tween(zoomTime, Time::UnscaledClock(),
                 [&](float progress) { ScaleArtwork(SmoothStep(from, to, progress), position); });
  // Flips the state only after the last step, and makes the button pressable again.
  SetZoomedIn(!isZoomedIn);
}

void MainMenuBonusContent::SetZoomedIn(bool isIn) {
  isZoomedIn = isIn;
  zoomButton->GetComponent<Image>()->sprite = isIn ? zoomOutSprite : zoomInSprite;
  zoomButton->interactable = true;
}

}  // namespace VesperinYsra
