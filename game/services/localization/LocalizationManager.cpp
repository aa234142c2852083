#include "game/services/localization/LocalizationManager.h"

#include <algorithm>
#include <pugixml.hpp>
#include <set>

#include "engine/base/Log.h"
#include "engine/base/Strings.h"
#include "engine/object/Json.h"
#include "engine/object/TypeTable.h"
#include "engine/platform/Platform.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/ContentNames.h"
#include "game/core/GameManager.h"
#include "game/core/saves/GameSettings.h"

namespace VesperinYsra {

RECORD(LocalizationManager::Language) {
  FIELD(ID);
  FIELD(name);
  FIELD(cultureInfo);
  FIELD(ignoreParent);
  FIELD(overrideDisplayName);
  FIELD(font);
  FIELD(useBold);
  FIELD(isDefault);
}
RECORD(LocalizationManager::Languages) { FIELD(languages); }
COMPONENT(LocalizationManager, Component) {
  FIELD(loadDialogue);
  FIELD(loadThoughts);
  FIELD(loadUIText);
  OPERATION(ChooseLanguage);
  STATE(HasLanguage);
}

void LocalizationManager::OnCreated() {
  Instance = this;
  LoadLanguageList();
}

void LocalizationManager::OnFirstFrame() {
  if (!GameManager::GameSettings().HasOverwrittenDefaultLanguage()) LoadSystemLanguage(false);
}

// --- The list

void LocalizationManager::LoadLanguageList() {
  if (!languages.empty()) return;
  Languages list;
  Json::Read(Content::ReadFile("AssetBundles/languagelist/LanguageList.txt"), list);
  languages = std::move(list.languages);
}

const LocalizationManager::Language& LocalizationManager::GetLanguageFromIndex(int index) {
  return languages.at(size_t(index));
}

template <class Test>
static const LocalizationManager::Language* FindLanguage(Test test) {
  const auto& all = LocalizationManager::languages;
  const auto found = std::find_if(all.begin(), all.end(), test);
  return found == all.end() ? nullptr : &*found;
}

const LocalizationManager::Language* LocalizationManager::GetLanguageFromID(int id) {
  return FindLanguage([&](const Language& language) { return language.ID == id; });
}

const LocalizationManager::Language* LocalizationManager::GetLanguageFromName(const std::string& name) {
  return FindLanguage([&](const Language& language) { return language.name == name; });
}

int LocalizationManager::GetIndexOfLanguage(const Language& record) {
  const Language* found = FindLanguage([&](const Language& language) { return language == record; });
  return found ? int(found - languages.data()) : -1;
}

// --- The texts of one language

static std::string FolderOf(const std::string& language) { return "languages/" + ToLower(language) + "/"; }

/// All the text in an element, also in elements within it.
static std::string InnerText(const pugi::xml_node& element) {
  std::string text;
  for (const pugi::xml_node& part : element) text += part.first_child() ? InnerText(part) : part.value();
  return text;
}

static std::string TextOf(const pugi::xml_node& row, const char* child) {
  return InnerText(row.child(child));
}

static int LineOf(const std::string& text, ptrdiff_t offset) {
  return 1 + int(std::count(text.begin(), text.begin() + offset, '\n'));
}

/// False where the language has no such file. What cannot be read counts as missing.
static bool ReadFile(const std::string& kind, const std::string& language, pugi::xml_document& document) {
  const std::string path = "AssetBundles/" + FolderOf(language) + kind + language + ".xml";
  if (Content::Find(path).empty()) return false;
  std::string text;
  try {
    text = Content::ReadFile(path);
  } catch (const std::exception& error) {
    Log::Error(error.what());
    return false;
  }
  const pugi::xml_parse_result result = document.load_buffer(text.data(), text.size());
  if (!result) {
    Log::Error(Content::ShownPath(path) + ":" + std::to_string(LineOf(text, result.offset)) + ": " +
               result.description());
  }
  return bool(result);
}

static void LoadInGameTextsFromFile(const std::string& language) {
  pugi::xml_document document;
  if (!ReadFile("InGameTexts_", language, document)) return;
  auto& texts = LocalizationManager::ingameTextMap;
  texts.clear();
  for (const pugi::xml_node& row : document.document_element()) {
    if (!row.child("ID")) continue;
    const bool isTranslated = bool(row.child("Text"));
    texts.try_emplace(TextOf(row, "ID"),
                      isTranslated ? std::optional<std::string>(TextOf(row, "Text")) : std::nullopt);
  }
}

static void LoadDialogsFromFile(const std::string& language) {
  pugi::xml_document document;
  if (!ReadFile("Dialogs_", language, document)) return;
  auto& groups = LocalizationManager::dialogueMap;
  groups.clear();
  LocalizationManager::xmlDialog = true;
  std::vector<LocalizationManager::DialogueRow>* group = nullptr;
  std::string groupId;
  for (const pugi::xml_node& row : document.document_element()) {
    if (!row.child("GroupID")) {
      group = nullptr;
      continue;
    }
    std::string id = TextOf(row, "GroupID");
    if (!group || id != groupId) {
      // The rows of a group stand together; the first such stretch counts.
      const auto [place, isNew] = groups.try_emplace(id);
      if (!isNew) {
        group = nullptr;
        continue;
      }
      group = &place->second;
      groupId = id;
    }
    group->push_back({std::move(id), TextOf(row, "LineID"), TextOf(row, "Answer1ID"),
                      TextOf(row, "Answer2ID"), TextOf(row, "Answer1Label"), TextOf(row, "Answer2Label"),
                      TextOf(row, "Text")});
  }
}

static void LoadThoughtsFromFile(const std::string& language) {
  pugi::xml_document document;
  if (!ReadFile("Thoughts_", language, document)) return;
  LocalizationManager::xmlThought = true;
  auto& thoughts = LocalizationManager::xmlThoughtNodeList;
  thoughts.clear();
  for (const pugi::xpath_node& thought : document.select_nodes("//Thought")) {
    thoughts.push_back({TextOf(thought.node(), "ID"), TextOf(thought.node(), "Text")});
  }
}

void LocalizationManager::ReadTexts(const std::string& language) {
  LoadInGameTextsFromFile(language);
  LoadDialogsFromFile(language);
  LoadThoughtsFromFile(language);
}

void LocalizationManager::LoadLanguage(int id, bool forceLoad) {
  const Language* record = GetLanguageFromID(id);
  if (!record) {
    record = GetLanguageFromName(defaultLanguageName);
    if (!record) return Log::Error("The list of languages has no \"English\".", this);
    GameManager::GameSettings().SetLanguage(record->ID);
  }
  LoadLanguage(*record, forceLoad);
}

void LocalizationManager::LoadLanguage(const Language& record, bool forceLoad) {
  if (!forceLoad && HasLanguage() && currentLanguage.name == record.name) return;
  const Language language = record;  // it may be the current one
  ReadTexts(language.name);
  SetCurrentLanguage(language);
  ReloadText();
}

void LocalizationManager::ChooseLanguage(const std::string& name) {
  const Language* record = GetLanguageFromName(name);
  if (!record) return Log::Error("There is no language \"" + name + "\".", this);
  GameManager::GameSettings().SetLanguage(record->ID);
}

void LocalizationManager::LoadSystemLanguage(bool overrideLanguage) {
  if (HasLoadedSystemLanguage && !overrideLanguage) return;
  LoadLanguageList();
  std::string name = Platform::LanguageName();
  if (name == "Portuguese") name = "Portuguese_Eu";
  if (name == "ChineseSimplified") name = "Chinese";
  if (name == "ChineseTraditional") name = "Chinese_T";
  const Language* device = FindLanguage(
      [&](const Language& language) { return ToLower(language.name).starts_with(ToLower(name)); });
  if (device) SetCurrentLanguage(*device);
  if (HasLanguage()) {
    LoadLanguage(currentLanguage, true);
  } else if (!languages.empty()) {
    const Language* usual = FindLanguage([](const Language& language) { return language.isDefault; });
    LoadLanguage(usual ? *usual : languages.front(), true);
  }
  HasLoadedSystemLanguage = true;
}

void LocalizationManager::SetCurrentLanguage(const Language& record) {
  currentLanguage = record;
  currentFont = LoadFont(record.font);
}

// --- The check of the content

/// Every language must have what the others have.
static void CheckInGameTexts(const std::string& path, ContentReport& report) {
  const auto idsOf = [&](const std::string& file) {
    std::set<std::string> ids;
    pugi::xml_document document;
    const std::string text = Content::ReadFile(file);
    const pugi::xml_parse_result result = document.load_buffer(text.data(), text.size());
    if (!result) report.AddAt(file, LineOf(text, result.offset), result.description());
    for (const pugi::xml_node& row : document.document_element().children("Row")) {
      const std::string id = TextOf(row, "ID");
      if (!ids.insert(id).second)
        report.AddAt(file, LineOf(text, row.offset_debug()), "\"" + id + "\" stands here a second time");
    }
    return ids;
  };
  const std::string english = "AssetBundles/languages/english/InGameTexts_English.xml";
  if (path.find("InGameTexts_") == std::string::npos || path == english) return;
  const std::set<std::string> here = idsOf(path), there = idsOf(english);
  for (const std::string& id : there) {
    if (!here.contains(id)) report.AddAt(path, 0, "\"" + id + "\" is missing, which English has");
  }
  for (const std::string& id : here) {
    if (!there.contains(id)) report.AddAt(english, 0, "\"" + id + "\" is missing, which " + path + " has");
  }
}
static const ContentFileRule texts(".xml", CheckInGameTexts);
static const RequiredContent languageList("AssetBundles/languagelist/LanguageList.txt");

static const ContentNames textIds(TextId::kind, [](const Component*) {
  if (LocalizationManager::ingameTextMap.empty())
    LocalizationManager::ReadTexts(LocalizationManager::defaultLanguageName);
  std::vector<std::string> ids;
  for (const auto& [id, text] : LocalizationManager::ingameTextMap) ids.push_back(id);
  return ids;
});

// --- Asking for things in it

std::string LocalizationManager::GetInGameText(const std::string& tag, const std::string& id) {
  const auto row = ingameTextMap.find(id);
  if (row != ingameTextMap.end() && row->second) return *row->second;
  const LocalizationManager* texts = Instance.Get();
  if (texts && texts->HasLanguage()) {
    Log::Info(tag + " with ID \"" + id + "\" is not translated in " + texts->currentLanguage.name);
  }
  return "";
}

Ref<Sprite> LocalizationManager::GetPicture(const std::string& pictureId) {
  const LocalizationManager* texts = Instance.Get();
  if (!texts || !texts->HasLanguage()) return nullptr;
  const std::string& language = texts->currentLanguage.name;
  const std::string path = FolderOf(language) + pictureId + "_" + language;
  return Sprite::Exists(path) ? Sprite::Named(path) : nullptr;
}

Ref<Font> LocalizationManager::DefaultFont() { return Font::Named(defaultFontName); }

Ref<Font> LocalizationManager::LoadFont(const std::string& fontName) {
  return Font::Named(fontName.empty() ? defaultFontName : fontName);
}

FontStyle LocalizationManager::GetFontStyle(FontStyle style, const Language* forLanguage) {
  const LocalizationManager* texts = Instance.Get();
  if (!forLanguage && texts && texts->HasLanguage()) forLanguage = &texts->currentLanguage;
  if (!forLanguage || forLanguage->useBold) return style;
  return style == FontStyle::Italic || style == FontStyle::BoldAndItalic ? FontStyle::Italic
                                                                         : FontStyle::Normal;
}

Culture LocalizationManager::GetCultureInfo(const Language& record) {
  const auto [place, isNew] = cachedCultureInfoMap.try_emplace(record.name);
  if (!isNew) return place->second;
  const bool isOfDevice = record.name == Platform::LanguageName();
  place->second = Culture(isOfDevice ? Platform::Locale() : record.cultureInfo);
  if (!place->second.IsKnown()) place->second = Culture(record.cultureInfo);
  return place->second;
}

std::string LocalizationManager::GetLocalizedDateTime(const std::tm& localTime) {
  return GetCultureInfo(currentLanguage).DateAndTime(localTime);
}

}  // namespace VesperinYsra
