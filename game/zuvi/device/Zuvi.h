#pragma once

#include <optional>
#include <vector>

#include "engine/math/Curve.h"
#include "engine/object/Layers.h"
#include "game/common/Engine.h"

namespace engine {
class Animator;
class Collider2D;
class Figure;
class ParticleSystem;
struct Touch;
}  // namespace engine

namespace VesperinYsra {

class AnimaParticle;
class EventAction;
class IZuviTarget;
class ZuviTimeManager;
class ZuviView;

/// The device that takes anima out of things and gives it back. It holds one unit, or none.
///
/// In anima vision time stands still and the player chooses a target, with the finder or with a finger.
/// Holding "InstillDistill" then does what the target's state allows. The amount changes only at the very end
/// of a transfer, together with the target, so an interrupted transfer has changed nothing.
class Zuvi : public Component {
 public:
  enum class AnimaAmount { Empty = 0, Full = 100 };
  /// The numbers are what the player's animator gets as "ZuviState".
  enum class ZuviState {
    Default = 0,  ///< not in use
    Scanning = 1,
    Instilling = 2,
    Distilling = 3,
    Controlling = 4,
    Locked = 5,
    WindingUp = 6,
    Reverting = 7,
  };
  /// What can be done with a target. Distilling needs an empty Zuvi, instilling and control a full one.
  enum class ZuviTargetState {
    Distillable = 0,
    DistillableWindUp = 1,
    Instillable = 2,
    InstillableWindUp = 3,
    Controllable = 4,
    Locked = 5,
  };
  using ZuviEvent = Event<Zuvi&>;
  using ZuviUpdateEvent = Event<Zuvi&, float /*animaValue*/, int /*targetAmount*/>;
  using ZuviTargetSnapEvent = Event<IZuviTarget&>;

  /// That of the main player; none before the first level.
  static inline Ref<Zuvi> Instance;
  static bool HasInstance() { return bool(Instance); }
  /// Anima vision is open, or on its way in or out: the world waits.
  static bool IsWorldWaiting() { return Instance && (Instance->InAnimaVision || Instance->IsTransitioning); }

  ZuviEvent AnimaVisionStarted, AnimaVisionStopped;  ///< time begins to change its speed
  ZuviEvent AnimaVisionEntered, AnimaVisionExited;   ///< that change ended, or was cut short
  ZuviEvent AnimaVisionPostExit;       ///< one transition time of game time after anima vision stopped
  ZuviUpdateEvent AnimaUpdateStarted;  ///< toward a target; with the amounts before and after
  ZuviUpdateEvent AnimaAmountUpdated;  ///< never raised: there are no amounts in between
  ZuviEvent AnimaTransferComplete;     ///< the new amount is stored
  ZuviEvent AnimaTransferStopped;      ///< it ended before the spark had moved
  ZuviEvent ControlStarted, ControlStopped;
  ZuviEvent StoppedUsingZuvi;
  ZuviEvent WentBeyondZuviRange;        ///< in each frame in which the finder or a finger tries to
  ZuviTargetSnapEvent OnSnappingStart;  ///< with the target that the finder goes to
  ZuviTargetSnapEvent OnSnappingExit;   ///< with the one that it leaves

  // --- State (Zuvi.cpp)
  void SetState(ZuviState newState);  ///< also tells the player's animator
  void Activate() { active = true; }
  void FillZuvi();
  void EmptyZuvi();
  void UpdateAnimaGraphics();  ///< the view shows `animaAmount` again
  /// The amount that fits to the level as it is now: a script, a gate or a target that has done its part counts
  /// already, while the Zuvi is still changing.
  AnimaAmount AmountToSave() const { return arrivingAmount.value_or(animaAmount); }
  // For animation clips.
  void TransferStartedEvent(int targetAmount);
  void TransferStoppedEvent() { AnimaTransferStopped(*this); }
  void TransferCompletedEvent() { AnimaTransferComplete(*this); }

  // --- Anima vision (ZuviVision.cpp). PlayerStateZuvi begins and ends the use of the Zuvi.
  bool IsAnimaVisionOn() const { return InAnimaVision; }
  void ShowAnimaVision();
  void StopAnimaVision(bool manuallyTriggered);
  void Stop();  ///< ends the use, and interrupts whatever runs with a target
  void EndUseIfInUse();
  bool CanUseZuvi();  ///< ends the use when the player is locked or walks by herself
  void ScaleTime(float targetTimeScale, float time);
  void StopScaleTime();  ///< the time scale stays where it is; the caller sets the next one
  void SetTimeInstantly();
  void FireEventsAtEndOfAnimaVisionTransitions();
  void ScanForZuviTargets();
  void CalculateScreenPoints();

  // --- Choosing a target with stick or mouse (ZuviFinder.cpp)
  struct FinderInput {
    Vector2 direction;  ///< of a mouse in pixels, of a stick up to 1
    bool isMouse = false;
  };
  static FinderInput ReadFinderInput();  ///< the stronger of the two
  void ClampTargetFinderPositionWithinScreen(Vector3 position);
  Vector3 RangeMiddle() const { return zuviPosition->Position() + rangeOffset; }
  Routine MoveZuviTargetFinderBackToZuvi();
  void StopSonar();

  /// With touch input, the finger that has chosen a target and still rests.
  std::optional<Touch> FindHoldingFinger() const;

  // --- Transfers (ZuviTransfer.cpp)
  void StartTransfer(IZuviTarget& target);
  /// The player lets go. A transfer that follows a finished wind-up goes on all the same.
  void StopTransfer(IZuviTarget& target);
  void SetAnimaAmount(AnimaAmount targetAmount, float transferTime);  ///< over seconds of game time
  void CalculateHeightAngle();
  void PlayControlSoundLoop();
  void StopControlSoundLoop();

  // --- What a transfer looks like (ZuviVisuals.cpp)
  void StartAnimaParticleShooter();
  void StopAnimaParticleShooter() { currentAnimaParticleShooter.Stop(); }
  void StartAnimaParticleShooterOffsetScreen();
  void StopAnimaParticleShooterOffScreen();

  // --- Set by the scene
  bool active = false;  ///< she has it at hand
  AnimaAmount animaAmount = AnimaAmount::Empty;
  LayerMask zuviTargetLayers;
  Ref<Transform> zuviPosition;  ///< the middle of the range as it opens; particles fly from and to it
  float zuviRange = 4;
  float animaVisionTimeScale = 0;                 ///< targets are found only at exactly 0
  float animaVistionTimeScaleTransitionTime = 1;  ///< unscaled seconds

  Ref<Transform> zuviTargetFinder;
  float initialZuviTargetFinderMoveTime = 0.5f;
  float zuviTargetFinderSpeedAxis = 7;  ///< units a second
  float zuviTargetFinderSpeedMouse = 0.5f;
  float zuviTargetFinderSnapTime = 0.3f;
  Curve zuviTargetFinderSnapCurve = Curve::Linear(0, 0, 1, 1);
  float zuviTargetFinderSnapTolerance = 0.8f;        ///< cosine between the stick and the way to a target
  float zuviTargetFinderMinSnappingDistance = 2.5f;  ///< it snaps to targets nearer than this
  float zuviTargetFinderWithinRangeDistance = 0.5f;  ///< so near, releasing the stick is enough
  float sonarTime = 0;                               ///< real seconds that all outlines show
  float delayedHollowkinTransferTime = 1;            ///< seconds that a finger must rest on a person
  float displayOnHoverTime = 4;                      ///< seconds that a touched person counts as hovered

  float afterWindUpFillTime = 1;
  float restoreAnimaFillTime = 0.2f;
  float zuviStayTimeMobile = 0;  ///< real seconds before the view slides out

  Ref<AnimaParticle> animaGradualParticle;
  float gradualParticleFlyTime = 1;
  float gradualShootInterval = 0.2f;
  Ref<AnimaParticle> animaGradualReviveParticle;  ///< comes from outside the picture
  Ref<ParticleSystem> reviveParticles;
  float gradualOffScreenShootInterval = 0.2f;
  int maxGradualReviveParticlesOnScreen = 12;
  Ref<Transform> animaRing;
  Ref<Animator> hollowkinReviveEffect;  ///< a template; its copy lives as long as its first state

  Ref<EventAction> actionsOnAnimaVisionEnter;
  Ref<EventAction> actionsOnAnimaVisionExitManual, actionsOnAnimaVisionExitAuto;
  Ref<EventAction> actionsOnHoverEnterInteractable, actionsOnHoverEnterNonInteractable, actionsOnHoverExit;
  Ref<EventAction> actionsOnInstillStart, actionsOnDistillStart;
  Ref<EventAction> actionsOnInstillStopped, actionsOnDistillStopped;
  Ref<EventAction> actionsOnInstillCompleted, actionsOnDistillCompleted;  ///< not after a wind-up
  Ref<EventAction> actionsOnWindUpStart, actionsOnWindUpInterrupt;
  Ref<EventAction> actionsAfterWindUpInstill, actionsAfterWindUpDistill;
  Ref<EventAction> actionsOnTransferCompletion;
  Ref<EventAction> actionsOnZuviBecameFull, actionsOnZuviBecameEmpty;
  Ref<EventAction> actionsOnControlStart, actionsOnControlExit;
  Ref<EventAction> actionsOnZuviFull, actionsOnNotEnoughAnima;  ///< a request was refused

  // --- Running values
  ZuviState state = ZuviState::Default;
  bool InAnimaVision = false;
  bool IsTransitioning = false;  ///< between the two speeds of time
  bool pauseTransfer = true;     ///< a change of the amount stands still
  Ref<IZuviTarget> zuviTarget;   ///< the selected one
  Ref<ZuviTimeManager> TimeManager;
  int AnimaParticleAmount = 0;  ///< in flight; they count themselves

  void OnCreated() override;
  void OnFirstFrame() override;
  void OnFrame() override;
  void OnDeactivated() override;

 private:
  /// A target that the scan found, with the collider by which it is chosen.
  struct ScanResult {
    Ref<Collider2D> collider;
    Ref<IZuviTarget> target;
  };

  Ref<ZuviView> View() const;  ///< none for any but the registered Zuvi
  void ShowFinderCursor(bool shown);
  void ShowAmount(AnimaAmount amount, float seconds);
  static void PlaySound(const char* event);
  static void StopSound(const char* event);
  static bool IsTransferHeld();
  void ParkVibration();
  void ResumeVibration();
  void DebugKeys();
  void EndUse(bool manuallyTriggered);

  Routine TransitionTime(float targetTimeScale, float time);
  Routine PostExit(float transitionTime);
  void FinishExit();
  void UseUnscaledTime(bool on);

  /// False when it ended the use.
  bool UpdateFinder();
  void SteerFinder(const FinderInput& input);
  ScanResult FindUnderMouse() const;
  ScanResult FindAlongStick(Vector2 direction) const;
  Ref<Collider2D> FindBesideFinder() const;
  void MoveFinder(const FinderInput& input);
  void TurnToAim();
  void TurnInRange(float x);
  void ReturnFinder();
  bool IsInRange(const ScanResult& found) const;
  void LeaveTarget();
  void StartSnapping(Ref<Collider2D> collider);
  Routine MoveToSnapTarget(Ref<Collider2D> snapTarget);
  void StartSonar();
  Routine Sonar();
  void DisperseOtherOutlines();
  bool IsAtRangeBorder() const;
  void PushBeyondRange();
  void TouchEdge();
  Routine PlayTouchedEdgeSound();

  // Choosing a target with a finger (ZuviTouch.cpp)
  void UpdateTouch();
  void EndTouch();
  Ref<IZuviTarget> FindUnderFinger(Vector2 screen);
  void TouchTarget(IZuviTarget& target);
  Routine ShowOnHoverMobile(Ref<IZuviTarget> target);
  void StopShowOnHoverMobile();
  Routine DelayedStartTransfer(Ref<IZuviTarget> target);
  void StopDelayedStartTransfer();

  bool IsTransferring() const { return state == ZuviState::Instilling || state == ZuviState::Distilling; }
  void StartImmediateTransfer(IZuviTarget& target, bool distills);
  void StartControl(IZuviTarget& target);
  void ZuviWindUp(IZuviTarget& target);
  Routine WindUp(Ref<IZuviTarget> target);
  void StopCurrentZuviWindUp();
  void TurnTo(float x);
  Routine ChangeAmount(AnimaAmount targetAmount, float transferTime);
  void StoreAmount(AnimaAmount amount);
  /// At once, where a script or a gate has begun a change.
  void FinishScriptedChange();
  void CompleteTransfer(IZuviTarget& target);
  /// Of a target that is gone as well.
  void InterruptTransfer(Ref<IZuviTarget> target, bool endsUse);
  /// What it works with is gone: the target, its routine or anima vision.
  bool IsUseBroken() const;

  Routine ShootAnimaParticles(Ref<Transform> start, Ref<Transform> end);
  Routine ShootAnimaParticleOffScreen();
  void SpawnNewParticleOffScreen(float x, float y);
  void ShootOneParticle(AnimaParticle& particle, Transform& start, Transform& end);
  void SpawnReviveEffect(const IZuviTarget& target);
  void StartScaleAnimaTransferRing(IZuviTarget& target);
  void StopScaleAnimaTransferRing();

  std::vector<ScanResult> zuviScanResult;
  /// The corners of the picture at her depth; infinite outside anima vision.
  Vector3 lowerLeftScreenPoint{-INFINITY, -INFINITY}, upperRightScreenPoint{INFINITY, INFINITY};
  Vector3 rangeOffset;                ///< from her hand: the range stays where it is when she turns
  Ref<Collider2D> withinRangeTarget;  ///< snapped to once the stick is released
  /// The finder follows it without becoming its child, which would be destroyed with it.
  Ref<Collider2D> snappedCollider;
  Ref<IZuviTarget> currentOnHoverTarget;
  Ref<Figure> wearer;                ///< shows it on her arm while it is active
  std::vector<int> answeredFingers;  ///< those that have made their request, the last one at the end
  bool transferIsOpen = false;       ///< the target has yet to hear that it stopped or completed
  bool followsWindUp = false;
  std::optional<AnimaAmount> arrivingAmount;  ///< of a change that nothing can take back any more
  float savedVibrationValue = 0;
  float currentZuviStayTime = 0;

  std::optional<RoutineHandle> postExit;  ///< set until the exit is finished
  RoutineHandle currentScaleTime, snapping, sonar, touchedEdgeSound;
  RoutineHandle currentShowOnHoverMobile, currentDelayedTransfer, currentZuviWindUp, currentAnimaTransfer;
  RoutineHandle currentAnimaParticleShooter, currentAnimaParticleShooterOffScreen;
};

}  // namespace VesperinYsra
