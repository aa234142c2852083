// Components that developers drop into test scenes. Nothing in the game refers to them.

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Screen.h"
#include "engine/render/Texture.h"
#include "engine/scene/Scene.h"
#include "engine/ui/DebugWindow.h"
#include "game/common/InputNames.h"
#include "game/common/PathExtensions.h"
#include "game/core/platforms/GamePlatform.h"
#include "game/core/saves/SaveManager.h"
#include "game/debug/DebugText.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

/// Switches a list of objects off one by one ("Interact" with the stick down), and on again (with it up).
class ObjectDisabler : public Component {
 public:
  std::vector<Ref<SceneObject>> objects;
  int counter = 0;  ///< the next one to be switched off
  int activeObjectAmount = 0;

  void OnFirstFrame() override { activeObjectAmount = int(objects.size()); }
  void OnFrame() override {
    constexpr auto gameplay = InputManager::InputType::Gameplay;
    const InputManager& input = *InputManager::Instance;
    if (input.GetButtonDown(InputNames::interact, gameplay))
      Switch(input.GetAxis(InputNames::vertical, gameplay));
    constexpr Vector2 size{170, 50};
    const float top = float(Screen::Height());
    DebugWindow("Objects", {{0, top - size.y}, {size.x, top}})
        .Text("Objects active: " + std::to_string(activeObjectAmount) + "/" + std::to_string(objects.size()));
  }

 private:
  void Switch(float up) {
    constexpr float threshold = 0.9f;
    if (up < -threshold && counter < int(objects.size())) objects[size_t(counter++)]->SetActive(false);
    if (up > threshold && counter > 0) objects[size_t(--counter)]->SetActive(true);
    activeObjectAmount = int(objects.size()) - counter;
  }
};
COMPONENT(ObjectDisabler, Component) {
  FIELD(objects);
  STATE(activeObjectAmount);
}

/// The read-out of a test of scene streaming. No button loads anything in this edition.
class SwitchMemoryTest : public Component {
 public:
  std::vector<Ref<Texture>> textures;

  static Routine LoadSceneAdditive(std::string sceneName) {
    return Finish(Scenes::Load(sceneName, LoadMode::Add));
  }
  static Routine UnloadScene(std::string sceneName) {
    co_await Finish(Scenes::Unload(sceneName));
    Scenes::ReleaseUnusedAssets();
  }

  void OnFrame() override {
    constexpr size_t megabyte = 1'000'000;
    DebugWindow window("Memory");
    window.Space(float(Screen::Height()) / 2);
    window.Text("Press A to Load Content Scene 2K");
    window.Text("Press B to Unload Content Scene 2K");
    window.Text("Press X to Load Content Scene 4K");
    window.Text("Press Y to Unload Content Scene 4K");
    for (const Ref<Texture>& texture : textures) {
      const size_t bytes = size_t(texture->Width()) * size_t(texture->Height()) * sizeof(Color32);
      window.Text(texture->path + ": " + std::to_string(bytes / megabyte) + " MB");
    }
  }

 private:
  static Routine Finish(Ref<SceneOperation> operation) {
    co_await Until([=] { return !operation || operation->isDone; });
  }
};
COMPONENT(SwitchMemoryTest, Component) { FIELD(textures); }

/// Tries whether the files that ship with the game can be listed.
class AndroidTest : public Component {
 public:
  void DoAction() {
    const std::string folder = PathExtensions::CombineMany({SaveManager::CustomSaveDirectory(), "Chapter1"});
    for (const std::string& path :
         MultiPlatformIO::Directory::GetFiles(folder, "*", MultiPlatformIO::SearchOption::AllDirectories))
      Log::Info("savefile: " + path);
  }

  void OnFirstFrame() override { MultiPlatformIO::Initialize(); }
  void OnFrame() override {
    constexpr float spaceAbove = 50;
    constexpr Vector2 buttonSize{120, 50};
    DebugWindow window("Files");
    window.Space(spaceAbove);
    if (window.Button("Do Action", buttonSize)) DoAction();
  }
};
COMPONENT(AndroidTest, Component) { OPERATION(DoAction); }

/// Does nothing in this edition.
class Test_AllocMemory : public Component {};
COMPONENT(Test_AllocMemory, Component) {}

}  // namespace VesperinYsra
