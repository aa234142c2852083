// build/ysra [SCENE]

#include <cstdio>
#include <exception>

#include "engine/app/Application.h"
#include "game/core/Manager.h"
#include "game/core/levels/SceneLoadingManager.h"

using namespace VesperinYsra;

int main(int argc, char** argv) {
  try {
    engine::Application::Start({.title = "Ysra"});
    Manager::StartGame(argc > 1 ? argv[1] : SceneLoadingManager::mainMenuSceneName);
    engine::Application::Run();
    engine::Application::Close();
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
