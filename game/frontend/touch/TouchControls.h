#pragma once

#include "engine/math/Color.h"
#include "game/common/Engine.h"
#include "game/core/saves/GameSettings.h"

namespace engine {
class Image;
class RectTransform;
class Sprite;
class TouchJoystick;
}  // namespace engine

namespace VesperinYsra {

class GraphicsManager;
class PlayerBehaviour;

/// The stick and the buttons on the screen. What each of them does is said in content/input/controls; here it
/// is decided, frame by frame, which of them are there. They are a part of the overlay.
class TouchControls : public Component {
 public:
  using JoystickMode = TouchJoystickMode;

  bool BlockControls = false;  ///< takes the joystick and the jump button away
  void SetJoystickMode(JoystickMode mode);
  void DisableAllInput();  ///< nothing is left on the screen
  bool CanUseZuvi() const;
  bool CanJump() const;

  // --- The joystick. Its circle grows with the push, and its colour tells how fast she goes.
  Ref<SceneObject> joystick, joystickFullscreen;  ///< the second one takes the whole screen, to steer things
  Ref<TouchJoystick> joystickComponent;
  Ref<Image> joystickOuterRingImage, joystickStickImage;
  Ref<Image> joystickDynamicCircleImage, joystickDynamicCircleOutlineImage;
  Color joystickSprintColor, joystickRunColor, joystickWalkColor;

  // --- Buttons that slide in when they are needed. Speeds are units, scales or opacity a second.
  Ref<SceneObject> interact, interactFullScreen, zuvi, diary;
  float interactButtonMoveSpeed = 1000, interactButtonScaleSpeed = 5;
  float zuviMoveOutDistance = 310, zuviMoveOutSpeed = 1500;
  float diaryFadeSpeed = 1, diaryMinAlpha = 0.8f, diaryButtonMoveSpeed = 1000;

  // --- Buttons that come and go
  Ref<SceneObject> jump, wingJump, wingJumpToggle;
  Ref<Image> wingsToggleImage;
  Ref<Sprite> wingsToggledOnSprite, wingsToggledOffSprite;
  float wingsToggleRotationSpeed = 800;  ///< degrees a second
  Ref<SceneObject> settings, exitBalcony;
  Ref<SceneObject> diaryNotification, mementoNotification;
  Ref<SceneObject> disengageDisk, engageDisk;
  Ref<SceneObject> dialogAnswerLeft, dialogAnswerRight;
  Ref<SceneObject> dressUpNod, dressUpShake, dressUpWave;
  Ref<SceneObject> skipDialogue, skipMovie;

  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  /// What most of the buttons ask.
  struct Situation {
    bool touch = false;  ///< touch is in use, not a controller
    bool inMenu = false;
    bool film = false;                                          ///< fills the screen
    bool inPuzzle = false, autoPuzzle = false;                  ///< the second kind needs no "Interact"
    bool actuator = false, gridPlatform = false, tram = false;  ///< operated by the player
    bool interactionCamera = false, cameraActs = false;
    bool waitsForInteract = false;
  };
  Situation Look(const GraphicsManager& overlay, const PlayerBehaviour* player) const;
  void UpdateForDez(const Situation& now);
  void UpdateMovement(const Situation& now, const PlayerBehaviour& player);
  void ShowSpeed(const PlayerBehaviour& player);
  void UpdateInteract(const Situation& now, const GraphicsManager& overlay, const PlayerBehaviour& player);
  void UpdateDiary(const Situation& now, const GraphicsManager& overlay, const PlayerBehaviour& player);
  void UpdateTalks(const Situation& now, GraphicsManager& overlay, const PlayerBehaviour& player);
  void PlaceSettings(bool onTheRight);

  // Each adds to a value, as far as the button's way goes.
  void MoveZuvi(float way);
  void MoveInteract(float way);
  void MoveDiary(float way);

  Color joystickDefaultColor;
  Ref<RectTransform> joystickTransform, interactTransform, diaryTransform, zuviTransform;
  Vector2 joystickStart, interactStart, diaryStart, zuviStart;
  Ref<Image> diaryImage;
  bool steersDez = false;  ///< not Ysra
  float wingsToggleAngle = 0;
};

}  // namespace VesperinYsra
