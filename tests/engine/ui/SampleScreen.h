/*
 * Builds one screen with a title, a column of buttons, a panel of settings, a scrolling log, a
 * grid of signs and a hint. The small helpers add an object or a component and return a reference
 * to it, and MakeSampleScreen chains them from the canvas downwards. The words come from the
 * caller, while places, colours and drawings are fixed here. A parent is made before its children,
 * because a part is created below the transform of a component that exists already.
 */
#pragma once

#include <string>
#include <vector>

#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"

namespace engine {

/// How tests put an interface together: a rectangle below another one.
inline RectTransform& Part(Component& parent, std::string_view name, Vector2 anchorMin, Vector2 anchorMax,
                           Vector2 position = {}, Vector2 size = {}) {
  auto& part = SceneObject::Create(name, parent.transform).AddComponent<RectTransform>();
  part.anchorMin = anchorMin;
  part.anchorMax = anchorMax;
  part.anchoredPosition = position;
  part.size = size;
  return part;
}
inline RectTransform& Part(Component& parent, std::string_view name, Vector2 size = {100, 100}) {
  return Part(parent, name, {0.5f, 0.5f}, {0.5f, 0.5f}, {}, size);
}
inline Text& Write(RectTransform& part, std::string_view words, int size = 32,
                   TextAlignment alignment = TextAlignment::MiddleLeft) {
  auto& text = part.object->AddComponent<Text>();
  text.text = words;
  text.fontSize = size;
  text.alignment = alignment;
  return text;
}
inline Image& Show(RectTransform& part, std::string_view drawing, Image::Kind kind = Image::Kind::Simple) {
  auto& image = part.object->AddComponent<Image>();
  // Without a name no sprite is looked up, and the image keeps what it was made with.
  if (!drawing.empty()) image.sprite = Sprite::Named(drawing);
  image.kind = kind;
  return image;
}
inline Canvas& MakeCanvas(std::string_view name = "Canvas") {
  SceneObject& object = SceneObject::Create(name);
  object.AddComponent<RectTransform>();
  return object.AddComponent<Canvas>();
}

// The menu gets one entry for each string in entries, and none if there are none; the other
// strings fill one label each.
struct SampleWords {
  std::string title;
  std::vector<std::string> entries;
  std::string music, brightness, subtitles, on, log, hint;
};

/// One screen with every control.
inline Canvas& MakeSampleScreen(const SampleWords& words) {
  constexpr Color paper{0.851f, 0.867f, 0.808f}, lamp{0.969f, 0.784f, 0.451f}, haze{0.639f, 0.722f, 0.722f};
  Canvas& canvas = MakeCanvas("Sample");
  Image& background = canvas.object->AddComponent<Image>();
  background.color = {0.267f, 0.353f, 0.42f};

  Text& title = Write(Part(canvas, "Title", {0, 1}, {1, 1}, {0, -105}, {-160, 150}), words.title, 110);
  title.font = Font::Named("Title");
  title.color = lamp;
  title.bestFit = true;
  title.wraps = false;
  title.object->AddComponent<Shadow>().distance = {4, -5};

  // Entries in a column, the first one marked.
  RectTransform& menu = Part(canvas, "Menu", {0, 0}, {0, 1}, {330, -60}, {500, -300});
  auto& column = menu.object->AddComponent<ColumnLayout>();
  column.spacing = 14;
  column.stretches = true;
  column.childAlignment = ChildAlignment::MiddleLeft;
  for (size_t i = 0; i < words.entries.size(); ++i) {
    RectTransform& entry = Part(menu, "Entry " + std::to_string(i), {500, 84});
    Show(entry, "ui/button", Image::Kind::Sliced);
    // The fourth entry cannot be pressed, so the screen also shows a button in that state. A menu
    // of three entries or fewer has none.
    entry.object->AddComponent<Button>().interactable = i != 3;
    // Where the anchors lie apart, the size is added to the distance between them: on an entry of
    // 500 by 84 the label gets 400 by 64.
    Text& label = Write(Part(entry, "Label", {0, 0}, {1, 1}, {30, 2}, {-100, -20}), words.entries[i], 40);
    label.bestFit = true;
    label.color = i == 0 ? lamp : paper;
    // The label lies over most of the button, and a touch has to reach the button below it.
    label.catchesTouches = false;
    if (i == 0) Show(Part(entry, "Mark", {0, 0.5f}, {0, 0.5f}, {36, 2}, {46, 40}), "ui/selection");
  }

  // Settings on a panel.
  RectTransform& panel = Part(canvas, "Panel", {0, 0}, {1, 1}, {290, 75}, {-740, -550});
  Show(panel, "ui/panel-frame", Image::Kind::Sliced);
  auto& rows = panel.object->AddComponent<ColumnLayout>();
  rows.padding = {48, 48, 30, 30};
  rows.stretches = true;
  rows.spacing = 16;
  rows.childAlignment = ChildAlignment::MiddleLeft;
  // Makes a row that begins with its label and returns it, so that the caller adds the control
  // behind the label. The order of the calls is the order in the row.
  const auto addRow = [&](std::string_view name, const std::string& label) -> RectTransform& {
    RectTransform& row = Part(panel, name, {100, 76});
    auto& line = row.object->AddComponent<RowLayout>();
    line.spacing = 24;
    line.childAlignment = ChildAlignment::MiddleLeft;
    row.object->AddComponent<LayoutElement>().size = {-1, 76};
    Text& text = Write(Part(row, "Label"), label, 36);
    text.color = paper;
    text.bestFit = true;
    text.object->AddComponent<LayoutElement>().share = {1, 0};
    return row;
  };
  const auto addSlider = [&](std::string_view name, const std::string& label, float value) {
    RectTransform& slot = Part(addRow(name, label), "Slider", {420, 60});
    Slider& slider = slot.object->AddComponent<Slider>();
    slider.value = value;
    Show(Part(slot, "Track", {0, 0.5f}, {1, 0.5f}, {}, {0, 16}), "ui/slider-track", Image::Kind::Sliced);
    // The way is 30 narrower than the slot, 390 of 420, which leaves 15 free at each end for the
    // knob, 40 wide, to reach over.
    RectTransform& way = Part(slot, "Way", {0, 0.5f}, {1, 0.5f}, {}, {-30, 10});
    RectTransform& filled = Part(way, "Filled", {0, 0}, {1, 1});
    Show(filled, "ui/slider-fill", Image::Kind::Sliced);
    RectTransform& knob = Part(way, "Knob", {0, 0.5f}, {0, 0.5f}, {}, {40, 46});
    Show(knob, "ui/slider-knob");
    slider.filledPart = filled;
    slider.handle = knob;
  };
  addSlider("Music", words.music, 0.75f);
  addSlider("Brightness", words.brightness, 0.2f);
  RectTransform& choice = addRow("Subtitles", words.subtitles);
  Show(Part(choice, "Less", {44, 60}), "ui/arrow-left").object->AddComponent<Button>();
  Text& state = Write(Part(choice, "State", {284, 60}), words.on, 36, TextAlignment::MiddleCenter);
  state.object->AddComponent<LayoutElement>().size = {284, 60};
  state.color = lamp;
  Show(Part(choice, "More", {44, 60}), "ui/arrow-right").object->AddComponent<Button>();

  // A log that scrolls, beside signs in a grid.
  RectTransform& log = Part(canvas, "Log", {0, 0}, {1, 0}, {70, 195}, {-1180, 230});
  Show(log, "ui/bubble", Image::Kind::Sliced);
  RectTransform& view = Part(log, "View", {0, 0}, {1, 1}, {}, {-60, -30});
  auto& scroll = view.object->AddComponent<ScrollView>();
  RectTransform& content = Part(view, "Lines", {0, 1}, {1, 1});
  // With the pivot at the top edge, where the anchors are too, the content grows downwards when it
  // is fitted to its text, and the first line stays at the top.
  content.pivot = {0.5f, 1};
  Text& lines = Write(content, words.log, 28, TextAlignment::UpperLeft);
  lines.color = haze;
  content.object->AddComponent<FitToContent>();
  scroll.content = content;

  RectTransform& signs = Part(canvas, "Signs", {1, 0}, {1, 0}, {-285, 195}, {410, 200});
  auto& grid = signs.object->AddComponent<GridLayout>();
  // Four cells of 92 with three gaps of 14 make 410, just the width of the part, so the eight
  // signs stand in two rows, together 198 high, within its height of 200.
  grid.cellSize = {92, 92};
  grid.spacing = {14, 14};
  for (const char* name : {"signs/examine", "signs/use", "signs/talk", "signs/enter", "touch/Zuvi",
                           "touch/Wings", "pad-letters/South", "pad-shapes/East"}) {
    Show(Part(signs, name), std::string("ui/") + name).keepsShape = true;
  }

  Text& hint = Write(Part(canvas, "Hint", {0, 0}, {1, 0}, {0, 38}, {-160, 50}), words.hint, 26,
                     TextAlignment::MiddleCenter);
  hint.color = paper;
  hint.object->AddComponent<Outline>().width = 2;
  return canvas;
}

}  // namespace engine
