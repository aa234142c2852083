#include "game/rendering/vision/AnimaVisionScreenDissolve.h"

#include "engine/object/TypeTable.h"
#include "engine/render/Camera.h"
#include "engine/render/Redrawing.h"
#include "engine/render/Screen.h"
#include "engine/render/Texture.h"
#include "engine/render/effects/DepthOfField.h"
#include "game/core/GameManager.h"
#include "game/player/PlayerBehaviour.h"
#include "game/rendering/mirrors/RenderBuffer.h"
#include "game/zuvi/device/Zuvi.h"

namespace VesperinYsra {

COMPONENT(AnimaVisionScreenDissolve, Component) {
  FIELD(animaVisionShader);
  FIELD(blurShader);
  FIELD(cursorShader);
  FIELD(cursorTexture);
  FIELD(borderDist);
  FIELD(animaDist);
  FIELD(objectDist);
  FIELD(borderDistortion_S);
  FIELD(animaDist_S);
  FIELD(objectDist_S);
  FIELD(borderDistortion_T);
  FIELD(animaDist_T);
  FIELD(objectDist_T);
  FIELD(animaRectSize);
  FIELD(animaRectOffset);
  FIELD(cursorRectSize);
  FIELD(smoothTime);
  FIELD(maxSpeed);
  FIELD(borderBlurSpread);
  FIELD(iterations);
  FIELD(animaVisionOpacity);
  FIELD(dissolveParams);
  FIELD(borderParams);
  FIELD(borderAddColor);
  FIELD(normalWorldBuffer);
  FIELD(animaMask);
  STATE(renderAnimaVision);
  STATE(cursorRectOffset);
}

namespace {
/// The mask and the border's glow are soft, so this part of the picture's width and height is enough.
constexpr int reduction = 4;
constexpr float widestOpening = 0.99f;  // with its border
constexpr int borderPass = 0, blendPass = 1;
}  // namespace

void AnimaVisionScreenDissolve::OnFirstFrame() {
  camera = GetComponent<Camera>();
  dof = GetComponent<DepthOfField>();
  normalMaskCache = camera->layers;
  if (!FindPlayer()) return SetEnabled(false);
  Zuvi& zuvi = *PlayerBehaviour::Instance->zuvi;
  zuvi.AnimaVisionStarted.Add(this, &AnimaVisionScreenDissolve::AnimaVisionStarted);
  zuvi.AnimaVisionExited.Add(this, &AnimaVisionScreenDissolve::AnimaVisionExited);

  if (animaVisionShader.empty()) {
    Log::Warning("Missing dissolve shader", this);
    return SetEnabled(false);
  }
  dissolveMaterial = std::make_unique<Material>(animaVisionShader);
  dissolveMaterial->SetKeyword("ANIMA_WORLD", true);
  dissolveMaterial->SetKeyword("GF", true);
  blurMaterial = std::make_unique<Material>(blurShader);
  cursorMaterial = std::make_unique<Material>(cursorShader);
}

bool AnimaVisionScreenDissolve::FindPlayer() {
  const PlayerBehaviour* main = PlayerBehaviour::Instance.Get();
  if (!main) {
    Log::Warning(object->name + ":cannot find player in the scene.", this);
    return false;
  }
  player = main->transform;
  cursor = main->zuvi ? main->zuvi->zuviTargetFinder : nullptr;
  if (!cursor) Log::Warning(object->name + ": Cannot find crosshair in the scene.", this);
  return bool(cursor);
}

void AnimaVisionScreenDissolve::ShowAnimaWorld(bool on) {
  Camera& normalWorld = normalWorldBuffer->OwnCamera();
  if (!renderAnimaVision) normalWorld.focus = camera->focus;  // what is soft stays so outside the opening
  renderAnimaVision = camera->secondVariant = on;
  normalWorldIsStale = true;
  camera->layers = on ? animaMask : normalMaskCache;
  normalWorld.layers = on ? normalMaskCache : animaMask;
  normalWorld.background = camera->background;
  if (dof && dof->enabledOnPlatform) dof->SetEnabled(!on);
}

void AnimaVisionScreenDissolve::OnLateFrame() {
  if (!cursor) {
    // She is gone, and with her the Zuvi that would end anima vision.
    if (renderAnimaVision) ShowAnimaWorld(false);
    return;
  }
  const Vector3 target = cursor->Position();
  if (dissolveParams.x == 0 || Near(Distance(cursorRectOffset, target), 0)) {
    cursorRectOffset = target;
    return;
  }
  const float step = GameManager::FrozenUnscaledDeltaTime();
  if (step <= 0) return;
  // Limited as a whole, so that it is no faster on a diagonal.
  const Vector3 near = MoveTowards(cursorRectOffset, target, maxSpeed * smoothTime);
  for (float Vector3::*axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
    cursorRectOffset.*axis =
        SmoothDamp(cursorRectOffset.*axis, near.*axis, cursorVelocities.*axis, smoothTime, step);
  }
}

// --- The picture

void AnimaVisionScreenDissolve::OnPicture(RenderTexture& from, RenderTexture& to) {
  if (!renderAnimaVision || !player) return to.CopyFrom(from);
  const int width = std::max(1, from.Width() / reduction), height = std::max(1, from.Height() / reduction);
  TemporaryTexture mask(width, height, RenderTexture::Format::Half);  // in 256 steps the edge would be jagged
  DrawMask(mask);

  const RenderTexture& normalWorld = NormalWorld(from.Size());

  dissolveParams.x = Clamp(dissolveParams.x, 0, widestOpening - borderParams.x);
  Material& material = *dissolveMaterial;
  material.SetFloat("_UnscaledTime", GameManager::FrozenUnscaledTime());
  material.SetTexture("_DissolveTex", &*mask);
  material.SetVector("_DissolveParams", dissolveParams);
  material.SetVector("_BorderParams", borderParams);
  material.SetColor("_BorderAddColor", borderAddColor);
  SetDistortion("_BorderDistortion", borderDist, borderDistortion_S, borderDistortion_T);

  TemporaryTexture border(width, height), blurred(width, height), spare(width, height);
  material.SetTexture("_Border", nullptr);
  material.SetTexture("_Border4x", nullptr);
  border->CopyFrom(normalWorld, &material, borderPass);
  FourTapBlur(*border, blurred, 1);
  for (int i = 0; i < iterations; ++i) {
    FourTapBlur(*blurred, spare, borderBlurSpread * float(i) + 0.5f);
    std::swap(blurred, spare);
  }

  material.SetTexture("_AnimaTex", &from);
  material.SetTexture("_Border", &*border);
  material.SetTexture("_Border4x", &*blurred);
  material.SetFloat("_AnimaOpacity", animaVisionOpacity);
  SetDistortion("_AnimaDist", animaDist, animaDist_S, animaDist_T);
  SetDistortion("_ObjectDist", objectDist, objectDist_S, objectDist_T);
  to.CopyFrom(normalWorld, &material, blendPass);
}

const RenderTexture& AnimaVisionScreenDissolve::NormalWorld(Vector2 size) {
  normalWorldIsStale |= Zuvi::Instance->IsTransitioning || normalWorldBuffer->resolution != size ||
                        std::exchange(devicesLostBefore, Redrawing::devicesLost) != Redrawing::devicesLost;
  // While nobody looks, as in most frames of a play, the drawing is put off.
  const bool redraws =
      normalWorldIsStale && (Screen::IsWatched() || !normalWorldBuffer->GetBufferContent(false));
  const unsigned leftOut = Redrawing::picturesLeftOut;
  const RenderTexture& content = *normalWorldBuffer->GetBufferContent(redraws);
  if (redraws) normalWorldIsStale = Redrawing::picturesLeftOut != leftOut;
  return content;
}

void AnimaVisionScreenDissolve::DrawMask(RenderTexture& mask) const {
  const auto inMask = [&](Vector3 world) {
    const Vector3 viewport = camera->WorldToViewport(world);
    return Vector2(viewport.x * float(mask.Width()), viewport.y * float(mask.Height()));
  };
  const auto open = [&](Vector3 corner, Vector3 opposite) {
    mask.Draw(*cursorTexture, Rect::OfCorners(inMask(corner), inMask(opposite)), cursorMaterial.get());
  };
  mask.Clear(Color::White());
  const Rect aroundPlayer = Rect::Around(animaRectOffset, animaRectSize);
  open(player->ToWorld(aroundPlayer.min), player->ToWorld(aroundPlayer.max));
  const Rect aroundCursor = Rect::Around(cursorRectOffset, cursorRectSize);
  open(aroundCursor.min, aroundCursor.max);
}

void AnimaVisionScreenDissolve::SetDistortion(const char* name, Ref<Texture> texture, Vector2 scale,
                                              Vector2 offset) {
  dissolveMaterial->SetTexture(name, texture);
  dissolveMaterial->SetTextureScale(name, scale);
  dissolveMaterial->SetTextureOffset(name, offset);
}

void AnimaVisionScreenDissolve::FourTapBlur(const Texture& from, RenderTexture& to, float offset) {
  blurMaterial->SetFloat("_Offset", offset);
  to.CopyFrom(from, blurMaterial.get());
}

}  // namespace VesperinYsra
