#include "game/player/PlayerBehaviour.h"
#include "game/player/modifiers/PlayerStateModifier_DressUpBehaviour.h"

#include <random>

#include "engine/animation/Animator.h"
#include "engine/animation/AnimatorNeeds.h"
#include "engine/audio/Sound.h"
#include "engine/base/Log.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/Scene.h"
#include "game/camera/CameraInGame.h"
#include "game/common/InputNames.h"
#include "game/common/YsraAnimator.h"
#include "game/core/GameManager.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/debug/menu/DebugManager.h"
#include "game/narrative/dialogue/AnimationGraph.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/narrative/dialogue/VoiceSource.h"
#include "game/player/Wings.h"
#include "game/player/modifiers/AnimationSetModifiers.h"
#include "game/player/modifiers/PlayerStateModifier_LostPiecesBehaviour.h"
#include "game/player/states/PlayerStateAttachedToDez.h"
#include "game/player/states/PlayerStateFalling.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/player/states/PlayerStateZuvi.h"
#include "game/rendering/shading/LocalSpriteShadeManager.h"
#include "game/rendering/shading/RenderBase.h"
#include "game/scripting/Interactable.h"
#include "game/services/input/InputManager.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/services/sound/AudioProperties.h"
#include "game/traversal/bridges/PlayerStateOnBridge.h"
#include "game/traversal/fences/PlayerStateOnFence.h"
#include "game/traversal/ladders/PlayerStateClimbing.h"
#include "game/traversal/ledges/PlayerStateLedging.h"
#include "game/traversal/rails/PlayerStateOnRail.h"
#include "game/traversal/stairs/PlayerStateClimbingStairs.h"
#include "game/traversal/stairs/PlayerStateOnSideStairs.h"
#include "game/traversal/tunnels/PlayerStateCrawling.h"
#include "game/world/platforms/Platform_PressurePlate.h"
#include "game/zuvi/device/Zuvi.h"
#include "game/zuvi/view/ZuviView.h"

namespace VesperinYsra {

COMPONENT(PlayerBehaviour, Character) {
  FIELD(animationGraph);
  FIELD(mouthObject);
  FIELD(mouthRenderer);
  FIELD(zuvi);
  FIELD(dustPosition);
  FIELD(dustParticles);
  FIELD(dustParticlesLifetime);
  FIELD(sandPosition);
  FIELD(sandParticles);
  FIELD(sandPartcilesLifeTime);
  FIELD(splashPositionLight);
  FIELD(splashPositionMedium);
  FIELD(splashPositionHeavy);
  FIELD(splashGraphics);
  FIELD(shadow);
  FIELD(animatedSpeed);
  FIELD(wallHitMinGroundDistance);
  FIELD(groundPredictionAngle);
  FIELD(groundEdgeDetectMulti);
  FIELD(interactionLayers);
  FIELD(lowerInteractionPoint);
  FIELD(upperInteractionPoint);
  FIELD(interactableInputThresholdMobile);
  FIELD(mobileXThresholdForY);
  FIELD(wings);
  FIELD(climbingState);
  FIELD(groundState);
  FIELD(crawlingState);
  FIELD(ledgingState);
  FIELD(onRailState);
  FIELD(climbingStairsState);
  FIELD(zuviState);
  FIELD(jumpingState);
  FIELD(fallingState);
  FIELD(onFenceState);
  FIELD(onBridgeState);
  FIELD(onSideStairsState);
  FIELD(attachedToDezState);
  FIELD(lostPiecesBehaviour);
  FIELD(weakBehaviour);
  FIELD(dressUpBehaviour);
  FIELD(explorativeBehaviour);
  FIELD(tramBehaviour);
  FIELD(soundCollisionListener);

  OPERATION(FlipFromAnimation);
  OPERATION(TriggerJump);
  OPERATION(TriggerWingsJump);
  OPERATION(TriggerActionsFromWingsJump);
  OPERATION(CheckForPerfectJump);
  OPERATION(CutTurning);
  OPERATION(TriggerActionsOnRunStep);
  OPERATION(TriggerActionsOnSprintStart);
  OPERATION(StartSprintCooldown);
  OPERATION(CutLedgeClimbMovement);
  OPERATION(CutLedgePullUpMovement);
  OPERATION(CutSoftFallMovement);
  OPERATION(StartJumpOff);
  OPERATION(JustLandedOnGround);
  OPERATION(TriggerAnimaVision);
  OPERATION(TriggerInteract);
  OPERATION(InterruptReflectionsTimer);
  OPERATION(MoveWingsToFront);
  OPERATION(MoveWingsToBack);
  OPERATION(SpawnDust);
  OPERATION(SpawnSand);
  OPERATION(SpawnSplash);
  OPERATION(StopCurrentStateCoroutines);
  OPERATION(MoveByOffsetFromAnimation);
  OPERATION(TrackPlayer);

  STATE(moveValueX);
  STATE(moveValueY);
  STATE(movementLocked);
  STATE(ActiveLevelArea);
  STATE(playingEventMovementLocked);
  STATE(PlayerLocked);
  STATE(StateUpdateAllowed);
  STATE(currentInteractableHit);
  STATE(CurrentGround);
  STATE(TouchingObstacle);
}

static const ContentRule<PlayerBehaviour> hasHerAnimations([](const PlayerBehaviour& self,
                                                              ContentReport& report) {
  YsraAnimator::AllNames().Check(self.GetComponent<Animator>(), report);
});

static ContentRule<PlayerBehaviour> comesFirst([](const PlayerBehaviour& self, ContentReport& report) {
  for (const SceneObject* root : self.object->GetScene()->Roots()) {
    if (self.isClone || root == self.transform->Root().object) return;
    if (root->GetComponentInChildren<CameraInGame>(true)) {
      return report.Add(
          "the player must stand before the camera in the file, which looks for her from the beginning");
    }
  }
});

void PlayerBehaviour::OnCreated() {
  if (!isClone && Instance) {
    // Every level has a player of its own for being played alone; the one who came here goes on.
    if (inheritPosition) Instance->transform->SetPosition(transform->Position());
    Destroy(object);
    return;
  }
  Character::OnCreated();
  for (Ref<IPlayerState> state :
       {Ref<IPlayerState>(climbingState), Ref<IPlayerState>(groundState), Ref<IPlayerState>(crawlingState),
        Ref<IPlayerState>(ledgingState), Ref<IPlayerState>(onRailState),
        Ref<IPlayerState>(climbingStairsState), Ref<IPlayerState>(zuviState), Ref<IPlayerState>(jumpingState),
        Ref<IPlayerState>(fallingState), Ref<IPlayerState>(onFenceState), Ref<IPlayerState>(onBridgeState),
        Ref<IPlayerState>(onSideStairsState), Ref<IPlayerState>(attachedToDezState)}) {
    if (state) {
      state->player = this;
    } else {
      Log::Error("the player lacks a movement state", this);
    }
  }
  for (const Ref<PlayerStateModifier>& modifier : std::array<Ref<PlayerStateModifier>, 5>{
           lostPiecesBehaviour, weakBehaviour, explorativeBehaviour, tramBehaviour, dressUpBehaviour}) {
    if (modifier) modifier->player = this;
  }
  currentState = previousState = groundState;
  if (!isClone) {
    Instance = this;
    if (!transform->Parent()) object->KeepAcrossScenes();
  }
  colliders = object->GetComponents<Collider2D>();
  if (AudioProperties* audio = GetAudioProperties()) {
    for (const Ref<Collider2D>& collider : audio->Colliders()) {
      if (std::find(colliders.begin(), colliders.end(), collider) == colliders.end())
        colliders.push_back(collider);
    }
    ActiveAreaChanged.Add(audio, &AudioProperties::ActiveLevelAreaChanged);
  }
  showSplash = showSandParticles = false;
  const float scale = transform->LocalScale().x;
  if (scale != 0) facingRight = scale > 0;
  renderBase = GetComponent<RenderBase>();
  currentInteractableInputThreshold = interactableInputThresholdMobile;
}

void PlayerBehaviour::OnFirstFrame() {
  if (!isClone) CheckForGroundOnAwake();
  SetMovementState(CharacterMovementState::Idle);
  currentState = groundState;
  groundCheck->SetLocalPosition(groundCheckGrounded->LocalPosition());
  ResetGravity();
  if (isClone) return;
  Sound::LoadBank("Player");
  if (DialogManager::Instance) DialogManager::Instance->AddOrReplaceSpeaker(GetComponent<VoiceSource>());
}

void PlayerBehaviour::OnQuit() {
  if (!isClone) Sound::UnloadBank("Player");
}

void PlayerBehaviour::OnEnabled() {
  if (Instance.Get() == this) LevelAreaManager::RecoverCollisionStateForPlayer();
}

void PlayerBehaviour::OnDisabled() {
  if (previousInteractableHit) previousInteractableHit->StopIndication();
  // The routine that walks her ends here, and whoever waits for it must hear of that.
  if (!object->IsActiveInHierarchy() && !IsDestroyed() && AutoMovement()) StopAutomovement();
}

AudioProperties* PlayerBehaviour::GetAudioProperties() {
  if (!audioProperties) audioProperties = GetComponent<AudioProperties>();
  return audioProperties.Get();
}

Ref<IPlayerState> PlayerBehaviour::StateOf(CharacterMovementState state) const {
  switch (state) {
    case CharacterMovementState::Idle:
    case CharacterMovementState::Running:
    case CharacterMovementState::Sprinting:
    case CharacterMovementState::Walking:
      return groundState;
    case CharacterMovementState::Crawling:
      return crawlingState;
    case CharacterMovementState::Jumping:
      return jumpingState;
    case CharacterMovementState::Falling:
    case CharacterMovementState::SoftFall:
      return fallingState;
    case CharacterMovementState::Climbing:
      return climbingState;
    case CharacterMovementState::OnLedge:
      return onRailState;
    case CharacterMovementState::ClimbingStairs:
      return climbingStairsState;
    case CharacterMovementState::Hanging:
      return ledgingState;
    case CharacterMovementState::OnFence:
      return onFenceState;
    case CharacterMovementState::OnBridge:
      return onBridgeState;
    case CharacterMovementState::OnSideStairs:
      return onSideStairsState;
    case CharacterMovementState::ZuviDefault:
    case CharacterMovementState::ZuviDistilling:
    case CharacterMovementState::ZuviInstilling:
    case CharacterMovementState::ZuviControlling:
      return zuviState;
    case CharacterMovementState::AttachedToDez:
      return attachedToDezState;
    case CharacterMovementState::MovementTransition:
      return nullptr;
    case CharacterMovementState::Unknown:
      break;
  }
  return currentState;
}

void PlayerBehaviour::SetMovementState(CharacterMovementState newState) {
  if (newState == movementState) return;
  if (!isClone)
    Log::Info("Changed state: " + ValueTypeOf<CharacterMovementState>().NameOf(int64_t(newState)));
  previousMovementState = movementState;
  movementState = newState;
  // Listeners and states may ask for another state from in here:
  // each step works on the fields as they are then.
  MovementStateChangedEvent();
  characterAnimator->SetInt(YsraAnimator::movementState, int(newState));
  if (autoMovement || autoMovementPaused || IgnoreStateAssignment) return;
  currentState = StateOf(newState);
  // Who comes from elsewhere may have done so by the press.
  const bool staysOnFeet =
      currentState == groundState && (previousState == groundState || previousState.As<PlayerStateInAir>());
  pressesWait = staysOnFeet && IsFreeToAct() && (pressesWait || !DelayFrame);
  if (previousState && previousState != currentState) previousState->ResetState();
  if (currentState && currentState != previousState) currentState->StartState();
  DelayFrame = true;
  previousState = currentState;
}

bool PlayerBehaviour::StateUpdateAllowed() const { return !DelayFrame && IsFreeToAct(); }

bool PlayerBehaviour::IsFreeToAct() const {
  const bool isLocked = movementLocked || playingEventMovementLocked;
  return (!isLocked || (InputManager::Instance && InputManager::Instance->isEmulatingInput())) &&
         !AutoMovement() && !(dressUpBehaviour && dressUpBehaviour->IsBlockingMovement()) &&
         !(GraphicsManager::Instance && GraphicsManager::Instance->IsFadingScreen);
}

static bool IsButtonDown(std::string_view action) {
  return InputManager::Instance &&
         InputManager::Instance->GetButtonDown(action, InputManager::InputType::Gameplay);
}

bool PlayerBehaviour::HasPressed(std::string_view action) const {
  const bool wasDelayed = std::ranges::any_of(delayedPresses, [&](const DelayedPress& press) {
    return press.action == action && Time::FrameCount() <= press.lastFrame;
  });
  return wasDelayed || IsButtonDown(action);
}

void PlayerBehaviour::KeepDelayedPresses(bool isUsed) {
  constexpr uint64_t longestDelay = 3;  // frames
  const bool wait = pressesWait && DelayFrame && !isUsed && IsFreeToAct();
  for (DelayedPress& press : delayedPresses) {
    if (!wait) {
      press.lastFrame = 0;
    } else if (IsButtonDown(press.action)) {
      press.lastFrame = Time::FrameCount() + longestDelay;
    }
  }
}

void PlayerBehaviour::OnPhysicsStep() {
  if (GameManager::IsTimeFrozen() || freeMovementDebugMode) return;
  // The height of a fall is measured from where the descent began.
  if (!grounded && rigidBody2D->velocity.y < 0 && !topPositionAssigned) AssignTopPosition();
  ReportFallOutOfLevel();
  CheckForGround(touchedGroundAfterAwake, false);
  CheckForPlatform();
  CheckForObstacleHits();
  characterAnimator->SetBool(YsraAnimator::underEdge, bool(CheckIfUnderGrabable()));
  const bool isLocked = PlayerLocked();
  characterAnimator->SetFloat(YsraAnimator::moveValueX, isLocked ? 0 : std::abs(moveValueX));
  characterAnimator->SetFloat(YsraAnimator::moveValueY, isLocked ? 0 : moveValueY);
  if (!GameManager::Instance ||
      GameManager::Instance->CurrentCameraMode == GameManager::CameraMode::Gameplay) {
    FindInteractionPoints();
  }
  CheckForInAirObstacleHit();
  AssignAxisInput();
  if (currentState && StateUpdateAllowed()) {
    currentState->FixedUpdateState();
  } else if (currentState == groundState) {
    groundState->CheckForGroundRestrictions();
  }
  previousPosition = rigidBody2D->Position();
}

void PlayerBehaviour::OnFrame() {
  if (GameManager::IsTimeFrozen()) return;
  if (DebugKeys()) return;
  if (StateUpdateAllowed() && !(zuvi && zuvi->active) && HasPressed(InputNames::zuvi) &&
      GraphicsManager::Instance && GraphicsManager::Instance->zuviView) {
    GraphicsManager::Instance->zuviView->Shake();
  }
  groundState->UpdateWalkButton();  // ladders, stairs and bridges ask for it, too
  if (currentState && StateUpdateAllowed()) currentState->UpdateState();
  if (isClone) characterAnimator->SetBool(YsraAnimator::jumpLocked, jumpingState->jumpLocked);
}

void PlayerBehaviour::OnLateFrame() {
  if (GameManager::IsTimeFrozen()) return;
  inLateUpdate = true;
  if (currentState && StateUpdateAllowed()) currentState->LateUpdateState();
  KeepDelayedPresses(CheckForPlayerInteraction());
  DelayFrame = false;
  inLateUpdate = false;
}

bool PlayerBehaviour::DebugKeys() {
  if (!DebugManager::InDebugMode() || isClone || !InputManager::Instance) return false;
  const InputManager& input = *InputManager::Instance;
  if (input.GetButtonDown(InputNames::debugLiftUp, InputManager::InputType::Menu)) {
    static std::minstd_rand random;
    transform->SetPosition(transform->Position() +
                           Vector3{0, std::uniform_real_distribution<float>(1, 4)(random), 0});
    ResetMovementToDefault();
  }
  if (!input.GetButton(InputNames::debugPuppetMode, InputManager::InputType::Menu)) {
    if (freeMovementDebugMode) {
      freeMovementDebugMode = false;
      EnablePhysics();
    }
    return false;
  }
  if (!freeMovementDebugMode) {
    freeMovementDebugMode = true;
    ResetMovementToDefault();
    rigidBody2D->simulated = true;
    currentGround = nullptr;
    if (currentPlatform) currentPlatform->OnPlatformExit(this);
    currentPlatform = nullptr;
    grounded = false;
    if (auto areas = LevelAreaManager::Find(Scenes::Active().name)) {
      for (const Ref<LevelArea>& area : areas->areas) area->IgnoreCollision(false);
    }
    LocalSpriteShadeManager::ClearAllVfxStacks();
    touchedGroundAfterAwake = false;
  }
  rigidBody2D->bodyType = BodyType::Kinematic;
  transform->SetPosition(transform->Position() +
                         Vector3{input.GetAxis(InputNames::horizontal, InputManager::InputType::Gameplay),
                                 input.GetAxis(InputNames::vertical, InputManager::InputType::Gameplay), 0});
  return true;
}

}  // namespace VesperinYsra
