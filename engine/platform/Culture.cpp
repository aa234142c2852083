#include "engine/platform/Culture.h"

#include <unicode/coll.h>
#include <unicode/dtptngen.h>
#include <unicode/gregocal.h>
#include <unicode/locid.h>
#include <unicode/smpdtfmt.h>
#include <unicode/unistr.h>

#include <memory>

#include "engine/platform/Platform.h"

namespace engine {

static icu::Locale LocaleOf(const Culture& culture) {
  UErrorCode error = U_ZERO_ERROR;
  icu::Locale locale = icu::Locale::forLanguageTag(culture.name, error);
  return U_SUCCESS(error) && !locale.isBogus() ? locale : icu::Locale::getRoot();
}

static icu::UnicodeString Wide(std::string_view text) {
  return icu::UnicodeString::fromUTF8(icu::StringPiece(text.data(), int32_t(text.size())));
}

static std::string Narrow(icu::UnicodeString text) {
  // A space that many fonts lack.
  text.findAndReplace(icu::UnicodeString(char16_t(0x202f)), icu::UnicodeString(' '));
  std::string result;
  text.toUTF8String(result);
  return result;
}

Culture::Culture(std::string_view name) : name(name) {}

bool Culture::IsKnown() const {
  icu::Locale locale = LocaleOf(*this);
  icu::UnicodeString language;
  locale.getDisplayLanguage(icu::Locale::getEnglish(), language);
  return !language.isEmpty() && language != Wide(locale.getLanguage());
}

bool Culture::IsNeutral() const { return LocaleOf(*this).getCountry()[0] == 0; }

Culture Culture::Parent() const {
  size_t dash = name.rfind('-');
  return dash == std::string::npos ? Culture() : Culture(std::string_view(name).substr(0, dash));
}

std::string Culture::NativeName() const {
  icu::Locale locale = LocaleOf(*this);
  icu::UnicodeString text;
  locale.getDisplayName(locale, text);
  return Narrow(text);
}

std::string Culture::Upper(std::string_view text) const {
  return Narrow(Wide(text).toUpper(LocaleOf(*this)));
}

std::string Culture::UpperFirst(std::string_view text) const {
  icu::UnicodeString wide = Wide(text);
  int32_t first = wide.moveIndex32(0, 1);
  icu::UnicodeString upper = wide.tempSubString(0, first);
  return Narrow(upper.toUpper(LocaleOf(*this)) + wide.tempSubString(first));
}

std::string Culture::DateAndTime(const std::tm& time) const {
  UErrorCode error = U_ZERO_ERROR;
  icu::Locale locale = LocaleOf(*this);
  std::unique_ptr<icu::DateTimePatternGenerator> patterns(
      icu::DateTimePatternGenerator::createInstance(locale, error));
  icu::GregorianCalendar calendar(time.tm_year + 1900, time.tm_mon, time.tm_mday, time.tm_hour, time.tm_min,
                                  time.tm_sec, error);
  if (U_FAILURE(error)) return "";
  icu::SimpleDateFormat format(patterns->getBestPattern("yMdjms", error), locale, error);
  icu::UnicodeString text;
  if (U_SUCCESS(error)) format.format(calendar.getTime(error), text);
  return Narrow(text);
}

int Culture::Compare(std::string_view a, std::string_view b) const {
  UErrorCode error = U_ZERO_ERROR;
  std::unique_ptr<icu::Collator> collator(icu::Collator::createInstance(LocaleOf(*this), error));
  return U_SUCCESS(error) ? collator->compare(Wide(a), Wide(b)) : a.compare(b);
}

std::string Platform::LanguageName() {
  icu::Locale locale = LocaleOf(Culture(Locale()));
  std::string_view language = locale.getLanguage(), country = locale.getCountry(),
                   script = locale.getScript();
  if (language == "zh") {
    bool isTraditional =
        script == "Hant" || (script.empty() && (country == "TW" || country == "HK" || country == "MO"));
    return isTraditional ? "ChineseTraditional" : "ChineseSimplified";
  }
  if (language == "nb" || language == "nn") return "Norwegian";
  if (language == "sr" || language == "hr" || language == "bs") return "SerboCroatian";
  icu::UnicodeString name;
  locale.getDisplayLanguage(icu::Locale::getEnglish(), name);
  return Narrow(name);
}

}  // namespace engine
