/*
 * Keeps one manager in charge of what the shaders know about fog. Managers queue in order of
 * creation: the first takes over at once, and later ones wait until the one in charge is
 * destroyed.
 */
#include "game/rendering/shading/GlobalShadeManager.h"

#include "engine/object/TypeTable.h"
#include "engine/render/PropertyBlock.h"
#include "game/rendering/shading/GlobalFog.h"

namespace VesperinYsra {

COMPONENT(GlobalShadeManager, Component) {
  FIELD(useGlobalFog);
  FIELD(normalWorld);
  FIELD(animaWorld);
  FIELD(animaObjects);
}

/// The oldest first. With streamed levels there are several.
static Global<std::vector<Ref<GlobalShadeManager>>> managers;

void GlobalShadeManager::OnCreated() {
  managers.push_back(this);
  if (!Instance) TakeOver();
}

void GlobalShadeManager::OnDestroyed() {
  // Taken out before the front is read, so that a manager cannot hand over to itself.
  std::erase(managers, Ref<GlobalShadeManager>(this));
  if (Instance.Get() != this) return;
  Instance = nullptr;
  if (managers.empty()) return;
  GlobalShadeManager& next = *managers.front();
  for (const Ref<GLFog::GlobalFog>& fog : {next.normalWorld, next.animaWorld, next.animaObjects}) {
    // Must come before TakeOver, which may publish at once and would otherwise show the new fogs
    // in full. If the departing manager had fog switched off, there is nothing to glide from.
    if (fog && useGlobalFog) fog->GlideFromPredecessor();
  }
  next.TakeOver();
}

void GlobalShadeManager::TakeOver() {
  Instance = this;
  GlobalShading::SetKeyword(GF_KEYWORD, useGlobalFog);
  if (useGlobalFog) UpdateGlobals();
}

void GlobalShadeManager::UpdateGlobals() {
  for (const Ref<GLFog::GlobalFog>& fog : {normalWorld, animaWorld, animaObjects}) {
    if (fog) fog->UpdateGlobals();
  }
}

void GlobalShadeManager::ToggleGlobalFog() {
  useGlobalFog = !useGlobalFog;
  GlobalShading::SetKeyword(GF_KEYWORD, useGlobalFog);
}

}  // namespace VesperinYsra
