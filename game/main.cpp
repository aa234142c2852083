// build/ysra [SCENE]

#include <cstdio>
#include <exception>

#include "engine/platform/Application.h"
#include "engine/scene/Scene.h"
#include "game/FirstScene.h"

int main(int argc, char** argv) {
  try {
    engine::Application::Start({.title = "Ysra"});
    engine::Scenes::LoadNow(argc > 1 ? argv[1] : VesperinYsra::firstScene);
    engine::Application::Run();
    engine::Application::Close();
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
