/*
 * Reads the list of languages and the XML texts of one language, and answers lookups from them. A
 * change of language runs through LoadLanguage: ReadTexts fills the static maps,
 * SetCurrentLanguage stores the record and its font, and the ReloadText event then lets listeners
 * fetch what is new. List, maps and font are static, while the current language belongs to the
 * component behind Instance. A file is parsed before its map is cleared, so a missing or broken
 * one leaves the earlier texts in place. The content check at the end uses the same parsing
 * helpers to compare each language's texts with the English ones.
 */
#include "game/services/localization/LocalizationManager.h"

#include <algorithm>
#include <map>
#include <pugixml.hpp>

#include "engine/base/Log.h"
#include "engine/base/Strings.h"
#include "engine/object/Json.h"
#include "engine/object/TypeTable.h"
#include "engine/platform/Platform.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/ContentNames.h"
#include "engine/scene/TextFile.h"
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

// The list has to be there early: LoadLanguage by number searches it without loading it first.
void LocalizationManager::OnCreated() {
  Instance = this;
  LoadLanguageList();
}

// With a language set by the player nothing is loaded here; that is left to a call of LoadLanguage
// with the remembered number.
void LocalizationManager::OnFirstFrame() {
  if (!GameManager::GameSettings().HasOverwrittenDefaultLanguage()) LoadSystemLanguage(false);
}

// --- The list

void LocalizationManager::LoadLanguageList() {
  // The list is static and outlives the component, so a second manager keeps the one that was
  // read.
  if (!languages.empty()) return;
  Languages list;
  Json::Read(Content::ReadFile("AssetBundles/languagelist/LanguageList.txt"), list);
  languages = std::move(list.languages);
}

const LocalizationManager::Language& LocalizationManager::GetLanguageFromIndex(int index) {
  // A negative index turns into a huge size_t, so at() throws for it just as for one past the end.
  return languages.at(size_t(index));
}

// The first match in list order, or null. The pointer leads into the list itself and holds only as
// long as the list is unchanged.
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
  // FindLanguage points into the vector, so the distance from its start is the index.
  return found ? int(found - languages.data()) : -1;
}

// --- The texts of one language

static std::string FolderOf(const std::string& language) { return "languages/" + ToLower(language) + "/"; }

/// All the text in an element, also in elements within it.
static std::string InnerText(const pugi::xml_node& element) {
  // Text stands in leaf nodes, so the recursion joins them in reading order: "a<b>c</b>d" gives
  // "acd". An element without children adds nothing, and neither does a child that a row lacks.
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

/// Empty for a text that was read; else what is wrong, and the line.
static std::string MistakeIn(const std::string& text, pugi::xml_document& document, int& line) {
  // load_buffer works on its own copy, so the document stays valid after the text is gone.
  const pugi::xml_parse_result result = document.load_buffer(text.data(), text.size());
  if (result) return {};
  // The reader notices a missing end only at the end of the file; until there, rows stand in rows.
  const pugi::xml_node open = document.select_node("//Row[.//Row] | //Thought[.//Thought]").node();
  // pugixml keeps the part it could parse, which is what the query searches. If the first of three
  // rows lacks its end tag, the other two nest in it, and the first is the one to name, not the
  // end of the file where the parser gave up.
  line = LineOf(text, open ? open.offset_debug() : result.offset);
  const bool isOpen = open || result.status == pugi::status_end_element_mismatch;
  return isOpen ? "a tag of this row is not closed" : result.description();
}

/// False where the language has no such file. What cannot be read counts as missing.
static bool ReadFile(const std::string& kind, const std::string& language, pugi::xml_document& document) {
  // Only the folder is in lower case, the file keeps the name as listed: "InGameTexts_" and
  // "English" give AssetBundles/languages/english/InGameTexts_English.xml.
  const std::string path = "AssetBundles/" + FolderOf(language) + kind + language + ".xml";
  if (Content::Find(path).empty()) return false;
  try {
    int line = 0;
    const std::string mistake = MistakeIn(Content::ReadFile(path), document, line);
    // Thrown only to be caught below: a mistake in the XML is logged the same way as a failure to
    // read the file, with path and line in the error.
    if (!mistake.empty()) throw ContentError(Content::ShownPath(path), line, mistake);
    return true;
  } catch (const std::exception& error) {
    Log::Error(error.what());
    return false;
  }
}

static void LoadInGameTextsFromFile(const std::string& language) {
  pugi::xml_document document;
  if (!ReadFile("InGameTexts_", language, document)) return;
  auto& texts = LocalizationManager::ingameTextMap;
  // Cleared only now that the new file is parsed, so the early return above keeps the old texts.
  texts.clear();
  for (const pugi::xml_node& row : document.document_element()) {
    if (!row.child("ID")) continue;
    // A row without a Text element is stored with no value, which GetInGameText logs as
    // untranslated. An empty Text element is stored as an empty string and counts as translated.
    const bool isTranslated = bool(row.child("Text"));
    // try_emplace keeps the first of two rows with the same ID.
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
  // Points into the map while further groups are added; elements of an unordered_map stay where
  // they are when it grows.
  std::vector<LocalizationManager::DialogueRow>* group = nullptr;
  std::string groupId;
  for (const pugi::xml_node& row : document.document_element()) {
    if (!row.child("GroupID")) {
      // A row without GroupID ends the stretch, so the same group cannot go on after it.
      group = nullptr;
      continue;
    }
    std::string id = TextOf(row, "GroupID");
    if (!group || id != groupId) {
      // The rows of a group stand together; the first such stretch counts.
      const auto [place, isNew] = groups.try_emplace(id);
      // Rows of groups A, A, B, A give A two rows and B one. The last A is dropped, and since
      // group is null again, so is each A that follows it directly.
      if (!isNew) {
        group = nullptr;
        continue;
      }
      group = &place->second;
      groupId = id;
    }
    // The id may be moved from here because groupId already has its own copy.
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
  // Finds thoughts at any depth, while the other two loaders look only at the root's direct
  // children.
  for (const pugi::xpath_node& thought : document.select_nodes("//Thought")) {
    thoughts.push_back({TextOf(thought.node(), "ID"), TextOf(thought.node(), "Text")});
  }
}

// The three files are independent: if one fails, the others are still read. Neither the current
// language nor its listeners are touched, so LoadLanguage has to do that afterwards.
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
    // The settings get the number of the language that is loaded in place of the unknown one.
    GameManager::GameSettings().SetLanguage(record->ID);
  }
  LoadLanguage(*record, forceLoad);
}

void LocalizationManager::LoadLanguage(const Language& record, bool forceLoad) {
  // Languages are compared by name alone, and before the first load HasLanguage is false, so that
  // one goes through.
  if (!forceLoad && HasLanguage() && currentLanguage.name == record.name) return;
  const Language language = record;  // it may be the current one
  ReadTexts(language.name);
  SetCurrentLanguage(language);
  // Must come last: listeners read the texts, the current language and its font as soon as they
  // are called.
  ReloadText();
}

// Hands the number to the settings and loads no texts itself. An unknown name leaves the settings
// as they were.
void LocalizationManager::ChooseLanguage(const std::string& name) {
  const Language* record = GetLanguageFromName(name);
  if (!record) return Log::Error("There is no language \"" + name + "\".", this);
  GameManager::GameSettings().SetLanguage(record->ID);
}

void LocalizationManager::LoadSystemLanguage(bool overrideLanguage) {
  if (HasLoadedSystemLanguage && !overrideLanguage) return;
  LoadLanguageList();
  std::string name = Platform::LanguageName();
  // The platform's names differ from those in the list; these three are turned into names that the
  // search below can match.
  if (name == "Portuguese") name = "Portuguese_Eu";
  if (name == "ChineseSimplified") name = "Chinese";
  if (name == "ChineseTraditional") name = "Chinese_T";
  // The device's name need only be the beginning of a listed one, in any case of letters, and the
  // first match wins. "Chinese" also fits "Chinese_T", so the order of the list matters.
  const Language* device = FindLanguage(
      [&](const Language& language) { return ToLower(language.name).starts_with(ToLower(name)); });
  if (device) SetCurrentLanguage(*device);
  if (HasLanguage()) {
    // Reached with the device's language, or without a match with the one that was there before.
    // Force is needed, since the name already equals the current one and LoadLanguage would return
    // without reading.
    LoadLanguage(currentLanguage, true);
  } else if (!languages.empty()) {
    const Language* usual = FindLanguage([](const Language& language) { return language.isDefault; });
    // Neither the device's language nor an earlier one: take the entry marked as default, else the
    // first of the list.
    LoadLanguage(usual ? *usual : languages.front(), true);
  }
  HasLoadedSystemLanguage = true;
}

void LocalizationManager::SetCurrentLanguage(const Language& record) {
  currentLanguage = record;
  currentFont = LoadFont(record.font);
}

// --- The check of the content

static constexpr const char* englishTexts = "AssetBundles/languages/english/InGameTexts_English.xml";

/// The lines of all texts, by their IDs; none where the file cannot be read.
static std::map<std::string, int> LinesOfTexts(const std::string& path, ContentReport* report) {
  std::map<std::string, int> lines;
  pugi::xml_document document;
  const std::string text = Content::ReadFile(path);
  int line = 0;
  const std::string mistake = MistakeIn(text, document, line);
  if (!mistake.empty()) {
    if (report) report->AddAt(path, line, mistake);
    return {};
  }
  for (const pugi::xml_node& row : document.document_element().children("Row")) {
    const std::string id = TextOf(row, "ID");
    // Rows without an ID, such as those that have only a GroupID, are not compared.
    if (id.empty()) continue;
    line = LineOf(text, row.offset_debug());
    // emplace keeps the line of the first row, and the report names the line of the repeated one.
    if (!lines.emplace(id, line).second && report)
      report->AddAt(path, line, Quote(id) + " stands here a second time");
  }
  return lines;
}

/// Every language must have what the others have.
static void CheckTexts(const std::string& path, ContentReport& report) {
  const std::map<std::string, int> here = LinesOfTexts(path, &report);
  if (path.find("InGameTexts_") == std::string::npos || path == englishTexts || here.empty()) return;
  const std::map<std::string, int> there = LinesOfTexts(englishTexts, nullptr);
  if (there.empty()) return;
  for (const auto& [id, line] : there) {
    if (!here.contains(id))
      report.AddAt(englishTexts, line, Quote(id) + " is missing in " + Content::ShownPath(path));
  }
  for (const auto& [id, line] : here) {
    if (!there.contains(id))
      report.AddAt(path, line, Quote(id) + " is missing in " + Content::ShownPath(englishTexts));
  }
}
static const ContentFileRule texts(".xml", CheckTexts);
// The path that LoadLanguageList reads; change both together.
static const RequiredContent languageList("AssetBundles/languagelist/LanguageList.txt");

// Offers the IDs of the loaded texts, and reads English first if there are none. Rows without a
// text are included, and the order is that of the hash map, not of the file.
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
  // An unknown ID and a row without a text end alike, in an empty string and a log line. Before
  // the first language is set the log stays silent.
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
  // For "logo" in English this is languages/english/logo_English.
  const std::string path = FolderOf(language) + pictureId + "_" + language;
  return Sprite::Exists(path) ? Sprite::Named(path) : nullptr;
}

Ref<Font> LocalizationManager::DefaultFont() { return Font::Named(defaultFontName); }

Ref<Font> LocalizationManager::LoadFont(const std::string& fontName) {
  return Font::Named(fontName.empty() ? defaultFontName : fontName);
}

// Given no language, it uses the current one; if there is none either, or bold can be read, the
// style passes unchanged. Otherwise only the bold part goes: BoldAndItalic becomes Italic, and
// Bold becomes Normal.
FontStyle LocalizationManager::GetFontStyle(FontStyle style, const Language* forLanguage) {
  const LocalizationManager* texts = Instance.Get();
  if (!forLanguage && texts && texts->HasLanguage()) forLanguage = &texts->currentLanguage;
  if (!forLanguage || forLanguage->useBold) return style;
  return style == FontStyle::Italic || style == FontStyle::BoldAndItalic ? FontStyle::Italic
                                                                         : FontStyle::Normal;
}

Culture LocalizationManager::GetCultureInfo(const Language& record) {
  // Inserts an empty entry and fills it below, so each language name is worked out once.
  const auto [place, isNew] = cachedCultureInfoMap.try_emplace(record.name);
  if (!isNew) return place->second;
  // In the device's own language dates follow the device's region, which may differ from the
  // listed culture. If that locale is not known, the listed one is used after all.
  const bool isOfDevice = record.name == Platform::LanguageName();
  place->second = Culture(isOfDevice ? Platform::Locale() : record.cultureInfo);
  if (!place->second.IsKnown()) place->second = Culture(record.cultureInfo);
  return place->second;
}

std::string LocalizationManager::GetLocalizedDateTime(const std::tm& localTime) {
  return GetCultureInfo(currentLanguage).DateAndTime(localTime);
}

}  // namespace VesperinYsra
