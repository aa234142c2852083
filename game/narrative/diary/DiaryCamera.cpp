#include "game/narrative/diary/DiaryCamera.h"

#include "engine/render/Camera.h"
#include "engine/render/PropertyBlock.h"

namespace VesperinYsra {

COMPONENT(DiaryCamera, Component) { FIELD(resolution); }

void DiaryCamera::OnEnabled() {
  m_renderTexture = std::make_unique<RenderTexture>(int(resolution.x), int(resolution.y));
  m_renderTexture->name = "Diary Pages RT";
  GetComponent<Camera>()->target = m_renderTexture.get();
}

void DiaryCamera::OnDisabled() { m_renderTexture.reset(); }

void DiaryCamera::OnAfterDrawing() { GlobalShading::SetTexture(textureProperty, m_renderTexture.get()); }

}  // namespace VesperinYsra
