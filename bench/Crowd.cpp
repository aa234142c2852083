/*
 * Times whole frames of a test scene full of characters, then counts those that are busy, so that
 * a crowd standing idle cannot pass for a fast one.
 */
#include "bench/Bench.h"
#include "engine/scene/Content.h"
#include "engine/scene/Scene.h"
#include "engine/time/FrameLoop.h"
#include "game/npc/characters/GridNPC.h"
#include "game/npc/lostpieces/LostPiece.h"

using namespace VesperinYsra;

// A frame with 30 patrolling people and 40 hunting lost pieces, without drawing.
BENCH(crowd) {
  Content::LayOver("tests/content");
  Scenes::LoadNow("NpcCrowd");
  // 90 rounds to warm up and 900 timed make 16.5 s of game time before the counts below are taken.
  const double seconds = MedianSeconds(900, [] { FrameLoop::Run(1 / 60.0); });
  const auto walks = [](const Ref<GridNPC>& npc) { return bool(npc->lastReachedGP); };
  const auto hunts = [](const Ref<LostPiece>& piece) { return bool(piece->animaSense.Target); };
  Require(std::ranges::count_if(SceneObject::FindAll<GridNPC>(), walks) == 30, "all people walk");
  Require(std::ranges::count_if(SceneObject::FindAll<LostPiece>(), hunts) == 40, "all pieces hunt");
  Print({.name = "crowd", .value = seconds * 1000, .unit = "ms", .atMost = 1});
}
