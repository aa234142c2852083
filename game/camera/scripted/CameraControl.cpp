// Small components for cameras that nothing else refers to.

#include "engine/render/Camera.h"
#include "engine/ui/WiredCall.h"
#include "game/camera/CameraInGame.h"
#include "game/camera/scripted/Borders.h"
#include "game/common/InputNames.h"
#include "game/services/input/InputManager.h"

namespace VesperinYsra {

COMPONENT(Borders, Component) {
  FIELD(areaSize);
  FIELD(color);
}

/// Lets the second stick pan its object inside a rectangle; let go, it returns to the middle.
class CameraControl : public Component {
 public:
  Ref<Transform> CameraControlTarget;
  Ref<Borders> camBorder;
  float xSmootLerp = 0, ySmoothLerp = 0;  ///< part of the way that it makes good in a second
  float deadZone = 0.005f;
  Vector2 minXandY, maxXandY;  ///< of its own place

  void OnFirstFrame() override {
    const Camera& camera = *CameraInGame::Instance->cameraRef;
    const Vector2 halfView{camera.orthographicSize * camera.Aspect(), camera.orthographicSize};
    minXandY = camBorder->min() + halfView;
    maxXandY = camBorder->max() - halfView;
  }

  void OnFrame() override {
    constexpr auto gameplay = InputManager::InputType::Gameplay;
    const float h = InputManager::Instance->GetAxis(InputNames::cameraControlHorizontal, gameplay);
    const float v = InputManager::Instance->GetAxis(InputNames::cameraControlVertical, gameplay);
    const Vector2 center = camBorder->transform->Position(), last = CameraControlTarget->Position();
    const bool isLetGo = std::abs(h) < deadZone && std::abs(v) < deadZone;
    const Vector2 goal = isLetGo ? center
                                 : Vector2{Aim(h, minXandY.x, center.x, maxXandY.x, last.x),
                                           Aim(v, minXandY.y, center.y, maxXandY.y, last.y)};
    CameraControlTarget->SetPosition(goal);
    const Vector2 place = transform->Position();
    transform->SetPosition(
        Vector2{Clamp(Lerp(place.x, goal.x, xSmootLerp * Time::Delta()), minXandY.x, maxXandY.x),
                Clamp(Lerp(place.y, goal.y, ySmoothLerp * Time::Delta()), minXandY.y, maxXandY.y)});
  }

 private:
  float Aim(float axis, float min, float center, float max, float last) const {
    return std::abs(axis) > deadZone ? Deflected(axis, deadZone, min, center, max) : last;
  }
};
COMPONENT(CameraControl, Component) {
  FIELD(CameraControlTarget);
  FIELD(camBorder);
  FIELD(xSmootLerp);
  FIELD(ySmoothLerp);
  FIELD(deadZone);
}

/// Beside a camera: makes wired calls around its drawing.
class CameraCallbacks : public Component {
 public:
  std::vector<WiredCall> onPreRenderEvent, onPostRenderEvent;

  void OnBeforeDrawing() override { CallAll(onPreRenderEvent); }
  void OnAfterDrawing() override { CallAll(onPostRenderEvent); }
};
COMPONENT(CameraCallbacks, Component) {
  FIELD(onPreRenderEvent);
  FIELD(onPostRenderEvent);
}

}  // namespace VesperinYsra
