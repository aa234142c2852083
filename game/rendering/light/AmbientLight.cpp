/*
 * Blends ambient colour, camera background and second tint from one level's light to the next. The
 * enabled lights share one list and one glide. Each asks Holding late in the frame whether it is
 * the one in charge, and the one that is advances the glide and shows it. The colours last shown
 * are kept, because the next glide starts from them.
 */
#include "game/rendering/light/AmbientLight.h"

#include "engine/object/TypeTable.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "game/camera/CameraInGame.h"
#include "game/core/levels/LevelArea.h"
#include "game/player/PlayerBehaviour.h"
#include "game/rendering/shading/ShaderName.h"

namespace VesperinYsra {

COMPONENT(AmbientLight, Component) {
  FIELD(ambient);
  FIELD(background);
  FIELD(secondTint);
  FIELD(glideTime);
}

namespace {

struct Colors {
  Color ambient, background, secondTint;
};

struct Glide {
  const AmbientLight* to = nullptr;
  Colors from, shown;
  float progress = 1;
};

Global<std::vector<AmbientLight*>> lights;  ///< the oldest first
Global<Glide> glide;

}  // namespace

// The list must not be empty here. OnLateFrame meets this, since an enabled light has entered
// itself.
AmbientLight* AmbientLight::Holding() {
  const PlayerBehaviour* player = PlayerBehaviour::Instance.Get();
  if (const LevelArea* area = player ? player->ActiveLevelArea.Get() : nullptr) {
    for (AmbientLight* light : lights) {
      if (light->object->GetScene() == area->object->GetScene()) return light;
    }
  }
  return lights.front();
}

void AmbientLight::OnEnabled() {
  lights.push_back(this);
  // The first light has nothing to glide from. With progress at 1 the blend is wholly its own
  // colours, whatever glide.from holds.
  if (lights.size() > 1) return;
  glide.to = this;
  glide.progress = 1;
  Show();
}

void AmbientLight::OnDisabled() {
  std::erase(lights, this);
  // Forgetting the target makes the next holder see a change, so it glides from the colours still
  // on show.
  if (glide.to == this) glide.to = nullptr;
  if (lights.empty()) Light::SetAmbient(Color::White());
}

void AmbientLight::OnLateFrame() {
  if (Holding() != this) return;
  // The exchange makes this light the target and tells whether it already was. A handover in the
  // middle of a glide starts from the mixed colours on show, so the picture does not jump.
  if (std::exchange(glide.to, this) != this) {
    glide.from = glide.shown;
    glide.progress = 0;
  }
  glide.progress = std::min(1.0f, glide.progress + Progress(Time::UnscaledDelta(), glideTime));
  Show();
}

void AmbientLight::Show() const {
  const CameraInGame* gameplay = CameraInGame::Instance.Get();
  Camera* camera = gameplay ? gameplay->cameraRef.Get() : nullptr;
  const Color behind = background.a == 0 && camera ? camera->background : background;
  // Eases both ends of the glide: a progress of 0.25 gives a share of about 0.16, and 0.5 gives
  // 0.5.
  const float share = SmoothStep(0, 1, glide.progress);
  Colors& shown = glide.shown;
  shown = {Lerp(glide.from.ambient, ambient, share), Lerp(glide.from.background, behind, share),
           Lerp(glide.from.secondTint, secondTint, share)};
  Light::SetAmbient(shown.ambient);
  GlobalShading::SetColor("_SecondTint"_shader, shown.secondTint);
  if (camera) camera->background = shown.background;
}

}  // namespace VesperinYsra
