/*
 * Builds small interfaces for tests: a canvas at the root, rectangles hung below it and text
 * written on them, each made by its own call and returned by reference, so that a test can go on
 * changing it or hang more below it.
 */
#pragma once

#include <string_view>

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
  // Both anchors lie in the middle of the parent, so the size is the plain width and height.
  return Part(parent, name, {0.5f, 0.5f}, {0.5f, 0.5f}, {}, size);
}
inline Text& Write(RectTransform& part, std::string_view words, int size = 32,
                   Alignment alignment = Alignment::MiddleLeft) {
  auto& text = part.object->AddComponent<Text>();
  text.text = words;
  text.fontSize = size;
  text.alignment = alignment;
  return text;
}
inline Canvas& MakeCanvas(std::string_view name = "Canvas") {
  SceneObject& object = SceneObject::Create(name);
  object.AddComponent<RectTransform>();
  return object.AddComponent<Canvas>();
}

}  // namespace engine
