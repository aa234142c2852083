#include "game/debug/DebugUtility.h"

#include "engine/object/TypeTable.h"
#include "engine/render/LineRenderer.h"
#include "engine/ui/RectTransform.h"
#include "game/debug/menu/DebugManager.h"

namespace VesperinYsra {

void DebugUtility::DrawRect(const Rect& rect, Color color, float duration) {
  constexpr float width = 0.03f;
  constexpr int overAllSprites = 10000;
  if (!DebugManager::InDebugMode()) return;
  SceneObject& object = SceneObject::Create("Debug rectangle");
  LineRenderer& line = object.AddComponent<LineRenderer>();
  line.points = {{rect.min.x, rect.min.y, 0},
                 {rect.max.x, rect.min.y, 0},
                 {rect.max.x, rect.max.y, 0},
                 {rect.min.x, rect.max.y, 0}};
  line.isClosed = true;
  line.startWidth = line.endWidth = width;
  line.startColor = line.endColor = color;
  line.sortingOrder = overAllSprites;
  Destroy(object, duration);
}

void DebugUtility::DrawUIRect(const SceneObject& object, Color color, float duration) {
  const Ref<RectTransform> rect = object.GetComponent<RectTransform>();
  if (!rect) return;
  const Vector3 position = object.GetTransform().Position();
  const Vector2 shift{position.x, position.y};
  DrawRect({rect->Area().min + shift, rect->Area().max + shift}, color, duration);
}

/// Switches its object off in a game whose debug mode can never be switched on.
class DebugObject : public Component {
 public:
  void OnFirstFrame() override {
    const DebugManager* debug = DebugManager::Instance.Get();
    if (debug && !debug->isActive && !debug->canBeActivatedWithCheatcode) object->SetActive(false);
  }
};
COMPONENT(DebugObject, Component) {}

}  // namespace VesperinYsra
