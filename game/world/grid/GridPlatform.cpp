#include "game/world/grid/GridPlatform.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/core/GameManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "game/services/sound/AudioProperties.h"
#include "game/world/PanelHand.h"

namespace VesperinYsra::NPC::Platform {

COMPONENT(GridPlatform, Platform_PressurePlate) {
  FIELD(maxSpeed);
  FIELD(minSpeed);
  FIELD(acceleration);
  FIELD(deceleration);
  FIELD(decelerationThreshold);
  FIELD(onPointStopTime);
  FIELD(controllAngleTresshold);
  FIELD(usePhysics);
  FIELD(path);
  FIELD(actionsOnActivate);
  FIELD(actionsOnDeactivate);
  FIELD(actionsOnStartMove);
  FIELD(actionsOnStopMove);
  FIELD(autoMoveDirection);
  OPERATION(Deactivate);
  STATE(Active);
  STATE(IsControlled);
  STATE(State);
  STATE(Speed);
  STATE(PathValue);
  STATE(CheckpointIndex);
}

static const ContentRule<GridPlatform> isComplete([](const GridPlatform& self, ContentReport& report) {
  if (!self.GetComponent<Rigidbody2D>()) report.Add("a GridPlatform needs a Rigidbody2D beside it");
  for (const GridPlatformCheckpoint& checkpoint : self.path) {
    if (!checkpoint.point) report.Add("one of path.checkpoints has no point");
  }
});

// A script may send it off before its first frame.
void GridPlatform::OnCreated() {
  stateMachine.RegisterStates(*this);
  path.Init(*this);
  m_rigidbody2D = GetComponent<Rigidbody2D>();
  m_rigidbody2D->bodyType = BodyType::Kinematic;
  m_rigidbody2D->interpolate = true;
}

void GridPlatform::OnFrame() {
  if (!Active || GameManager::IsTimeFrozen()) return;  // the stick moves through a menu
  // A script walks her away from the control point.
  if (IsControlled() && !controlChange.IsRunning() && PlayerBehaviour::Instance->AutoMovement())
    hold.Release();
  stateMachine.ActiveState().OnFrame();
  if (!audioProperties) audioProperties = GetComponent<AudioProperties>();
  if (!audioProperties) audioProperties = object->AddComponent<AudioProperties>();
  audioProperties->SetRTPC("rtpc_platform_speed", Progress(_speed, maxSpeed) * 100);
}

void GridPlatform::OnPhysicsStep() {
  if (Active) stateMachine.ActiveState().OnPhysicsStep();
}

void GridPlatform::Move(Vector3 position) {
  if (!usePhysics) return transform->SetPosition(position);
  const Vector3 now = transform->Position();
  if (now.z != position.z) transform->SetPosition({now.x, now.y, position.z});
  m_rigidbody2D->MoveTo(position);
}

// --- Control

void GridPlatform::HoldPlayer() {
  if (hold.IsHeld()) return;
  hold.Take(*this, PlayerBehaviour::Instance);
  hold.OnEnd([this] {
    controlChange.Stop();
    if (!std::exchange(actuatorTransform, nullptr)) return;
    IsActivated = false;
    if (PlayerBehaviour::Instance) PanelHand::Withdraw(*PlayerBehaviour::Instance);
  });
}

void GridPlatform::Activate(Ref<Transform> controlPoint) {
  if (IsControlled() || !IsActiveAndEnabled()) return;
  HoldPlayer();
  IsActivated = true;
  actuatorTransform = controlPoint;
  hold.Lock();
  Restart(controlChange, BeginControl());
}

Routine GridPlatform::BeginControl() {
  if (State() == GridPlatformState::OnPoint) {
    if (!co_await hold.WalkTo(actuatorTransform->Position())) co_return;
    co_await NextFrame();  // she is set idle first
  }
  if (!co_await PlayerBehaviour::Instance->PlayAnimation(PanelHand::start, 0.0f)) co_return hold.Release();
  GameAction::ActivateAllGameActions(actionsOnActivate);
  // Each control leaves her the same time to press the button.
  if (State() == GridPlatformState::OnPoint) stateMachine.ActiveState().Enter();
  Active = true;
}

void GridPlatform::Deactivate() {
  if (!Active) return;
  if (IsControlled()) IsActivated = false;
  Active = false;
  GameAction::ActivateAllGameActions(actionsOnDeactivate);
  Restart(controlChange, EndControl());
}

Routine GridPlatform::EndControl() {
  if (IsControlled()) co_await PanelHand::WithdrawAndWait(PlayerBehaviour::Instance);
  hold.Release();
}

void GridPlatform::PutAt(const Ref<GridPoint>& checkpoint) {
  const int goal = path.GetIndexOfGridPoint(checkpoint);
  // There is none before the platform is first switched on.
  const GridPlatformCheckpoint* last = path.Current ? path.Current : path.LastReached;
  int here = last ? path.GetIndexOfGridPoint(last->point) : path.startPoint;
  while (here != goal) {
    here += here < goal ? 1 : -1;
    const GridPlatformCheckpoint& next = path.checkpoints.at(size_t(here));
    if (path.Current) path.ExitPoint();
    transform->SetPosition(next.point->transform->Position());
    path.ReachPoint(next);
    if (Active || path.Current != &next) return;  // its action has sent it elsewhere
  }
}

void GridPlatform::EndAutomaticTravel() {
  autoMoveDirection = AutoMoveDirection::Manual;
  if (IsControlled()) return Deactivate();
  Active = false;
  hold.Release();
}

void GridPlatform::ChangedAutoDirection() {
  path.OnReachPoint.Remove(arrival);
  OnChangedAutoDirection();
}

void GridPlatform::EndAutomaticTravelAt(const Ref<GridPoint>& goal) {
  path.OnReachPoint.Remove(arrival);
  arrival = path.OnReachPoint.Add(this, [this, goal](const GridPlatformCheckpoint& reached) {
    if (goal && reached.point != goal) return;
    path.OnReachPoint.Remove(arrival);
    if (autoMoveDirection != AutoMoveDirection::Manual) EndAutomaticTravel();
  });
}

// --- Its rider

bool GridPlatform::CarriesPlayer() const {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  return player && (player->currentPlatform.Get() == this || player->transform->IsBelow(*transform));
}

void GridPlatform::ParentPlayer() {
  PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  // An inactive platform would never let her go again.
  if (!Active || !player || player->currentPlatform.Get() != this) return;
  HoldPlayer();
  if (player->transform->Parent() != transform) {
    const Vector3 place = player->transform->Position();
    if (IsSteered()) player->transform->SetPosition({actuatorTransform->Position().x, place.y, place.z});
    player->SnapPlayerToGround(true, true);
    hold.SetParent(transform);
  }
  if (!player->rigidBody2D->IsKinematic()) hold.DisablePhysics();
}

void GridPlatform::UnParentPlayer() {
  hold.EnablePhysics();
  hold.UnParent();
}

void GridPlatform::LockRider() {
  if (!CarriesPlayer() || PlayerBehaviour::Instance->PlayerMovementLocked()) return;
  HoldPlayer();
  hold.Lock();
}

void GridPlatform::OnPlatformEnter(Ref<PlayerBehaviour> player) {
  if (rider) return;
  Platform_PressurePlate::OnPlatformEnter(player);
  // One that travels takes her along from this step on.
  stateMachine.ActiveState().OnFrame();
  stateMachine.ActiveState().OnPhysicsStep();
}

void GridPlatform::OnPlatformExit(Ref<PlayerBehaviour> player) {
  if (rider == player) {
    // She may have walked off it to a control point.
    IsControlled() ? UnParentPlayer() : hold.Release();
  }
  Platform_PressurePlate::OnPlatformExit(player);
}

}  // namespace VesperinYsra::NPC::Platform
