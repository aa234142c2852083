/*
 * Leads an NPC around a list of checkpoints, for the most part inside one long routine.
 * BehaviourUpdate finds a route, moves him frame by frame, and at its points crosses the next
 * connection by walking, jumping or teleporting; at the end of the route it runs the checkpoint's
 * event first. UpdateState only turns him toward what he watches and starts the patrol over after
 * he was switched off. The counter entries ties a routine to the entry that began it: OnEnter and
 * ChangeState raise it, and ThrowIfLeft ends a routine whose number is out of date.
 */
#include "game/npc/states/NPCStatePatrol.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/math/Random.h"
#include "engine/scene/ContentCheck.h"
#include "game/npc/characters/NPCTraverseModule.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/services/sound/AudioProperties.h"
#include "game/world/props/Ubereact.h"

namespace VesperinYsra {

RECORD(OnReachCheckpointEventData) {
  FIELD(changeState);
  FIELD(newState);
  FIELD(newStateChance);
  FIELD(forceLookDirection);
  FIELD(lookTarget);
  FIELD(triggerUbereact);
  FIELD(ubereact);
  FIELD(triggerActionOnEnter);
  FIELD(actionsOnEnter);
  FIELD(triggerActionOnExit);
  FIELD(actionsOnExit);
  FIELD(hold);
  FIELD(holdAnimationHash);
  FIELD(holdTime);
  FIELD(continueOnComplete);
  FIELD(conditions);
}

RECORD(NPC::Checkpoint) {
  FIELD(name);
  FIELD(point);
  FIELD(trigger);
  FIELD(eventData);
}

COMPONENT(NPCStatePatrol, NPCStateBase) {
  FIELD(sawPlayer);
  FIELD(lostPlayer);
  FIELD(useDefaultModuleOnEnter);
  FIELD(checkpoints);
  FIELD(loop);
  STATE(checkPointsTargetIdx);
  STATE(targetGP);
}

// The points of the checkpoints and the NPC's own grid are checked only in a scene.
static const ContentRule<NPCStatePatrol> hasItsWay([](const NPCStatePatrol& self, ContentReport& report) {
  report.Need("grid");
  report.Need("checkpoints");
  if (report.IsInScene() &&
      !std::ranges::all_of(self.checkpoints, [](auto& each) { return bool(each.point); }))
    report.Add("each checkpoint needs its point", "checkpoints");
  const Ref<GridNPC> npc = self.GetComponentInParent<GridNPC>();
  if (report.IsInScene() && npc && !npc->grid)
    report.AddFor(*npc, "it needs its grid, as its patrol does: it stands still without one");
});

// Serves as the restart after a cut-off too. Route, lap and target are forgotten, but a list that
// ping-pong has reversed stays reversed, so he begins with whatever checkpoint is first by then.
void NPCStatePatrol::OnEnter() {
  if (!grid) return Log::Error("No grid is assigned to " + object->name + ". Not enabling state!", this);
  if (checkpoints.empty()) {
    return Log::Error("No checkpoints assigned in " + object->name + ". Not enabling state!", this);
  }
  activeBehaviourUpdate.Stop();
  const int entry = ++entries;
  isUnderWay = true;
  hasEndedLap = npc->isLeaping = false;
  lookObject = nullptr;
  checkPointsTargetIdx = 0;
  routes.Reset();
  wasCutOff = !object->IsActiveInHierarchy();
  if (wasCutOff) return;  // UpdateState begins once he is switched on
  npc->LeavePlatform();
  const RoutineHandle started = StartRoutine(BehaviourUpdate());
  // Its first step may have left this state, and entered it again.
  if (entry == entries) activeBehaviourUpdate = started;
}

void NPCStatePatrol::UpdateState() {
  if (wasCutOff && object->IsActiveInHierarchy()) OnEnter();
  if (lookObject) npc->LookAt(lookObject->Position() - npc->transform->Position());
}

void NPCStatePatrol::OnExit() { lookObject = nullptr; }

// Unlike in the base class, a change to itself enters the patrol anew. The counter goes up before
// the handover, so that a routine from which this was called finds itself outdated at its next
// ThrowIfLeft.
void NPCStatePatrol::ChangeState(Ref<NPCStateBase> newState) {
  activeBehaviourUpdate.Stop();
  ++entries;
  isUnderWay = wasCutOff = npc->isLeaping = false;
  OnExit();
  if (newState) HandOverTo(*newState);
}

// A patrol that has run out or was left does not start again. An endless hold leaves isUnderWay
// set, so after one he does start over.
void NPCStatePatrol::OnDeactivated() { wasCutOff = isUnderWay; }

void NPCStatePatrol::ThrowIfLeft(int entry) const {
  if (entry != entries) throw Interrupted();
}

// --- From point to point

Routine NPCStatePatrol::BehaviourUpdate() {
  const int entry = entries;
  // Patrols that hand him to each other on the spot would otherwise do so without end, within one frame.
  if (npc->TransitionDepth() > 1) co_await NextFrame();
  if (!co_await FindRoute(npc->grid->ClosestGridPoint(npc->transform->Position()))) co_return;
  JoinGrid();
  for (;; co_await NextFrame()) {
    npc->Advance(moveDirection);
    if (!npc->HasArrived(*targetGP, moveDirection)) {
      BlendDepthReverb();
      continue;
    }
    npc->lastReachedGP = targetGP;
    // Set exactly on the point, so that overshoot does not add up from one connection to the next.
    npc->transform->SetPosition(targetGP->Position());
    if (targetGP == path.back()) {
      // This already moves the index on, so the FindRoute below leads to the checkpoint after this
      // one.
      NPC::Checkpoint& reached = PassCheckpoint();
      const bool goesOn = !reached.trigger || co_await RunEvent(&reached.eventData);
      ThrowIfLeft(entry);
      if (!goesOn || HasNowhereToGo() || !co_await FindRoute(targetGP)) break;
    }
    co_await CrossNextConnection();
  }
  isUnderWay = false;
}

Routine NPCStatePatrol::FindRoute(Ref<GridPoint> from) {
  targetIdxGP = 0;
  // Tries again each frame until there is a route, and he stands still meanwhile.
  for (;; co_await NextFrame()) {
    path = routes.Find(*this, from, checkpoints[checkPointsTargetIdx].point, npc->grid);
    if (!path.empty()) break;
  }
}

void NPCStatePatrol::JoinGrid() {
  targetGP = path.front();
  if (!npc->HasArrived(*targetGP, moveDirection) && path.size() > 1) SkipPointBehind();
  if (useDefaultModuleOnEnter && !npc->OnGrid) ApplyDefaultModule();
  moveDirection = npc->GetMoveDirection(targetGP->Position());
  npc->LookAt(*targetGP);
}

// Keeps him from turning back for a point he has just passed. Facing right at x 5 with points at 4
// and 8, he has -1 and 3 ahead and makes for 8. With points at 4 and 2 both lie behind, and he
// turns to 4 as usual.
void NPCStatePatrol::SkipPointBehind() {
  const auto ahead = [&](const GridPoint& point) {
    return (point.Position().x - npc->transform->Position().x) * (npc->FacingRight() ? 1 : -1);
  };
  if (ahead(*path[0]) >= 0 || ahead(*path[1]) <= 0) return;
  targetIdxGP = 1;
  targetGP = path[1];
  Log::Info("NPC " + npc->object->name + " skipped first target point!", this);
}

void NPCStatePatrol::ApplyDefaultModule() {
  if (!npc->defaultModule) return Log::Error("Default Module is null! NPC: " + npc->object->name, this);
  npc->SetAnimatorTrigger(npc->defaultModule->traversalHash);
  // Matched by title, so the movetable may hold another module of the same name. Without a match
  // the animation is triggered but the active move stays as it was.
  const auto entry = std::ranges::find_if(npc->movetable, [&](const GridNPC::MovetableEntity& each) {
    return each.module && each.module->title == npc->defaultModule->title;
  });
  if (entry != npc->movetable.end()) npc->activeMove = *entry;
}

void NPCStatePatrol::BlendDepthReverb() {
  const Ref<DepthReverb> reverb = npc->ActiveDepthReverb();
  if (!reverb || !npc->GetAudioProperties()) return;
  const GridConnection& connection = *npc->activeMove->connection;
  float from = connection.start.point->Position().z, to = connection.end.point->Position().z;
  if (targetGP == connection.start.point) std::swap(from, to);
  // Between depths 2 and 6, a position of 3 gives 0.25; on the way back the ends are swapped and
  // it gives 0.75. Equal depths would divide by zero.
  const float t = from == to ? 0 : Clamp01((npc->transform->Position().z - from) / (to - from));
  reverb->UpdateAuxSends(*npc->GetAudioProperties(), t);
}

Routine NPCStatePatrol::CrossNextConnection() {
  // A fresh route starts at index 0, where he stands, so this steps to 1. A route of one point is
  // held at index 0, and the check below then returns with nothing to cross.
  targetGP = npc->targetGP = path[std::min(++targetIdxGP, int(path.size()) - 1)];
  moveDirection = npc->GetMoveDirection(targetGP->Position());
  if (targetGP == npc->lastReachedGP) co_return;

  GridNPC::Move move = npc->GetNextConnection(targetGP);
  if (move) {
    const auto own =
        std::ranges::find(overrideMovetable, move->connection, &GridNPC::MovetableEntity::connection);
    // The patrol's own entry wins, but only for a connection that the NPC has a move for.
    if (own != overrideMovetable.end()) move = *own;
  }
  npc->SetupMoveDetails(move);
  // A reference, so it sees the reset below, after which the facing falls back to Auto. The kind
  // is copied out before that.
  const GridNPC::Move& active = npc->activeMove;
  const auto kind = active && active->module ? active->module->type : TraversalModuleType::Linear;
  // A jump or a teleport belongs to its own connection: one without an entry is walked.
  if (!move && kind != TraversalModuleType::Linear) npc->activeMove.reset();

  const ForceLookDirection facing = active ? active->forceFlipDirection : ForceLookDirection::Auto;
  if (facing == ForceLookDirection::Auto) npc->LookAt(*targetGP);
  npc->LookToSide(facing);
  if (move && kind == TraversalModuleType::Curved) co_await Jump();
  if (move && kind == TraversalModuleType::Teleport) co_await Teleport();
}

// --- Checkpoints

/// Chooses the next checkpoint, and answers the one that was reached.
NPC::Checkpoint& NPCStatePatrol::PassCheckpoint() {
  const int count = int(checkpoints.size());
  // With checkpoints A, B, C and ping-pong, reaching C moves the index to 3. The list becomes C,
  // B, A, so C is now at 0 and B at 1 comes next. Without ping-pong the index goes back to 0 and
  // the order stays.
  int reached = checkPointsTargetIdx++;
  if (checkPointsTargetIdx == count) {
    const bool turnsBack = PingPong() && count > 1;
    if (turnsBack) {
      std::ranges::reverse(checkpoints);
      reached = 0;
    }
    checkPointsTargetIdx = turnsBack ? 1 : 0;
    hasEndedLap = true;
  }
  return checkpoints[reached];
}

/// All checkpoints lie where he stands, each has had its turn, and none would take any time.
bool NPCStatePatrol::HasNowhereToGo() const {
  return hasEndedLap && std::ranges::all_of(checkpoints, [&](const NPC::Checkpoint& each) {
           return each.point == targetGP && !(each.trigger && each.eventData.hold);
         });
}

/// Does not finish when the patrol ends here. The event lives in the list of checkpoints.
Routine NPCStatePatrol::RunEvent(OnReachCheckpointEventData* event) {
  // Ubereacts and actions can change his state, so the entry is checked after each of them;
  // otherwise a patrol he has left would go on with its event. The pointer holds as long as the
  // list is neither resized nor reordered meanwhile.
  const int entry = entries;
  if (event->triggerUbereact && event->ubereact) event->ubereact->StartUbereactSequence();
  ThrowIfLeft(entry);
  if (event->triggerActionOnEnter && event->actionsOnEnter)
    GameAction::ActivateAllGameActions(event->actionsOnEnter);
  ThrowIfLeft(entry);
  if (event->hold) {
    BeginHold(*event);
    // An endless hold ends the routine but not the state: he stays until something else calls
    // ChangeState.
    if (event->infHold()) throw Interrupted();
    co_await Seconds(event->holdTime);
    lookObject = nullptr;
  }
  // The roll runs from 0 to 99, so a chance of 30 succeeds on 30 of 100 numbers, 0 on none and 100
  // on all.
  if (event->changeState && Random::Range(0, 100) < event->newStateChance && event->newState) {
    ChangeState(event->newState);
  }
  // After a change the entry no longer matches, so the exit actions and conditions below are
  // reached only if he stays.
  ThrowIfLeft(entry);
  if (event->triggerActionOnExit && event->actionsOnExit)
    GameAction::ActivateAllGameActions(event->actionsOnExit);
  ThrowIfLeft(entry);
  if (event->hasEventActionConditions()) {
    event->conditionsTracker.Watch(*this, event->conditions);
    co_await Until([event] { return event->conditionsTracker.AllDone(); });
  }
}

void NPCStatePatrol::BeginHold(const OnReachCheckpointEventData& event) {
  npc->LookToSide(event.forceLookDirection);
  if (event.forceLookDirection == ForceLookDirection::Object) lookObject = event.lookTarget;
  if (event.forceLookDirection == ForceLookDirection::Player && PlayerBehaviour::Instance) {
    lookObject = PlayerBehaviour::Instance->transform;
  }
  npc->SetAnimatorTrigger(event.holdAnimationHash);
}

// --- Jumps and teleports

Routine NPCStatePatrol::Jump() {
  // Copied, as activeMove may be replaced during the waits below.
  const GridNPC::MovetableEntity move = *npc->activeMove;
  const Ref<NPCTraverseModule> module = move.module;
  const Ref<GridConnection> connection = move.connection;
  if (!module->anticipationHash.empty()) {
    // A traversal trigger still pending would start the leap's animation before the anticipation
    // has played.
    if (npc->IsAnimated()) npc->m_animator->ResetTrigger(module->traversalHash);
    co_await PlayJumpPhase(module->anticipationHash, module->anticipationFixedTime, module->anticipationTime);
  }
  npc->SetAnimatorTrigger(module->traversalHash);
  npc->isLeaping = true;
  co_await NextFrame();

  const bool forward = npc->lastReachedGP == connection->start.point;
  const float goal = forward ? 1 : 0;
  // Runs from 0 to 1 along the connection and from 1 to 0 against it. MoveTowards does not
  // overshoot and lands exactly on the goal, which is what lets the loop compare with !=.
  for (float pathValue = 1 - goal; pathValue != goal; co_await NextFrame()) {
    pathValue =
        MoveTowards(pathValue, goal, Progress(Time::Delta() * npc->GetSpeed(), connection->connectionTime));
    npc->transform->SetPosition(connection->GetPointOnCurve(pathValue));
    // Depth is dropped, so only movement in the plane turns him. The curve's direction is that
    // from start to end, hence the minus on the way back.
    const Vector3 along = Vector2(connection->GetDirectionOnCurve(pathValue));
    if (!forward) {
      npc->LookAt(-along);
    } else if (move.forceFlipDirection == ForceLookDirection::Auto && pathValue != goal) {
      npc->LookAt(along);
    }
  }
  npc->isLeaping = false;
  if (!module->followThroughHash.empty()) {
    co_await PlayJumpPhase(module->followThroughHash, module->followThroughFixedTime,
                           module->followThroughTime);
  }
}

Routine NPCStatePatrol::PlayJumpPhase(AnimatorName trigger, bool hasFixedTime, float fixedTime) {
  npc->SetAnimatorTrigger(trigger);
  co_await NextFrame();
  // With no animator to ask for a length, the fixed time is used whether or not the module asks
  // for it.
  if (hasFixedTime || !npc->IsAnimated()) co_return co_await Seconds(fixedTime);
  // Until the animator has taken the trigger, it shows what he did before: it may have to end a transition.
  const Ref<Animator> animator = npc->m_animator;
  // A trigger that still reads as set has not been taken. He waits one frame for it in any case,
  // and longer only while a transition is holding it up.
  for (int frame = 0; animator->GetBool(trigger) && (frame == 0 || animator->IsInTransition()); ++frame) {
    co_await NextFrame();
  }
  // During a transition the phase he asked for is the next state, not the current one.
  co_await Seconds((animator->IsInTransition() ? animator->GetNextState() : animator->GetState()).length);
}

Routine NPCStatePatrol::Teleport() {
  // Copied, because SetupMoveDetails below replaces the active move while its connection is still
  // needed.
  const GridNPC::MovetableEntity move = *npc->activeMove;
  if (move.module->waitAnimation) {
    // Gives the animator its turn first; before it, the state of the previous animation could pass
    // for a finished one.
    co_await EndOfFrame();
    co_await Until([this] {
      return !npc->IsAnimated() || npc->m_animator->GetState().normalizedTime >= 1 ||
             npc->m_animator->IsInTransition();
    });
  } else {
    // The module's speed serves here as a wait in seconds.
    co_await Seconds(move.module->speed);
  }
  npc->transform->SetPosition(move.module->transform->ToWorld(move.module->pivotOffset));
  if (move.module->followThroughModule) {
    npc->SetupMoveDetails(
        GridNPC::MovetableEntity{.connection = move.connection, .module = move.module->followThroughModule});
  }
  // The direction was worked out from where he stood before the teleport and would lead him astray
  // from the new place.
  moveDirection = npc->GetMoveDirection(targetGP->Position());
}

}  // namespace VesperinYsra
