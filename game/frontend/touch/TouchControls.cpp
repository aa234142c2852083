/*
 * Decides in each frame which touch controls the player can use and shows, hides or slides them to
 * match. OnFirstFrame notes where the parts rest and then hides them; OnFrame takes one snapshot
 * of the game with Look and passes it to the Update methods, so that they all judge by the same
 * facts. Most parts are simply switched by Show, while interact, diary and the Zuvi view slide by
 * a signed step each frame between clamped limits. DisableAllInput resets the lot and is used
 * whenever control passes between characters or there is nobody to steer.
 */
#include "game/frontend/touch/TouchControls.h"

#include <algorithm>
#include <cmath>

#include "engine/input/TouchJoystick.h"
#include "engine/object/TypeTable.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "game/camera/CameraInGame.h"
#include "game/circuits/puzzles/PuzzleManager.h"
#include "game/common/InputNames.h"
#include "game/core/GameManager.h"
#include "game/debug/menu/DebugManager.h"
#include "game/narrative/dialogue/DialogAnswers.h"
#include "game/narrative/dialogue/DialogManager.h"
#include "game/narrative/diary/Diary.h"
#include "game/narrative/diary/DiaryView.h"
#include "game/narrative/thoughts/ThoughtText.h"
#include "game/npc/characters/DezController.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/Wings.h"
#include "game/player/modifiers/AnimationSetModifiers.h"
#include "game/player/modifiers/PlayerStateModifier_DressUpBehaviour.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/player/states/PlayerStateJumping.h"
#include "game/player/states/PlayerStateZuvi.h"
#include "game/scripting/actions/input/InputActions.h"
#include "game/services/input/InputManager.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"
#include "game/traversal/stairs/PlayerStateOnSideStairs.h"
#include "game/world/IndicatorAction.h"
#include "game/world/grid/GridPlatform.h"
#include "game/world/switches/Interactable_Actuator.h"
#include "game/zuvi/device/Zuvi.h"
#include "game/zuvi/view/ZuviView.h"

namespace VesperinYsra {

using NPC::Platform::GridPlatform;
using Puzzle::PuzzleManager;

COMPONENT(TouchControls, Component) {
  FIELD(joystick);
  FIELD(joystickFullscreen);
  FIELD(joystickComponent);
  FIELD(joystickOuterRingImage);
  FIELD(joystickStickImage);
  FIELD(joystickDynamicCircleImage);
  FIELD(joystickDynamicCircleOutlineImage);
  FIELD(joystickSprintColor);
  FIELD(joystickRunColor);
  FIELD(joystickWalkColor);
  FIELD(interact);
  FIELD(interactFullScreen);
  FIELD(zuvi);
  FIELD(diary);
  FIELD(interactButtonMoveSpeed);
  FIELD(interactButtonScaleSpeed);
  FIELD(zuviMoveOutDistance);
  FIELD(zuviMoveOutSpeed);
  FIELD(diaryFadeSpeed);
  FIELD(diaryMinAlpha);
  FIELD(diaryButtonMoveSpeed);
  FIELD(jump);
  FIELD(wingJump);
  FIELD(wingJumpToggle);
  FIELD(wingsToggleImage);
  FIELD(wingsToggledOnSprite);
  FIELD(wingsToggledOffSprite);
  FIELD(wingsToggleRotationSpeed);
  FIELD(settings);
  FIELD(exitBalcony);
  FIELD(diaryNotification);
  FIELD(mementoNotification);
  FIELD(disengageDisk);
  FIELD(engageDisk);
  FIELD(dialogAnswerLeft);
  FIELD(dialogAnswerRight);
  FIELD(dressUpNod);
  FIELD(dressUpShake);
  FIELD(dressUpWave);
  FIELD(skipDialogue);
  FIELD(skipMovie);
  STATE(BlockControls);
}

constexpr auto gameplay = InputManager::InputType::Gameplay;
constexpr float interactLift = 150;  // above its place in the layout, in units
constexpr float pressedScale = 1.3f;
constexpr float liftAboveZuvi = 220;

// A part missing from the layout is passed over, so callers can list parts without checking each
// one.
static void Show(const Ref<SceneObject>& part, bool on) {
  if (part) part->SetActive(on);
}

// Sliding and scaling go by the real clock, so they do not depend on how game time runs.
static float RealDelta() { return Time::RealClock().Delta(); }

// Reads x for all three axes, so the scale stays uniform, and keeps it between 1 and pressedScale.
// A step of 1 therefore means full size at once: 1 + 1 is clamped to 1.3.
static void Grow(const Ref<SceneObject>& part, float by) {
  if (!part) return;
  const float scale = std::clamp(part->GetTransform().LocalScale().x + by, 1.f, pressedScale);
  part->GetTransform().SetLocalScale({scale, scale, scale});
}

// Gives null for a missing part. The callers here use the result unchecked for interact, diary,
// settings and the two answers, so the layout must have those.
static Ref<RectTransform> RectOf(const Ref<SceneObject>& part) {
  return part ? part->GetComponent<RectTransform>() : nullptr;
}

void TouchControls::OnFirstFrame() {
  // Kept here because ShowSpeed overwrites the image's colour and needs the original for its
  // neutral state.
  joystickDefaultColor = joystickDynamicCircleImage->color;
  joystickTransform = joystickComponent->GetComponent<RectTransform>();
  joystickStart = joystickTransform->anchoredPosition;

  interactTransform = RectOf(interact);
  // Lifts the button and stores the lifted place as its start: a layout y of 100 becomes 250 in
  // both. It must run only once, as each run would add the lift again.
  interactStart = interactTransform->anchoredPosition += {0, interactLift};
  diaryTransform = RectOf(diary);
  diaryStart = diaryTransform->anchoredPosition;
  diaryImage = diary->GetComponentInChildren<Image>(true);
  // Without a Zuvi view zuviTransform stays null and MoveZuvi does nothing. What slides is the
  // parent of the view, not the view itself.
  if (const Ref<ZuviView> view = GraphicsManager::Instance->zuviView) {
    zuviTransform = view->transform->Parent()->object->GetComponent<RectTransform>();
    if (zuviTransform) zuviStart = zuviTransform->anchoredPosition;
  }
  // Has to come last, since it slides the parts by the transforms and starts noted above.
  DisableAllInput();
}

void TouchControls::DisableAllInput() {
  for (const Ref<SceneObject>& part :
       {joystick, joystickFullscreen, zuvi, jump, wingJumpToggle, exitBalcony, disengageDisk, engageDisk,
        dialogAnswerLeft, dialogAnswerRight, dressUpNod, dressUpShake, dressUpWave, settings, skipDialogue,
        interactFullScreen, diaryNotification, mementoNotification}) {
    Show(part, false);
  }
  // Each step is as long as the whole slide, so the clamp puts the part exactly at its hidden end
  // wherever it was. With a start of 80 and a width of 200, an interact button at -20 goes to 180
  // and is held at 80. Interact and diary are missing from the list above because they hide by
  // place alone.
  MoveZuvi(zuviMoveOutDistance);
  MoveDiary(diaryTransform->Height());
  MoveInteract(interactTransform->Width());
  // This clears the block as well, so a caller that wants to keep it must save it first, as
  // OnFrame does.
  BlockControls = false;
}

// --- The joystick

void TouchControls::SetJoystickMode(JoystickMode mode) {
  if (!joystickComponent) return;
  TouchJoystick& stick = *joystickComponent;
  const bool isStatic = mode == JoystickMode::Static;
  stick.hideWhenIdle = mode == JoystickMode::Default;
  stick.visible = isStatic;
  // A static stick stays visible in its fixed place, while in the other modes the stick moves to
  // wherever its region is touched. Default differs from the rest of those only in hiding the idle
  // stick.
  stick.regionAcceptsTouches = stick.onlyRegionStarts = stick.movesToTouch = !isStatic;
  stick.snapsToTouch = isStatic;
  // The settings may come before the first frame, when it still stands in its place.
  if (isStatic && joystickTransform) joystickTransform->anchoredPosition = joystickStart;
}

// --- What is there

bool TouchControls::CanUseZuvi() const {
  const Zuvi* device = Zuvi::Instance.Get();
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (!device || device->state == Zuvi::ZuviState::Locked || !player) return false;
  const IPlayerState* state = player->currentState.Get();
  // She can reach for it from the ground, from the Zuvi state itself, or from any state derived
  // from PlayerStateInAir. Without a current state the answer is no.
  const bool canReachForIt =
      state && (state == player->groundState.Get() || state == player->zuviState.Get() ||
                dynamic_cast<const PlayerStateInAir*>(state));
  return canReachForIt && player->zuviState->zuviStatus != PlayerStateZuvi::ZuviStatus::Locked &&
         !InputManager::Instance->CheckForBlockedInput(InputManager::BlockedInput::Zuvi);
}

bool TouchControls::CanJump() const {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  // Looks only at locks, not at whether she stands on the ground.
  return player && !player->jumpingState->jumpLocked &&
         !InputManager::Instance->CheckForBlockedInput(InputManager::BlockedInput::Jump);
}

TouchControls::Situation TouchControls::Look(const GraphicsManager& overlay,
                                             const PlayerBehaviour* player) const {
  const GameManager& game = *GameManager::Instance;
  const CameraInGame* camera = CameraInGame::Instance.Get();
  Situation now;
  now.touch = InputManager::Instance->IsUsingTouchInput();
  now.inMenu = game.InDiary() || game.InGameOverlay || game.InPauseMenu;
  now.film = overlay.moviePlayer && overlay.moviePlayer->isPlayingFullScreen();
  now.inPuzzle = PuzzleManager::InPuzzle;
  // Counts only inside a puzzle, so a leftover IsAutoInteracting has no effect elsewhere.
  now.autoPuzzle = now.inPuzzle && PuzzleManager::IsAutoInteracting;
  now.actuator = Interactable_Actuator::isActivated;
  now.gridPlatform = GridPlatform::IsActivated;
  // The player may be missing when only Dez is there, so this has to hold up without one.
  now.tram = player && player->tramBehaviour && player->tramBehaviour->isActive;
  now.interactionCamera = game.CurrentCameraMode == GameManager::CameraMode::InteractionCamera;
  now.cameraActs = camera && camera->InAction();
  now.waitsForInteract = EventAction_InputReceiver::IsWaitingFor(EventAction_InputReceiver::Input::Interact);
  return now;
}

void TouchControls::OnFrame() {
  GraphicsManager* overlay = GraphicsManager::Instance.Get();
  if (!overlay || !GameManager::Instance || !InputManager::Instance) return;
  const DebugManager* debug = DebugManager::Instance.Get();
  // While the debug menu is open the joystick is forced on and all other controls stay as they
  // were.
  if (debug && debug->IsMenuOpen()) return Show(joystick, true);

  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  const Situation now = Look(*overlay, player);
  Show(skipMovie, now.film);
  const DezController* dez = DezController::Instance.Get();
  const bool canSteerDez = dez && dez->object->IsActiveInHierarchy() && !dez->MovementLocked();
  // True only in the frame in which control over Dez begins or ends. Everything is then cleared,
  // so that no button of the one character is left over for the other.
  if (std::exchange(steersDez, canSteerDez) != canSteerDez) {
    const bool wereBlocked = BlockControls;
    DisableAllInput();
    BlockControls = wereBlocked;
  }
  // Dez's layout is also used when he is locked but there is no player. With a player present, a
  // locked Dez leaves the normal controls in charge.
  if (canSteerDez || (dez && !player)) return UpdateForDez(now);
  if (!player) return DisableAllInput();

  const Ref<CanvasGroup> credits =
      overlay->creditsParent ? overlay->creditsParent->object->GetComponent<CanvasGroup>() : nullptr;
  PlaceSettings(credits && credits->alpha > 0);
  Show(settings, now.touch && !now.inMenu && !now.film);
  UpdateMovement(now, *player);
  UpdateInteract(now, *overlay, *player);
  UpdateDiary(now, *overlay, *player);
  UpdateTalks(now, *overlay, *player);
}

void TouchControls::UpdateForDez(const Situation& now) {
  Show(settings, now.touch && !now.inMenu && !now.film);
  Show(joystickFullscreen, now.touch && steersDez);
  Show(interactFullScreen, now.touch && now.waitsForInteract);
}

void TouchControls::UpdateMovement(const Situation& now, const PlayerBehaviour& player) {
  const GameManager& game = *GameManager::Instance;
  const bool inZuviState = player.currentState && player.currentState == player.zuviState;
  // Read before this frame's update of the full-screen joystick further down, so the ordinary one
  // gives way one frame after the other has appeared.
  const bool steersThings = joystickFullscreen && joystickFullscreen->IsActiveSelf();
  Show(joystick, now.touch && !BlockControls && !player.PlayerMovementLocked() && !inZuviState &&
                     !game.InDiary() && !game.InPauseMenu && !steersThings);
  if (joystick->IsActiveSelf()) ShowSpeed(player);
  Show(joystickFullscreen, (now.interactionCamera && !EventAction_InputReceiver::currentInputReceiver) ||
                               now.inPuzzle || now.gridPlatform || now.tram);

  const bool canUseZuvi = CanUseZuvi();
  if (Zuvi::Instance) {
    const bool isThere = canUseZuvi && !player.PlayerLocked();
    Show(zuvi, isThere && now.touch);
    // A negative step slides the view in and a positive one slides it out. This goes on without
    // touch input too; only the button shown above depends on touch.
    MoveZuvi((isThere ? -1 : 1) * RealDelta() * zuviMoveOutSpeed);
  }

  const bool canJump = now.touch && CanJump() && !player.PlayerLocked();
  Show(jump, canJump && !BlockControls && !inZuviState);
  const Wings* wings = player.wings.Get();
  const bool hasAnima = Zuvi::Instance && Zuvi::Instance->animaAmount == Zuvi::AnimaAmount::Full;
  // Builds on canJump, so touch input and the jump locks are already covered here. A full charge
  // of anima and a usable Zuvi come on top.
  const bool canFly = canJump && wings && wings->WingsEnabled() && hasAnima && canUseZuvi;
  Show(wingJumpToggle, canFly);
  if (!wingsToggleImage) return;
  wingsToggleImage->sprite = wings && wings->WingsActivated() ? wingsToggledOnSprite : wingsToggledOffSprite;
  // Turns evenly between 0 and -180 degrees without overshooting: at a speed of 360 the half turn
  // takes half a second.
  wingsToggleAngle = MoveTowards(wingsToggleAngle, canFly ? 0 : -180, RealDelta() * wingsToggleRotationSpeed);
  wingsToggleImage->transform->SetLocalAngles({0, 0, wingsToggleAngle});
}

void TouchControls::ShowSpeed(const PlayerBehaviour& player) {
  const PlayerStateGrounded& ground = *player.groundState;
  const float push = std::abs(player.moveValueX);
  Color color = joystickDefaultColor;
  if (player.currentState == player.groundState &&
      !(player.weakBehaviour && player.weakBehaviour->isActive)) {
    // Tested from the highest threshold down, so the settings must rise from walk to run to
    // sprint. The push is an absolute value, so left and right count alike.
    if (push >= ground.sprintThresholdMobile) {
      if (ground.canSprint) color = joystickSprintColor;
    } else if (push >= ground.runThresholdMobile) {
      color = joystickRunColor;
    } else if (push >= ground.walkThreholdMobile) {
      color = joystickWalkColor;
    }
  } else if (player.onSideStairsState && player.onSideStairsState->IsSprintingUpStairs()) {
    color = joystickSprintColor;
  }
  const InputManager& input = *InputManager::Instance;
  // The circles grow with the push on both axes, from nothing at rest: 0.3 across and 0.4 up give
  // a scale of 0.5. The colour, in contrast, follows moveValueX alone.
  const float size =
      Vector2(input.GetAxis(InputNames::horizontal, gameplay), input.GetAxis(InputNames::vertical, gameplay))
          .Length();
  for (const Ref<Image>& image : {joystickDynamicCircleImage, joystickDynamicCircleOutlineImage}) {
    image->color = color;
    image->transform->SetLocalScale({size, size, size});
  }
}

void TouchControls::UpdateInteract(const Situation& now, const GraphicsManager& overlay,
                                   const PlayerBehaviour& player) {
  const GameManager& game = *GameManager::Instance;
  const bool thinks = overlay.thoughtText && overlay.thoughtText->ShowingText;
  const bool inZuviState = player.currentState && player.currentState == player.zuviState;
  Show(interactFullScreen, (inZuviState && !thinks) || now.waitsForInteract);

  // Things she is already working with keep the button without an indicator, so that she can also
  // let go of them.
  const bool holdsSomething = now.actuator || now.gridPlatform || now.autoPuzzle;
  const bool indicated = overlay.indicatorAction && overlay.indicatorAction->showing;
  const bool hasUse =
      (indicated || holdsSomething || now.tram) && !game.InDiary() && !game.IsReading && !now.cameraActs;
  // A movement lock normally takes the button away. In these exceptions she may be locked
  // precisely because she is using something, and the button has to stay.
  const bool mayUse =
      now.autoPuzzle || !player.PlayerMovementLocked() || now.gridPlatform || now.interactionCamera;
  // An automatic puzzle keeps the button even where hasUse is false, for example while the camera
  // is acting.
  const bool isThere = now.touch && (hasUse || now.autoPuzzle) && mayUse;
  MoveInteract((isThere ? -1 : 1) * RealDelta() * interactButtonMoveSpeed);

  const bool pressed = InputManager::Instance->GetButton(InputNames::interact, gameplay);
  const float growth = RealDelta() * interactButtonScaleSpeed;
  // The button swells only while it is held down on something that reacts to holding; otherwise
  // the negative growth brings it back to 1.
  const bool grows = now.touch && pressed && holdsSomething && (now.autoPuzzle || !now.cameraActs) && mayUse;
  Grow(interact, grows ? growth : -growth);

  const bool hasDisk = now.touch && now.inPuzzle && !now.autoPuzzle;
  Show(disengageDisk, hasDisk);
  Show(engageDisk, hasDisk);
  // Jumps to full size on the press and shrinks gradually afterwards. At a scale speed of 3 the
  // way back from 1.3 takes 0.1 s.
  if (hasDisk) Grow(engageDisk, pressed ? 1 : -growth);
}

void TouchControls::UpdateDiary(const Situation& now, const GraphicsManager& overlay,
                                const PlayerBehaviour& player) {
  const bool isSaving = overlay.saveIndicatorCanvasGroup && overlay.saveIndicatorCanvasGroup->alpha > 0;
  // The condition covers both cases before the sign is chosen: automatic movement or saving dims
  // the button, anything else brightens it. It dims to diaryMinAlpha and does not vanish by this
  // alone.
  const float fade = (player.AutoMovement() || isSaving ? -1 : 1) * RealDelta() * diaryFadeSpeed;
  if (diaryImage) diaryImage->color.a = std::clamp(diaryImage->color.a + fade, diaryMinAlpha, 1.f);

  const DiaryView* view = overlay.diaryView.Get();
  const bool hasNews = view && view->ShowingDiaryPageNotification();
  const bool seesAnima = Zuvi::Instance && Zuvi::Instance->IsAnimaVisionOn();
  const bool canBeOpened = view && view->diary->isAccessible;
  // News about a page sends the ordinary button away, and diaryNotification is shown in its stead.
  // The memento notice below is independent of that and can appear beside the button.
  const bool isThere = now.touch && !now.inMenu && !GameManager::Instance->IsReading && !now.film &&
                       canBeOpened && !hasNews &&
                       !InputManager::Instance->CheckForBlockedInput(InputNames::menu) &&
                       !player.PlayerMovementLocked() && !now.cameraActs && !seesAnima;
  MoveDiary((isThere ? -1 : 1) * RealDelta() * diaryButtonMoveSpeed);
  Show(diaryNotification, now.touch && !now.film && hasNews);
  Show(mementoNotification, now.touch && !now.film && view && view->ShowingCollectibleNotification());
}

void TouchControls::UpdateTalks(const Situation& now, GraphicsManager& overlay,
                                const PlayerBehaviour& player) {
  const bool hasAnswers =
      now.touch && overlay.dialogAnswers && overlay.dialogAnswers->Active && !DialogManager::IsHidden();
  Show(dialogAnswerLeft, hasAnswers);
  Show(dialogAnswerRight, hasAnswers);
  // A question in passing leaves her the Zuvi.
  const bool hasZuvi = zuvi && zuvi->IsActiveSelf();
  if (hasAnswers) {
    // Set from the left answer each time, so the lift does not add up over the frames. With the
    // left at 100, the right stands at 320 while the Zuvi button is up and at 100 otherwise.
    RectOf(dialogAnswerRight)->anchoredPosition.y =
        RectOf(dialogAnswerLeft)->anchoredPosition.y + (hasZuvi ? liftAboveZuvi : 0);
  }

  const DialogManager* dialogs = DialogManager::Instance.Get();
  const PlayingDialogEvent* talk = dialogs ? dialogs->CurrentDialog.Get() : nullptr;
  // Needs a dialogue that holds her in place, so talk in passing offers no skip button.
  Show(skipDialogue, now.touch && GameManager::GameSettings().SkipDialog() && talk && !talk->lockSkipButton &&
                         player.playingDialogEventMovementLocked);
  if (overlay.skipButton && overlay.IsSkipButtonVisible()) {
    // The overlay's own skip button stays active and only its image is swapped in or out, so a
    // change of input device shows up in the next frame.
    now.touch ? overlay.HideSkipButtonImage() : overlay.ShowSkipButtonImage();
  }

  const PlayerStateModifier_DressUpBehaviour* disguise = player.dressUpBehaviour.Get();
  const bool canGesture = now.touch && disguise && disguise->isActive && !disguise->GesturesAreBlocked();
  for (const Ref<SceneObject>& part : {dressUpNod, dressUpShake, dressUpWave}) Show(part, canGesture);
}

// The credits cover the left side, where it stands otherwise.
void TouchControls::PlaceSettings(bool onTheRight) {
  // Mirrors the button to the other edge by moving both anchors and negating the offset: 60 from
  // the left becomes -60 from the right. The early return is essential, because this is called
  // each frame and every run flips the sign.
  RectTransform& place = *RectOf(settings);
  const float edge = onTheRight ? 1 : 0;
  if (place.anchorMin.x == edge) return;
  place.anchorMin.x = place.anchorMax.x = edge;
  place.anchoredPosition.x = -place.anchoredPosition.x;
}

// --- Sliding. Interact and diary hide at their starts, which lie outside the screen.

void TouchControls::MoveZuvi(float way) {
  // Here the start is the visible place and the hidden one lies zuviMoveOutDistance to the right,
  // so that distance must not be negative.
  if (!zuviTransform) return;
  float& x = zuviTransform->anchoredPosition.x;
  x = std::clamp(x + way, zuviStart.x, zuviStart.x + zuviMoveOutDistance);
}

void TouchControls::MoveInteract(float way) {
  float& x = interactTransform->anchoredPosition.x;
  // The start is the hidden place, and one full width to the left of it the button is in view. A
  // negative step therefore brings it in, as it does for the other two.
  x = std::clamp(x + way, interactStart.x - interactTransform->Width(), interactStart.x);
}

void TouchControls::MoveDiary(float way) {
  float& y = diaryTransform->anchoredPosition.y;
  // Works like MoveInteract, but vertically: the button comes into view one full height below its
  // start.
  y = std::clamp(y + way, diaryStart.y - diaryTransform->Height(), diaryStart.y);
}

}  // namespace VesperinYsra
