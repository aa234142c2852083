#include "game/world/grid/GridPlatformStates.h"

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/services/input/Steering.h"
#include "game/world/PanelHand.h"
#include "game/world/grid/GridPlatform.h"

namespace VesperinYsra::NPC::Platform {

using State = GridPlatformState;
using Direction = GridPlatform::AutoMoveDirection;

static bool IsOccupied(const GridPoint& point) {
  return point.IsIntersection() && point.intersection->IsOccupied();
}

void GridPlatformStateMachine::RegisterStates(GridPlatform& platform) {
  states = {std::make_unique<GridPlatformStateOnPoint>(platform),
            std::make_unique<GridPlatformStateControlled>(platform),
            std::make_unique<GridPlatformStateMove>(platform),
            std::make_unique<GridPlatformStatePull>(platform)};
  state = State::OnPoint;
  for (const auto& each : states) each->Init();
}

void GridPlatformStateMachine::ChangeState(GridPlatformState newstate) {
  const ValueType& names = ValueTypeOf<GridPlatformState>();
  Log::Info("Change State: GridPlatformState" + names.NameOf(int(state)) + " -> " +
            names.NameOf(int(newstate)));
  ActiveState().Exit();
  state = newstate;
  ActiveState().Enter();
}

void GridPlatformStateBase::ChangeState(State state) { platform.stateMachine.ChangeState(state); }

GridConnection& GridPlatformStateBase::Connection() const { return *platform.path.Connection; }

Vector2 GridPlatformStateBase::WantedDirection() const {
  if (platform.IsSteered()) return Steering::Direction();
  const Vector2 ahead = DirectionAt(Connection(), platform.path.Interpolation);
  return platform.autoMoveDirection == Direction::Forward ? ahead : -ahead;
}

bool GridPlatformStateBase::MustWait(Vector2 direction) const {
  const float t = platform.path.Interpolation;
  const GridConnection& connection = Connection();
  const float along = Dot(DirectionAt(connection, t), direction);
  return along > 0
             ? t >= connection.forwardStopPathValue && IsOccupied(*connection.end.point)
             : along < 0 && t <= connection.backwardStopPathValue && IsOccupied(*connection.start.point);
}

// --- Standing

void GridPlatformStateOnPoint::Init() {
  platform.path.OnReachPoint.Add(&platform, [this](const GridPlatformCheckpoint& reached) {
    if (reached.point->IsIntersection()) reached.point->intersection->Occupy(platform.object);
    GameAction::ActivateAllGameActions(reached.onEnterAction);
  });
  platform.path.OnExitPoint.Add(&platform, [](const GridPlatformCheckpoint& left) {
    if (left.point->IsIntersection()) left.point->intersection->Free();
    GameAction::ActivateAllGameActions(left.onExitAction);
  });
}

void GridPlatformStateOnPoint::Enter() {
  timePassed = 0;
  platform.ResetSpeed();
}

void GridPlatformStateOnPoint::OnFrame() {
  timePassed += Time::Delta();
  if (timePassed < platform.onPointStopTime || !platform.Active) return;
  // Without a control point, the button is not meant for this platform.
  const bool goesOn =
      platform.IsSteered() ? Steering::IsInteractHeld() : platform.autoMoveDirection != Direction::Manual;
  goesOn ? ChangeState(State::Controlled) : platform.Deactivate();
}

void GridPlatformStateControlled::OnFrame() {
  if (!platform.Active) return;
  if (platform.IsSteered()) {
    if (!Steering::IsInteractHeld()) {
      ChangeState(State::Pull);
      return PanelHand::Withdraw(*PlayerBehaviour::Instance);
    }
    PanelHand::Place(*PlayerBehaviour::Instance);
    if (Steering::Direction() == Vector2()) return;
  }
  const bool isUnderway = !platform.path.Current && platform.path.Connection;
  if (!isUnderway || !MustWait(WantedDirection())) ChangeState(State::Move);
}

// --- Travelling

void GridPlatformStateTravelling::OnFrame() {
  platform.ParentPlayer();
  if (!platform.usePhysics) CalculateMovement();
  if (platform.Active && &platform.stateMachine.ActiveState() == this) FollowPlayer();
}

void GridPlatformStateTravelling::OnPhysicsStep() {
  if (platform.usePhysics) CalculateMovement();
}

bool GridPlatformStateTravelling::IsFollowingDirection() const {
  const float along = Dot(DirectionAt(Connection(), platform.path.Interpolation), Steering::Direction());
  return Connection().currentMoveDirection == MoveDirectionType::Forward ? along > 0 : along < 0;
}

void GridPlatformStateTravelling::Accelerate(bool slowsNearEnd, float strength) {
  const float t = platform.path.Interpolation;
  const bool slows = (slowsNearEnd ? t : 1 - t) > platform.decelerationThreshold;
  const float acceleration = slows ? -platform.deceleration : platform.acceleration;
  platform.SetSpeed(platform.Speed() + acceleration * Time::Delta() * strength);
}

void GridPlatformStateTravelling::Advance(float sign) {
  float& t = platform.path.Interpolation;
  t = Clamp01(t + sign * Time::Delta() * platform.Speed());
  platform.Move(Connection().GetInterpolatedPosition(t));
}

bool GridPlatformStateTravelling::TryArrive(bool forward) {
  if (forward ? platform.path.Interpolation < 1 : platform.path.Interpolation > 0) return false;
  platform.path.ReachPoint(forward ? Connection().end.point : Connection().start.point);
  ChangeState(State::OnPoint);
  return true;
}

// --- Driven

void GridPlatformStateMove::Enter() {
  if (!platform.path.GetConnection()) {
    platform.autoMoveDirection = Direction::Manual;
    return ChangeState(State::OnPoint);
  }
  platform.ResetSpeed();
  if (platform.IsSteered()) platform.TurnPlayer(Steering::Direction().x);
  GameAction::ActivateAllGameActions(platform.actionsOnStartMove);
}

void GridPlatformStateMove::CalculateMovement() {
  const Vector2 wanted = WantedDirection();
  Accelerate(Connection().currentMoveDirection == MoveDirectionType::Forward, wanted.LengthSquared());
  const float along = Dot(DirectionAt(Connection(), platform.path.Interpolation), wanted);
  if (std::abs(along) <= platform.controllAngleTresshold) return;

  const bool forward = along > 0;
  platform.moveDirection = forward ? MoveDirectionType::Forward : MoveDirectionType::Backward;
  if (TryArrive(forward)) return;
  MustWait(wanted) ? ChangeState(State::Controlled) : Advance(Sign(along));
}

void GridPlatformStateMove::FollowPlayer() {
  if (!platform.IsSteered()) return platform.LockRider();
  const bool held = Steering::IsInteractHeld();
  if (held && IsFollowingDirection()) return PanelHand::Place(*PlayerBehaviour::Instance);
  if (!held) PanelHand::Withdraw(*PlayerBehaviour::Instance);
  ChangeState(State::Pull);
}

void GridPlatformStateMove::Exit() {
  GameAction::ActivateAllGameActions(platform.actionsOnStopMove);
  platform.UnParentPlayer();
}

// --- Let go

void GridPlatformStatePull::Enter() {
  const GridPlatformPath& path = platform.path;
  if (!platform.path.GetConnection()) return ChangeState(State::OnPoint);
  const GridConnection& connection = Connection();
  const float t = path.Interpolation;
  const bool forward = path.LastReached->point == connection.start.point
                           ? !IsOccupied(*connection.end.point) && t > connection.forwardTresshold
                           : IsOccupied(*connection.start.point) || t >= connection.backwardTresshold;
  platform.moveDirection = forward ? MoveDirectionType::Forward : MoveDirectionType::Backward;
  platform.SetSpeed(0);
  platform.ParentPlayer();
}

void GridPlatformStatePull::CalculateMovement() {
  const bool forward = platform.moveDirection == MoveDirectionType::Forward;
  if (TryArrive(forward)) return;
  Accelerate(Connection().currentMoveDirection == MoveDirectionType::Backward, 1);
  Advance(forward ? 1 : -1);
}

void GridPlatformStatePull::FollowPlayer() {
  if (!Steering::IsInteractHeld()) return PanelHand::Withdraw(*PlayerBehaviour::Instance);
  PanelHand::Place(*PlayerBehaviour::Instance);
  if (IsFollowingDirection()) ChangeState(State::Controlled);
}

void GridPlatformStatePull::Exit() { platform.UnParentPlayer(); }

}  // namespace VesperinYsra::NPC::Platform
