#include "tools/look/Tour.h"

#include <stdexcept>

#include "engine/app/Application.h"
#include "engine/platform/Platform.h"
#include "engine/render/DrawCost.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/scene/TextFile.h"
#include "game/core/Manager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/levels/StartAtCheckpoint.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateZuvi.h"
#include "game/world/areas/CheckPoint.h"
#include "game/zuvi/device/Zuvi.h"

using namespace VesperinYsra;

static constexpr double frameSeconds = 1 / 60.0;
/// For fades to end and the camera to arrive.
static constexpr double settlingSeconds = 4;

Tour::Tour(int width, int height) {
  Folders::SetData(saves.path);
  Application::Start({.width = width, .height = height, .showsWindow = false, .isPlay = true});
  DrawCost::SetCounting(true);
}

Tour::~Tour() { Application::Close(); }

std::vector<std::string> Tour::Scenes() {
  std::vector<std::string> names;
  const auto list = TextFile::Read("scenes/build-list");
  for (const TextLine& line : list->lines) names.emplace_back(line.text);
  return names;
}

std::vector<std::string> Tour::Checkpoints(const std::string& scene) {
  std::vector<std::string> names;
  engine::Scenes::Inspect(scene, [&](const Scene& sleeping) {
    for (const Ref<CheckPoint>& checkpoint : sleeping.FindAll<CheckPoint>())
      names.push_back(checkpoint->object->name);
  });
  if (names.empty()) names.emplace_back();
  return names;
}

void Tour::Wait(double seconds) {
  Screen::SetWatched(false);
  for (; seconds > 0; seconds -= frameSeconds) Application::RunFrame(frameSeconds);
}

void Tour::Begin(const std::string& name, const std::string& checkpoint) {
  if (Zuvi::Instance && Zuvi::Instance->IsAnimaVisionOn()) {
    PlayerBehaviour::Instance->zuviState->StopUsingZuvi(true);
    Wait(settlingSeconds);
  }
  constexpr int longestLoad = 60;  // seconds
  if (checkpoint.empty() && SceneLoadingManager::Instance)
    SceneLoadingManager::Instance->DestroyPlayerAndInGameCamera();
  checkpoint.empty() ? Manager::StartGame(name) : StartAtCheckpoint(name, checkpoint);
  for (int waited = 0;; ++waited) {
    Wait(1);
    const Ref<Scene> scene = engine::Scenes::Find(name);
    if (scene && scene->isLoaded && !SceneLoadingManager::IsLoadingOrFading) break;
    if (waited == longestLoad) throw std::runtime_error("the scene " + name + " does not come");
  }
  Wait(settlingSeconds);
}

void Tour::PutPlayerAt(Vector2 place) {
  PlayerBehaviour::Instance->transform->SetPosition(place);
  Wait(settlingSeconds);
}

bool Tour::OpenAnimaVision() {
  if (!PlayerBehaviour::Instance || !Zuvi::Instance) return false;
  Zuvi::Instance->Activate();
  PlayerBehaviour::Instance->zuviState->StartUsingZuvi();
  Wait(settlingSeconds / 2);
  DrawFrame();  // the first picture also draws the normal world, which then stands still
  return Zuvi::Instance->IsAnimaVisionOn();
}

void Tour::LoadAhead(const std::string& scene) {
  engine::Scenes::Load(scene, LoadMode::Add, true);
  Wait(settlingSeconds * 2);
}

void Tour::DrawFrame(double seconds) {
  Screen::SetWatched(true);
  Application::RunFrame(seconds);
  DrawCost::WaitForCard();
}

double Tour::Overdraw() { return DrawCost::ShadedPixels() / (double(Screen::Width()) * Screen::Height()); }
double Tour::TextureMegabytes() { return double(DrawCost::TextureBytes()) / 1e6; }
