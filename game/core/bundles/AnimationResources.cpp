/*
 * Lists the fields of the bundle and sequence records for the type table. Nested records are
 * described one by one, down to the state names in a path, and the two outermost types are
 * registered as assets.
 */
#include "game/core/bundles/AnimationResources.h"

namespace VesperinYsra {

RECORD(AnimationResources::AnimationBundle) {
  FIELD(name);
  FIELD(clips);
  FIELD(nameSuffix);
  FIELD(overridesEmptyClips);
}
RECORD(AnimationResources, Asset) { FIELD(animationBundles); }

RECORD(AnimationIntegration) {
  FIELD(animationDuration);
  FIELD(animationXOffset);
  FIELD(animationYOffset);
  FIELD(endXOffset);
  FIELD(endYOffset);
}

RECORD(AnimationSequenceGroup::SequenceData) { FIELD(states); }
RECORD(AnimationSequenceGroup::AnimationSequence) {
  FIELD(startState);
  FIELD(paths);
}
RECORD(AnimationSequenceGroup) { FIELD(animationSequences); }
RECORD(AnimationSequenceData, Asset) { FIELD(animationSequenceGroups); }

}  // namespace VesperinYsra
