#pragma once

#include <deque>

#include "engine/ui/RectTransform.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// A document: a pile of pages, which are its direct children. The last child lies on top.
class Reading : public Component {
 public:
  int startPageIndex = 0;  ///< where the counter begins

  std::deque<Ref<RectTransform>> PageList;  ///< from the bottom up; without the page that is being shifted
  int CurrentPageIndex = 0;

  int PageCount() const { return int(PageList.size()); }
  Ref<RectTransform> DequeueTop();
  Ref<RectTransform> DequeueBottom();
  void EnqueueTop(Ref<RectTransform> page) { PageList.push_back(page); }
  void EnqueueBottom(Ref<RectTransform> page) { PageList.push_front(page); }

  void OnCreated() override;
};

}  // namespace VesperinYsra
