// Films moments of a play, for content/Movies/make-deeds.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <memory>
#include <numbers>

#include "engine/render/Camera.h"
#include "game/player/PlayerBehaviour.h"
#include "tools/play/Command.h"

namespace play {
namespace {

using namespace engine;
using namespace VesperinYsra;

constexpr int framesInFilm = 360;
constexpr int framesForPicture = 3;
constexpr int frameOfTurn = 170;      ///< from here on, the film leaves Ysra for her partner
constexpr float cameraDepth = 100;    ///< it draws last, and so covers the interface
constexpr float usualHeight = 5.6f;   ///< of what the film shows
constexpr float closeHeight = 4.2f;   ///< on the partner
constexpr float margin = 2;           ///< around those whom it shows
constexpr float aimAboveFeet = 0.3f;  ///< as a part of the height
constexpr float farthestInOnePicture = 9;
constexpr float followShare = 0.05f;  ///< of the way to its aim, in each frame
/// The game's own picture is covered, and drawn this small to save time.
const Rect hiddenArea{{0, 0}, {0.1f, 0.1f}};
const Rect wholeArea{{0, 0}, {1, 1}};

/// A closer view from the place of the game's camera: first of Ysra and her partner, then of him alone.
struct Film {
  std::string name;
  Ref<SceneObject> partner;
  int frame = 0;  ///< below 0 before it begins
  Ref<Camera> camera, gameCamera;
  Vector3 aim;
  float height = usualHeight;

  void Advance(Play& play) {
    if (gameCamera) gameCamera->area = wholeArea;
    if (frame == framesInFilm && camera) camera->SetEnabled(false);
    if (frame >= 0 && frame < framesInFilm) {
      gameCamera = Camera::Main();
      if (gameCamera && PlayerBehaviour::Instance) Follow(PlayerBehaviour::Instance->transform->Position());
      if (frame % framesForPicture == 0) Photograph(play);
    }
    ++frame;
  }

  void Photograph(Play& play) const {
    char number[16];
    std::snprintf(number, sizeof number, "-%03d", frame / framesForPicture);
    play.CaptureNextFrame(name + number);
    if (gameCamera) gameCamera->area = hiddenArea;
  }

  void Follow(Vector3 ysra) {
    Vector3 subject = ysra;
    float needed = usualHeight;
    const Vector3 apart = partner ? partner->GetTransform().Position() - ysra : Vector3{};
    if (partner && frame >= frameOfTurn) {
      subject = ysra + apart;
      needed = closeHeight;
    } else if (Vector2(apart).Length() < farthestInOnePicture) {
      subject = ysra + apart * 0.5f;
      needed = std::max(
          {needed, (std::abs(apart.x) + 2 * margin) / gameCamera->Aspect(), std::abs(apart.y) + 2 * margin});
    }
    const float share = camera ? followShare : 1;
    aim = aim + (subject + Vector3{0, needed * aimAboveFeet, 0} - aim) * share;
    height += (needed - height) * share;
    PointCamera();
  }

  void PointCamera() {
    if (!camera) camera = &SceneObject::Create("FilmCamera").AddComponent<Camera>();
    camera->depth = cameraDepth;
    camera->background = gameCamera->background;
    camera->layers = gameCamera->layers;
    camera->focus = gameCamera->focus;
    const Vector3 eye = gameCamera->transform->Position(), way = aim - eye;
    const auto angleOf = [&](float across) {
      return std::atan2(across, way.z) * 180 / std::numbers::pi_v<float>;
    };
    camera->fieldOfView = angleOf(height);
    camera->transform->SetPosition(eye);
    camera->transform->SetAngles({-angleOf(way.y), angleOf(way.x), 0});
  }
};

// Does nothing without --films. The play goes on beside it.
const Command film("film NAME [after SECONDS] [with PATH]", [](Play& play, const Line& line) {
  play.NeedGame();
  const Ref<SceneObject> partner = line.Has("with") ? NeedObject(line["PATH"]) : nullptr;
  if (!play.options.takesFilms) return;
  const auto taken = std::make_shared<Film>();
  taken->name = line["NAME"];
  taken->partner = partner;
  taken->frame = -int(line.Number("SECONDS", 0) / Play::frameSeconds);
  play.AfterEachFrame([&play, taken] { taken->Advance(play); });
});

}  // namespace
}  // namespace play
