#pragma once

#include <vector>

#include "engine/math/Curve.h"
#include "game/common/Engine.h"

namespace engine {
class Animator;
class Image;
class RectTransform;
}  // namespace engine

namespace VesperinYsra {

class EventAction;

/// The Zuvi's picture at the edge of the screen, with its fill, and the cursor of its finder.
/// There is one: GraphicsManager::zuviView.
class ZuviView : public Component {
 public:
  enum class ZuviViewMovementState { ZuviIn = 0, ZuviMovingIn = 1, ZuviMovingOut = 2, ZuviOut = 3 };
  enum class ZuviViewWingsState { WingsFoldingIn = 0, WingsIn = 1, WingsFoldingOut = 2, WingsOut = 3 };
  using ZuviViewEvent = Event<>;

  ZuviViewEvent ZuviIsIn, ZuviIsOut;
  ZuviViewEvent ZuviWingsFoldedOut, ZuviWingsFoldedIn;

  /// Both answer whether a slide begins. A view that is locked in leaves only when it is unlocked.
  bool MoveZuviIn(bool lockZuviViewIn);
  bool MoveZuviOut(float delay, bool unlockZuviView);  ///< after real seconds
  void StopZuviMovement() { zuviMovement.Stop(); }
  float GetZuviOutOffset() const { return zuviOutOffsetMobile; }

  void FillZuvi(float time) { GlideFill(1, time); }
  void EmptyZuvi(float time) { GlideFill(0, time); }
  void ChangeZuviTargetFinderPosition(Vector3 position);  ///< over a place in the world

  void ShowCrystal() { SetCrystalShown(true); }
  void HideCrystal() { SetCrystalShown(false); }
  /// Only heard: whether she can use the device is Zuvi::active.
  void EnableZuvi();
  void DisableZuvi();
  void EnterAlertMode();
  void ExitAlertMode();
  void Shake();
  void ScaleUp();
  void ScaleDown();

  void FoldWingsOut();
  void FoldWingsIn(bool force);
  void StopFoldingMovement() { wingsFoldingMovement.Stop(); }

  void ResetView();

  // --- Set by the scene
  Ref<RectTransform> zuviTargetFinder;  ///< the cursor
  Ref<Image> animaFillImage;
  Ref<Animator> animator;
  float zuviMoveTime = 1;  ///< unscaled seconds
  Curve zuviMoveInCurve = Curve::Linear(0, 0, 1, 1), zuviMoveOutCurve = Curve::Linear(0, 0, 1, 1);
  /// It slides along x, between zuviInOffset - zuviSize and zuviSize + zuviOutOffsetMobile.
  float zuviSize = 200, zuviInOffset = 0, zuviOutOffsetMobile = -200;
  float wingsFoldOutTime = 1, wingsFoldInTime = 1;
  std::vector<Ref<SceneObject>> wingsObjects;
  Ref<SceneObject> crystalGlow, zuviCover, zuviCoverGlow;
  Ref<EventAction> actionsOnZuviStartMoveIn, actionsOnZuviStartMoveOut;
  Ref<EventAction> actionsOnZuviFoldWingsOut, actionsOnZuviFoldWingsIn;

  // --- Running values
  ZuviViewMovementState zuviViewMovementState = ZuviViewMovementState::ZuviOut;
  ZuviViewWingsState zuviViewWingsState = ZuviViewWingsState::WingsIn;
  bool isEnabled = true;
  bool zuviViewLockedIn = false;

  void OnCreated() override;
  void OnEnabled() override;

 private:
  Routine SlideIn();
  Routine SlideOut(float delay);
  Routine Slide(float targetX, Curve curve);
  void GlideFill(float target, float time);
  void SetCrystalShown(bool shown);
  Routine FoldOut();
  Routine FoldIn();

  Ref<RectTransform> rectTransform;
  RoutineHandle currentSetZuviFill, wingsFoldingMovement, zuviMovement;
};

}  // namespace VesperinYsra
