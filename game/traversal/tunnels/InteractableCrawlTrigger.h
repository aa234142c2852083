#pragma once

#include "game/scripting/Interactable.h"

namespace VesperinYsra {

/// The mouth of a low passage. She begins to crawl here when she faces the passage, and stands up when she
/// comes out through it.
class InteractableCrawlTrigger : public Interactable {
 public:
  enum class CrawlDirection { Left = 0, Right = 1 };

  CrawlDirection crawlDirection = CrawlDirection::Left;  ///< into the passage

  bool IsFacedBy(const PlayerBehaviour& player) const;
  void StartActivation(Ref<PlayerBehaviour> caller) override;

  void OnFirstFrame() override;
  void OnFrame() override;
  void OnTriggerEnter(Collider2D& own, Collider2D& other) override;
  void OnTriggerExit(Collider2D& own, Collider2D& other) override;
};

}  // namespace VesperinYsra
