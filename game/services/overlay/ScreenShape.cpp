/*
 * Fits cameras, objects and canvases to the screen with three independent components. Two of them
 * listen to signals of the film player, which they reach through GraphicsManager: one sets a
 * camera's area, the other puts off its placement until the film ends. The third hands a camera to
 * a canvas once, on its first frame. Subscriptions are removed by owner, so a component passes
 * itself both when it adds and when it removes.
 */
#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/scene/ContentCheck.h"
#include "engine/ui/Canvas.h"
#include "game/camera/CameraInGame.h"
#include "game/services/movies/MoviePlayer.h"
#include "game/services/overlay/GraphicsManager.h"

// Small components that fit cameras and layouts into the shape of the screen.

namespace VesperinYsra {

/// Beside a camera: leaves bars while a film plays, which is always 16 by 9.
class SetCameraAspectRatio : public Component {
 public:
  // Read only on enabling, so a later change has no effect until the next one.
  bool adjustForMovie = true;

  void OnCreated() override {
    attachedCamera = GetComponent<Camera>();
    if (attachedCamera) return;
    Log::Error("There is no camera attached to this object: " + object->name, this);
    // The handlers use attachedCamera unchecked, so without a camera the component turns itself
    // off.
    SetEnabled(false);
  }
  void OnEnabled() override {
    MoviePlayer* player = Player();
    if (!adjustForMovie || !player) return;
    player->StartedPlayingMovie.Add(this, &SetCameraAspectRatio::StartedPlayingMovie);
    player->StoppedPlayingMovie.Add(this, &SetCameraAspectRatio::ResetCameraAspectRatio);
    // A full-screen film that began earlier sent its signal before this component listened, so the
    // bars are set here.
    if (player->isPlayingFullScreen()) UpdateCameraAspectRatio();
  }
  void OnDisabled() override {
    MoviePlayer* player = Player();
    if (!player) return;
    player->StartedPlayingMovie.RemoveAll(this);
    player->StoppedPlayingMovie.RemoveAll(this);
  }

 private:
  static MoviePlayer* Player() {
    const GraphicsManager* overlay = GraphicsManager::Instance.Get();
    return overlay ? overlay->moviePlayer.Get() : nullptr;
  }
  void StartedPlayingMovie(bool isFullScreen) {
    if (isFullScreen) UpdateCameraAspectRatio();
  }
  void UpdateCameraAspectRatio() {
    if (Screen::Height() <= 0) return;
    // This compares the screen with 16 by 9. At 2400 by 1080 it is 1.25, so the area is 0.8 wide
    // and runs from 0.1 to 0.9; at 1024 by 768 it is 0.75, so the area is 0.75 high and runs from
    // 0.125 to 0.875.
    const float relative = float(Screen::Width()) / float(Screen::Height()) / (16.f / 9);
    const Vector2 size = relative < 1 ? Vector2{1, relative} : Vector2{1 / relative, 1};
    const Vector2 corner = (Vector2{1, 1} - size) * 0.5f;
    attachedCamera->area = {corner, corner + size};
  }
  void ResetCameraAspectRatio() { attachedCamera->area = {{0, 0}, {1, 1}}; }

  Ref<Camera> attachedCamera;
};

COMPONENT(SetCameraAspectRatio, Component) { FIELD(adjustForMovie); }

/// Places its object as its designer wants it on each shape of screen.
class AspectRatioSpecificTransform : public Component {
 public:
  struct AspectRatioSpecificTransformValues {
    GraphicsManager::CameraAspectRatio aspect = GraphicsManager::CameraAspectRatio::Undefined;
    Vector3 position;
    Vector3 rotation;  ///< degrees
    Vector3 scale{1, 1, 1};
  };
  bool isRectTransform = false;  ///< a part of the interface
  std::vector<AspectRatioSpecificTransformValues> aspectSpecificTranformValues;

  void OnFirstFrame() override {
    const GraphicsManager* overlay = GraphicsManager::Instance.Get();
    MoviePlayer* player = overlay ? overlay->moviePlayer.Get() : nullptr;
    if (!player || !player->isPlaying) return SetTransform();
    player->StoppedPlayingMovie.Add(this, &AspectRatioSpecificTransform::MovieStopped);
  }

 private:
  void MovieStopped() {
    // One signal is enough: without this the end of each later film would place the object again.
    GraphicsManager::Instance->moviePlayer->StoppedPlayingMovie.RemoveAll(this);
    SetTransform();
  }
  void SetTransform() {
    const auto aspect = GraphicsManager::GetAspectRatio();
    for (const auto& values : aspectSpecificTranformValues) {
      // The first entry that fits wins, and with none the object stays where it is. An entry left
      // at Undefined is used when no camera or no known shape is found.
      if (values.aspect != aspect) continue;
      const Ref<RectTransform> rect = isRectTransform ? GetComponent<RectTransform>() : nullptr;
      if (rect) {
        rect->anchoredPosition = {values.position.x, values.position.y};
      } else {
        transform->SetLocalPosition(values.position);
      }
      transform->SetLocalAngles(values.rotation);
      transform->SetLocalScale(values.scale);
      return;
    }
  }
};

RECORD(AspectRatioSpecificTransform::AspectRatioSpecificTransformValues) {
  FIELD(aspect);
  FIELD(position);
  FIELD(rotation);
  FIELD(scale);
}
COMPONENT(AspectRatioSpecificTransform, Component) {
  FIELD(isRectTransform);
  FIELD(aspectSpecificTranformValues);
}

/// Beside a canvas in a level: shows it to the camera that follows Ysra, or to another one.
class AssignCameraToCanvas : public Component {
 public:
  bool assignMainCamera = true;
  Ref<Camera> canvasCamera;

  void OnFirstFrame() override {
    const CameraInGame* inGame = CameraInGame::Instance.Get();
    // canvasCamera counts only when assignMainCamera is off; with it on and no in-game camera, the
    // canvas gets null.
    GetComponent<Canvas>()->camera = !assignMainCamera ? canvasCamera : inGame ? inGame->cameraRef : nullptr;
  }
};

COMPONENT(AssignCameraToCanvas, Component) {
  FIELD(assignMainCamera);
  FIELD(canvasCamera);
}

// OnFirstFrame uses the Canvas unchecked, so its absence is reported from the content.
static const ContentRule<AssignCameraToCanvas> standsBesideCanvas([](const AssignCameraToCanvas& self,
                                                                     ContentReport& report) {
  if (!self.GetComponent<Canvas>()) report.Add("there is no Canvas beside it to show to a camera");
});

}  // namespace VesperinYsra
