#include <cstdio>
#include <exception>
#include <random>
#include <stdexcept>
#include <string_view>

#include "engine/app/Application.h"
#include "engine/app/Window.h"
#include "engine/base/Background.h"
#include "engine/math/Random.h"
#include "engine/platform/NativeDialog.h"
#include "engine/platform/Platform.h"
#include "engine/render/Screen.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Content.h"
#include "game/core/Manager.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/core/levels/StartAtCheckpoint.h"
#include "game/debug/menu/DebugManager.h"

using namespace VesperinYsra;

static constexpr const char* usage = R"(ysra            starts the game
ysra SCENE      starts it in a scene of content/scenes or tests/content/scenes
ysra SCENE at CHECKPOINT
ysra --debug …  starts it in debug mode (docs/debugging.md)
ysra --version
ysra --help

A level that is started by name has saves of its own, and never changes those of the game.
GAME_DATA=FOLDER keeps saves and preferences there; GAME_PLATFORM=Linux runs the desktop edition.
)";

/// The start screen goes on with the same drawing, once it has loaded.
static void ShowTitle() {
  engine::Color night = engine::Color::Black();
  engine::Content::FindColor("deep", night);
  if (const engine::Sprite* title = engine::Sprite::Named("menu/splash"))
    engine::Screen::ShowAtOnce(*title, night);
}

int main(int argc, char** argv) {
  if (argc > 1 && argv[1] == std::string_view("--debug")) {
    DebugManager::startsActive = true;
    --argc;
    ++argv;
  }
  const std::string_view first = argc > 1 ? argv[1] : "";
  if (first == "--version") {
    std::puts("Ysra " PROJECT_VERSION);
    return 0;
  }
  const bool hasCheckpoint = argc == 4 && argv[2] == std::string_view("at");
  if (first.starts_with('-') || (argc > 2 && !hasCheckpoint)) {
    std::fputs(usage, first == "--help" ? stdout : stderr);
    return first == "--help" ? 0 : 2;
  }
  try {
    if (argc > 1 && first != SceneLoadingManager::mainMenuSceneName)
      engine::Folders::SetData(engine::Folders::Data() / "started-by-name");
    if (!engine::Folders::LockData()) {
      throw std::runtime_error("Ysra is already running with the saves in " +
                               engine::Folders::Data().string());
    }
    engine::Application::Start({.title = "Ysra"});
    if (argc == 1) ShowTitle();
    engine::Window::SetIcon("textures/icon.png");
    engine::Random::Seed(std::random_device()());  // tests and plays keep the fixed seed
    // The scenes that plays and tests bring are started by name, too.
    if (argc > 1 && engine::Content::Find("scenes/" + std::string(first) + ".scene").empty())
      engine::Content::LayOver("tests/content");
    // A level loads behind a black screen, where a mistake would leave it.
    if (argc > 1) engine::Scenes::Inspect(first, [](const engine::Scene&) {});
    if (hasCheckpoint) {
      StartAtCheckpoint(argv[1], argv[3]);
    } else {
      Manager::StartGame(argc > 1 ? argv[1] : SceneLoadingManager::mainMenuSceneName);
    }
    engine::Application::Run();
    engine::Application::Close();
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    engine::Background::WaitForAll();  // it reads from statics that go when this returns
    engine::Folders::UnlockData();     // the message may stay open while the game is started again
    engine::NativeDialog::ShowError("Ysra", error.what());
    return 1;
  }
}
