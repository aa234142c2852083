/*
 * Turns the chosen look into a strip of colours and four parameters, and publishes both to the
 * shaders. UpdateGlobals is the only way out: it bakes the strip when there is none and mixes in a
 * predecessor while a glide runs. StartLerping changes the look by a routine or at once, and both
 * ways end in ReachTarget. A disabled fog leaves its colours and parameters in a shared map under
 * its property name, where a successor with the same name finds them.
 */
#include "game/rendering/shading/GlobalFog.h"

#include <algorithm>
#include <map>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/render/PropertyBlock.h"
#include "engine/scene/ContentCheck.h"
#include "game/rendering/shading/GlobalShadeTracker.h"

namespace VesperinYsra {

RECORD(GlobalFogLUT) {
  FIELD(id);
  FIELD(name);
  FIELD(gradient);
  FIELD(settings);
}

RECORD(GlobalFogDataSet, Asset) {
  FIELD(currentIndex);
  FIELD(luts);
}

}  // namespace VesperinYsra

namespace VesperinYsra::GLFog {

COMPONENT(GlobalFog, Component) {
  FIELD(tracker);
  FIELD(fogdata);
  FIELD(lookupShaderProperty);
  FIELD(parametersShaderProperty);
  FIELD(activeLookupIndex);
  STATE(IsLerping);
}

static const ContentRule<GlobalFog> hasItsLook([](const GlobalFog& self, ContentReport& report) {
  if (!self.fogdata) {
    report.Add("it needs fogdata");
  } else if (!std::ranges::count(self.fogdata->luts, self.activeLookupIndex, &GlobalFogLUT::id)) {
    report.Add("its fogdata has no look " + std::to_string(self.activeLookupIndex), "activeLookupIndex");
  }
});

namespace {

constexpr float glideSeconds = 2;

struct LastLook {
  std::vector<Color32> colors;
  Vector4 parameters;
};
/// Of fogs that are gone, by the name that they published under.
Global<std::map<std::string, LastLook>> lastLooks;

}  // namespace

void GlobalFog::OnCreated() {
  if (fogdata) return;
  Log::Warning("Missing lookup textures dataset.", object);
  SetEnabled(false);
}

// With duplicate ids the first look wins. The pointer leads into the dataset's own list and holds
// only as long as that list is unchanged.
const GlobalFogLUT* GlobalFog::Find(std::optional<int> id) const {
  if (!id || !fogdata) return nullptr;
  for (const GlobalFogLUT& look : fogdata->luts) {
    if (look.id == *id) return &look;
  }
  return nullptr;
}

void GlobalFog::UpdateGlobals() {
  const GlobalFogLUT* active = Find(activeLookupIndex);
  if (!active || !IsEnabled() || !tracker) return;
  if (!currentTexture) Bake(*active);
  const Vector3 settings = isLerping ? lerpedSettings : active->settings;
  const Transform& from = *tracker->transform;
  // Start and end are distances along the tracker's depth and become world z here. For an
  // unturned, unscaled tracker at z 5, settings of 0, 10 and 1 give 5, 15, 5 and 1.
  parameters = {from.ToWorld({0, 0, settings.x}).z, from.ToWorld({0, 0, settings.y}).z, from.Position().z,
                settings.z};
  if (glideTexture) BlendWithPredecessor();
  GlobalShading::SetTexture(lookupShaderProperty, glideTexture ? glideTexture.get() : currentTexture.get());
  GlobalShading::SetVector(parametersShaderProperty, parameters);
}

void GlobalFog::GlideFromPredecessor() {
  glideBegan = Time::UnscaledNow();
  // The mixture gets a texture of its own, so that the fog's own colours stay unmixed for the next
  // frame.
  glideTexture = std::make_unique<Texture>(GlobalFogLUT::resolution_X, GlobalFogLUT::resolution_Y);
}

void GlobalFog::BlendWithPredecessor() {
  const float progress = Progress(float(Time::UnscaledNow() - glideBegan), glideSeconds);
  const auto last = lastLooks.find(lookupShaderProperty);
  // The glide ends when its time is up or when no predecessor left a look; UpdateGlobals then
  // publishes the fog's own texture.
  if (progress >= 1 || last == lastLooks.end()) return glideTexture.reset();
  const float share = SmoothStep(0, 1, progress);
  const auto& [colors, from] = last->second;
  std::ranges::transform(colors, currentTexture->Texels(), glideTexture->WriteTexels().begin(),
                         [share](Color before, Color own) { return Color32(Lerp(before, own, share)); });
  // Distances and strength must move with the colours. Halfway, with a share of 0.5, a start of 5
  // before and 15 now is published as 10.
  parameters = {Lerp(from.x, parameters.x, share), Lerp(from.y, parameters.y, share),
                Lerp(from.z, parameters.z, share), Lerp(from.w, parameters.w, share)};
}

void GlobalFog::StartLerping(int targetIndex, float lerpTime, bool instant) {
  const auto refuse = [&](const char* why) {
    Log::Info("Lerping [" + object->name + "] to " + why + ". No interpolation animation will be played.",
              this);
  };
  // Only refused at rest: during a fade, a call for the active look turns the fog back from what
  // it shows now.
  if (!isLerping && targetIndex == activeLookupIndex) return refuse("ACTIVE");
  if (targetLookupIndex == targetIndex) return refuse("TARGET");
  const GlobalFogLUT* active = Find(activeLookupIndex);
  const GlobalFogLUT* target = Find(targetIndex);
  if (!active || !target) {
    Log::Error("the fog has no look with the id " + std::to_string(active ? targetIndex : activeLookupIndex),
               this);
    return;
  }
  // A fade that is cut off hands over its present settings, so that the new one begins without a
  // jump.
  startSettings = isLerping ? lerpedSettings : active->settings;
  lerping.Stop();
  targetLookupIndex = targetIndex;
  // On a sleeping object no fade runs.
  if (instant || !object->IsActiveInHierarchy()) {
    Log::Info("Instant Lerp [" + object->name + "]: " + active->name + " >> " + target->name, this);
    ReachTarget();
  } else {
    lerping = StartRoutine(GlobalFogLerp(lerpTime));
  }
}

Routine GlobalFog::GlobalFogLerp(float lerpTime) {
  // Copies, because the routine runs over many frames and must not depend on pointers into the
  // list.
  const GlobalFogLUT active = *Find(activeLookupIndex), target = *Find(targetLookupIndex);
  const std::string between = object->name + ": " + active.name + " >> " + target.name;
  Log::Info("Start lerping " + between, this);
  isLerping = true;
  if (!currentTexture) Bake(active);
  // Another fade may have been cut off on its way.
  const std::span<const Color32> shown = currentTexture->Texels();
  // Copied because SetColors writes into this same texture; reading from it directly would blend
  // colours that are blended already.
  const std::vector<Color32> from(shown.begin(), shown.end());
  double lastTime = Time::Now();
  for (float progress = 0; progress < 1;) {
    lerpedSettings = Lerp(startSettings, target.settings, progress);
    SetColors([&](size_t texel, float at) { return Lerp(from[texel], target.gradient.At(at), progress); });
    const double now = Time::Now();
    // A step of 0.05 s in a fade of 2 s adds 0.025. A time of 0 or less adds 1 and ends the loop
    // after one pass. Progress 1 is not drawn here, so the exact target colours come from
    // ReachTarget.
    progress += lerpTime > 0 ? float(now - lastTime) / lerpTime : 1;
    lastTime = now;
    co_await NextFrame();
  }
  Log::Info("Finished lerping " + between, this);
  ReachTarget();
}

// Needs a target to be set. Clearing `isLerping` makes UpdateGlobals read the settings of the look
// itself again.
void GlobalFog::ReachTarget() {
  activeLookupIndex = *targetLookupIndex;
  targetLookupIndex.reset();
  isLerping = false;
  if (const GlobalFogLUT* active = Find(activeLookupIndex)) Bake(*active);
}

void GlobalFog::Bake(const GlobalFogLUT& look) {
  SetColors([&](size_t, float at) { return look.gradient.At(at); });
}

template <class ColorAt>
void GlobalFog::SetColors(ColorAt colorAt) {
  constexpr int width = GlobalFogLUT::resolution_X;
  if (!currentTexture) {
    currentTexture = std::make_unique<Texture>(width, GlobalFogLUT::resolution_Y);
    currentTexture->name = "current";
  }
  const std::span<Color32> texels = currentTexture->WriteTexels();
  // Dividing by 511 rather than 512 puts the last texel at exactly 1, so both ends of the gradient
  // are used.
  for (size_t x = 0; x < width; ++x) texels[x] = colorAt(x, float(x) / float(width - 1));
}

void GlobalFog::OnDisabled() {
  if (currentTexture) {
    const std::span<const Color32> colors = currentTexture->Texels();
    // The colours are copied out because the texture is freed just below.
    lastLooks[lookupShaderProperty] = {{colors.begin(), colors.end()}, parameters};
  }
  currentTexture.reset();
  glideTexture.reset();
}

void GlobalFog::OnDeactivated() {
  // The fade ended with the object, and nobody would bring it to its end.
  if (isLerping) ReachTarget();
}

}  // namespace VesperinYsra::GLFog
