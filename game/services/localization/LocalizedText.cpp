/*
 * Components that copy the font, words or picture of the current language into the Text, Image or
 * SpriteRenderer beside them. They subscribe to the manager's ReloadText event and also refresh
 * when enabled, because a language may have been loaded before they could listen. The helpers at
 * the top hold the shared steps: finding the manager, which may be absent, subscribing, and taking
 * font and words. Original styles are remembered when a component is created, so that each change
 * starts from them.
 */
#include "game/services/localization/LocalizedText.h"

#include "engine/object/TypeTable.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/ContentCheck.h"
#include "engine/ui/Text.h"
#include "game/core/GameManager.h"
#include "game/services/localization/LocalizationManager.h"

namespace VesperinYsra {

COMPONENT(LocalizedTextComponent, Component) {
  FIELD(keepsFont);
  OPERATION(ReloadText);
}
COMPONENT(LocalizedText, LocalizedTextComponent) { FIELD(id); }
COMPONENT(JudgementText, LocalizedText) {}
COMPONENT(DiaryPageText, LocalizedText) {}
COMPONENT(DiaryMementoText, LocalizedText) {}
COMPONENT(EmpatheticText, Component) { FIELD(id); }
COMPONENT(FontUpdater, Component) {}
COMPONENT(ChineseText, Component) { FIELD(chineseText); }
COMPONENT(ChineseOnlyObject, Component) {}
COMPONENT(MultiLanguageImage, Component) { FIELD(imageId); }
COMPONENT(MultiLanguageSprite, Component) { FIELD(spriteId); }

// OnCreated uses the Text without testing for it, so the content check has to catch its absence.
static const ContentRule<LocalizedTextComponent> standsBesideText([](const LocalizedTextComponent& self,
                                                                     ContentReport& report) {
  if (!self.GetComponent<Text>()) report.Add("there is no Text beside it to follow the language");
});
static const ContentRule<MultiLanguageImage> standsBesideImage([](const MultiLanguageImage& self,
                                                                  ContentReport& report) {
  if (!self.GetComponent<Image>()) report.Add("there is no Image beside it to follow the language");
});
static const ContentRule<MultiLanguageSprite> standsBesideSprite([](const MultiLanguageSprite& self,
                                                                    ContentReport& report) {
  if (!self.GetComponent<SpriteRenderer>())
    report.Add("there is no SpriteRenderer beside it to follow the language");
});

namespace {

// Compared with the whole name, so "Chinese_T" counts as another language here.
constexpr const char* onlyChinese = "Chinese";

LocalizationManager* Texts() { return LocalizationManager::Instance.Get(); }

// Does nothing without a manager, and a component that subscribes on creation does not try again.
template <class Owner>
void Subscribe(Owner* owner, void (Owner::*handler)()) {
  if (LocalizationManager* texts = Texts()) texts->ReloadText.Add(owner, handler);
}

// Pass the style the text began with, not its present one. Bold turns Normal in a language without
// bold; starting from Normal, the next language could not bring the bold back.
void TakeFont(Text& text, FontStyle original) {
  text.font = LocalizationManager::currentFont;
  text.fontStyle = LocalizationManager::GetFontStyle(original);
}

void TakeText(Text& text, const std::string& id) {
  // The tag only marks the log line; an empty answer stands for an unknown ID as well as an
  // untranslated row.
  std::string words = LocalizationManager::GetInGameText(LocalizationManager::menuUITag, id);
  if (!words.empty()) text.text = std::move(words);
}

}  // namespace

// --- Texts

void LocalizedTextComponent::OnCreated() {
  textComponent = GetComponent<Text>();
  // Has to be read before the first ReloadText, which may overwrite it.
  originalFontStyle = textComponent->fontStyle;
  // ReloadText is virtual, so this one subscription also reaches the override in LocalizedText.
  Subscribe(this, &LocalizedTextComponent::ReloadText);
}

void LocalizedTextComponent::ReloadText() {
  if (Texts() && Texts()->loadUIText && !keepsFont) TakeFont(*textComponent, originalFontStyle);
}

void LocalizedTextComponent::TakeWords(const std::string& id) {
  if (Texts() && Texts()->loadUIText && Texts()->HasLanguage()) TakeText(*textComponent, id);
}

void LocalizedText::ReloadText() {
  // The base takes font and style unless keepsFont is set; the words follow the language either
  // way.
  LocalizedTextComponent::ReloadText();
  TakeWords(id);
}

void EmpatheticText::OnCreated() {
  textComponent = GetComponent<Text>();
  originalFontStyle = textComponent->fontStyle;
}

void EmpatheticText::OnFrame() {
  // Asks on each frame until the game is first seen in the pause menu; the flag then prevents a
  // second subscription.
  if (subscribedToLanguageLoading || !GameManager::Instance || !GameManager::Instance->InPauseMenu) return;
  Subscribe(this, &EmpatheticText::ReloadText);
  subscribedToLanguageLoading = true;
}

void EmpatheticText::ReloadText() {
  if (!Texts() || !Texts()->loadUIText || !Texts()->HasLanguage()) return;
  TakeFont(*textComponent, originalFontStyle);
  TakeText(*textComponent, id);
}

void FontUpdater::OnFirstFrame() {
  textComponent = GetComponent<Text>();
  Subscribe(this, &FontUpdater::UpdateFont);
  // The event of an earlier load has passed by now, so the font is fetched once directly.
  UpdateFont();
}

void FontUpdater::UpdateFont() { textComponent->font = LocalizationManager::currentFont; }

// --- Chinese

static bool IsChinese() { return Texts() && Texts()->currentLanguage.name == onlyChinese; }

void ChineseText::OnCreated() {
  textObj = GetComponent<Text>();
  originalTextObjFontStyle = textObj->fontStyle;
  // The element's own words are saved before UpdateText can replace them; they serve every
  // language but Chinese.
  englishText = textObj->text;
  Subscribe(this, &ChineseText::UpdateText);
}

void ChineseText::OnEnabled() {
  if (Texts() && Texts()->HasLanguage()) UpdateText();
}

void ChineseText::UpdateText() {
  TakeFont(*textObj, originalTextObjFontStyle);
  // Outside Chinese the original style returns, even bold in a language whose useBold is false;
  // only the font follows the language.
  if (!IsChinese()) textObj->fontStyle = originalTextObjFontStyle;
  textObj->text = IsChinese() ? chineseText : englishText;
}

void ChineseOnlyObject::OnFirstFrame() {
  // Decided once, and for the whole scene object: a later change to Chinese does not bring it
  // back.
  if (!IsChinese()) Destroy(Ref<SceneObject>(object));
}

// --- Pictures

void MultiLanguageImage::OnFirstFrame() {
  UpdateImage();
  Subscribe(this, &MultiLanguageImage::UpdateImage);
}

void MultiLanguageImage::UpdateImage() {
  if (!Texts() || !Texts()->HasLanguage()) return;
  // OnEnabled can call this before the first frame, so the image is looked up on first need.
  if (!image) image = GetComponent<Image>();
  const Ref<Sprite> picture = LocalizationManager::GetPicture(imageId);
  // Disables the Image and not this component, which can therefore show it again when a language
  // has a picture.
  image->SetEnabled(bool(picture));
  if (picture) image->sprite = picture;
}

void MultiLanguageSprite::OnCreated() {
  // Must precede UpdateSprite, which writes through it.
  sr = GetComponent<SpriteRenderer>();
  UpdateSprite();
  Subscribe(this, &MultiLanguageSprite::UpdateSprite);
}

void MultiLanguageSprite::UpdateSprite() {
  // Where the language has no picture the sprite becomes null; the renderer itself stays enabled.
  if (Texts() && Texts()->HasLanguage()) sr->sprite = LocalizationManager::GetPicture(spriteId);
}

}  // namespace VesperinYsra
