#include <map>

#include "engine/object/TypeTable.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "game/services/input/InputManager.h"

// Fingers need more room than a mouse, and thumbs cover what lies below them.

namespace VesperinYsra {

static constexpr float fingertip = 156;  // units: 9 mm on a phone of 6 inches with 20:9

/// Changes its part of the interface with touch input, and back.
class TouchLayout : public Component {
 public:
  void OnFirstFrame() override {
    if (!InputManager::Instance) return;
    InputManager::Instance->OnTouchInputChanged.Add(this, &TouchLayout::Update);
    Update();
  }

 protected:
  virtual void Change(bool isTouch) = 0;

 private:
  void Update() {
    const bool isTouch = InputManager::Instance->IsUsingTouchInput();
    if (std::exchange(isChanged, isTouch) != isTouch) Change(isTouch);
  }

  bool isChanged = false;
};

/// Another place and size: `place` says which, as if it had the same parent.
class TouchPlace : public TouchLayout {
 public:
  Ref<RectTransform> place;

 private:
  void Change(bool isTouch) override {
    RectTransform& part = *GetComponent<RectTransform>();
    if (isTouch) usual = PlaceOf(part);
    const Place next = isTouch ? PlaceOf(*place) : usual;
    part.anchorMin = next.anchorMin;
    part.anchorMax = next.anchorMax;
    part.pivot = next.pivot;
    part.anchoredPosition = next.anchoredPosition;
    part.size = next.size;
  }

  struct Place {
    Vector2 anchorMin, anchorMax, pivot, anchoredPosition, size;
  };
  static Place PlaceOf(const RectTransform& part) {
    return {part.anchorMin, part.anchorMax, part.pivot, part.anchoredPosition, part.size};
  }

  Place usual;
};

COMPONENT(TouchPlace, Component) { FIELD(place); }

/// The lines of the column or row beside it are as high as a fingertip.
class TouchLines : public TouchLayout {
 public:
  float height = fingertip;

 private:
  void Change(bool isTouch) override {
    for (const Transform* child : transform->Children()) {
      const Ref<RectTransform> line = child->object->GetComponent<RectTransform>();
      if (!line) continue;
      const float usual = usualHeights.try_emplace(child, line->size.y).first->second;
      line->size.y = isTouch ? height : usual;
      if (const Ref<LayoutElement> element = line->GetComponent<LayoutElement>())
        element->size.y = line->size.y;
    }
  }

  std::map<const Transform*, float> usualHeights;
};

COMPONENT(TouchLines, Component) { FIELD(height); }

/// An unseen margin around its parent, a button that is smaller than a fingertip.
class TouchMargin : public TouchLayout {
 private:
  void Change(bool isTouch) override {
    RectTransform& margin = *GetComponent<RectTransform>();
    const RectTransform& button = *transform->Parent()->object->GetComponent<RectTransform>();
    margin.size = {};
    if (isTouch)
      margin.size = {std::max(fingertip - button.Width(), 0.0f), std::max(fingertip - button.Height(), 0.0f)};
  }
};

COMPONENT(TouchMargin, Component) {}

}  // namespace VesperinYsra
