/*
 * Moves a character along the connections of a grid and keeps his level area up to date on the
 * way. The active state, updated in each frame, drives him. GetNextConnection picks a move from
 * the last reached point, SetupMoveDetails makes it the active one, and Advance then uses its
 * module for the speed until HasArrived. targetGP must be set before SetupMoveDetails, which reads
 * the direction of travel from it.
 */
#include "game/npc/characters/GridNPC.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/math/Random.h"
#include "game/core/levels/LevelArea.h"
#include "game/npc/characters/NPCTraverseModule.h"
#include "game/npc/grid/GridObject.h"
#include "game/npc/states/NPCStateBase.h"
#include "game/player/PlayerBehaviour.h"
#include "game/services/sound/AudioProperties.h"

namespace VesperinYsra {

RECORD(GridNPC::MovetableEntity) {
  FIELD(muted);
  FIELD(connection);
  FIELD(module);
  FIELD(forceFlipDirection);
}

COMPONENT(GridNPC, BaseNPC) {
  FIELD(grid);
  FIELD(lastReachedGP);
  FIELD(movetable);
  FIELD(modules);
  FIELD(defaultModule);
  FIELD(defaultSpeed);
  STATE(targetGP);
  STATE(isLeaping);
}

void GridNPC::OnFirstFrame() {
  // Without a grid he is switched off before anything is set up, and his state is never entered
  // here.
  if (!grid) {
    Log::Info("Using npc without grid.", this);
    return SetEnabled(false);
  }
  BaseNPC::OnFirstFrame();
  // Emptied first, so that the audio is not subscribed twice. It is added before the area is
  // announced below, or it would miss the first one.
  ActiveAreaChanged.Clear();
  if (AudioProperties* audio = GetAudioProperties()) {
    ActiveAreaChanged.Add(audio, &AudioProperties::ActiveLevelAreaChanged);
  }
  if (activeLevelArea) {
    NPCActiveAreaChanged(activeLevelArea);
  } else {
    Log::Error("The activeLevelArea field of the NPC needs to be assigned a valid LevelArea!", object);
  }
  if (activeState) {
    // ChangeState does not enter a state before the first frame, so the starting one is entered
    // here, once the area and the audio are ready.
    activeState->OnEnter();
  } else {
    Log::Error("Active State is null on " + object->name + ". No starting state has been assigned!", this);
  }
}

void GridNPC::OnFrame() {
  BaseNPC::OnFrame();
  if (activeState) activeState->UpdateState();
}

void GridNPC::OnTriggerEnter(Collider2D&, Collider2D& other) {
  if (other.object->HasTag(PlayerBehaviour::playerTag)) awareness.player = other.transform;
}

void GridNPC::OnTriggerExit(Collider2D&, Collider2D& other) {
  if (other.object->HasTag(PlayerBehaviour::playerTag)) awareness.player = nullptr;
}

// --- Walking

float GridNPC::GetSpeed() const {
  if (!IsAnimated() || !activeMove || !activeMove->module) return defaultSpeed;
  const float time = m_animator->GetState().normalizedTime;
  // normalizedTime also counts finished loops, so the whole part is cut off: 2.25 reads the curve
  // at 0.25. With speed 2 and a curve value of 0.5 there, he moves at 1.
  return activeMove->module->speed * activeMove->module->curve.At(time - std::floor(time));
}

void GridNPC::Advance(Vector3 direction) {
  transform->SetPosition(transform->Position() + direction * (Time::Delta() * GetSpeed()));
}

bool GridNPC::HasArrived(const GridPoint& target, Vector3 direction) {
  // The second test is for a frame whose step was longer than the threshold and carried him past
  // the point.
  return ReachedTarget(target.Position()) || BypassedTarget(target.Position(), direction);
}

void GridNPC::LookAt(Vector3 direction) {
  if (!IsFacing(direction)) Flip();
}

void GridNPC::LookToSide(ForceLookDirection side) {
  // Other values leave him facing as he is.
  if (side == ForceLookDirection::Left || side == ForceLookDirection::Right)
    Face(side == ForceLookDirection::Right);
}

// --- Platforms

static GridObject* PlatformUnder(const GridNPC& npc) {
  const Transform* parent = npc.transform->Parent();
  return parent ? parent->object->GetComponent<GridObject>().Get() : nullptr;
}

void GridNPC::Board(GridObject& platform) {
  // Stepping from one platform straight to another keeps the parent from before the first, so
  // LeavePlatform does not put him back on a platform.
  if (!PlatformUnder(*this)) parentOffPlatform = transform->Parent();
  transform->SetParent(platform.transform);
}

void GridNPC::LeavePlatform() {
  const GridObject* platform = PlatformUnder(*this);
  // A network can lie on the platform, such as the deck of a ship.
  if (platform && !grid->transform->IsBelow(*platform->transform))
    transform->SetParent(parentOffPlatform.Get());
}

// --- The movetable

GridNPC::Move GridNPC::GetMoveDetails(const Ref<GridConnection>& segment) const {
  const auto entry = std::ranges::find(movetable, segment, &MovetableEntity::connection);
  // A connection missing from his movetable gives an empty move, which SetupMoveDetails does not
  // take over.
  return entry == movetable.end() ? Move() : *entry;
}

GridNPC::Move GridNPC::GetNextConnection(const Ref<GridPoint>& target) const {
  // Nowhere to start from, or already there: no move.
  if (!lastReachedGP || lastReachedGP == target) return {};
  std::vector<Ref<GridConnection>> open;
  for (const Ref<GridConnection>& connection : lastReachedGP->connections) {
    if (connection && connection->LeadsTo(target)) open.push_back(connection);
  }
  // Several connections may lead to the target; one is drawn at random, so two trips can differ.
  return open.empty() ? Move() : GetMoveDetails(open[Random::Range(0, int(open.size()))]);
}

Ref<DepthReverb> GridNPC::ActiveDepthReverb() const {
  const bool changesArea = activeMove && activeMove->connection && activeMove->connection->changesArea;
  return changesArea ? activeMove->connection->depthReverb : nullptr;
}

void GridNPC::SetupMoveDetails(const Move& nextMove) {
  // Must come before activeMove is replaced, because ActiveDepthReverb reads the connection being
  // left. It also happens when nextMove is empty, although activeMove then stays.
  if (const Ref<DepthReverb> reverb = ActiveDepthReverb(); reverb && GetAudioProperties()) {
    reverb->DisableInterpolation(*GetAudioProperties());
  }
  if (!nextMove) return;
  activeMove = nextMove;
  if (activeMove->module) SetAnimatorTrigger(activeMove->module->traversalHash);

  const Ref<GridConnection> connection = activeMove->connection;
  if (!connection || !connection->changesArea) return;
  // Heading for the start point means going backwards along the connection. From A to B, with A as
  // start, a target of A gives backwardArea and a target of B gives forwardArea.
  if (const auto area =
          targetGP == connection->start.point ? connection->backwardArea : connection->forwardArea) {
    NPCActiveAreaChanged(area);
  } else {
    Log::Error(
        "Moving a hollowkin that changes level area, but no LevelArea is assigned on one of the movetable "
        "connections!",
        object);
  }
  if (connection->depthReverb) connection->depthReverb->EnableInterpolation();
}

void GridNPC::NPCActiveAreaChanged(Ref<LevelArea> levelArea) {
  activeLevelArea = levelArea;
  // Which collisions he ignores depends on the player's area as well as his own, so this follows
  // the assignment above. Without a player it is skipped, but listeners are still told.
  if (PlayerBehaviour::Instance) UpdateCollisionIgnoreFlags(PlayerBehaviour::Instance->ActiveLevelArea);
  ActiveAreaChanged(levelArea);
}

}  // namespace VesperinYsra
