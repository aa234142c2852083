/*
 * Starts fades and tracker moves on the three fogs held by the level's GlobalShadeManager, as
 * chosen by the bits of animationThread. The fogs then carry out the changes themselves, so the
 * action completes right after starting them, unless WaitLerping is set. With a value of 3 it
 * moves the normal tracker and fades the normal look, then completes; with 19 it does the same and
 * stays uncompleted.
 */
#include "game/scripting/actions/effects/EventAction_AnimateGlobalShade.h"

#include "engine/object/TypeTable.h"
#include "game/core/saves/SceneRestore.h"
#include "game/rendering/shading/GlobalFog.h"
#include "game/rendering/shading/GlobalShadeManager.h"

namespace VesperinYsra {

using AnimationThread = EventAction_AnimateGlobalShade::AnimationThread;

COMPONENT(EventAction_AnimateGlobalShade, EventAction) {
  FIELD(animationThread);
  FIELD(animationTime);
  FIELD(normalLutIndex);
  FIELD(animaLutIndex);
  FIELD(objectsLutIndex);
  FIELD(normalTrackerAnimation);
  FIELD(animaTrackerAnimation);
  FIELD(objectsTrackerAnimation);
}

void EventAction_AnimateGlobalShade::ActivationTime() {
  const GlobalShadeManager* manager = GlobalShadeManager::Instance.Get();
  if (!manager) return EndUnfinished();
  // What the story begins with, or has brought about, is already there when its level is shown.
  const bool isInstant = Instant() || SceneRestore::IsFinishing();
  // Only the looks use animationTime and isInstant. The moves below take their course from their
  // own AnimateTracker.
  const auto fade = [&](AnimationThread thread, const Ref<GLFog::GlobalFog>& fog, int look) {
    if (HasAnimation(thread)) fog->StartLerping(look, animationTime, isInstant);
  };
  const auto move = [&](AnimationThread thread, const Ref<GLFog::GlobalFog>& fog,
                        const AnimateTracker& where) {
    if (!HasAnimation(thread)) return;
    // A move that is still running is stopped first, so that it doesn't compete with the new
    // target.
    fog->tracker->StopTransformAnimation();
    fog->tracker->ChangeTarget(where);
  };
  move(AnimationThread::NormalTracker, manager->normalWorld, normalTrackerAnimation);
  fade(AnimationThread::NormalLUT, manager->normalWorld, normalLutIndex);
  fade(AnimationThread::AnimaLut, manager->animaWorld, animaLutIndex);
  fade(AnimationThread::ObjectsLut, manager->animaObjects, objectsLutIndex);
  move(AnimationThread::AnimaTracker, manager->animaWorld, animaTrackerAnimation);
  move(AnimationThread::ObjectsTracker, manager->animaObjects, objectsTrackerAnimation);
  if (!HasAnimation(AnimationThread::WaitLerping)) ActionCompleted();
}

}  // namespace VesperinYsra
