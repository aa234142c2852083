// Waiting and looking, and the facts that are no fields.

#include "engine/audio/Sound.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Scene.h"
#include "game/core/saves/SaveManager.h"
#include "game/scripting/keys/KeyVariable.h"
#include "game/scripting/progression/ProgressionEventManager.h"
#include "tools/play/Command.h"

namespace play {

using namespace VesperinYsra;

// For an "until" that names no time of its own.
static constexpr double usualPatience = 30;  ///< seconds

static Expectation ExpectationOf(const Line& line) { return {line["FACT"], line["OP"], line["VALUE"]}; }
// Needs no Play, so a line can be judged without a running game.
static void CheckExpectation(const Line& line) { ExpectationOf(line).Check(); }

// Serves both commands. "expect" gets no time to wait, while "until" gets its SECONDS or the usual
// patience.
static void Expect(Play& play, const Line& line) {
  play.NeedGame();
  const Expectation expectation = ExpectationOf(line);
  const double seconds = line.Has("until") ? line.Number("SECONDS", usualPatience) : 0;
  std::string found;
  // Each try writes into the same string that is handed over as the message of the failure.
  play.Until([&] { return expectation.Holds(found); }, seconds, found);
}

static const Command expect("expect FACT OP VALUE", Expect, CheckExpectation);
static const Command until("until FACT OP VALUE [within SECONDS]", Expect, CheckExpectation);

static const Command wait("wait SECONDS", [](Play& play, const Line& line) {
  play.NeedGame();
  play.Wait(line.Number("SECONDS"));
});

static const Command shot("shot NAME", [](Play& play, const Line& line) { play.Shoot(line["NAME"]); });

// --- Scenes and sounds

static const NamedFact activeScene(
    "scene", [](const std::string&) -> Value { return Scenes::Active().name; }, &ValueTypeOf<SceneName>());

static const NamedFact loaded(
    "loaded(SCENE)",
    [](const std::string& name) -> Value {
      // The name is checked first because a scene that is not found just gives false below, and a
      // misspelt name would look like a scene that is not loaded.
      NeedName(SceneName::kind, name);
      const Ref<Scene> scene = Scenes::Find(name);
      return scene && scene->isLoaded;
    },
    &ValueTypeOf<bool>());

static const NamedFact heard(
    "heard(SOUND)",
    [](const std::string& event) -> Value {
      NeedName(SoundEventName::kind, event);
      // A count, not a yes or no: a line can ask for an exact number of times or for more than 0.
      return Sound::TimesPosted(event);
    },
    &ValueTypeOf<int>());

// --- The diary, as the save has it

static const DiaryData& SavedDiary() {
  // A scene without a SaveManager and a manager without an active slot end in the same error.
  const SaveSlot* slot = SaveManager::Instance ? SaveManager::Instance->ActiveSaveSlot() : nullptr;
  if (!slot) throw std::runtime_error("no profile is active");
  return slot->diaryData;
}

static const NamedFact pages(
    "pages",
    [](const std::string&) -> Value {
      return int(
          std::ranges::count(SavedDiary().storyPageDataList, true, &DiaryData::StoryPageData::isUnlocked));
    },
    &ValueTypeOf<int>());

static const NamedFact keepsakes(
    "keepsakes",
    [](const std::string&) -> Value {
      // Adds up over the pages: three pages with 2, 0 and 3 unlocked keepsakes give 5.
      size_t count = 0;
      for (const auto& page : SavedDiary().collectablePageDataList) count += page.unlockedCollectables.size();
      return int(count);
    },
    &ValueTypeOf<int>());

// --- Keys

static std::string NameInSave(const std::string& path) {
  // Lines name a key by the path of its asset, but the save knows it by its variableName. This
  // translates the one into the other.
  std::string mistake;
  const auto* key =
      dynamic_cast<GameFlow::KeyVariable*>(Assets::Find(*TypeOf<GameFlow::KeyVariable>::info, path, mistake));
  // The cast gives null both for no asset and for an asset of another type. If the lookup left no
  // message, the error says that the path is no key.
  if (!key) throw std::runtime_error(mistake.empty() ? path + " is no key" : mistake);
  if (!SaveManager::Instance) throw std::runtime_error("this scene has no SaveManager");
  return key->variableName;
}

// The store is a template argument, so that each instance is a plain function of the path and the
// facts below can take it directly.
template <KeyValueData::KeyType type>
static Value SavedKey(const std::string& path) {
  const std::string name = NameInSave(path);
  return SaveManager::Instance->GetValue(name, type);
}

/// What an earlier level would have remembered, for a play that begins after it.
static const Command given("given KEY NUMBER", [](Play& play, const Line& line) {
  play.NeedGame();
  // The name is looked up after the game has started, since NameInSave throws without a
  // SaveManager.
  const std::string name = NameInSave(line["KEY"]);
  // Goes to the provisional store, so key(KEY) reads it back, but metaKey and persistentKey look
  // elsewhere. stoi takes the leading whole number, so "3.7" sets 3, and it throws if there is
  // none.
  SaveManager::Instance->SetKeyValue(name, std::stoi(line["NUMBER"]), KeyValueData::KeyType::Provisional);
});

// Takes the variable's own name, not the path of an asset, and asks the manager of the scene that
// is active now. The same name can thus give another value after a change of scene.
static Value LocalKey(const std::string& name) {
  const Ref<ProgressionEventManager> story = ProgressionEventManager::Of(Scenes::Active().name);
  if (!story) throw std::runtime_error("the active scene has no ProgressionEventManager");
  return story->GetLocalVariable(name);
}

using enum KeyValueData::KeyType;
static const NamedFact key("key(KEY)", SavedKey<Provisional>, &ValueTypeOf<int>());
static const NamedFact metaKey("metaKey(KEY)", SavedKey<Meta>, &ValueTypeOf<int>());
static const NamedFact persistentKey("persistentKey(KEY)", SavedKey<Persistent>, &ValueTypeOf<int>());
static const NamedFact localKey("localKey(NAME)", LocalKey, &ValueTypeOf<int>());

}  // namespace play
