#pragma once

#include <string>

#include "engine/ui/Font.h"
#include "game/common/Engine.h"

namespace engine {
class Image;
class SpriteRenderer;
class Text;
}  // namespace engine

// What stands beside a text or a picture and makes it follow the player's language.

namespace VesperinYsra {

/// The base of them: takes the font of the language, and its style.
class LocalizedTextComponent : public Component {
 public:
  Ref<Text> textComponent;
  FontStyle originalFontStyle = FontStyle::Normal;
  bool keepsFont = false;  ///< for handwriting, whose fallbacks have the letters of other languages

  void OnCreated() override;
  void OnEnabled() override { ReloadText(); }
  virtual void ReloadText();

 protected:
  /// A text that the language does not have leaves the old words.
  void TakeWords(const std::string& id);
};

/// A text of the interface by its id: `LocalizedText id=menu_0047`.
class LocalizedText : public LocalizedTextComponent {
 public:
  TextId id;
  void ReloadText() override;
};

/// The same on the judgement screen, on pages of the diary, and for its mementos.
class JudgementText : public LocalizedText {};
class DiaryPageText : public LocalizedText {};
class DiaryMementoText : public LocalizedText {};

/// One that follows the language only after the pause menu was open: nowhere else can it change.
class EmpatheticText : public Component {
 public:
  TextId id;
  Ref<Text> textComponent;
  FontStyle originalFontStyle = FontStyle::Normal;
  bool subscribedToLanguageLoading = false;

  void OnCreated() override;
  void OnEnabled() override { ReloadText(); }
  void OnFrame() override;
  void ReloadText();
};

/// Only the font.
class FontUpdater : public Component {
 public:
  Ref<Text> textComponent;
  void OnFirstFrame() override;
  void UpdateFont();
};

/// One fixed text in Chinese, and what the element says in every other language.
class ChineseText : public Component {
 public:
  Ref<Text> textObj;
  std::string chineseText;
  std::string englishText;
  FontStyle originalTextObjFontStyle = FontStyle::Normal;

  void OnCreated() override;
  void OnEnabled() override;
  void UpdateText();
};

/// Exists only in Chinese.
class ChineseOnlyObject : public Component {
 public:
  void OnFirstFrame() override;
};

/// An image of the interface with a picture for each language, which lies in content/art/languages: without
/// one it is hidden.
class MultiLanguageImage : public Component {
 public:
  std::string imageId;
  Ref<Image> image;
  void OnFirstFrame() override;
  void OnEnabled() override { UpdateImage(); }
  void UpdateImage();
};

/// The same for a drawing in the scene.
class MultiLanguageSprite : public Component {
 public:
  std::string spriteId;
  Ref<SpriteRenderer> sr;
  void OnCreated() override;
  void OnEnabled() override { UpdateSprite(); }
  void UpdateSprite();
};

}  // namespace VesperinYsra
