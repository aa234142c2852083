#include "game/frontend/settings/MainMenuGamma.h"

#include "engine/object/TypeTable.h"
#include "engine/render/Camera.h"
#include "engine/ui/Controls.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/frontend/settings/SliderMenuItem.h"
#include "game/rendering/light/GammaCamera.h"

namespace VesperinYsra {

COMPONENT(MainMenuGamma, MainMenuView) {}

/// What the adjustment camera shows, by its name; none where there is no such camera.
template <class T>
static Ref<T> FindOnAdjustmentCamera(const char* name) {
  const GammaCamera* gamma = GammaCamera::Instance.Get();
  if (!gamma || !gamma->gammaAdjustmentCamera) return nullptr;
  const Ref<SceneObject> found = gamma->gammaAdjustmentCamera->GetTransform().Child(0).object->Find(name);
  return found ? found->GetComponentInChildren<T>(true) : nullptr;
}

static void SwitchMenuCamera(bool on) {
  if (!SceneLoadingManager::IsInMainMenu()) return;
  if (const Ref<SceneObject> camera = SceneObject::FindByTag("MenuCamera"))
    camera->GetComponent<Camera>()->SetEnabled(on);
}

void MainMenuGamma::Show() {
  if (parentMenuView) parentMenuView->SetIsActive(false);
  MainMenuView::Show();
  ShowAdjustmentView();
}

void MainMenuGamma::ShowAdjustmentView() {
  options.clear();
  if (const Ref<SliderMenuItem> slider = FindOnAdjustmentCamera<SliderMenuItem>("Gamma_slider"))
    options = {slider};
  if (GammaCamera* gamma = GammaCamera::Instance.Get()) gamma->ShowAdjustmentCamera();
  if (!backButton) {
    backButton = FindOnAdjustmentCamera<Button>("Back - button (Gamma)");
    if (backButton) backButton->Clicked.Add(this, &MainMenuView::TouchReturn);
  }
  SwitchMenuCamera(false);
}

void MainMenuGamma::Hide(PostHideAction postHideAction) {
  MainMenuView::Hide(std::move(postHideAction));
  if (parentMenuView) parentMenuView->SetIsActive(true);
  HideAdjustmentView();
}

/// The page below takes input since Hide: it may have been left already.
void MainMenuGamma::ShowPreviousView() {
  if (parentMenuView->IsActive()) parentMenuView->Show();
}

void MainMenuGamma::HideAdjustmentView() {
  SwitchMenuCamera(true);
  options.clear();
  if (GammaCamera* gamma = GammaCamera::Instance.Get()) gamma->HideAdjustmentCamera();
}

void MainMenuGamma::TouchSelect() {
  MainMenuView::TouchSelect();
  Show();
}

void MainMenuGamma::OnFrame() {
  MainMenuView::OnFrame();
  if (!options.empty() && !options.front()) {
    options.front() = FindOnAdjustmentCamera<SliderMenuItem>("Gamma_slider");
  }
}

}  // namespace VesperinYsra
