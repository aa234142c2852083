/*
 * Runs the diary book: its tabs, its states, the turning leaf and the narration. Frames go to the
 * object of the active DiaryState, and SetActiveState changes that state. The pages are seen by
 * way of a picture: the current tab provides the content, RenderPages has diaryCamera draw it, and
 * the materials show quarters of that texture on the surfaces of the book. A change to the tab's
 * pages therefore shows only after RenderPages. Initialize has to come before any use of the book.
 */
#include "game/narrative/diary/Diary.h"

#include "engine/animation/AnimatorNeeds.h"
#include "engine/base/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/Redrawing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "game/core/GameManager.h"
#include "game/narrative/diary/DiaryCamera.h"
#include "game/narrative/diary/DiaryView.h"
#include "game/services/sound/SoundManager.h"

namespace VesperinYsra {

COMPONENT(DiaryTab, Component) {
  FIELD(titleText);
  STATE(activePageIndex);
  STATE(IsOpen);
  STATE(HasUnreadItems);
}

RECORD(Diary::AspectRatioSpecificDiaryScales) {
  FIELD(aspect);
  FIELD(diaryScale);
}

COMPONENT(Diary, Component) {
  FIELD(isAccessible);
  FIELD(startTab);
  FIELD(tabs);
  FIELD(book);
  FIELD(flippingPage);
  FIELD(animationPages);
  FIELD(diaryCamera);
  FIELD(leftPageTouchArea);
  FIELD(rightPageTouchArea);
  FIELD(aspectSpecificDiaryScales);
  FIELD(openingSettings);
  FIELD(closingSettings);
  FIELD(switchTabSettings);
  FIELD(flipPageSettings);
  FIELD(openDiarySound);
  FIELD(closeDiarySound);
  FIELD(flipPageSound);
  FIELD(cantFlipPageSound);
  OPERATION(ToggleNarration);
  OPERATION(DoneOpeningDiary);
  OPERATION(DoneClosingDiary);
  STATE(ActiveState);
  STATE(ActiveTabIndex);
  STATE(IsFlipping);
  STATE(IsPaused);
  STATE(isPlayingNarration);
}

namespace {

Ref<Animator> AnimatorOf(const Ref<SceneObject>& part) {
  return part ? part->GetComponent<Animator>() : nullptr;
}

AnimatorNeeds<Diary> bookNeeds([](const Diary& diary) { return AnimatorOf(diary.book); });
const AnimatorName openBook = bookNeeds.Parameter("OpenDiary");
const AnimatorName closeBook = bookNeeds.Parameter("CloseDiary");
AnimatorNeeds<Diary> pageNeeds([](const Diary& diary) { return AnimatorOf(diary.flippingPage); });
const AnimatorName flipForward = pageNeeds.Parameter("toNextPage");
const AnimatorName flipBackward = pageNeeds.Parameter("toPrevPage");

constexpr const char* pageShader = "Vesperin Ysra/UI/Diary";
/// Each quarter is read mirrored on both axes, from this corner; by PageType.
constexpr Vector2 quarterScale{-0.5f, -0.5f};
// Read as uv * scale + offset: for the first entry u runs from 1 to 0.5 and v from 0.5 to 0, which
// is one quarter of the texture, mirrored both ways.
constexpr Vector2 quarterOffsets[] = {{1, 0.5f}, {0.5f, 0.5f}, {1, 1}, {0.5f, 1}};
// Indices into animationPages, so the scene has to list the surfaces in this order.
enum Surface : size_t { leftPage, turningFront, rightPage, turningBack, surfaceCount };

void PlaySound(const std::string& event) {
  if (SoundManager* sound = SoundManager::Instance.Get()) sound->PlayGlobalEvent(event);
}

// ShowOnSurface indexes with at(), which throws if a surface is missing.
const ContentRule<Diary> hasSurfaces([](const Diary& self, ContentReport& report) {
  if (self.animationPages.size() < surfaceCount) report.Add("animationPages needs four surfaces");
});

}  // namespace

// --- Setting up

Diary::Diary() = default;
Diary::~Diary() = default;

void Diary::Initialize() {
  if (const Ref<CollectablesTab> tab = CollectiblesTab()) tab->Init();
  if (const auto tab = StoryTab()) tab->Init();
  CurrentTab = GetTab(startTab);
  InitAnimationObjects();
  InitRuntimeMaterialLibrary();
  // InitAnimationObjects has already reported a missing leaf, but cannot end this method, hence
  // the test.
  if (!flippingPage) return;
  const Canvas& canvas = *GraphicsManager::Instance->mainCanvas;
  for (const Ref<Renderer>& renderer : flippingPage->GetComponentsInChildren<Renderer>()) {
    renderer->sortingLayer = canvas.sortingLayer;
    // One below the canvas in the same layer, so that the canvas is drawn over the leaf.
    renderer->sortingOrder = canvas.sortingOrder - 1;
  }
}

void Diary::InitAnimationObjects() {
  bookController = AnimatorOf(book);
  pageController = AnimatorOf(flippingPage);
  if (book && flippingPage) return;
  Log::Error(book ? "Diary is missing flipping page, please assign one"
                  : "Cannot find diary controller, please assign one...",
             this);
  SetEnabled(false);
}

void Diary::InitRuntimeMaterialLibrary() {
  // One material for each PageType, differing only in the offset. Surfaces share them: at rest the
  // right page and the front of the leaf both use Forward.
  for (size_t type = 0; type < pageMaterials.size(); ++type) {
    pageMaterials[type] = std::make_unique<Material>(pageShader);
    pageMaterials[type]->SetTextureScale(DiaryCamera::textureProperty, quarterScale);
    pageMaterials[type]->SetTextureOffset(DiaryCamera::textureProperty, quarterOffsets[type]);
  }
  ShowOnSurface(leftPage, PageType::Backward);
  ShowOnSurface(turningFront, PageType::Forward);
  ShowOnSurface(rightPage, PageType::Forward);
  ShowOnSurface(turningBack, PageType::BackwardFlipping);
}

void Diary::SetDiaryObjectsForMobile() {
  if (aspectSpecificDiaryScales.empty()) return;
  const auto entry = std::ranges::find(aspectSpecificDiaryScales, GraphicsManager::GetAspectRatio(),
                                       &AspectRatioSpecificDiaryScales::aspect);
  if (entry == aspectSpecificDiaryScales.end()) return;
  for (Transform* part : {&book->GetTransform(), &flippingPage->GetTransform(), leftPageTouchArea->transform,
                          rightPageTouchArea->transform}) {
    // Multiplies the present scale, so this is to run once: a scale of 1.2 applied twice would
    // give 1.44.
    part->SetLocalScale(part->LocalScale() * entry->diaryScale);
  }
}

// --- Tabs and states

Ref<DiaryTab> Diary::GetTab(DiaryTabs kind) const {
  for (const Ref<DiaryTab>& tab : tabs) {
    // The word class is needed because Diary's own StoryTab() hides the type of that name.
    if (kind == DiaryTabs::Story && tab.As<class StoryTab>()) return tab;
    if (kind == DiaryTabs::Collectables && tab.As<CollectablesTab>()) return tab;
  }
  return nullptr;
}

int Diary::ActiveTabIndex() const {
  const auto current = std::ranges::find(tabs, CurrentTab);
  return current == tabs.end() ? -1 : int(current - tabs.begin());
}

void Diary::ChangeEntries(Ref<DiaryTab> newTab, const std::function<void()>& change) {
  // A load, or a script that counts real time, can end while the book is open.
  const bool isShown = CurrentTab && CurrentTab->IsOpen;
  if (isShown) {
    // These steps concern the old tab, and narration is stopped by the name of its active entry,
    // so they come before CurrentTab changes.
    TryStopNarration();
    AbortFlip();
    CurrentTab->StopRead();
    CurrentTab->CloseTab();
  }
  CurrentTab = newTab;
  change();
  if (!isShown) return;
  CurrentTab->OpenTab();
  RenderPages();
  GraphicsManager::Instance->diaryView->UpdateTitles();
  if (_activeState == DiaryState::Opened) CurrentTab->StartRead();
}

DiaryStateBase& Diary::StateOf(DiaryState state) {
  // Indexed by the value of DiaryState, so both must keep the same order.
  DiaryStateBase* const states[] = {&opening, &opened, &closing, &closed, &switchingTabs, &flipping};
  return *states[int(state)];
}

void Diary::SetActiveState(DiaryState state) {
  // OnExit still finds the old state in _activeState, OnEnter already the new one.
  StateOf(_activeState).OnExit();
  _activeState = state;
  StateOf(state).OnEnter();
}

void Diary::OnFrame() {
  if (GameManager::DiaryIsAccessible()) StateOf(_activeState).OnFrame();
}

void Diary::OnLateFrame() {
  if (GameManager::DiaryIsAccessible()) StateOf(_activeState).OnLateFrame();
  // After a drawing that left pictures out, or a lost device, the pages are drawn again each late
  // frame until a drawing is complete.
  const bool areOutdated = lacksPictures || devicesLostBefore != Redrawing::devicesLost;
  if (areOutdated && diaryCamera->target) RenderPages();
}

void Diary::Pause() {
  // A second Pause would overwrite the kept speeds with 0, and the book would stand still after
  // UnPause.
  if (IsPaused || _activeState == DiaryState::Closed) return;
  IsPaused = true;
  bookControllerSpeedBuffer = std::exchange(bookController->speed, 0);
  pageControllerSpeedBuffer = std::exchange(pageController->speed, 0);
}

void Diary::UnPause() {
  if (!IsPaused || _activeState == DiaryState::Closed) return;
  IsPaused = false;
  bookController->speed = bookControllerSpeedBuffer;
  pageController->speed = pageControllerSpeedBuffer;
  if (CurrentTab->IsOpen) RenderPages();  // the menu may have changed the language
}

// --- The book

void Diary::ShowOnSurface(size_t surface, PageType type) {
  animationPages.at(surface)->GetComponent<Graphic>()->material = pageMaterials[size_t(type)].get();
}

void Diary::RenderPages() {
  // Only the change of this counter matters: 3 before and 5 after makes lacksPictures true, and
  // OnLateFrame draws again.
  const unsigned leftOut = Redrawing::picturesLeftOut;
  // Taken before Draw, so that a loss during the drawing still counts as new.
  devicesLostBefore = Redrawing::devicesLost;
  diaryCamera->Draw();
  lacksPictures = Redrawing::picturesLeftOut != leftOut;
  // The camera has a new texture each time the book is opened.
  for (const auto& material : pageMaterials)
    material->SetTexture(DiaryCamera::textureProperty, diaryCamera->target);
}

void Diary::OpenBook() {
  bookController->SetTrigger(openBook);
  CurrentTab->OpenTab();
  RenderPages();
  PlaySound(openDiarySound);
}

void Diary::CloseBook() {
  TryStopNarration();
  PlaySound(closeDiarySound);
  AbortFlip();
  bookController->SetTrigger(closeBook);
  CurrentTab->CloseTab();
  CurrentTab->StopRead();
}

void Diary::ResetBook() {
  AbortFlip();
  for (const Ref<DiaryTab>& tab : tabs) tab->ResetPostits();
}

void Diary::AbortFlip() {
  // The stopped routine never gets to HideFlippingPage, so the leaf and the right page are put
  // back here.
  flip.Stop();
  flippingPage->SetActive(false);
  ShowOnSurface(rightPage, PageType::Forward);
}

// --- Turning a page

void Diary::KeepFlipping(int direction) {
  if (!IsFlipping()) FlipToPage(CurrentTab->activePageIndex + direction);
  // Speeds up with each call: at speed 1, acceleration 2 and a frame of 0.05 seconds it becomes
  // 1.1, kept between speed and maxSpeed of the settings.
  pageController->speed = Clamp(pageController->speed + Time::UnscaledDelta() * flipPageSettings.acceleration,
                                flipPageSettings.speed, flipPageSettings.maxSpeed);
}

void Diary::FlipToPage(int pageIdx) {
  // Beyond the first or last page there is nothing to turn, and the book goes to Opened.
  if (!CurrentTab->IsValidPageIndex(pageIdx)) return SetActiveState(DiaryState::Opened);
  // From here on pageIdx gives only the direction; FlipPage gets just the trigger.
  flip = StartRoutine(FlipPage(pageIdx < CurrentTab->activePageIndex ? flipBackward : flipForward));
}

Routine Diary::FlipPage(AnimatorName trigger) {
  // A finger turns pages while the book stays in the state Opened, so the read timer is moved on here.
  CurrentTab->StopRead();
  ShowFlippingPage(trigger);
  // normalizedTime passes 1 once the animation has run through. While Pause holds the speed at 0,
  // progress keeps its value and the routine waits.
  for (float progress = 0; progress <= 1;) {
    if (pageController->speed > 0) progress = pageController->GetState().normalizedTime;
    co_await NextFrame();
  }
  HideFlippingPage();
  // The state may have changed during the turn, so it is asked again before the read timer starts.
  if (_activeState == DiaryState::Opened) CurrentTab->StartRead();
}

void Diary::ShowFlippingPage(AnimatorName trigger) {
  TryStopNarration();
  flippingPage->SetActive(true);
  pageController->SetTrigger(trigger);
  CurrentTab->ShowPage(trigger.hash == flipBackward.hash ? -1 : 1);
  RenderPages();
  PlaySound(flipPageSound);
  // While the leaf turns, the right page shows another quarter; HideFlippingPage and AbortFlip
  // return it to Forward.
  ShowOnSurface(rightPage, PageType::ForwardFlipping);
}

void Diary::HideFlippingPage() {
  ShowOnSurface(rightPage, PageType::Forward);
  CurrentTab->UpdatePages();
  RenderPages();
  // The leaf goes last, when the pages beneath already have the new picture.
  flippingPage->SetActive(false);
}

// --- Narration

void Diary::ToggleNarration() {
  if (isPlayingNarration) return TryStopNarration();
  const std::string page = CurrentTab->GetActiveEntryName();
  if (page.empty()) return;  // an empty book, or the collectables
  PlaySound("Play_" + page);
  isPlayingNarration = true;
}

void Diary::TryStopNarration() {
  // The flag is cleared even where no SoundManager is left to be told.
  if (!std::exchange(isPlayingNarration, false) || !SoundManager::Instance) return;
  // The name is built from the entry active now, so narration has to be stopped before the page or
  // tab changes.
  SoundManager::Instance->SendActionOnGlobalEvent("Play_" + CurrentTab->GetActiveEntryName(),
                                                  Sound::Action::Stop);
}

}  // namespace VesperinYsra
