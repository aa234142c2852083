#include "game/narrative/reader/Reading.h"

#include <algorithm>

namespace VesperinYsra {

COMPONENT(Reading, Component) {
  FIELD(startPageIndex);
  STATE(CurrentPageIndex);
  STATE(PageCount);
}

void Reading::OnCreated() {
  for (Transform* child : transform->Children()) {
    if (const Ref<RectTransform> page = child->object->GetComponent<RectTransform>()) EnqueueTop(page);
  }
  CurrentPageIndex = std::max(0, std::min(startPageIndex, PageCount() - 1));
}

Ref<RectTransform> Reading::DequeueTop() {
  const Ref<RectTransform> page = PageList.back();
  PageList.pop_back();
  return page;
}

Ref<RectTransform> Reading::DequeueBottom() {
  const Ref<RectTransform> page = PageList.front();
  PageList.pop_front();
  return page;
}

}  // namespace VesperinYsra
