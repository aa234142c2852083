// Films moments of a play, for content/Movies/make-deeds.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <memory>

#include "engine/render/Camera.h"
#include "game/player/PlayerBehaviour.h"
#include "tools/play/Command.h"

namespace play {
namespace {

using namespace engine;
using namespace VesperinYsra;

constexpr int framesInFilm = 360;
constexpr int framesForPicture = 3;
constexpr float cameraDepth = 100;   ///< it draws last, and so covers the interface
constexpr float leastHeight = 5.6f;  ///< of what the film shows
constexpr float margin = 2;          ///< around those whom it shows
constexpr float aimAboveFeet = 1.7f;
constexpr float farthestPartner = 9;  ///< beyond this, it shows Ysra alone
constexpr float followShare = 0.06f;  ///< of the way to its aim, in each frame

/// A closer cut of what the game's camera sees, around Ysra and her partner.
struct Film {
  std::string name;
  Ref<SceneObject> partner;
  Ref<Camera> camera;
  Vector3 aim;
  float height = leastHeight;
  int frame = 0;

  void Advance(Play& play) {
    if (frame >= framesInFilm) {
      if (camera) camera->SetEnabled(false);
      return;
    }
    const Ref<Camera> main = Camera::Main();
    if (main && PlayerBehaviour::Instance) Follow(*main, PlayerBehaviour::Instance->transform->Position());
    if (frame % framesForPicture == 0) {
      char number[16];
      std::snprintf(number, sizeof number, "-%03d", frame / framesForPicture);
      play.CaptureNextFrame(name + number);
    }
    ++frame;
  }

  void Follow(const Camera& main, Vector3 ysra) {
    Vector3 apart = partner ? partner->GetTransform().Position() - ysra : Vector3{};
    if (Vector2(apart).Length() > farthestPartner) apart = {};
    const float share = camera ? followShare : 1;
    aim = aim + (ysra + apart * 0.5f + Vector3{0, aimAboveFeet, 0} - aim) * share;
    const float needed = std::max(
        {leastHeight, (std::abs(apart.x) + 2 * margin) / main.Aspect(), std::abs(apart.y) + 2 * margin});
    height += (needed - height) * share;

    if (!camera) camera = &SceneObject::Create("FilmCamera").AddComponent<Camera>();
    camera->depth = cameraDepth;
    camera->background = main.background;
    camera->layers = main.layers;
    camera->focus = main.focus;
    const Vector3 eye = main.transform->Position(), way = aim - eye;
    const auto angleOf = [&](float across) { return std::atan2(across, way.z) * 180 / float(M_PI); };
    camera->fieldOfView = std::min(main.fieldOfView, angleOf(height));
    camera->transform->SetPosition(eye);
    camera->transform->SetAngles({-angleOf(way.y), angleOf(way.x), 0});
  }
};

// Does nothing without --films. The play goes on beside it.
const Command film("film NAME [with PATH]", [](Play& play, const Line& line) {
  play.NeedGame();
  const Ref<SceneObject> partner = line.Has("with") ? NeedObject(line["PATH"]) : nullptr;
  if (!play.options.takesFilms) return;
  const auto taken = std::make_shared<Film>(Film{.name = line["NAME"], .partner = partner});
  play.AfterEachFrame([&play, taken] { taken->Advance(play); });
});

}  // namespace
}  // namespace play
