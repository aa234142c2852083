#pragma once

#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/platform/Culture.h"
#include "engine/ui/Font.h"
#include "game/common/Engine.h"

namespace engine {
class Sprite;
}

namespace VesperinYsra {

/// Makes the game speak the player's language. It reads the texts of one language at a time, and tells
/// everybody who shows one when there is another.
///
/// content/AssetBundles/languagelist/LanguageList.txt lists the languages, and each has a folder of its own
/// beside it: languages/english/InGameTexts_English.xml, Dialogs_English.xml, Thoughts_English.xml.
class LocalizationManager : public Component {
 public:
  struct Language {
    int ID = 0;                       ///< what the settings remember
    std::string name;                 ///< "English"; names its folder, its files and its pictures
    std::string cultureInfo;          ///< "en-GB": how it writes dates and its own name
    bool ignoreParent = false;        ///< menus name it with its country
    std::string overrideDisplayName;  ///< how menus name it instead
    std::string font;                 ///< of content/fonts; the default one where it is empty
    bool useBold = true;              ///< its font can be read in bold
    bool isDefault = false;           ///< for those whose language is not there

    const std::string& ToString() const { return name; }
    bool operator==(const Language& other) const { return ID == other.ID && name == other.name; }
  };
  struct Languages {
    std::vector<Language> languages;
  };
  /// A subtitle of a spoken line. Rows with the same LineID follow each other within it.
  struct DialogueRow {
    std::string GroupID, LineID;
    std::string Answer1ID, Answer2ID, Answer1Label, Answer2Label;
    std::string Text;
  };
  struct ThoughtRow {
    std::string ID, Text;
  };

  static inline Ref<LocalizationManager> Instance;

  Event<> ReloadText;  ///< after every language load

  // Which texts follow the language at all.
  bool loadDialogue = false, loadThoughts = false, loadUIText = false;
  Language currentLanguage;  ///< without a name before the first load
  bool HasLanguage() const { return !currentLanguage.name.empty(); }
  bool HasLoadedSystemLanguage = false;

  /// Empty, with a line in the log, where the language has none. The tag is only for the log.
  static std::string GetInGameText(const std::string& tag, const std::string& id);
  /// A picture of the current language, by its name without the language; none where there is none.
  static Ref<Sprite> GetPicture(const std::string& pictureId);
  /// What the default or another language makes of a style: without bold where that cannot be read.
  static FontStyle GetFontStyle(FontStyle style, const Language* forLanguage = nullptr);

  /// By the number that the settings remember; an unknown one means English. The language that is there
  /// already is read again only by force.
  void LoadLanguage(int id, bool forceLoad);
  void LoadLanguage(const Language& record, bool forceLoad);
  /// The player's choice, by its name; the settings remember it.
  void ChooseLanguage(const std::string& name);
  /// That of the device, once; again only to override.
  void LoadSystemLanguage(bool overrideLanguage);
  /// Also takes its font.
  void SetCurrentLanguage(const Language& record);

  Culture GetCultureInfo(const Language& record);
  std::string GetLocalizedDateTime(const std::tm& localTime);

  static void LoadLanguageList();
  /// Only the texts; what a language lacks stays as it was.
  static void ReadTexts(const std::string& language);
  static const Language& GetLanguageFromIndex(int index);  ///< throws where the list has none
  static const Language* GetLanguageFromID(int id);
  static const Language* GetLanguageFromName(const std::string& name);
  static int GetIndexOfLanguage(const Language& record);  ///< -1 for none

  static Ref<Font> DefaultFont();
  /// An empty name means the default font.
  static Ref<Font> LoadFont(const std::string& fontName);

  static inline Global<std::vector<Language>> languages;  ///< in the order of the list
  static inline Global<Ref<Font>> currentFont;
  /// By ID; without a text where the row has none.
  static inline Global<std::unordered_map<std::string, std::optional<std::string>>> ingameTextMap;
  /// The rows of each group, by its GroupID, in their order.
  static inline Global<std::unordered_map<std::string, std::vector<DialogueRow>>> dialogueMap;
  static inline Global<std::vector<ThoughtRow>> xmlThoughtNodeList;
  static inline Global<bool> xmlDialog, xmlThought;  ///< such texts were read

  static constexpr const char* defaultLanguageName = "English";
  static constexpr const char* defaultFontName = "DefaultSans";
  // What GetInGameText is asked with.
  static constexpr const char *insightsTag = "InGameText", *tutorialTag = "InGameText",
                              *judgementTag = "InGameText", *menuUITag = "InGameText",
                              *diaryPageTag = "InGameText", *diaryMementoTag = "InGameText";
  static constexpr const char *OnStringLocalizationId = "menu_0047", *OffStringLocalizationId = "menu_0048";
  static constexpr const char *LowQualityLocalizationId = "menu_0022",
                              *MediumQualityLocalizationId = "menu_0023",
                              *HighQualityLocalizationId = "menu_0024";
  static constexpr const char *ps4SaveSubtitleLocalizationId = "menu_0115",
                              *ps4CorruptedSaveLocalizationId = "menu_0116";
  static constexpr const char *DefaultJoystickModeLocalizationID = "menu_0145a",
                              *InvisibleJoystickModeLocalizationID = "menu_0145b",
                              *StaticJoystickModeLocalizationID = "menu_0145c";

  void OnCreated() override;
  void OnFirstFrame() override;

 private:
  std::map<std::string, Culture> cachedCultureInfoMap;  ///< by the language's name
};

}  // namespace VesperinYsra
