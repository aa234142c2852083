#pragma once

#include <vector>

#include "engine/math/Curve.h"
#include "game/camera/scripted/PanoramaCamera.h"

namespace engine {
class Camera;
class Collider2D;
}  // namespace engine

namespace VesperinYsra {

class EventAction;
class Interactable;

/// A panorama whose target is a cursor: it snaps to the colliders of the view, and uses the interactables on
/// the layer InteractableTrigger. While it is enabled, it replaces the main camera.
class InteractionCamera : public PanoramaCamera {
 public:
  enum class SnappingMode {
    Loose = 0,  ///< the cursor moves freely, and snaps to what is near
    Tight = 1,  ///< it only goes from collider to collider
  };
  struct TargetFinderSettings {
    float speed = 7;        ///< units a second
    float snapTime = 0.3f;  ///< seconds
    Curve snapCurve = Curve::Linear(0, 0, 1, 1);
    float snapTolerance = 0.8f;        ///< least cosine between the stick and the way to a collider
    float minSnappingDistance = 2.5f;  ///< a loose cursor snaps to nothing farther
    float snapOnReleaseDistance = 0.5f;
  };

  SnappingMode snappingMode = SnappingMode::Loose;
  float interactionRadius = 0.2f;
  TargetFinderSettings targetSettings;
  Ref<EventAction> enterActions, exitActions;

  // When the player may leave
  bool canExit = false;
  float canExitAfter = 1;  ///< seconds
  int canExitAfterInteractions = 0;
  bool OverrideInteractionCount = false;
  bool showExitButton = true;

  bool activated = false;  ///< enabled, and not left yet
  int interactionCounter = 0;

  /// Ends the input and starts exitActions, which are to switch it off.
  void Exit();
  bool MayExit() const;
  void SetCanExit(bool allowed) { canExit = allowed; }

  void OnEnabled() override;
  void OnDisabled() override;
  void OnFrame() override;
  void OnLateFrame() override;

 private:
  void CanExitAfterTime() { canExitAfterTime = true; }
  void UpdateExitButton() const;
  void UseWhatIsUnderCursor();
  void DropInteractable();
  Ref<Collider2D> FindSnapTarget(Vector2 direction);
  Routine Snap(Vector2 goal);

  Ref<Camera> previousCamera;
  Ref<Interactable> previousInteractableHit;
  std::vector<Ref<Collider2D>> scanResults;  ///< those in the view when it was enabled
  Ref<Collider2D> withinRangeTarget;         ///< snapped to when the stick is let go
  bool snapping = false;
  bool canExitAfterTime = false;
};

}  // namespace VesperinYsra
